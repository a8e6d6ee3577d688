#!/bin/bash
# A new player is greeted, taught and let go. Only what is bright is tapped; three times the game ends on the way, and it
# goes on where it was: tests/play/newcomer.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"
clock=
accounts=

# listen NAME: the advisor speaks, and the back key goes on: a tap has to wait until she can have been read.
listen() {
  echo "until avatar 60000
wait 700
gone waiting 60000
shot $1
key escape
wait 200"
}
# follow VIEW NAME: the pointer nods at a control, which is tapped.
follow() {
  echo "until hl_border 60000
wait 700
gone waiting 60000
gone highlight 60000
shot $2
tap $1
wait 200"
}
menu=exhibition/bottom/scrollbar

first_battle() {
  echo "until hud 90000
wait 3000
shot 10-battle"
  listen 11-first-battle
  listen 12-to-buy-tank
  echo "until level_up 20000
wait 700
shot 12b-level
tap level_up/group/bottom_btn"
  follow exhibition/main/scrollbar/next_button 13-next
  follow $menu/garage_button 14-garage
  echo "until avatar 60000
wait 700
shot 15-leaves
wait 500"
}

tank_and_second_battle() {
  listen 20-buy-tank
  follow exhibition/garage/use_buy_button/buy_button 21-buy
  listen 22-to-battle
  follow exhibition/top/back_button 23-back
  follow $menu/battle_button 24-battle
  listen 25-battles
  follow exhibition/battle/task_button 26-task
  follow task_dialog/group/close_button 27-challenges
  listen 28-second-battle
  follow exhibition/battle/scrollbar/battle_button/battle_button 29-join
  echo "until hud 90000
wait 2000
shot 30-in-battle
until hud/score/group/continue 60000
tap hud/score/group/continue
until exhibition/resultframe 60000
wait 1500
shot 31-results
tap exhibition/resultframe/continue_button"
  listen 32-upgrade
  follow $menu/upgrade_button 33-upgrade-button
  listen 34-upgrade-buy
  follow exhibition/garage/level/upgrade_use_buy_button/use_button 35-raise
  echo "until avatar 60000
wait 700
shot 36-leaves"
}

delivery() {
  listen 40-deliver
  follow exhibition/garage/level/upgrade_use_buy_button/buy_button 41-finish
  listen 42-complete
  echo "until avatar/group/nametext 60000
wait 700
shot 43-leaves"
}

name_and_flag() {
  echo "until avatar/group/country 60000
wait 700
shot 50-name
tap avatar/group/country
until countryui 60000
wait 400
shot 51-zones
tap countryui/group/content_group/content/country_button_0
wait 600
shot 52-countries
tap countryui/group/content_group/content/country_button_2
wait 200
tap countryui/group/confirm
until avatar/group/next 60000
wait 400
shot 53-flag
tap avatar/group/next"
  listen 54-free
  echo "wait 800
shot 55-hangar"
}

start_host newcomer
play newcomer < <(first_battle)
at newcomer 10-battle
tell newcomer level all 2  # which the kills alone may reach or not
until [[ -f $shots/newcomer-11-first-battle.png ]]; do
  kill -0 "$client_pid" 2>/dev/null || fail "the first battle has no end: $(cat "$work/newcomer.log")"
  tell newcomer mission all
  sleep 2
done
if [[ ${PLAY:-} == short ]]; then
  # On to the last step.
  meanwhile newcomer 15-leaves tell newcomer step all NEW_GAMESTEP_NAME
  ends_well newcomer
else
  ends_well newcomer
  tell newcomer battles 600
  play newcomer < <(tank_and_second_battle)
  at newcomer 30-in-battle
  tell newcomer finish
  ends_well newcomer
  play newcomer < <(delivery)
  ends_well newcomer
fi
play newcomer < <(name_and_flag)
ends_well newcomer

# Both start anew: nobody is taught twice.
stop_host
for one in Recruit AD; do
  grep -q "\"$one\"" "$work/host-newcomer/data/state.json" || fail "the host does not know of $one"
done
start_host newcomer
play newcomer <<'END'
until exhibition/main 60000
wait 1500
shot 60-known
tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
wait 1000
shot 61-own-tank
wait 1000
END
meanwhile newcomer 61-own-tank tell newcomer rank all 4
ends_well newcomer

# A few ranks later the laboratory opens.
laboratory() {
  echo "until exhibition/main 60000
dismiss 2000
tap exhibition/main/scrollbar/next_button"
  listen 70-laboratory
  follow exhibition/bottom/tech_button 71-technologies
  listen 72-stages
  listen 73-gift
  echo "gone highlight 60000
until exhibition/technology 1000
shot 74-free"
}
play newcomer < <(laboratory)
ends_well newcomer

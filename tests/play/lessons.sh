# For the scripts beside this file: the lessons of a new player, who taps only what is bright. Three times the game ends on
# the way, and it goes on where it was. Source it after lib.sh.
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

missions() {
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

# taught NAME: a new player of that name is taught, on the host of that name, from the first battle on.
taught() {
  play "$1" < <(missions)
  at "$1" 10-battle
  tell "$1" level all 2  # which the kills alone may reach or not
  until [[ -f $shots/$1-11-first-battle.png ]]; do
    kill -0 "$client_pid" 2>/dev/null || fail "the first battle has no end: $(cat "$work/$1.log")"
    tell "$1" mission all
    sleep 2
  done
  if [[ ${PLAY:-} == short ]]; then
    # On to the last step.
    meanwhile "$1" 15-leaves tell "$1" step all NEW_GAMESTEP_NAME
    ends_well "$1"
  else
    ends_well "$1"
    tell "$1" battles 600
    play "$1" < <(tank_and_second_battle)
    at "$1" 30-in-battle
    tell "$1" finish
    ends_well "$1"
    play "$1" < <(delivery)
    ends_well "$1"
  fi
  play "$1" < <(name_and_flag)
  ends_well "$1"
}

#!/bin/bash
# Battles with clan mates: a team, clans against each other in an event; and what may go wrong on the way there:
# tests/play/battle_teams.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"
clock=

list="until exhibition/main 60000
wait 500
tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
wait 1000
tap exhibition/bottom/scrollbar/battle_button
until exhibition/battle 60000
wait 500"

back="until hud/score/group/continue 60000
wait 500
shot board
tap hud/score/group/continue
until exhibition/resultframe 60000
wait 4000
shot results
tap exhibition/resultframe/continue_button
until exhibition/bottom 60000"

# gather ROW: forms a full team on that row of the list.
gather() {
  echo "until $1/legion_team/invite_button 5000
wait 300
shot alone
tap $1/legion_team/invite_button
until $1/legion_team/team_member_4/name 60000
wait 300
shot team"
}

first=exhibition/battle/scrollbar/battle_button
second=exhibition/battle/scrollbar/battle_button1

# join_clan NAME [COMMAND...]: that player joins the best clan before the game begins; the host hears the commands
# while it is there.
join_clan() {
  local lines=$work/lines-$1 out=$work/console-$1
  mkfifo "$lines"
  touch "$out"
  "$build/karvo" --console --server "$lobby" --update "$updates" --data "$work/player-$1" <>"$lines" >"$out" 2>&1 &
  local console=$!
  children+=("$console")
  says() { wait_for 60 grep -q -- "$1" "$out" || fail "no \"$1\" in: $(tail -n 5 "$out" | cut -c1-300)"; }
  says '^lobby '
  echo 'ARMY_SEARCH_TYPE ""' >"$lines"
  says '^ARMY_SEARCH_TYPE succeeded'
  echo "ARMY_VIEW_TYPE $(sed -n 's/^ARMY_SEARCH_TYPE succeeded[^[]*\[{"army_id":\([0-9]*\).*/\1/p' "$out")" >"$lines"
  says '^ARMY_VIEW_TYPE succeeded'
  echo JOIN_ARMY_TYPE >"$lines"
  says '^JOIN_ARMY_TYPE succeeded'
  for command in "${@:2}"; do tell "$1" "$command"; done
  sleep 0.5
  kill "$console"
  wait "$console" 2>/dev/null || true
}

# Mates come, the leader starts, and they stand on the score board.
start_host team
join_clan team
play team <<<"$list
tap exhibition/battle/tab_button_02
wait 500
tap $first/legion_team_button
$(gather $first)
tap $first/legion_team/team_join_battle
until $first/legion_team/preparing 60000
wait 700
shot countdown
until hud 60000
wait 2000
key t
wait 500
shot mates
key t
wait 1000
$back"

# An hour later the clan is at war. In even hours its event is the second of the list.
start_host war
tell war skip $((7200 - $(date +%s) % 7200 + 60))
join_clan war "level all 3" "bonus all 14 24"
tell war skip 7200
play war <<<"$list
tap exhibition/battle/tab_button_03
wait 500
shot events
tap $second/battle_button
$(gather $second)
tap $second/legion_team/team_join_battle
until $second/legion_team/matching 60000
wait 1500
shot matching
until vs 60000
wait 700
shot intro
until hud 60000
wait 2000
shot battle
$back"

# Without energy the refill is offered, and then the battle begins by itself.
start_host tired
join_clan tired "energy all 0"
play tired <<<"$list
tap $first/battle_button
until dialog 60000
wait 300
shot refill
tap dialog/yes
until hud 60000
shot battle"

# The line breaks while a team counts down.
start_host cut
join_clan cut
play cut <<<"$list
tap exhibition/battle/tab_button_02
wait 500
tap $first/legion_team_button
$(gather $first)
tap $first/legion_team/team_join_battle
until $first/legion_team/preparing 60000
wait 300
shot countdown
until dialog 60000
wait 500
shot broken
tap dialog/yes
$list
shot again"

client_pid=${clients[cut]}
meanwhile cut countdown tell cut cut all
at team mates
tell team finish
at war battle
tell war finish
all_end_well

#!/bin/bash
# A player of text alone, against the local host: buys, upgrades, paints, joins a clan and a battle, and comes back
# after the line was cut: tests/play/requests.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"

start_host requests
mkfifo "$work/lines"
"$build/karvo" --console --server "$lobby" --update "$updates" --data "$work/player" <>"$work/lines" >"$work/out" 2>&1 &
client_pid=$!
children+=("$client_pid")

seen=0
# sees TEXT: in what the console printed since the last call.
sees() {
  local line
  line=$(tail -n +$((seen + 1)) "$work/out" | grep -n -m1 -F -- "$1" | cut -d: -f1) && [[ $line ]] && seen=$((seen + line))
}
# expect TEXT...: in this order.
expect() {
  for text in "$@"; do
    wait_for 30 sees "$text" || fail "no \"$text\" in: $(tail -n 12 "$work/out")"
  done
}
ask() {
  echo "$1" >"$work/lines"
  expect "${@:2}"
}

expect "lobby "
# It may have come before the rest of what the lobby needs.
wait_for 30 grep -q "^player: null -> {" "$work/out" || fail "nobody tells who plays"
tell requests level all 30
tell requests rank all 10
expect "player.level: 1 -> 30" "player.rank_level: "
tell requests bonus all 1 100000 0 Surprise
expect 'dialog : 100,000 #{fund_icon}' # its title is not printed
ask yes "player.fund: "

ask "TANK_BUY_TYPE 2" "TANK_BUY_TYPE succeeded" "player.fund: "
ask "TANK_BUY_TYPE 2" "TANK_BUY_TYPE failed SERVER_ERROR_ALREADY_OWNED" "dialog SERVER_ERROR_ALREADY_OWNED"
ask yes
ask "UPGRADE_BUY_TYPE 1" "UPGRADE_BUY_TYPE succeeded" "player.fund: "
ask "PATTERN_BUY_TYPE 5" "PATTERN_BUY_TYPE succeeded"
ask "PATTERN_USE_TYPE 0" "PATTERN_USE_TYPE succeeded"
ask "USERINFO_CHANGE_TYPE \"Iron Ada\" SE" 'player.nickname: "SERVER_ROOKIE" -> "Iron Ada"'
ask "ARMY_CREAT_TYPE \"Iron Wolves\" 1 1" "ARMY_CREAT_TYPE succeeded" "player.has_join_army_bonus: 0 -> 1"
ask "BATTLE_JOIN_TYPE 0 1 0" "BATTLE_JOIN_TYPE succeeded" "player.energy: 10 -> 9"

tell requests cut
expect "dialog NETWORK_ERROR_DISCONNECTED"
ask yes " Iron Ada" # behind "lobby" and the role
ask "TANK_REQUEST_TYPE" "TANK_REQUEST_TYPE succeeded"
ask "NONSENSE" "error: NONSENSE is no request"
kill "$client_pid"
echo "$name: good"

#!/bin/bash
# What a bad line does to the player: it breaks, goes silent or carries nonsense, wherever the game is just then. Each
# time a dialog says so, and one tap leads back. Where it is only slow, or brings one byte at a time, everything works:
# tests/play/line.sh BUILD_FOLDER [FAULT...]
source "$(dirname "$0")/lib.sh"
clock=
size=$(choose 640x360 320x180)  # many play side by side

camp="until exhibition/main 60000
dismiss 1000"
hangar="tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
wait 1000"
fight="$hangar
$first_battle"
# The host is told to take its time, so that the answer is still under way.
ask="shot ask
tap exhibition/main/scrollbar/legion_button
wait 300"
load="$hangar
shot load
$first_battle
wait 1000"

# Lines of a script that lead from the main screen to where the line breaks.
declare -A way=(
  [lobby]=""
  [request]="$ask"
  [loading]="$load"
  [battle]="$fight
until hud 60000
wait 1000"
  [results]="$fight
until hud 60000
wait 500
shot fought
until hud/score/group/continue 60000
wait 500
$results"
)

# harm NAME FAULT: the host it is, and what the line does from now on.
harm() {
  case $2 in
    cut) tell "$1" cut all ;;
    garbage) tell "$1" garbage all 65535 ;;
    silent) kill -STOP "$host_pid" ;;
  esac
}
heal() {
  kill -CONT "$host_pid"
  tell "$1" delay 0
}

# broken FAULT STATE...: the line breaks in each of them.
broken() {
  local fault=$1 state patience=30000
  [[ $fault == cut ]] || patience=200000
  start_host "$fault"
  tell "$fault" battles 3600
  play "$fault" < <(
    for state in "${@:2}"; do
      echo "$camp
${way[$state]}
shot $state
until dialog $patience
wait 300
shot $state-dialog
tap dialog/yes
gone exhibition 60000"
    done
    echo "$camp"
  )
  for state in "${@:2}"; do
    case $state in
      request) meanwhile "$fault" ask tell "$fault" delay 2000 ;;
      loading) meanwhile "$fault" load tell "$fault" delay 2000 ;;
      results) meanwhile "$fault" fought tell "$fault" finish ;;
    esac
    meanwhile "$fault" "$state" harm "$fault" "$fault"
    local since=$SECONDS
    at "$fault" "$state-dialog"
    echo "$fault: told after $((SECONDS - since)) s in $state"
    heal "$fault"
  done
  ends_well "$fault"
  echo "$fault: back from ${*:2}"
}

# between FAULT [ADDRESS]: puts such a line before both of the host's addresses, or one; `lines` are its processes.
between() {
  local address port
  lines=()
  for address in ${2:-lobby updates}; do
    port=$work/line-$host_pid-$address
    python3 "$(dirname "$0")/line.py" "${!address##*:}" "$1" >"$port" &
    lines+=($!)
    children+=($!)
    wait_for 20 test -s "$port" || fail "no line to $address"
    printf -v "$address" %s "${!address%:*}:$(<"$port")"
  done
}

# tolerable FAULT COMMAND...: from the icon to the results over a line that is no worse than that.
tolerable() {
  start_host "$1"
  tell "$1" "${@:2}"  # for the battles
  between "$1"
  play "$1" <<<"$camp
tap exhibition/main/scrollbar/legion_button
until exhibition/legion/legion2d 60000
wait 5000
shot rankings
tap exhibition/top/back_button
$camp
$fight
until hud 60000
wait 500
shot battle
until hud/score/group/continue 60000
wait 500
$home
shot home"
  at "$1" battle
  tell "$1" finish
  ends_well "$1"
  echo "$1: as always"
}

# lost FAULT [ADDRESS]: before the lobby is there.
lost() {
  local player=splash-$1${2:-} since=$SECONDS
  start_host "$player"
  between "$1" "${2:-}"
  play "$player" <<<"until dialog 60000
wait 300
shot dialog
wait 1000
tap dialog/yes
$camp"
  at "$player" dialog
  echo "$player: told after $((SECONDS - since)) s"
  meanwhile "$player" dialog kill -USR1 "${lines[@]}"
  ends_well "$player"
  echo "$player: back"
}

# Everything is new and the host falls silent in the middle of it: the update goes on from there.
update_silent() {
  start_host update
  make_old "$work/old"
  sed -E 's/"[0-9a-f]{32}",/"0",/g' "$root/list.inf" >"$work/old/list.inf"
  play update --assets "$work/old" <<<"until loading 60000
shot bar
until dialog 60000
wait 300
shot dialog
tap dialog/yes
$camp"
  at update bar
  kill -STOP "$host_pid"
  at update dialog
  kill -CONT "$host_pid"
  ends_well update
  echo "silent: back from an update"
}

states="lobby request loading battle results"
cut() { broken cut $(choose "$states" "request loading"); }
garbage() { broken garbage $states; }
silent() { broken silent $states; }
slow() { tolerable slow delay 500; }
bytewise() { tolerable bytewise bytewise 1; }
splash_cut() { lost cut; }
splash_nonsense() { lost nonsense; }
splash_silent() { lost silent; }
# The files come, the lobby says nothing.
login_silent() { lost silent lobby; }
login_cut() { lost cut lobby; }

faults=("${@:2}")
[[ ${faults[*]} ]] || read -ra faults <<<"$(choose "cut garbage silent slow bytewise splash_cut splash_nonsense \
  splash_silent update_silent login_cut login_silent" "cut splash_nonsense")"
parts=()
for fault in "${faults[@]}"; do
  (
    trap 'leave $? "$BASH_COMMAND"' EXIT
    "$fault"
  ) &
  parts+=($!)
done
for part in "${parts[@]}"; do wait "$part"; done

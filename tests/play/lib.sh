# For the scripts beside this file, which play the game against the local host: source it with the build folder.
# Pictures go to BUILD_FOLDER/play/SCRIPT/.
set -euo pipefail

name=$(basename "$0" .sh)
build=$(cd "$1" && pwd)
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/../.." && pwd)
shots=$build/play/$name
work=$(mktemp -d)
rm -rf "$shots"
mkdir -p "$shots"
export SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy
# The exit codes here are the game's own; leaks are looked for in the test programs.
export ASAN_OPTIONS=detect_leaks=0

# choose LONG SHORT: the second for ctest, which sets PLAY=short so that nobody waits long for it.
choose() { [[ ${PLAY:-} == short ]] && echo "$2" || echo "$1"; }

# Lines of a client's script: from the start of the game into the hangar.
hangar="until exhibition/main 60000
dismiss 1000
tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
wait 1000"
# From a battle's last board to its results, and on into the hangar.
results="tap hud/score/group/continue
until exhibition/resultframe 60000
wait 500"
home="$results
dismiss 1500
try exhibition/resultframe/continue_button
until exhibition/bottom 60000
wait 1000"

# A moment's rest that starts no process: the loops below take hundreds of them.
exec {still}<> <(:)
moment() { read -rt 0.03 -u "$still" || true; }

children=()
end_children() {
  # One that was stopped must go on to hear the signal.
  for child in "${children[@]}"; do kill "$child" 2>/dev/null && kill -CONT "$child"; done || true
  wait 2>/dev/null || true
}
# Takes the code and the last command: whatever it is that ends a script, or a part of it, says so.
leave() {
  (($1 == 0)) || [[ $2 == "exit 1" ]] || echo "$name: \"$2\" ends with $1" >&2
  end_children
}
trap 'leave $? "$BASH_COMMAND"; rm -rf "$work"' EXIT

fail() {
  echo "$name: $*" >&2
  exit 1
}

# wait_for SECONDS COMMAND...: until it succeeds.
wait_for() {
  local end=$((SECONDS + $1))
  shift
  until "$@"; do
    ((SECONDS < end)) || return 1
    moment
  done
}

# What the date brings would only be in the way.
offers=--no-offers
# New accounts are made with this: they know the game already.
accounts=--past-tutorial
# start_host NAME [PORT BATTLE_PORT HTTP_PORT]: sets `lobby` and `updates` to its addresses and `ports` to its ports.
# Its players are kept under the name.
start_host() {
  local host=$work/host-$1
  mkdir -p "$host"
  [[ -p $host/in ]] || mkfifo "$host/in"
  : >"$host/out"
  "$build/karvo-server" --port "${2:-0}" --battle-port "${3:-0}" --http-port "${4:-0}" --seed 7 --assets "$root" \
    --data "$host/data" $offers $accounts <>"$host/in" >"$host/out" 2>&1 &
  host_pid=$!
  children+=("$host_pid")
  wait_for 20 grep -q ^ready "$host/out" || fail "the host does not start: $(cat "$host/out")"
  ports=$(sed -n 's/^ready lobby=\([0-9]*\) battle=\([0-9]*\) http=\([0-9]*\)/\1 \2 \3/p' "$host/out")
  lobby=127.0.0.1:${ports%% *}
  updates=http://127.0.0.1:${ports##* }
}

stop_host() {
  kill "$host_pid"
  wait "$host_pid" 2>/dev/null || true
}

# tell NAME COMMAND...: a line for the host's input.
tell() { echo "${@:2}" >"$work/host-$1/in"; }

# make_old FOLDER: an older installation, for `--assets`, which has something to fetch.
make_old() {
  mkdir "$1"
  ln -s "$root/assets" "$1/assets"
  echo '{"ver":0,"count":1}' >"$1/version.inf"
  sed -E 's/"[0-9a-f]{32}",("ui\/country\/[A-F])/"0",\1/g' "$root/list.inf" >"$1/list.inf"
}

# From the hangar into the first battle of the list.
first_battle="dismiss 1500
tap exhibition/bottom/scrollbar/battle_button
until exhibition/battle 60000
wait 500
tap exhibition/battle/scrollbar/battle_button/battle_button"

# play NAME [OPTION...] <SCRIPT: runs the client with a script from standard input; its pictures begin with the name.
# With an empty `clock` it keeps to the host's time, as battles need it. Pictures that nobody looks at are small.
clock=--fixed-clock
size=$(choose 1280x720 320x180)
# Telephones invent who they are by it: those that play side by side need one each.
seed=1
declare -A clients
play() {
  local script=$work/$1.txt
  sed -E "s/^( *shot )/\1$1-/" >"$script"
  "$build/karvo" --headless $clock --size "$size" --seed "$seed" --server "$lobby" --update "$updates" \
    --data "$work/player-$1" --script "$script" --shot "$shots/$1-end.png" "${@:2}" >"$work/$1.log" 2>&1 &
  client_pid=$!
  clients[$1]=$client_pid
  children+=("$client_pid")
}

# speaker NAME: a player of text alone, whose replies go to $work/NAME.out.
speaker() {
  mkfifo "$work/$1.in"
  : >"$work/$1.out"
  "$build/karvo" --console --server "$lobby" --update "$updates" --data "$work/player-$1" <>"$work/$1.in" \
    >"$work/$1.out" 2>&1 &
  speaker_pid=$!
  children+=("$speaker_pid")
  hear "$1" "^player: null -> {"
}
hear() { wait_for 60 grep -q -- "$2" "$work/$1.out" || fail "$1 never hears \"$2\": $(tail -n 5 "$work/$1.out")"; }
# say NAME REQUEST [ARGUMENTS]: and waits until it has succeeded.
say() {
  echo "$2 ${*:3}" >"$work/$1.in"
  hear "$1" "^$2 succeeded"
}
# The number under which the host knows the player.
role_of() { sed -n 's/^lobby \([0-9]*\) .*/\1/p' "$work/$1.out"; }
# Ends the last speaker, who may then play on with pictures.
hush() {
  kill "$speaker_pid"
  wait "$speaker_pid" 2>/dev/null || true
}
# number NAME FIELD: the last one that the player was told.
number() { grep -o "\"$2\":[0-9]*" "$work/$1.out" | tail -n 1 | cut -d: -f2; }

# Waits for the client and for a good end.
ends_well() {
  local code=0
  wait "$client_pid" || code=$?
  ((code == 0)) || fail "$1 ends with $code: $(cat "$work/$1.log")"
}

# meanwhile NAME SHOT COMMAND...: runs the command when the picture is there; the client stands still so long.
meanwhile() {
  at "$1" "$2"
  kill -STOP "$client_pid"
  "${@:3}"
  kill -CONT "$client_pid"
}

# at NAME SHOT: waits for the picture; the client goes on.
at() {
  until test -f "$shots/$1-$2.png"; do
    kill -0 "${clients[$1]}" 2>/dev/null || fail "$1 never gets to $2: $(cat "$work/$1.log")"
    moment
  done
}

# Waits for all clients of the script, and prints the figures of their last battles.
all_end_well() {
  for one in "${!clients[@]}"; do
    client_pid=${clients[$one]}
    ends_well "$one"
    echo "$one: $(sed -n 's/^battle //p' "$work/$one.log" | paste -sd' ')"
  done
}

# stock NAME WORD...: what the host knows of its one player, who stands still meanwhile: "fund", "energy", "level".
stock() {
  local word
  kill -STOP "$client_pid"
  : >"$work/host-$1/out"
  tell "$1" players
  wait_for 10 grep -q " online," "$work/host-$1/out" || fail "the host of $1 does not answer"
  for word in "${@:2}"; do sed -n "s/.* $word \([0-9]*\).*/\1/p;T;q" "$work/host-$1/out"; done
  kill -CONT "$client_pid"
}

# shown NAME TEXT COUNT: what the client's script read last of a text, once it has done so that often.
shown() {
  wait_for 120 test "$(grep -c "^$2: " "$work/$1.log")" -ge "$3" || fail "$1 has not read $2"
  sed -n "s/^$2: //p" "$work/$1.log" | tail -1 | tr -d ,
}

equal() { [[ $2 == "$3" ]] || fail "$1: $2 is not $3"; }

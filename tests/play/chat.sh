#!/bin/bash
# The chat, against the local host: talk, a report, the clan's requests and invitations, and the way to a player, to his
# clan and back: tests/play/chat.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"

start_host chat

# ask NAME LINE...: a client of text alone plays that player for so long.
ask() {
  local lines=$work/$1.lines out=$work/$1.console
  mkfifo "$lines"
  "$build/karvo" --console --server "$lobby" --update "$updates" --data "$work/player-$1" <>"$lines" >"$out" 2>&1 &
  local pid=$!
  children+=("$pid")
  wait_for 30 grep -q "^player: null -> {" "$out" || fail "$1 does not get in: $(cat "$out")"
  local line
  for line in "${@:2}"; do
    echo "$line" >"$lines"
    wait_for 30 grep -q "^${line%% *} succeeded" "$out" || fail "$1 gets no \"$line\": $(tail "$out")"
  done
  kill "$pid"
  wait "$pid" 2>/dev/null || true
  rm "$lines"
}
role_of() { sed -n 's/^lobby \([0-9]*\) .*/\1/p' "$work/$1.console" | head -1; }

ask ada 'USERINFO_CHANGE_TYPE "Iron Ada" SE'
tell chat rank all 10
ask_again() { :; }

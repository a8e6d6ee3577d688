#!/bin/bash
# A new account's first battle. Its line breaks, and one tap later the player is in it again; then it is won, and the
# lobby opens for the first time. Beside it a slow line, whose answers come while the lobby loads already:
# tests/play/first_battle.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"
clock=
accounts=

# start NAME MILLISECONDS [OPTION...] <SCRIPT: on a host of its own, whose line takes so long.
start() {
  start_host "$1"
  tell "$1" delay "$2"
  play "$1" "${@:3}"
}

# win NAME SHOT: from that picture on, one mission after the other.
win() {
  at "$1" "$2"
  for _ in drive shoot win; do
    tell "$1" mission all
    sleep 1
  done
}

start cut 0 <<'END'
until hud 60000
wait 1200
shot 1-welcome
until dialog 60000
wait 300
shot 2-broken
tap dialog/yes
until loading 60000
until hud 60000
wait 1200
shot 3-again
until exhibition/main 60000
wait 1000
shot 4-camp
END

start slow 1200 --controller touch <<'END'
until hud 90000
wait 1200
shot 1-welcome
until exhibition/main 90000
wait 1000
shot 2-camp
END

at cut 1-welcome
tell cut cut all battle
win cut 3-again
win slow 1-welcome
all_end_well

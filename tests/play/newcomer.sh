#!/bin/bash
# A new player is greeted, taught and let go. Only what is bright is tapped, and three times the game ends on the way and
# goes on where it was: tests/play/newcomer.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"
clock=
accounts=

number=10
# listen NAME: the advisor speaks, and a tap anywhere goes on.
listen() {
  echo "until avatar 60000
wait 800
shot $((number++))-$1
tap 5 5
wait 300"
}
# follow VIEW NAME: the pointer nods at a control, which is tapped.
follow() {
  echo "until hl_border 60000
wait 800
shot $((number++))-$2
tap $1
wait 300"
}
menu=exhibition/bottom/scrollbar


#!/bin/bash
# What a player sees of battles, from the first metres to the last board, with keys and with thumbs:
# tests/play/battle_screen.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"
clock=

last="until hud/score/group/continue 300000
wait 800
shot final
$results
shot results"

# start NAME SECONDS [OPTION...] <SCRIPT: a battle of that length, on a host of its own, while the others play as well.
start() {
  start_host "$1"
  tell "$1" battles "$2"
  tell "$1" fighters 12
  play "$1" --metrics "${@:3}"
}

start keys 900 <<<"$hangar
shot lobby
wait 4000
$first_battle
until hud 60000
wait 2500
shot start
hold w 2500
wait 1200
shot drive
hold space 100
wait 400
shot fired
wait 2000
key q
wait 1200
drag 640 400 840 400 800
shot scope
hold space 100
wait 600
key q
key t
wait 500
shot board
key t
wait 500
until hud/score/group/dead_text 900000
wait 1200
shot death
try hud/score/group/dead  # on a slow machine the wait for a new tank may be over
gone hud/score/group/dead_text 60000
wait 2500
shot reborn
$last"

# On a telephone as wide as most are.
size=$(choose 1560x720 390x180) start thumbs 900 --device android-arm <<<"$hangar
$first_battle
until hud 60000
wait 2000
shot start
finger 130 595 130 500 3000
wait 1200
tap hud/controller/fire_button
wait 300
shot drive
wait 2000
tap hud/controller/score_button
wait 500
shot board
tap hud/score/group/continue
wait 500
shot back
$last"

start keep 900 --battle sandstone,2 <<<"until hud 90000
wait 1500
shot start
lose
wait 3000
shot restored
$last"

start deathmatch 900 --battle deathmatch <<<"until hud 90000
wait 3000
shot start
$last"

at keys lobby
tell keys level all 9
tell keys bonus all 0 50
for skill in 1 2 4; do tell keys tech all $skill 3; done

# However slow the machine is, nobody's battle ends before its pictures are taken.
for place in "keep restored" "deathmatch start" "thumbs back" "keys reborn"; do
  at $place
  tell "${place% *}" finish
done

all_end_well

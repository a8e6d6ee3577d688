#!/bin/bash
# Battles from the hangar's button and back, on good lines and bad ones, and every way out of a battle:
# tests/play/battle.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"
clock=
size=$(choose 640x360 320x180)  # many play side by side
declare -A hosts

join="$first_battle
until hud 60000"

drive="wait 1000
hold w 8000
wait 4000
shot driving
hold a 700
hold space 100
wait 400
shot burst
wait 3000
hold d 1400
hold space 100"

last="until hud/score/group/continue 200000
wait 500
shot ranking
$home
shot lobby"

# start NAME SECONDS [OPTION...] <SCRIPT: battles of that length, on a host of its own, while the others play as well.
start() {
  start_host "$1"
  tell "$1" battles "$2"
  tell "$1" fighters 16
  play "$1" --metrics "${@:3}"
  hosts[$1]=$host_pid
}

start whole 1200 <<<"$hangar
$first_battle
wait 700
shot loading
until hud 60000
$drive
until hud/score/group/dead_text 1100000
wait 1500
shot wreck
wait 5500
shot reborn
$last"

start slow 60 <<<"$hangar
$join
$drive
$last"
tell slow delay 350

start bytewise 60 <<<"$hangar
$join
$drive
$last"
tell bytewise bytewise 1

start stalled 60 <<<"$hangar
$join
$drive
$last"

start deathmatch 60 --battle deathmatch <<<"until hud 90000
$drive
$last"

# Left by choice; without the battle's line; without any: the next battle works each time.
start ways 60 <<<"$hangar
$join
wait 2000
key escape
until dialog 60000
wait 300
shot question
tap dialog/yes
until hud/score/group/continue 60000
wait 500
shot quit
$home
$join
wait 1000
shot second
until dialog 60000
wait 300
shot broken
tap dialog/yes
until exhibition/bottom 60000
wait 1000
$join
wait 1000
shot third
until dialog 60000
wait 300
shot alone
tap dialog/yes
$hangar
$join
wait 1000
shot fourth"

at stalled driving
kill -STOP "${hosts[stalled]}"
sleep 1
kill -CONT "${hosts[stalled]}"

at ways second
tell ways cut all battle
at ways third
tell ways cut all

at whole reborn
tell whole finish

all_end_well

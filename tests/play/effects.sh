#!/bin/bash
# Photographs every effect from its first moment to its last, the general ones in both particle systems, and the worst
# second of a battle. Look at the pictures; the run fails only where something does not load or does not show:
# tests/play/effects.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"

general="exploding firing burning itemFx iconFx hitting accelerate dust"
skills="skill_boom skill_boom_prepare repair_package radar_jamming radar_jamming_receiver rookie_target target_arrow"

# watch NAME SCENE <SCRIPT: runs the scene without the game around it.
watch() {
  cat >"$work/$1.txt"
  "$build/karvo" --headless --fixed-clock --seed 1 --scene effects "$2" --script "$work/$1.txt" \
    --shot "$shots/end.png" >"$work/$1.log" 2>&1 || fail "$1: $(cat "$work/$1.log")"
  ! grep -E "^(warning|error)" "$work/$1.log" || fail "$1 does without something"
  grep -E "emitters" "$work/$1.log" || true
}

# How long a strip takes until it is complete and stands still, in milliseconds.
length() {
  case $1 in
    firing | hitting) echo 1200 ;;
    skill_boom) echo 4500 ;;
    *) echo 3300 ;;
  esac
}

strips() {
  local ending=$1 effect
  shift
  for effect in "$@"; do
    echo "wait $(length "$effect")
shot $effect$ending
key right"
  done
}

strips "" $general $skills | watch moved exploding,strip
{
  echo "wait 300
key G"
  strips _baked $general
} | watch baked exploding,strip
watch battle battle <<END
wait 4000
shot battle_1
wait 330
shot battle_2
wait 330
shot battle_3
END

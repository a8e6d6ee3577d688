#!/bin/bash
# Goes through the hangar, the garage, the upgrades, the laboratory, the paint and the showroom, over and over. The
# memory must not grow: tests/play/rounds.sh BUILD_FOLDER [TIMES]
source "$(dirname "$0")/lib.sh"
# Freed memory that the address sanitizer keeps for later is no leak.
export ASAN_OPTIONS=quarantine_size_mb=1:thread_local_quarantine_size_kb=64:${ASAN_OPTIONS:-}

times=${2:-$(choose 50 7)}
first=5  # by then everything has been loaded once
declare -a memory
weigh() { memory[$1]=$(awk '/^VmRSS/ { print $2 }' "/proc/$client_pid/status"); }

start_host rounds
play rounds --size 640x360 < <(
  echo "until exhibition/main 60000
dismiss 1000"
  for ((i = 1; i <= times; ++i)); do
    echo "tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
wait 700
tap exhibition/bottom/scrollbar/garage_button
until exhibition/garage/use_buy_button 60000
wait 700
tap exhibition/garage/scrollbar/garage_button_0$((i % 2 + 2))
wait 1200
tap exhibition/top/back_button
until exhibition/bottom 60000
wait 700
tap exhibition/bottom/scrollbar/upgrade_button
until exhibition/garage/level 60000
wait 700
tap exhibition/top/back_button
until exhibition/bottom 60000
wait 700
tap exhibition/bottom/tech_button
until exhibition/technology 60000
wait 300
tap exhibition/technology/content/equip_button
until tech_equip 60000
dismiss 300
tap exhibition/top/back_button
until exhibition/bottom 60000
wait 300
tap exhibition/bottom/scrollbar/customize_button
until exhibition/garage/pattern_decal 60000
dismiss 300
tap exhibition/garage/scrollbar/pattern_button_0$((i % 2 + 3))
wait 600
tap exhibition/garage/pattern_decal/decal
wait 800
tap exhibition/top/back_button
until exhibition/bottom 60000
wait 300
tap exhibition/top/back_button
until exhibition/main 60000
wait 300
tap exhibition/main/scrollbar/about_button
until exhibition/my_show_room 60000
wait 700
tap exhibition/top/back_button
until exhibition/main 60000
wait 700
shot $i"
  done
)
for ((i = 1; i <= times; ++i)); do
  meanwhile rounds "$i" weigh "$i"
  rm "$shots/rounds-$i.png"
done
ends_well rounds

echo "kB after each round: ${memory[*]}"
((times > first)) || exit 0
((memory[times] <= memory[first] * 105 / 100)) ||
  fail "the memory grew from ${memory[first]} to ${memory[times]} kB in $((times - first)) rounds"

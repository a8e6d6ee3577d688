#!/bin/bash
# From the icon into battle and back, over and over: what was earned adds up everywhere, and the memory does not grow:
# tests/play/battles.sh BUILD_FOLDER [ROUNDS]
source "$(dirname "$0")/lib.sh"
clock=
# Freed memory that the address sanitizer keeps for later is no leak.
export ASAN_OPTIONS=quarantine_size_mb=1:thread_local_quarantine_size_kb=64:$ASAN_OPTIONS

fight="$first_battle
until hud 60000"

# From the hangar into the first battle and back, again, and then another day.
circle() {
  local battles before earned fund
  battles=$(choose 2 1)
  start_host circle
  tell circle battles 3600
  play circle < <(
    echo "$hangar
read exhibition/top/fund_num
shot hangar-0"
    for ((i = 1; i <= battles; ++i)); do
      echo "$fight
hold w 1500
wait 800
hold space 100
wait 1200
shot battle-$i
until hud/score/group/continue 60000
wait 500
$results
read exhibition/resultframe/top/right_group/money_text
shot results-$i
wait 1200
shot climb-$i
tap exhibition/resultframe/continue_button
until exhibition/bottom 60000
wait 1000
read exhibition/top/fund_num
shot hangar-$i
wait 3000"
    done
  )
  at circle hangar-0
  before=$(shown circle fund_num 1)
  equal "energy at first" "$(stock circle energy)" 10
  for ((i = 1; i <= battles; ++i)); do
    at circle "battle-$i"
    tell circle finish
    at circle "hangar-$i"
    earned=$(shown circle money_text "$i")
    fund=$(stock circle fund)
    equal "fund after battle $i" "$(shown circle fund_num $((i + 1)))" "$fund"
    # A new level has a reward of its own.
    (($(stock circle level) > 1)) || equal "what battle $i brought" "$earned" $((fund - before))
    ((earned > 0)) || fail "battle $i brought nothing"
    equal "energy after battle $i" "$(stock circle energy)" $((10 - i))
    before=$fund
  done
  ends_well circle

  stop_host
  start_host circle
  play circle <<<"until exhibition/main 60000
wait 500
read exhibition/top/fund_num
shot next-day
wait 3000"
  at circle next-day
  equal "fund the next day" "$(shown circle fund_num 1)" "$before"
  equal "the host's fund the next day" "$(stock circle fund)" "$before"
  ends_well circle
}

# Many short battles in a row. Each has its own peak, a little higher or lower by chance; the lowest of the last five is
# hardly above that of the five up to the tenth.
rounds() {
  local times=${1:-20} first=10
  local -a peak
  lowest() { printf '%s\n' "${peak[@]:$1:5}" | sort -n | head -n 1; }
  start_host rounds
  tell rounds battles 3600
  play rounds < <(
    echo "$hangar"
    for ((i = 1; i <= times; ++i)); do
      echo "$fight
wait 500
shot $i
until hud/score/group/continue 60000
$home"
    done
  )
  for ((i = 1; i <= times; ++i)); do
    at rounds "$i"
    rm "$shots/rounds-$i.png"
    peak[i]=$(awk '/^VmHWM/ { print $2 }' "/proc/$client_pid/status")
    echo 5 >"/proc/$client_pid/clear_refs"  # the next peak counts from here
    tell rounds energy all 10
    tell rounds finish
  done
  ends_well rounds
  echo "peak in kB in each round: ${peak[*]}"
  ((times >= first + 5)) || return 0
  local early late
  early=$(lowest $((first - 4)))
  late=$(lowest $((times - 4)))
  ((late <= early * 105 / 100)) || fail "the peak grew from $early to $late kB in $((times - first)) rounds"
}

parts=()
for part in circle $(choose rounds ""); do
  (
    trap 'leave $? "$BASH_COMMAND"' EXIT
    "$part" "${@:2}"
  ) &
  parts+=($!)
done
for part in "${parts[@]}"; do wait "$part"; done

# The long form goes on with teams, events and trouble.
[[ ${PLAY:-} == short ]] || "$(dirname "$0")/battle_teams.sh" "$build"

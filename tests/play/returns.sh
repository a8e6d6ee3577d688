#!/bin/bash
# Breaks the line in the lobby, over and over; each time one tap leads back through the whole start-up. The memory must
# not grow: tests/play/returns.sh BUILD_FOLDER [TIMES]
source "$(dirname "$0")/lib.sh"
# Freed memory that the address sanitizer keeps for later is no leak.
export ASAN_OPTIONS=quarantine_size_mb=1:thread_local_quarantine_size_kb=64:${ASAN_OPTIONS:-}

times=${2:-$(choose 50 12)}
first=5  # by then everything has been loaded once
declare -a memory

cut() {
  memory[$1]=$(awk '/^VmRSS/ { print $2 }' "/proc/$client_pid/status")
  tell returns cut all
}

start_host returns
play returns < <(
  for ((i = 1; i <= times; ++i)); do
    echo "until exhibition/main 60000
tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
wait 1000
shot $i
until dialog 60000
tap dialog/yes"
  done
  echo "until exhibition/main 60000"
)
for ((i = 1; i <= times; ++i)); do
  meanwhile returns "$i" cut "$i"
  rm "$shots/returns-$i.png"
done
ends_well returns

echo "kB after each return: ${memory[*]}"
((times > first)) || exit 0
((memory[times] <= memory[first] * 105 / 100)) ||
  fail "the memory grew from ${memory[first]} to ${memory[times]} kB in $((times - first)) returns"

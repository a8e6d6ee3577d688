#!/bin/bash
# A new player is greeted, taught and let go. Only what is bright is tapped; three times the game ends on the way, and it
# goes on where it was: tests/play/newcomer.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"
source "$(dirname "$0")/lessons.sh"

start_host newcomer
taught newcomer

# Both start anew: nobody is taught twice.
stop_host
for one in Rookie AD; do
  grep -q "\"$one\"" "$work/host-newcomer/data/state.json" || fail "the host does not know of $one"
done
start_host newcomer
play newcomer <<'END'
until exhibition/main 60000
wait 1500
shot 60-known
tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
wait 1000
shot 61-own-tank
wait 1000
END
meanwhile newcomer 61-own-tank tell newcomer rank all 4
ends_well newcomer

play newcomer < <(laboratory)
ends_well newcomer

#!/bin/bash
# Kills the game at random moments between the icon and the hangar, over and over, and now and then the host as well.
# The next start works, and it is still the same player: tests/play/killed.sh BUILD_FOLDER [TIMES]
source "$(dirname "$0")/lib.sh"

times=${2:-$(choose 60 4)}
longest=6000  # milliseconds that a game lives
camp="until exhibition/main 60000
dismiss 1000"

start_host killed
# Whoever plays here is known by this.
play killed <<<"$camp"
ends_well killed
make_old "$work/old"

updated=0
for ((i = 1; i <= times; ++i)); do
  play killed --assets "$work/old" <<<"$camp
tap exhibition/main/scrollbar/next_button
wait 60000"
  sleep "$(printf '%d.%03d' $((RANDOM % longest / 1000)) $((RANDOM % 1000)))"
  kill -0 "$client_pid" || fail "the game ended by itself: $(tail -n 5 "$work/killed.log")"
  kill -KILL "$client_pid"
  wait "$client_pid" 2>/dev/null || true
  [[ ! -f $work/player-killed/cache/update.inf ]] || ((++updated))
  if ((i % 2 == 0)); then
    rm -rf "$work/player-killed/cache"  # so that there is something to fetch again
    kill -KILL "$host_pid"
    wait "$host_pid" 2>/dev/null || true
    # shellcheck disable=SC2086
    start_host killed $ports
  fi
done

play killed --assets "$work/old" <<<"$camp
shot alive
wait 3000"
at killed alive
tell killed players
wait_for 20 grep -q "^1 online" "$work/host-killed/out" || fail "nobody is there"
ends_well killed
# Whoever comes for the first time brings a device.
people=$(cat "$work"/host-killed/data/state.json* | grep -o '"device":\[[^]]*' | grep -o '"[0-9A-F]\{12\}"' | sort -u | wc -l)
((people == 1)) || fail "there are $people players"
[[ ! -f $work/player-killed/cache/update.inf ]] || fail "the update never ends"
echo "killed: $times times, $updated of them in an update"

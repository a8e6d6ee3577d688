#!/bin/bash
# Compares players and clans in every ranking, and takes the ways that the main screen offers to the season's leaders
# and to the running events: tests/play/rankings.sh BUILD_FOLDER [PART]
source "$(dirname "$0")/lib.sh"

# found NAME CLAN: the player of that name founds a clan, before any screen shows.
found() {
  mkfifo "$work/lines"
  : >"$work/console"
  "$build/karvo" --console --server "$lobby" --update "$updates" --data "$work/player-$1" <>"$work/lines" \
    >"$work/console" 2>&1 &
  local console=$!
  children+=("$console")
  wait_for 60 grep -q "^player: null -> {" "$work/console" || fail "nobody tells who plays"
  tell "$1" rank all 5
  wait_for 20 grep -q "player.rank_level" "$work/console" || fail "no rank: $(cat "$work/console")"
  echo "ARMY_CREAT_TYPE \"$2\" 3 3" >"$work/lines"
  wait_for 20 grep -q "ARMY_CREAT_TYPE succeeded" "$work/console" || fail "no clan: $(cat "$work/console")"
  kill "$console"
  wait "$console" 2>/dev/null || true
}

bar=exhibition/legion/leaderboard_bar
page=exhibition/legion/legion2d
# show VIEW NAME: taps it, and takes a picture of the page that it opens.
show() {
  echo "tap $1
gone waiting 60000
until $page 60000
wait 600
shot $2"
}

rankings() {
  echo "until exhibition/main 60000
dismiss 1500"
  show exhibition/main/scrollbar/legion_button 1-own-league
  if [[ ${PLAY:-} != short ]]; then
    show $bar/Small_Button_2 2-season
    show $bar/Small_Button_3 3-all-time
    for _ in {1..14}; do echo "drag 500 560 500 160 80
wait 700"; done
    echo "shot 4-its-end"
  fi
  show $bar/legion_button 5-clans
  [[ ${PLAY:-} == short ]] || show $bar/Small_Button_2 6-clans-of-the-season
  show $bar/Small_Button_1 7-clan-league
  echo "tap $page/legion_arena/arena_button
until legion_vs_legion_introduce 60000
wait 300
shot 8-leagues
key escape"
  show exhibition/top/back_button 9-back
}

compare() {
  start_host compare
  found compare "Iron Wolves"
  clock= play compare --metrics < <(rankings)
  ends_well compare
}

board=exhibition/main/main_season
main_screen() {
  start_host main_screen
  play main_screen <<END
until $board 60000
wait 1000
shot 1-leaders
$(choose "wait 10500" "tap $board/change_season_legion_button
wait 800")
shot 2-clans
tap $board/bar/season_scrollbar/button_02/season/legion_button_1
until exhibition/legion 60000
wait 1200
shot 3-the-clan
tap exhibition/top/back_button
until exhibition/main/billboard 60000
wait 800
shot 4-event
tap exhibition/main/billboard/go_button
until sale 60000
wait 1500
shot 5-sale
key escape
END
  at main_screen 2-clans
  tell main_screen active 5 0 50 3600
  tell main_screen active 8 0 80 3600
  ends_well main_screen
}

for part in ${2:-main_screen compare}; do "$part"; done

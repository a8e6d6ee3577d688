#!/bin/bash
# Goes the same way over and over: through the hangar, the garage, the upgrades, the laboratory, the paint and the
# showroom; through all pages of the clan screen; through the chat to a profile; through what pays and what costs; into a
# short battle and its results. Each for itself or, as `everything`, one after another in each round. The memory must not
# grow; frames that a player notices are listed: tests/play/rounds.sh BUILD_FOLDER [TIMES [WAY]]
source "$(dirname "$0")/lib.sh"
# Freed memory that the address sanitizer keeps for later is no leak.
export ASAN_OPTIONS=quarantine_size_mb=1:thread_local_quarantine_size_kb=64:${ASAN_OPTIONS:-}

times=${2:-$(choose 50 7)}
first=10  # by then everything has been loaded once
declare -a memory
weigh() { memory[$1]=$(awk '/^VmRSS/ { print $2 }' "/proc/$client_pid/status"); }
# median FIRST COUNT: of so many rounds.
median() { printf '%s\n' "${memory[@]:$1:$2}" | sort -n | sed -n "$((($2 + 1) / 2))p"; }

# From the main screen, and back to it; the number of the round changes what is chosen.
hangar() {
  echo "tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
wait 700
tap exhibition/bottom/scrollbar/garage_button
until exhibition/garage/use_buy_button 60000
wait 700
tap exhibition/garage/scrollbar/garage_button_0$(($1 % 2 + 2))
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
tap exhibition/garage/scrollbar/pattern_button_0$(($1 % 2 + 3))
wait 1000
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
wait 700"
}

page=exhibition/legion/legion2d
clans() {
  ((1 == $1)) && echo "tap exhibition/main/scrollbar/achievement_button
until $page/creat 60000
dismiss 300
tap $page/creat/name_text
type Wolves
tap $page/creat/comfirm
until $page/legion_list 60000
wait 500
tap exhibition/top/back_button
until exhibition/main 60000
wait 300"
  echo "tap exhibition/top/user_box/top_user_button
until $page 60000
wait 600
tap exhibition/legion/personal_bar/legion_button
until $page/legion_list 60000
wait 300
tap $page/legion_list/edit_button
until $page/creat 60000
wait 300
tap exhibition/top/back_button
until $page/legion_list 60000
wait 300
tap exhibition/legion/personal_bar/search_button
until $page/content_group/content/legion2d_list 60000
dismiss 300
tap 640 $((300 + $1 % 5 * 66))
until $page/legion_list 60000
wait 300
tap 640 400
gone $page/legion_list 60000
wait 500
tap exhibition/top/back_button
until $page/legion_list 60000
wait 300
tap exhibition/top/back_button
until $page/search 60000
wait 300
tap exhibition/top/back_button
until exhibition/main 60000
wait 500
tap exhibition/main/scrollbar/legion_button
until $page/season_list 60000
wait 600"
  for button in Small_Button_2 Small_Button_3 legion_button Small_Button_2 Small_Button_1; do
    echo "tap exhibition/legion/leaderboard_bar/$button
wait 600"
  done
  echo "tap exhibition/top/back_button
until exhibition/main 60000
wait 700"
}

# With a line in the chat, and by the own name in it to the profile.
chat=exhibition/exclamation/ChatUI/group
talks() {
  echo "tap exclamation_button/exclamation
until $chat/globle 60000
wait 300
tap $chat/legion
wait 600
tap $chat/globle
until $chat/news_text 60000
wait 300
tap $chat/news_text
type Round $1
key enter
wait 700
tap 1242 171
until $page/content/war_text 60000
wait 500
tap exhibition/top/back_button
until exhibition/main 60000
wait 700"
}

shops() {
  local tab option=exhibition/option store=exhibition/store
  echo "tap exhibition/top/store_button
until $store/cards/card_1 60000
wait 300
tap $store/tabs/tab_1
wait 300
tap $store/tabs/tab_2
wait 300
tap exhibition/top/back_button
until exhibition/main 60000
wait 500
tap exhibition/main/trophy
until exhibition/achievement 60000
wait 500
tap exhibition/top/back_button
until exhibition/main 60000
wait 500
tap exhibition/main/sign_in
until sign/group 60000
wait 300
key escape
gone sign 60000
tap exhibition/main/scrollbar/option_button
until $option/group/option_view_item/music_slider 60000
wait 300"
  for tab in language userinfo news others; do
    echo "try $option/personal_bar/${tab}_button
wait 400"
  done
  echo "tap exhibition/top/back_button
until exhibition/main 60000
wait 500"
}

clock_face=hud/top/top_bg/time_text
battles() {
  echo "tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
dismiss 700
tap exhibition/bottom/task_button
until task_dialog/group/task_list 60000
wait 300
key escape
gone task_dialog 60000
tap exhibition/bottom/scrollbar/battle_button
until exhibition/battle 60000
dismiss 500"
  # The first time one is led to the technologies, for the rank.
  ((1 == $1)) && echo "until hl_border 60000
wait 300
tap exhibition/battle/tech_equip/tech_list/active_1
until tech_equip 60000
wait 300
key escape
gone tech_equip 20000"
  echo "tap exhibition/battle/scrollbar/battle_button/battle_button
until hud 60000
hold w 1500
wait 1000
hold space 100
wait 300
read $clock_face
until hud/score/group/continue 60000
wait 300
tap hud/score/group/continue
until exhibition/resultframe 60000
wait 500
dismiss 700
try exhibition/resultframe/continue_button
until exhibition/bottom 60000
dismiss 1500
tap exhibition/top/back_button
wait 500
dismiss 500
try exhibition/top/back_button
until exhibition/main 60000
wait 500"
}

# Without any wait that nobody needs, but never so fast that a tap meets the waiting view; the one for a chosen tank or
# paint comes when the strip stands still, which a second or more is left for.
everything() {
  for way in hangar clans talks shops battles; do "$way" "$1"; done |
    sed -E 's/^(wait|dismiss) [0-9]{3}$/\1 250/; s/^tap /gone waiting 60000\n&/'
}

# go_round WAY: so many times.
go_round() {
  local log=$work/$1.log
  reads() { (($(grep -c "^$1: " "$log") >= $2)) || ! kill -0 "$client_pid" 2>/dev/null; }
  start_host "$1"
  tell "$1" battles 3600
  tell "$1" fighters 4
  size=${sizes[$1]:-640x360} play "$1" --metrics < <(
    echo "until exhibition/main 60000
wait 300
shot 0
dismiss 2000"
    for ((i = 1; i <= times; ++i)); do
      "$1" "$i"
      echo "read exhibition/top/fund_num
wait 300"
    done
  )
  meanwhile "$1" 0 tell "$1" rank all 4
  for ((i = 1; i <= times; ++i)); do
    if [[ $1 == everything || $1 == battles ]]; then
      wait_for 300 reads time_text "$i" || fail "$1 finds no battle in round $i: $(tail -n 5 "$log")"
      tell "$1" finish
    fi
    wait_for 300 reads fund_num "$i" || fail "$1 stands still in round $i: $(tail -n 5 "$log")"
    kill -0 "$client_pid" 2>/dev/null || break
    weigh "$i"
    tell "$1" energy all 10
    ((i % 10)) || echo "$1: ${memory[i]} kB after round $i"
  done
  ends_well "$1"
  echo "$1: kB after each round: ${memory[*]}"
  grep "^long" "$log"  # the last line names the longest
  # A single round may stand out by tens of MB that are free but still with the process: medians do not.
  local some=$(((times - first) / 2)) before after
  ((some <= 10)) || some=10
  ((some >= 3)) || return 0
  before=$(median $((first + 1)) $some) after=$(median $((times - some + 1)) $some)
  echo "$1: median of $some rounds: $before kB after round $first, $after kB at the end"
  ((after <= before * 103 / 100)) || fail "the memory grew from $before to $after kB in $((times - first - some)) rounds"
}

declare -A sizes=([clans]=1280x720 [everything]=320x180)
for way in ${3:-hangar clans $(choose talks "")}; do
  [[ $way == everything || $way == battles ]] && clock=
  go_round "$way"
done

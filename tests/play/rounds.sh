#!/bin/bash
# Goes the same way over and over: once through the hangar, the garage, the upgrades, the laboratory, the paint and the
# showroom, once through all pages of the clan screen, and once through the chat to a profile. The memory must not grow:
# tests/play/rounds.sh BUILD_FOLDER [TIMES [WAY]]
source "$(dirname "$0")/lib.sh"
# Freed memory that the address sanitizer keeps for later is no leak.
export ASAN_OPTIONS=quarantine_size_mb=1:thread_local_quarantine_size_kb=64:${ASAN_OPTIONS:-}

times=${2:-$(choose 50 7)}
first=5  # by then everything has been loaded once
declare -a memory
weigh() { memory[$1]=$(awk '/^VmRSS/ { print $2 }' "/proc/$client_pid/status"); }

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
until $chat/search_button 60000
wait 300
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

# go_round WAY: so many times.
go_round() {
  start_host "$1"
  play "$1" --size "${size[$1]}" < <(
    echo "until exhibition/main 60000
wait 300
shot 0
dismiss 2000"
    for ((i = 1; i <= times; ++i)); do
      "$1" "$i"
      echo "shot $i"
    done
  )
  meanwhile "$1" 0 tell "$1" rank all 4
  for ((i = 1; i <= times; ++i)); do
    meanwhile "$1" "$i" weigh "$i"
    rm "$shots/$1-$i.png"
  done
  ends_well "$1"
  echo "$1: kB after each round: ${memory[*]}"
  ((times <= first || memory[times] <= memory[first] * 105 / 100)) ||
    fail "the memory grew from ${memory[first]} to ${memory[times]} kB in $((times - first)) rounds"
}

declare -A size=([hangar]=640x360 [clans]=1280x720 [talks]=640x360)
for way in ${3:-hangar clans $(choose talks "")}; do go_round "$way"; done

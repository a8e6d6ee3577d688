#!/bin/bash
# A newcomer's whole life: taught, in battles of each kind, in the garage, the store and a clan, among friends, and in
# another language at last. Both sides start again after each day, and at each station the balances on the screen are the
# host's: tests/play/career.sh BUILD_FOLDER [DAY...]
source "$(dirname "$0")/lib.sh"

# station NAME: lines of the client's script that collect what was earned, read the balances, and wait until they are
# compared.
station() {
  echo "gone waiting 60000
dismiss 1500
read exhibition/top/fund_num
read exhibition/top/diamond_num
shot $1
wait 1500"
}
# agrees NAME: at that station, what was read is what the host knows.
agrees() {
  at career "$1"
  local known
  known=$(stock career fund diamonds | paste -sd' ')
  equal "fund and diamonds at $1" "$(shown career fund_num 1) $(shown career diamond_num 1)" "$known"
}

# A day is one run of both sides, with the client's script from standard input.
begins() {
  start_host career
  tell career battles 3600
  clock= play career --social-test
}
ends() {
  ends_well career
  stop_host
}

menu=exhibition/bottom/scrollbar
# What a screen opens with, as soon as one looks at it, is read, and its pictures have come.
calm="wait 300
gone waiting 60000
dismiss $(choose 2000 1000)
gone waiting 60000"
hangar="until exhibition/main 60000
dismiss 1500
tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
$calm"
back="tap exhibition/top/back_button"
# From a battle's results into the hangar.
on="tap exhibition/resultframe/continue_button
until exhibition/bottom 60000
$calm"

# fight KIND TAB: the first battle behind that tab of the list, up to its results.
fight() {
  echo "tap $menu/battle_button
until exhibition/battle 60000
$calm
try exhibition/battle/tab_button_0$2
wait 700
shot $1-list
tap exhibition/battle/scrollbar/battle_button/battle_button
until hud 60000
hold w $(choose 2500 500)
wait $(choose 1500 300)
hold space 100
wait $(choose 1500 300)
shot $1-battle
until hud/score/group/continue 60000
wait 500
shot $1-board
$results"
  station "$1-results"
}

battles() {
  local kinds=(alone team event) i
  kinds=("${kinds[@]:0:$(choose 3 1)}")
  begins < <(
    echo "$hangar"
    for i in "${!kinds[@]}"; do
      ((i == 0)) || echo "$on"
      fight "${kinds[i]}" $((i + 1))
    done
  )
  for one in "${kinds[@]}"; do
    at career "$one-battle"
    tell career finish
    agrees "$one-results"
  done
  ends
}

garage() {
  local buy=exhibition/garage/use_buy_button/buy_button upgrade=exhibition/garage/level/upgrade_use_buy_button
  begins <<END
until exhibition/main 60000
shot garage-promoted
wait 1000
$hangar
$(station garage-hangar)
tap $menu/garage_button
until exhibition/garage/scrollbar/garage_button_03 60000
$calm
tap exhibition/garage/scrollbar/garage_button_03
$calm
shot garage-tank
tap $buy
$(station garage-bought)
shot garage-on-its-way
wait 1500
tap $buy
until exhibition/garage/use_buy_button/use_button 60000
$(station garage-collected)
$back
until exhibition/bottom 60000
$calm
tap $menu/upgrade_button
until $upgrade/use_button 60000
$calm
tap $upgrade/use_button
until $upgrade/buy_button 60000
wait 600
shot garage-mechanics
tap $upgrade/buy_button
until $upgrade/use_button 60000
$(station garage-raised)
$back
until exhibition/bottom 60000
$calm
tap $menu/customize_button
until exhibition/garage 60000
$calm
tap exhibition/garage/scrollbar/pattern_button_03
$calm
shot garage-paint
tap $buy
$(station garage-painted)
$back
until exhibition/bottom 60000
$calm
tap exhibition/bottom/tech_button
until exhibition/technology 60000
$calm
tap exhibition/technology/scrollbar/tech_button_05
wait 900
tap exhibition/technology/content/buy_button
$(station garage-research)
$back
until exhibition/bottom 60000
$calm
tap $menu/battle_button
until avatar 60000
wait 700
key escape
until hl_border 60000
wait 700
shot garage-strip
tap exhibition/battle/tech_equip/tech_list/active_1
until tech_equip 60000
wait 700
shot garage-slots
tap tech_equip/group/content_group/content/tech_list_1
wait 1000
shot garage-equipped
key escape
gone tech_equip 20000
$(station garage-ready)
END
  at career garage-promoted
  tell career level all 6
  tell career rank all 5
  tell career bonus all 1 30000
  agrees garage-hangar
  agrees garage-bought
  meanwhile career garage-on-its-way tell career skip 1800
  for one in collected raised painted research ready; do agrees "garage-$one"; done
  ends
}

rewards() {
  local card=exhibition/store/cards/card_2
  begins <<END
until exhibition/main/sale_button 60000
wait 900
shot rewards-main
wait 1000
dismiss 2500
tap exhibition/main/sign_in
until sign/group/confirm 60000
wait 500
shot rewards-calendar
tap sign/group/confirm
until highlight/icon 60000
wait 500
shot rewards-signed
$(station rewards-after-signing)
$hangar
tap exhibition/bottom/task_button
until task_dialog/group/task_list 60000
wait 1000
shot rewards-challenges
tap task_dialog/group/task_list/bottom_btn
until task_dialog/group/task_list/finish_icon 60000
$(station rewards-after-challenge)
$back
until exhibition/main 60000
wait 1000
tap exhibition/main/sale_button/scrollbar/button_01/go_button
until sale/scrollbar/sale_list_item_1/sale_button1 60000
wait 600
shot rewards-offers
tap sale/scrollbar/sale_list_item_1/sale_button1/buy_button
until exhibition/garage 60000
$(station rewards-offered-tank)
tap exhibition/top/store_button
until $card 60000
wait 500
tap exhibition/store/tabs/tab_2
wait 800
shot rewards-store
tap $card/button
until exhibition/top/vip_icon 60000
$(station rewards-vip)
END
  tell career sale 1 4 80 3600
  at career rewards-main
  tell career bonus all 0 100
  tell career result all 77 30 170
  for one in after-signing after-challenge offered-tank vip; do agrees "rewards-$one"; done
  ends
}

company() {
  local page=exhibition/legion/legion2d chat=exhibition/exclamation/ChatUI/group friends=exhibition/exclamation/friend
  local team=exhibition/battle/scrollbar/battle_button
  begins <<END
until exhibition/main 60000
shot company-main
wait 1000
dismiss 2500
tap exhibition/main/scrollbar/achievement_button
until $page/creat/comfirm 60000
wait 500
tap $page/creat/name_text
type IronWolves
wait 300
shot company-form
tap $page/creat/comfirm
until $page/legion_list 60000
$(station company-clan)
wait 1000
shot company-members
$back
until exhibition/main 60000
dismiss 1500
tap exclamation_button/exclamation
until $chat/legion 60000
wait 500
tap $chat/legion
until $chat/news_text 60000
tap $chat/news_text
type Who comes along?
key enter
wait 1500
shot company-chat
tap 640 300
gone exhibition/exclamation 20000
$hangar
tap $menu/battle_button
until exhibition/battle 60000
$calm
tap exhibition/battle/tab_button_02
wait 700
tap $team/legion_team_button
until $team/legion_team/invite_button 5000
wait 300
tap $team/legion_team/invite_button
until $team/legion_team/team_member_4/name 60000
wait 500
shot company-team
tap $team/legion_team/team_join_battle
until hud 60000
wait 2500
shot company-battle
until hud/score/group/continue 60000
$results
$(station company-results)
$on
$back
until exhibition/main/fackbook_login_button 60000
wait 500
tap exhibition/main/fackbook_login_button
until dialog 10000
tap dialog/yes
until exhibition/main/fackbook_like_button 20000
wait 2500
tap exhibition/main/fackbook_like_button
until exhibition/main/fackbook_invite_button 20000
wait 2500
tap exhibition/main/fackbook_invite_button
until $friends/content_group/content/friend_button 20000
wait 1000
shot company-friends
tap $friends/content_group/content/friend_button/fund_button
until $friends/content_group/content/friend_button/time_bar 20000
key escape
$(station company-gift)
END
  at career company-main
  tell career rank all 5  # as for most of them it is already
  agrees company-clan
  tell career recruit all 9
  at career company-battle
  tell career finish
  agrees company-results
  agrees company-gift
  ends
}

# The game in French.
language() {
  local item=exhibition/option/group/option_view_item
  begins <<END
until exhibition/main 60000
dismiss 1500
tap exhibition/main/scrollbar/option_button
until exhibition/option/group/option_view_item/music_slider 60000
wait 500
shot language-sound
tap exhibition/option/personal_bar/language_button
until $item/confirm 60000
wait 500
tap $item/content_group/content/language_button_2
tap $item/confirm
wait 2000
until $item/confirm 60000
shot language-chosen
$back
until exhibition/main 60000
$(station language-main)
END
  agrees language-main
  ends
}

# The next start knows of everything.
morning() {
  begins <<END
until exhibition/main 60000
$(station morning-main)
$(choose "$hangar
$(station morning-hangar)" "")
END
  agrees morning-main
  [[ ${PLAY:-} == short ]] || agrees morning-hangar
  ends
}

lessons() {
  source "$(dirname "$0")/lessons.sh"
  start_host career
  taught career
  play career <<<"until exhibition/main 60000
shot 56-promoted
wait 1000"
  meanwhile career 56-promoted tell career rank all 4
  ends_well career
  play career < <(laboratory)
  ends_well career
  stop_host
}

for day in ${2:-$(choose "lessons garage battles rewards company language morning" "battles morning")}; do
  "$day"
  echo "$name: $day is over after $SECONDS s"
done

#!/bin/bash
# Taps twice wherever something is sold, and is to pay once: tests/play/double_taps.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"

# There the new levels and ranks are celebrated, one after another.
hangar="$hangar
dismiss 4000"

prepare() {
  tell shop level all 6
  tell shop rank all 5
  tell shop tech all 6 3
  tell shop bonus all 0 500
  tell shop bonus all 1 60000
  sleep 0.3
}

# twice NAME BUTTON: a double tap, and both balances before and after it.
twice() {
  echo "read exhibition/top/fund_num
read exhibition/top/diamond_num
shot $1-before
tap $2
wait 250
tap $2
wait 1500
shot $1-after
read exhibition/top/fund_num
read exhibition/top/diamond_num
dismiss 2500"
}

start_host shop
play newcomer <<END
until exhibition/main 60000
shot 1
wait 1000
END
meanwhile newcomer 1 prepare
ends_well newcomer

play player <<END
$hangar
tap exhibition/top/store_button
until exhibition/store/tabs/tab_2 60000
wait 500
tap exhibition/store/tabs/tab_2
wait 500
$(twice vip exhibition/store/cards/card_1/button)
tap exhibition/top/back_button
until exhibition/bottom 60000
wait 500
tap exhibition/bottom/scrollbar/garage_button
until exhibition/garage/use_buy_button 60000
wait 800
tap exhibition/garage/scrollbar/garage_button_03
wait 1500
$(twice tank exhibition/garage/use_buy_button/buy_button)
tap exhibition/top/back_button
until exhibition/bottom 60000
wait 500
tap exhibition/bottom/scrollbar/upgrade_button
until exhibition/garage/level/upgrade_use_buy_button 60000
wait 2500
$(twice upgrade "1137 540")
tap exhibition/top/back_button
until exhibition/bottom 60000
wait 500
tap exhibition/bottom/tech_button
until exhibition/technology 60000
wait 500
tap exhibition/technology/scrollbar/tech_button_05
wait 900
$(twice technology exhibition/technology/content/buy_button)
END
ends_well player

# Fund and diamonds: what each first tap costs.
mapfile -t seen < <(sed -n 's/^\(fund\|diamond\)_num: //p' "$work/player.log" | tr -d ,)
for one in "vip 0 15" "tank 12000 0" "upgrade 70 0" "technology 550 0"; do
  read -r name fund diamonds <<<"$one"
  equal "fund for the $name" $((seen[0] - seen[2])) "$fund"
  equal "diamonds for the $name" $((seen[1] - seen[3])) "$diamonds"
  seen=("${seen[@]:4}")
done

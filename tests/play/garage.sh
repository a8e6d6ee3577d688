#!/bin/bash
# Buys tanks and upgrades against the local host, with a picture at each step: tests/play/garage.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"

# owned FIELD: of the one player, as the host tells it: fund or diamonds.
owned() {
  local out=$work/host-garage/out lines
  lines=$(wc -l <"$out")
  tell garage players
  wait_for 10 bash -c "tail -n +$((lines + 1)) '$out' | grep -q ' online,'" || fail "the host does not answer"
  tail -n +$((lines + 1)) "$out" | sed -n "s/.* $1 \([0-9]*\).*/\1/p" | head -1
}

# costs FIELD AMOUNT: since the last call.
costs() {
  local now
  now=$(owned "$1")
  [[ $((before - now)) == "$2" ]] || fail "$1: $before became $now, which is not $2 less"
  before=$now
}

# What a newcomer cannot have yet, and one tank for less.
prepare() {
  tell garage level all 6
  tell garage rank all 2
  tell garage bonus all 1 30000
  tell garage sale 1 2 75 3600
  sleep 0.5
}

# There the new levels and ranks are celebrated, one after another.
hangar="$hangar
dismiss 4000"
buy=exhibition/garage/use_buy_button/buy_button
upgrade=exhibition/garage/level/upgrade_use_buy_button

# finish_level COUNT: buys a level of the selected component and pays the wait away, so often.
finish_level() {
  for ((i = 0; i < $1; ++i)); do
    echo "tap $upgrade/use_button
until $upgrade/buy_button 60000
wait 600  # sooner it would be the second half of a double tap
tap $upgrade/buy_button
until $upgrade/use_button 60000
wait 600"
  done
}

# The tank on sale can be driven at once; the next one is on its way for half an hour.
start_host garage
play player <<END
until exhibition/main 60000
shot 1-main
wait 1000
$hangar
shot 2-hangar
tap exhibition/bottom/scrollbar/garage_button
until $buy 60000
wait 1200
shot 3-sale
tap $buy
until exhibition/garage/use_buy_button/use_button 60000
wait 600
shot 4-lynx-in-use
wait 1000
dismiss 1500  # two tanks are an achievement, which brings more
tap exhibition/garage/scrollbar/garage_button_03
until $buy 60000
wait 1200
shot 5-bison
read exhibition/top/fund_num
tap $buy
wait 2500
shot 6-on-its-way
wait 2000
END
meanwhile player 1-main prepare
meanwhile player 2-hangar eval 'before=$(owned fund)'
meanwhile player 4-lynx-in-use costs fund 3000
meanwhile player 6-on-its-way eval 'before=$(shown player fund_num 1); costs fund 12000'
ends_well player
tell garage skip 1800

# It is collected and in use. Its mechanics do one thing at a time, and the higher levels take them minutes.
play player <<END
$hangar
tap exhibition/bottom/scrollbar/garage_button
until exhibition/garage/use_buy_button 60000
wait 800
tap exhibition/garage/scrollbar/garage_button_03
until $buy 60000
wait 1200
shot 7-collect
tap $buy
until exhibition/garage/use_buy_button/use_button 60000
wait 600
shot 8-bison-in-use
tap exhibition/top/back_button
until exhibition/bottom 60000
wait 800
tap exhibition/bottom/scrollbar/upgrade_button
until $upgrade/use_button 60000
wait 2500
shot 9-upgrade
$(finish_level 4)
tap $upgrade/use_button
until $upgrade/buy_button 60000
wait 800
shot 10-under-way
tap exhibition/garage/scrollbar/upgrade_button_02
until $upgrade/use_button 60000
wait 1200
tap $upgrade/use_button
until dialog 60000
wait 300
shot 11-refused
tap dialog/yes
until $upgrade/buy_button 60000
wait 1500
shot 12-back-to-it
read exhibition/top/diamond_num
tap $upgrade/buy_button
until $upgrade/use_button 60000
wait 1200
shot 13-finished
wait 2000
END
meanwhile player 13-finished eval 'before=$(shown player diamond_num 1); costs diamonds 1'
ends_well player

# All of it lasts.
stop_host
start_host garage
play player <<END
$hangar
shot 14-after-a-restart
tap exhibition/top/back_button
until exhibition/main 60000
dismiss 1000
tap exhibition/main/scrollbar/about_button
until exhibition/my_show_room 60000
wait 1200
shot 15-all-tanks
END
ends_well player

# The long form goes on with technologies and paint.
[[ ${PLAY:-} == short ]] || "$(dirname "$0")/paint.sh" "$build"

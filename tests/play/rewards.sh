#!/bin/bash
# What pays, against the local host: the calendar, a challenge, an achievement, levels and flashes, and that all of it is
# still so after both sides have started again: tests/play/rewards.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"

# One of the pop-ups in which the player reads of a new level or rank.
next_level="until level_up 60000
wait 200
tap level_up/group/bottom_btn
wait 100"

start_host rewards
play first <<END
until exhibition/main 60000
wait 300
tap exhibition/main/sign_in
until sign 60000
wait 200
shot 1-calendar
tap sign/group/confirm
until highlight/icon 60000
wait 300
shot 2-signed-in

# A battle that the player had left has ended: it brings three levels and two ranks, and meets the first challenge of
# each day.
$next_level
$next_level
$next_level
$next_level
$next_level
until task_dialog/group/task_list 60000
wait 250
shot 3-challenges
wait 1000
shot 4-challenges-grown
tap task_dialog/group/task_list/bottom_btn
until task_dialog/group/task_list/finish_icon 60000
until highlight/icon 60000
wait 300
shot 5-challenge-paid
tap task_dialog/group/close_button
until achievement_dialog 60000
wait 1300
shot 6-achievement
tap achievement_dialog/group/bottom_btn
until highlight/icon 60000
wait 300
shot 7-achievement-paid
END
at first 2-signed-in
tell rewards result all 77 30 170
ends_well first

stop_host
start_host rewards
mv "$work/player-first" "$work/player-second"
play second <<'END'
until exhibition/main 60000
# The other achievements of that battle still wait to be collected.
until dialog 60000
wait 200
tap dialog/yes
wait 300
tap exhibition/main/sign_in
until sign/group/content_group/content/sign_list_item/day_button/sign_icon 60000
wait 200
shot 1-still-signed
key escape
tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
wait 300
tap exhibition/bottom/task_button
until task_dialog/group/task_list/finish_icon 60000
wait 200
shot 2-still-collected
key escape

until level_up 60000
wait 200
shot 3-level
tap level_up/group/bottom_btn
wait 100
until level_up 60000
wait 200
shot 4-next-level
tap level_up/group/bottom_btn

# Three rewards at once flash for two and a half seconds each.
until highlight/icon 60000
wait 300
shot 5-flash
wait 2500
shot 6-flash
wait 2500
shot 7-flash
END
at second 2-still-collected
tell rewards level all 6
at second 4-next-level
for reward in '0 5' '1 250' '14 24'; do tell rewards bonus all "$reward"; done
ends_well second

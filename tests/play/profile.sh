#!/bin/bash
# Looks at profiles and changes the own one, against the local host: tests/play/profile.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"

clans=exhibition/legion
page=$clans/legion2d/content

start_host profile
play profile <<END
until exhibition/main 60000
dismiss 1500
tap exhibition/top/user_box/top_user_button
until $page/war_text 60000
wait 600
shot 1-own

# What others read
tap $page/top/signature_button
until avatar/group/nametext 60000
wait 600
tap avatar/group/nametext
type Home by dinner.
tap avatar/group/ok
gone avatar 60000
until $page/war_text 60000
wait 600
shot 2-signed

# The best player of all time, his clan, and back
tap exhibition/top/back_button
until exhibition/main 60000
wait 500
tap exhibition/main/scrollbar/legion_button
gone waiting 60000
until $clans/leaderboard_bar/Small_Button_3 60000
wait 600
tap $clans/leaderboard_bar/Small_Button_3
gone waiting 60000
wait 1000
tap 500 250
until $page/war_text 60000
wait 800
shot 3-the-best
tap $page/top/legiondetail_button
until $clans/legion2d/content_group 60000
wait 800
shot 4-his-clan
tap exhibition/top/back_button
until $page/war_text 60000
wait 800
shot 5-back
END
ends_well profile
# The host has taken it.
grep -q "Home by dinner." "$work"/host-profile/data/* || fail "the signature is lost"

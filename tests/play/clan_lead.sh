#!/bin/bash
# Leads a clan, hands it over to a second player, who speaks to the host in text alone, and is dismissed by him:
# tests/play/clan_lead.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"

start_host lead
speaker founder
tell lead rank all 5
hear founder "player.rank_level"
say founder USERINFO_CHANGE_TYPE '"Iron Ada" SE'
say founder ARMY_CREAT_TYPE '"Iron Wolves"' 3 3
clan=$(number founder army_id)
role=$(role_of founder)
hush

speaker friend
say friend USERINFO_CHANGE_TYPE '"Bolt" FI'

joins() {
  say friend ARMY_VIEW_TYPE "$clan" false
  say friend JOIN_ARMY_TYPE
}
dismisses() { say friend KCIK_MEMBER_TYPE "$role" '""'; }

page=exhibition/legion/legion2d
member=$page/content_group/content/legion2d_list1
# menu BUTTON SIZE: what the founder does with the other member.
menu() {
  echo "tap $member/edit_button
until $page/edit_$2 2000
tap $page/edit_$2/$1_button"
}
play founder <<END
until exhibition/main 60000
dismiss 1000
tap exhibition/top/user_box
until $page 60000
wait 500
tap exhibition/legion/personal_bar/legion_button
until $page/legion_list 60000
wait 500
shot 1-alone
until $member 20000
wait 300
shot 2-joined
tap $member/edit_button
until $page/edit_big 2000
wait 300
shot 3-menu
tap $page/edit_big/elevate_button
wait 1200
$(menu elevate big)
wait 1200
$(menu elevate big)
wait 1200
shot 4-leader
$(menu down big)
wait 1200
shot 5-lowered
$(menu elevate big)
wait 1200
$(menu elevate big)
until dialog/yes 5000
wait 300
shot 6-hand-over
tap dialog/yes
wait 1000
shot 7-handed-over
until $page/creat 20000
wait 500
shot 8-dismissed
END
meanwhile founder 1-alone joins
meanwhile founder 7-handed-over dismisses
ends_well founder
echo "$name: good"

#!/bin/bash
# Clans, against the local host: one is founded, others are looked for: tests/play/clans.sh BUILD_FOLDER [PART]
source "$(dirname "$0")/lib.sh"

own=exhibition/legion/legion2d
to_clan="until exhibition/main 60000
wait 500
tap exhibition/main/scrollbar/achievement_button"

# A name too short is refused; the clan is there after both sides have started again, and its diamonds with it.
found() {
  start_host found
  play first <<END
until exhibition/main 60000
wait 300
shot 1-main
dismiss 2500
$to_clan
until $own/creat/comfirm 60000
wait 500
shot 2-form
tap $own/creat/name_text
type Ir
tap $own/creat/comfirm
until dialog 60000
wait 200
shot 3-refused
tap dialog/yes
wait 200
tap $own/creat/name_text
type onWolves
tap $own/creat/type_centers
tap $own/creat/browse
until legionflagchoose 60000
wait 300
tap legionflagchoose/group/content_group/content/legion_flag_button_3
tap legionflagchoose/group/confirm
wait 300
shot 4-filled
read exhibition/top/diamond_num
tap $own/creat/comfirm
until $own/legion_list 60000
wait 1000
read exhibition/top/diamond_num
shot 5-own-clan
END
  meanwhile first 1-main tell found rank all 5
  ends_well first
  local diamonds
  mapfile -t diamonds < <(sed -n 's/^diamond_num: //p' "$work/first.log")
  ((diamonds[1] == diamonds[0] + 30)) || fail "the first clan brings ${diamonds[0]} to ${diamonds[1]} diamonds"
  stop_host
  start_host found
  mv "$work/player-first" "$work/player-again"
  play again <<END
$to_clan
until $own/legion_list 60000
wait 500
read $own/legion_list/legion_name_text
shot 1-still-there
END
  ends_well again
  grep -q "^legion_name_text: IronWolves" "$work/again.log" || fail "the clan has gone"
}

# Through the list of all clans into one of them, and back to where the list stood.
find_one() {
  start_host find
  play find <<END
until exhibition/main 60000
wait 500
tap exhibition/top/user_box/top_user_button
until exhibition/legion/personal_bar/search_button 60000
wait 800
tap exhibition/legion/personal_bar/search_button
until $own/content_group/content/legion2d_list 60000
dismiss 500
shot 1-all
drag 500 600 500 200 300
wait 1500
shot 2-scrolled
tap 500 500
until $own/legion_list 60000
wait 500
shot 3-clan
tap exhibition/top/back_button
until $own/search 60000
wait 500
shot 4-back
tap $own/search_text
type Iron
tap $own/search
wait 1000
shot 5-found
END
  ends_well find
}

for part in ${2:-found find_one}; do "$part"; done

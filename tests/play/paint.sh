#!/bin/bash
# A tank is painted, and its paint renewed before it wears off; a technology is researched, and takes the place of
# another: tests/play/paint.sh BUILD_FOLDER [OPTION OF KARVO...]
source "$(dirname "$0")/lib.sh"
options=("${@:2}")
# There the new levels and ranks are celebrated, one after another.
hangar="$hangar
dismiss 4000"

# stored TEXT: in what the host keeps of its players; it writes that when it ends.
stored() { grep -qF -- "$1" "$work/host-paint/data/state.json" || fail "the host does not keep $1"; }

# A newcomer gets on, and carries a technology already.
promote() {
  tell paint level all 6
  tell paint rank all 5
  tell paint tech all 6 3
  sleep 0.3
}
start_host paint
play paint "${options[@]}" <<END
until exhibition/main 60000
shot 0-newcomer
wait 1000
END
meanwhile paint 0-newcomer promote
ends_well paint

# The first visit shows a hint. Then: look, buy, wear.
play paint "${options[@]}" <<END
$hangar
tap exhibition/bottom/scrollbar/customize_button
until exhibition/garage 60000
wait 1000
shot 1-hint
dismiss 300
tap exhibition/garage/scrollbar/pattern_button_03
wait 1500
shot 2-look
tap exhibition/garage/use_buy_button/buy_button
wait 1000
shot 3-worn
tap exhibition/garage/pattern_decal/decal
wait 2500
shot 4-decals
tap exhibition/garage/scrollbar/pattern_button_03
wait 1500
tap exhibition/garage/use_buy_button/buy_button
wait 1000
shot 5-decal-worn
END
ends_well paint

# More than half of a week later.
tell paint skip 310000
play paint "${options[@]}" <<END
$hangar
until exhibition/bottom/pattern_cd_button 60000
shot 6-hangar
tap exhibition/bottom/pattern_cd_button
until pattern_decal_countdown 60000
wait 500
shot 7-countdown
tap pattern_decal_countdown/group/bottom_btn
wait 1000
shot 8-renewed
key escape
wait 500
shot 9-hangar
END
ends_well paint

# Research goes on while the game is closed; here a minute of it is watched to its end, or slept over.
play paint "${options[@]}" <<END
$hangar
tap exhibition/bottom/tech_button
until exhibition/technology 60000
wait 500
shot 10-laboratory
tap exhibition/technology/scrollbar/tech_button_03
wait 900
tap exhibition/technology/scrollbar/tech_button_05
wait 900
shot 11-marksman
tap exhibition/technology/content/buy_button
wait 1000
shot 12-research
wait $(choose 61000 100)
shot 13-done
END
at paint 12-research
tell paint skip 60
ends_well paint

play paint "${options[@]}" <<END
$hangar
tap exhibition/bottom/tech_button
until exhibition/technology 60000
wait 800
shot 14-collect
tap exhibition/technology/content/buy_button
wait 800
shot 15-collected
tap exhibition/technology/content/equip_button
until tech_equip 60000
wait 500
shot 16-slots
tap tech_equip/group/content_group/content/tech_list_5
wait 800
shot 17-exchanged
tap tech_equip/group/content_group/content/tech_list_5
wait 800
shot 18-unloaded
tap tech_equip/group/content_group/content/tech_list_5
wait 800
tap tech_equip/group/content_group/content/tech_list_1
wait 800
shot 19-full
END
ends_well paint

stop_host
stored '"model_id":[0,1],"is_using":[0,1]'
stored '"type":[5,1]'
echo "$name: good"

#!/bin/bash
# Offers lead to what is on sale, and the player's settings outlive the game: tests/play/options.sh BUILD_FOLDER [PART]
source "$(dirname "$0")/lib.sh"

# The offer slides in on the main screen, and its card leads to the tank in the garage.
offer() {
  start_host offer
  tell offer sale 1 2 80 3600
  tell offer sale 2 1 70 3600 3
  play offer <<'END'
until exhibition/main/sale_button 60000
wait 900
shot 1-main
tap exhibition/main/sale_button/scrollbar/button_01/go_button
until sale/scrollbar/sale_list_item_1/sale_button1 60000
wait 600
shot 2-offers
tap sale/scrollbar/sale_list_item_1/sale_button1/buy_button
until exhibition/garage 60000
wait 1000
shot 3-garage
END
  ends_well offer
}

kept() { [[ $(tr -d '\0' <"$work/player-settings/storage/localdata/$1" | tail -c "${#2}") == "$2" ]] || fail "$1 is not $2"; }

# The music at 57 %, and the game in Korean; the next start knows both.
settings() {
  start_host settings
  play settings <<'END'
until exhibition/main 60000
wait 500
tap exhibition/main/scrollbar/option_button
until exhibition/option/group/option_view_item/music_slider 60000
wait 500
drag 840 281 748 281 3000
wait 300
shot 1-music
tap exhibition/option/personal_bar/language_button
until exhibition/option/group/option_view_item/confirm 60000
wait 500
drag 640 430 640 230 300
wait 900
tap exhibition/option/group/option_view_item/content_group/content/language_button_9
tap exhibition/option/group/option_view_item/confirm
wait 2000
until exhibition/option/group/option_view_item/confirm 60000
shot 2-korean
tap exhibition/top/back_button
until exhibition/main 60000
wait 500
shot 3-main
END
  ends_well settings
  kept MUSIC_VOLUME 0.57
  kept LANGUAGE_CODE ko
  play settings <<'END'
until exhibition/main 60000
tap exhibition/main/scrollbar/option_button
until exhibition/option/group/option_view_item/music_slider 60000
wait 500
shot 4-next-start
END
  ends_well settings
  kept MUSIC_VOLUME 0.57
}

for part in ${2:-offer settings}; do "$part"; done

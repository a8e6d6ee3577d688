#!/bin/bash
# Buys VIP time in the store, at its price and by an offer, and finds the way there and back with too little money:
# tests/play/store.sh BUILD_FOLDER [PART]
source "$(dirname "$0")/lib.sh"

# has DIAMONDS: the host says it of the only player.
has() {
  tell store players
  wait_for 20 grep -q " diamonds $1 " "$work/host-store/out" || fail "not $1 diamonds: $(cat "$work/host-store/out")"
}

card=exhibition/store/cards/card_2

vip() {
  start_host store
  play store <<END
until exhibition/main 60000
wait 500
tap exhibition/top/store_button
until $card 60000
wait 500
shot 1-diamonds
tap exhibition/store/tabs/tab_2
wait 300
shot 2-vip
until $card/sale 60000
wait 300
shot 3-offer
wait 4000
tap $card/button
until exhibition/top/vip_icon 60000
wait 500
shot 4-at-full-price
until $card/sale 60000
wait 3500  # for the flash to end
tap $card/button
wait 1500
shot 5-by-the-offer
tap exhibition/store/cards/card_4/button
until dialog/yes 60000
wait 300
shot 6-too-dear
tap dialog/yes
wait 800
shot 7-ways-to-diamonds
tap exhibition/top/back_button
until exhibition/main 60000
END
  meanwhile store 2-vip tell store "bonus all 0 50"
  at store 2-vip
  tell store sale 15 2 50 3 1
  meanwhile store 4-at-full-price has 60
  tell store sale 15 2 50 3600 1
  meanwhile store 5-by-the-offer has 40
  ends_well store

  # Both have been away; the time goes on.
  stop_host
  start_host store
  play store <<'END'
until exhibition/main 60000
until exhibition/top/vip_icon 60000
wait 500
shot 8-next-start
END
  meanwhile store 8-next-start has 40
  ends_well store
}

# A tank that costs more than a newcomer has leads to the ways to its currency, and the way back to the garage.
purse() {
  start_host purse
  play purse <<'END'
until exhibition/main 60000
wait 500
tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
wait 800
tap exhibition/bottom/scrollbar/garage_button
until exhibition/garage/scrollbar/garage_button_02 60000
wait 1200
tap exhibition/garage/scrollbar/garage_button_02
wait 1200
tap exhibition/garage/use_buy_button/buy_button
until exhibition/store/cards/card_1 60000
wait 500
shot 1-too-dear
tap exhibition/top/back_button
until exhibition/garage 60000
wait 500
shot 2-garage
END
  ends_well purse
}

for part in ${2:-vip purse}; do "$part"; done

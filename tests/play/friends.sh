#!/bin/bash
# The social network with invented friends, against the local host: what it pays, the gifts of friends up to the day's
# most, and that both sides know it after a new start: tests/play/friends.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"

panel=exhibition/exclamation/friend
row=$panel/content_group/content/friend_button

# collect ROW...: the gifts of these rows, each as soon as the one before it has come.
collect() {
  for one; do
    echo "tap $row$one/fund_button"
    echo "until $row$one/time_bar 20000"
  done
}
has() { grep -qF -- "$2" "$work/$1" || fail "no \"$2\" in $1: $(tail -n 20 "$work/$1")"; }

start_host friends
play first --social-test <<END
until exhibition/main/fackbook_login_button 60000
wait 300
shot 1-login
tap exhibition/main/fackbook_login_button
until dialog 10000
tap dialog/yes
until exhibition/main/fackbook_like_button 20000
wait 2500
shot 2-like
tap exhibition/main/fackbook_like_button
until exhibition/main/fackbook_invite_button 20000
wait 2500
read exhibition/top/diamond_num
shot 3-friends
tap exhibition/main/fackbook_invite_button
until $row 20000
wait 1000
shot 4-ranking
tap $panel/invite
until highlight/icon 20000
wait 300
shot 5-invited
$(collect "" 1 2 3 4)
wait 3000
shot 6-collected
drag 1050 500 1050 250 2000
wait 1500
$(collect 5 6 7 8)
wait 500
shot 7-nearly
tap ${row}9/fund_button
until $panel/my_cd 20000
wait 500
shot 8-full
read $panel/my_cd
END
ends_well first
has first.log "diamond_num: 80" # 50 to begin with, 20 for the login and 10 for the like
account() { tr -d '\0' <"$(find "$work/player-$1" -name 'SOCIAL_TEST*')"; }
before=$(account first)

stop_host
start_host friends
mv "$work/player-first" "$work/player-second"
play second --social-test <<END
until exhibition/main/fackbook_invite_button 60000
tap exhibition/main/fackbook_invite_button
until $panel/my_cd 20000
wait 1000
shot 1-still-full
END
ends_well second
[[ $(account second) == "$before" ]] || fail "another account after a new start"

if [[ ${PLAY:-} != short ]]; then
  play second --social-test <<END
until exhibition/main/fackbook_invite_button 60000
tap exhibition/main/fackbook_invite_button
until $panel/my_cd 20000
tap $panel/facebook_logout
until dialog 10000
wait 300
shot 2-question
tap dialog/yes
until exhibition/main/fackbook_login_button 20000
wait 1000
shot 3-logged-out
END
  ends_well second
fi

# Without the option there is no trace of it.
mv "$work/player-second" "$work/player-plain"
play plain --trace-messages "$work/plain.messages" <<END
until exhibition/main 60000
wait 2000
shot main
END
ends_well plain
! grep -q Facebook "$work/plain.messages" || fail "a desktop asks for friends: $(grep Facebook "$work/plain.messages")"
echo "$name: good"

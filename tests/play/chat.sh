#!/bin/bash
# The chat, against the local host: talk, a report, the way to a player, to his clan and back, and the own clan's
# requests, challenges and teams: tests/play/chat.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"

start_host chat
speaker ada
tell chat rank all 5
hear ada "player.rank_level"
say ada USERINFO_CHANGE_TYPE '"Iron Ada" SE'
say ada ARMY_CREAT_TYPE '"Iron Wolves"' 2 3
clan=$(number ada army_id)
role=$(role_of ada)
tell chat recruit "$role" 2
say ada SET_ARMY_MODE_TYPE 2 2
hush
speaker boris
say boris USERINFO_CHANGE_TYPE '"Boris" FI'

# While the client stands still: a command, once the host has carried it out.
order() {
  local done
  done=$(orders_done)
  tell chat "$@"
  wait_for 30 has_done "$done"
}
orders_done() { grep -c "^done" "$work/host-chat/out" || true; }
has_done() { (($(orders_done) > $1)); }
talk() { for i in $(seq "$1" "$2"); do order say all "Line $i"; done; }
asks_to_join() {
  say boris ARMY_VIEW_TYPE "$clan" false
  say boris JOIN_ARMY_TYPE
}
challenge() {
  order challenge "$role"
  sleep "$(choose 6 1)" # a step a second
}

chat=exhibition/exclamation/ChatUI/group
page=exhibition/legion/legion2d
# The newest line's name, and the second of its buttons.
speaker_name="1100 171"
accept="1104 248"
play ada <<END
until exhibition/main 60000
dismiss 1500
until exclamation_button 20000
tap exclamation_button/exclamation
until $chat/globle 60000
wait 300
tap $chat/globle
wait 500
until $chat/news_text 60000
tap $chat/news_text
type Is anybody out there?
key enter
wait 700
shot 1-own-line
wait 1000
shot 2-fifty-lines

# Whoever reads further down is not moved; what stands there is reported.
drag 1070 600 1070 200 300
wait 1500
shot 3-reading
wait 1000
shot 4-still-there
tap $chat/report_button
until dialog/yes 20000
wait 300
shot 5-report
tap dialog/yes
gone dialog 20000
wait 500
shot 6-reported

tap $speaker_name
until $page/content/war_text 60000
wait 500
shot 7-player
tap $page/content/top/legiondetail_button
until $page/content_group 60000
wait 500
shot 8-his-clan
tap exhibition/top/back_button
until $page/content/war_text 60000
wait 300
tap exhibition/top/back_button
until exhibition/main 60000
wait 500

tap exclamation_button/exclamation
until $chat/legion 60000
wait 500
tap $chat/legion
until $chat/news_button 20000
wait 300
shot 9-clan
wait 1000
shot 10-request
tap $accept
gone waiting 20000
wait 500
shot 11-welcome
wait 1000
shot 12-challenge
wait 1000
shot 13-invitation
tap 1104 279
until exhibition/battle 60000
dismiss 1500
shot 14-team
END
meanwhile ada 1-own-line talk 1 51
meanwhile ada 3-reading talk 52 53
meanwhile ada 9-clan asks_to_join
meanwhile ada 11-welcome challenge
meanwhile ada 12-challenge order invite "$role" 9
ends_well ada
hear boris "player.has_join_army_bonus: 0 -> 1"

# The host knows exactly the lines that were in sight: neighbours, and neither the newest nor the oldest.
sed -n 's/.*abuse by role.*Line \([0-9]*\)$/\1/p' "$work/host-chat/out" | sort -n >"$work/reported"
first=$(head -n 1 "$work/reported")
last=$(tail -n 1 "$work/reported")
[[ $first ]] && ((first > 5 && last < 50)) || fail "reported: $(paste -sd' ' "$work/reported")"
diff <(seq "$first" "$last") "$work/reported" || fail "not the lines in sight"
echo "$name: lines $first to $last were reported"

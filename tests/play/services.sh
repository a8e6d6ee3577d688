#!/bin/bash
# The services of telephones and of the stores that sell the game, made believe, against the local host: each edition
# gets into the lobby, and a desktop notices nothing: tests/play/services.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"

start_host services

# enter NAME [OPTION...] <LINES: a player of text alone, as far as the lobby.
enter() {
  timeout 100 "$build/karvo" --console --server "$lobby" --update "$updates" --data "$work/player-$1" \
    --trace-services "$work/$1.trace" --trace-messages "$work/$1.messages" "${@:2}" >"$work/$1.out" 2>&1
}
has() { grep -qF -- "$2" "$work/$1" || fail "no \"$2\" in $1: $(tail -n 20 "$work/$1")"; }

# told NAME TEXT: waits for a line of that player, while its lines are written.
told() { wait_for 60 grep -qsF -- "$2" "$work/$1.out" || fail "no \"$2\" in: $(tail -n 12 "$work/$1.out")"; }

# Nothing is called and no mark is left, but battles count.
silent() {
  [[ -f $work/$1.trace && ! -s $work/$1.trace ]] || fail "a desktop calls: $(cat "$work/$1.trace")"
  marks=$(find "$work/player-$1" -name "*.dt" -o -name "last_guide.st")
  [[ -z $marks ]] || fail "a desktop leaves marks: $marks"
}
{
  told desktop "lobby "
  told desktop "player: null -> {"
  tell services result all 77 2 100
  told desktop "player.total_war_count: 0 -> 1"
} | enter desktop
has desktop.out "player.total_war_count: 0 -> 1"
silent desktop

# One store's login brings nothing at first. After a while the game sees that no screen of the store's is open, and asks
# again. It takes its time, so the others come meanwhile.
coolpad=com.vantorcoolpad.ane.CoolpadExtension
{
  echo "answer $coolpad CoolpadLogIn"
  wait_for 60 grep -qsF CoolpadLogIn "$work/coolpad.trace"
  echo "answer $coolpad CoolpadLogIn COOLPAD_LOGIN_STATUS" '{"errno":0,"data":{"open_id":"#{account}"}}'
  wait_for 90 grep -qsF "lobby " "$work/coolpad.out"
} | enter coolpad --device android-arm --bundle com.karvo.coolpad &
patient=$!
children+=("$patient")

# One of each kind in short: asked for its login at once, with and without it in time, and all others.
stores=(qihoo baidu mi wdj anzhi uc nearme vantor vivo dang am sogou huawei lenovo coolpad m4399)
for numbers in $(choose "1,2,3,4 5,6,7,8 9,10,11,12 13,14,16" "1,2,6"); do
  for number in ${numbers//,/ }; do
    store=${stores[number - 1]}
    echo "wait 100" | enter "$store" --device android-arm --bundle "com.karvo.$store" &
    entering[number]=$!
    children+=($!)
  done
  for number in ${numbers//,/ }; do
    store=${stores[number - 1]}
    wait "${entering[number]}" || fail "the edition of $store stays outside: $(tail -n 3 "$work/$store.out")"
    has "$store.out" "lobby "
    has "$store.messages" "\"account_type\":$number,"
  done
done

# The page of a web platform says who plays. And the host may ask how far the way to its servers is.
{
  told web "lobby "
  tell services ping all 2
  wait_for 30 grep -q "reaches .*:$(cut -d' ' -f2 <<<"$ports") in [0-9]* ms" "$work/host-services/out" ||
    fail "nobody measures the way to the battles"
} | enter web --device browser --bundle karvo-web
has web.trace 'page.eval ["document.URL"]'
has web.messages '"app_id":"karvo-web"'
known=$(cat "$work"/host-services/data/state.json* | grep -c '"O[0-9]\{6\}"' || true)
((known > 0)) || fail "the host does not know the platform's player"

# Telephones show the buttons that they have, and call the player back while the game is away.
away="deactivate
wait 500
activate
wait 500"
play android --device android-arm --bundle com.karvo.tanks --trace-services "$work/android.trace" <<END
until exhibition/main 60000
dismiss 1500
shot main
$away
tap exhibition/top/store_button
until exhibition/store/free_diamond 10000
wait 500
shot store
tap exhibition/store/free_diamond
wait 300
status com.zarn.anesdk.burstly.Burstly burstlyDidUpdateBalance 50
wait 3000
read exhibition/top/diamond_num
shot earned
wait 500
END
knows_of_diamonds() {
  tell services players
  grep -q " diamonds 100 " "$work/host-services/out"
}
has_earned() {
  wait_for 20 knows_of_diamonds || fail "the host knows of no diamonds earned"
}
meanwhile android earned has_earned
ends_well android
has android.trace 'com.example.NotificationManager.pushNotification ['
has android.trace 'com.example.NotificationManager.removeNotification [2,' # back again
has android.trace 'Burstly.showOfferWall ['
has android.log "diamond_num: 100"

# One battle each. The boards of the telephone's game service hear of it, one after the other and once. Beside it
# other editions show the buttons that they have.
tell services battles 3600
fight="until exhibition/main 60000
shot camp
dismiss 2500
tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
wait 1000
$first_battle
until hud 60000
wait 500
shot battle
until hud/score/group/continue 60000
wait 500
$results
wait 1500
shot results"
clock= play computer --trace-services "$work/computer.trace" <<<"$fight"
clock= seed=2 play phone --device android-arm --bundle com.karvo.tanks \
  --trace-services "$work/phone.trace" <<<"$fight"
# No key closes a dialog there.
seed=4 play ios --device ios --bundle com.karvo.tanks --trace-services "$work/ios.trace" <<END
until exhibition/main 60000
wait 1500
shot main
$away
END
seed=3 play store --device android-arm --bundle com.karvo.vivo <<END
until exhibition/main 60000
dismiss 1500
shot main
END
at phone camp
tell services result all 77 2 100 # so that there are scores at all
at computer battle
at phone battle
tell services finish
for one in computer phone ios store; do
  client_pid=${clients[$one]}
  ends_well "$one"
done
silent computer
awk '/\.reportScore / { if (pending++) wrong = 1; ++count }
  / ON_SUBMIT_SCORE_SUCCESS/ { if (!pending--) wrong = 1 }
  END { exit wrong || pending || count < 1 || count > 7 }' "$work/phone.trace" ||
  fail "the scores of a battle: $(grep -i score "$work/phone.trace")"
has ios.trace 'com.example.PushNotification.sendLocalNotification ['

# What a player buys is told to those who count it, and a sale that counts.
{
  told events "lobby "
  told events "player: null -> {"
  tell services bonus all 0 500
  tell services level all 14
  tell services rank all 5
  told events "player.money: 50 -> 550"
  told events "player.level: 1 -> 14"
  told events "player.rank_level: 1 -> 5"
  tell services sale 1 5 100 600
  wait_for 20 grep -qs "Sales_Promotion {" "$work/events.messages" || fail "no sale is told"
  echo "TANK_BUY_TYPE 5"
} | enter events --device android-arm --bundle com.karvo.tanks
has events.out "TANK_BUY_TYPE succeeded"
heard=$(sed -n 's/^com.example.AndroidFlurry.logEvent \["\([^"]*\)".*/\1/p' "$work/events.trace" |
  grep -x "Tank_.*\|Global_Sales_Promotion_Succeed\|Gems_spent" | paste -sd' ')
[[ $heard == "Tank_JACKAL Tank_JACKAL_purchase Global_Sales_Promotion_Succeed Gems_spent" ]] ||
  fail "a tank was bought, and this is told: $heard"

wait "$patient" || fail "a login that fails is not asked for again: $(tail -n 3 "$work/coolpad.out")"
has coolpad.messages '"account_type":15,'
calls=$(sed -n 's/.*\.\(CoolpadLogIn\|GetTopActivityName\) .*/\1/p' "$work/coolpad.trace" | paste -sd' ')
[[ $calls == "CoolpadLogIn GetTopActivityName CoolpadLogIn" ]] || fail "a login that fails leads to: $calls"
echo "$name: good"

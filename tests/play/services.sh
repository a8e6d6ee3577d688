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

echo "wait 500" | enter desktop
has desktop.out "lobby "
[[ -f $work/desktop.trace && ! -s $work/desktop.trace ]] || fail "a desktop calls: $(cat "$work/desktop.trace")"

# One of each kind in short: asked for its login at once, with and without it in time, and all others.
stores=(qihoo baidu mi wdj anzhi uc nearme vantor vivo dang am sogou huawei lenovo coolpad m4399)
for numbers in $(choose "1,2,3,4 5,6,7,8 9,10,11,12 13,14,15,16" "1,2,6,15"); do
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
has_earned() {
  tell services players
  wait_for 20 grep -q " diamonds 100 " "$work/host-services/out" || fail "the host knows of no diamonds earned"
}
meanwhile android earned has_earned
ends_well android
has android.trace 'com.example.NotificationManager.pushNotification ['
has android.trace 'com.example.NotificationManager.removeNotification [2,' # back again
has android.trace 'Burstly.showOfferWall ['
has android.log "diamond_num: 100"

play ios --device ios --bundle com.karvo.tanks --trace-services "$work/ios.trace" <<END
until exhibition/main 60000
dismiss 1500
shot main
$away
END
ends_well ios
has ios.trace 'com.example.PushNotification.sendLocalNotification ['

play store --device android-arm --bundle com.karvo.vivo <<END
until exhibition/main 60000
dismiss 1500
shot main
END
ends_well store
echo "$name: good"

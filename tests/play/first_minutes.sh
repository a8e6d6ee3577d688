#!/bin/bash
# Plays the first two minutes of a new player against the local host, with a picture at each step; and the same with
# a part of the network gone, or the window closed in the middle: tests/play/first_minutes.sh BUILD_FOLDER
source "$(dirname "$0")/lib.sh"

# Everything that can be tapped, until the game has been left.
tour() {
  start_host tour
  play tour <<'END'
wait 500
shot 1-splash
until loading 60000
wait 200
shot 2-loading
until exhibition/main 60000
wait 600
shot 3-main
tap exhibition/main/scrollbar/legion_button
until exhibition/legion/legion2d 60000
wait 500
shot 4-rankings
tap exhibition/top/back_button
until exhibition/main 60000
wait 500
tap exhibition/top/energy_layout/energybutton
until dialog 60000
wait 200
shot 5-energy
tap dialog/close
tap exhibition/main/scrollbar/next_button
until exhibition/bottom 60000
wait 1500
shot 6-hangar
drag 500 400 800 420 300
wait 300
shot 7-hangar-turned
tap exhibition/bottom/full_button
until exhibition/bottom/camera_button 60000
wait 300
shot 8-full-view
tap exhibition/bottom/camera_button
until dialog 60000
wait 200
shot 9-photo
tap dialog/yes
key escape
until exhibition/bottom/full_button 60000
wait 600
key escape
until exhibition/main 60000
wait 300
shot 10-main-again
END
  ends_well tour
  compgen -G "$work/player-tour/storage/photos/*.png" >/dev/null || fail "the photo is not there"
}

# An older installation fetches what has changed, behind a bar that moves.
downloads() {
  start_host downloads
  make_old "$work/old"
  play downloads --assets "$work/old" <<'END'
until loading 60000
wait 100
shot 1-bar
until exhibition/main 60000
shot 2-main
END
  ends_well downloads
  [[ -d $work/player-downloads/cache/assets ]] || fail "nothing was downloaded"
}

# outage NAME: what the player sees with a server gone, and that one tap brings the game back once it is there again.
outage() {
  play "$1" <<'END'
until dialog 60000
wait 300
shot 1-dialog
wait 10000
tap dialog/yes
until exhibition/main 60000
shot 2-back
END
}

updates_gone() {
  start_host spare
  local spare=$ports gone=$updates
  stop_host
  start_host updates_gone
  updates=$gone
  outage updates_gone
  # shellcheck disable=SC2086
  meanwhile updates_gone 1-dialog start_host spare $spare
  ends_well updates_gone
}

lobby_gone() {
  start_host lobby_gone
  stop_host
  outage lobby_gone
  # shellcheck disable=SC2086
  meanwhile lobby_gone 1-dialog start_host lobby_gone $ports
  ends_well lobby_gone
}

# The line breaks while the login is under way.
cut_at_login() {
  start_host cut_at_login
  tell cut_at_login delay 2000
  outage cut_at_login
  for ((i = 0; i < 400; ++i)); do
    [[ -f $shots/cut_at_login-1-dialog.png ]] && break
    tell cut_at_login cut all
    sleep 0.05
  done
  meanwhile cut_at_login 1-dialog tell cut_at_login delay 0
  ends_well cut_at_login
}

# The player closes the window: on the splash, while the lobby loads, as it opens, and in a dialog.
closed() {
  start_host closed
  local moment
  for moment in 'wait 500' 'until loading 30000' 'until exhibition 30000' 'until exhibition/main 30000' \
    $'until exhibition/main 30000\ntap exhibition/top/energy_layout/energybutton\nuntil dialog 3000'; do
    play closed <<<"$moment"$'\nquit'
    ends_well closed
  done
}

if (($# > 1)); then
  "${@:2}"
else
  # Each in a process of its own: they wait for different things.
  parts=()
  for part in tour downloads updates_gone lobby_gone cut_at_login closed; do
    (
      trap 'leave $? "$BASH_COMMAND"' EXIT
      "$part"
    ) &
    parts+=($!)
  done
  for part in "${parts[@]}"; do wait "$part"; done
fi

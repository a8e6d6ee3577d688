#!/bin/bash
source "$(dirname "$0")/lib.sh"
source /tmp/mis/newcomer.sh
export LP_NUM_THREADS=2
start_newcomer first
clock=
play first --metrics ${OPT:---size 640x360} < ${SCRIPT:-/tmp/mis/a.txt}
[ -n "${SIDE:-}" ] && source $SIDE
ends_well first
cat $work/first.log | tail -${LINES_:-30}
cp $work/host-first/out /tmp/mis/host.out

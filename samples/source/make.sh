#!/usr/bin/env bash
# Draws the pictures of the samples anew with a browser: photo, badge, the frames of the boat, and the page.
set -euo pipefail
cd "$(dirname "$0")"

# draw PAGE[#FRAME] WIDTH HEIGHT RESULT
draw() {
  chromium --headless --no-sandbox --disable-gpu --hide-scrollbars --force-device-scale-factor=1 \
    --default-background-color=00000000 --allow-file-access-from-files --virtual-time-budget=60000 \
    --window-size="$2,$3" --screenshot="$PWD/../$4" "file://$PWD/$1" 2>/dev/null
}

draw photo.html 960 640 photo.png
draw badge.html 320 320 badge.png
mkdir -p ../boat
for frame in {0..11}; do
  draw "badge.html#$frame" 160 160 "boat/frame-$(printf %02d $((frame + 1))).png"
done
draw layout.html 800 600 layout.png

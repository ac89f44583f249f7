#!/usr/bin/env bash
# installed.sh BUILD-FOLDER: an installed program, called by its link, finds what belongs to it.
set -euo pipefail
root=$(cd "$(dirname "$0")/.." && pwd)
prefix=$(mktemp -d)
trap 'rm -rf "$prefix"' EXIT
cmake --install "$1" --prefix "$prefix" >/dev/null

"$prefix/bin/trimwell" "$root/samples/badge.png" --format png-8 --preferences "$prefix/preferences" --out "$prefix/" --quiet
pngcheck -q "$prefix/badge.png"
folder=$(dirname "$(readlink -f "$prefix/bin/trimwell")")
diff -r "$root/presets" "$folder/Presets"
test -f "$folder/trimwell-window.so"

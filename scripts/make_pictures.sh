#!/usr/bin/env bash
# Draws the pictures and cursors of the dialogs into src/resources/PNGf. They are committed: run this after a change.
# Sizes are logical pixels; the files have twice as many. A picture that is all black takes the theme's text colour,
# any other must show on light and on dark.
set -euo pipefail
cd "$(dirname "$0")/.."
folder=src/resources/PNGf
mkdir -p $folder
accent='#3f7de5' # between the accents of the two themes
solid='fill="currentColor"'
area='fill="currentColor" stroke="none"'

# draw NAME WIDTH HEIGHT SVG [COLOUR [SCALE]]
draw() {
  rsvg-convert -z "${6:-2}" -o "$folder/$1.png" <<SVG
<svg xmlns="http://www.w3.org/2000/svg" width="$2" height="$3" color="${5:-#000}" fill="none" stroke="currentColor"
  stroke-width="1.4" stroke-linecap="round" stroke-linejoin="round">$4</svg>
SVG
}

# A picture and its form under the pointer.
tool() { draw "$1" 20 20 "$2"; draw "$1_C" 20 20 "$2" $accent; }
button() { draw "$1" 16 16 "$2"; draw "$1RO" 16 16 "$2" $accent; }

# A white rim keeps a cursor visible on any picture.
cursor() { draw "$1" 24 24 "<g color='#fff' stroke='#fff' stroke-width='3.6'>$2</g>$2"; }

# The glyphs of the slice badges become pixels of the preview, so they have scale 1. strip NAME WIDTH HEIGHT SVG
strip() { draw "$1" "$2" "$3" "<g stroke-width='1' stroke-linecap='square'>$4</g>" '#000' 1; }

# dots NAME ROW…: a strip given pixel by pixel; blanks only part its cells.
dots() {
  local name=$1 path='' y=0 x row
  shift
  for row in "${@// /}"; do
    for ((x = 0; x < ${#row}; x++)); do [ "${row:x:1}" != '#' ] || path+="M$x ${y}h1v1h-1z"; done
    y=$((y + 1))
  done
  strip "$name" ${#row} $y "<path $area d='$path'/>"
}

dropper="<path d='M10.6 6.4 4 13l-.5 2.3-.8 1.2.8.8 1.2-.8L7 16l6.6-6.6'/><path $solid d='m9.6 5 5.4 5.4m-3.9-4.5 2.7-2.7a2.12 2.12 0 0 1 3 3l-2.7 2.7z'/>"
tool ToolHand "<path d='M7 11V4.6a1.2 1.2 0 0 1 2.4 0V9 3.2a1.2 1.2 0 0 1 2.4 0V9 4.4a1.2 1.2 0 0 1 2.4 0v5.2-2.8a1.2 1.2 0 0 1 2.4 0v5.7c0 3.3-2.1 5.5-5.2 5.5-2.2 0-3.5-.9-4.6-2.6l-2.9-4.5a1.2 1.2 0 0 1 1.9-1.4z'/>"
tool ToolSliceSelect "<path d='M6.5 15.5h-3a1 1 0 0 1-1-1v-11a1 1 0 0 1 1-1h11a1 1 0 0 1 1 1v3M2.5 7.5h5v-5'/><path $solid stroke-width='1' d='m10 10 8 3.1-3.5 1.4-1.4 3.5z'/>"
tool ToolZoom "<circle cx='8.5' cy='8.5' r='5.7'/><path d='m12.8 12.8 4.5 4.5'/>"
tool ToolEyedropper "$dropper"
tool SlicesVisibility "<rect x='2.5' y='3.5' width='15' height='13' rx='1'/><path d='M2.5 8.5h15m-8 0v8'/>"

button LayerLockTransIcon "<rect x='2.5' y='2.5' width='11' height='11' rx='1.5'/><path $area d='M3 3h5v10h5V8H3z'/>"
button ShiftToWeb "<path d='m8 1.8 6.2 6.2L8 14.2 1.8 8z'/>"
button LayerLockIcon "<rect x='3.5' y='7.5' width='9' height='6' rx='1.2'/><path d='M5.5 7.5V5a2.5 2.5 0 0 1 5 0v2.5'/>"
button NewButton "<path d='M8 3v10M3 8h10'/>"
button TrashButton "<path d='M2.5 4.5h11m-7.5 0v-2h4v2m-6 0 .6 8.1a1 1 0 0 0 1 .9h4.8a1 1 0 0 0 1-.9l.6-8.1'/>"

box="<rect x='2.5' y='2.5' width='11' height='11' rx='2.2' stroke-width='1.2'/>"
draw ZoneOptimizedOff 16 16 "$box<circle cx='8' cy='8' r='2.4' stroke-width='1.2'/>"
draw ZoneOptimizedOver 16 16 "$box<circle cx='8' cy='8' r='2.4' stroke-width='1.2'/>" $accent
draw ZoneOptimizedOn 16 16 "<path $area fill-rule='evenodd' d='M4.7 2h6.6A2.7 2.7 0 0 1 14 4.7v6.6a2.7 2.7 0 0 1-2.7 2.7H4.7A2.7 2.7 0 0 1 2 11.3V4.7A2.7 2.7 0 0 1 4.7 2M8 5a3 3 0 0 0 0 6 3 3 0 0 0 0-6'/>"

warning="<path fill='#f2a91e' stroke='#f2a91e' stroke-width='2' d='m8 2.3 6.3 11.2H1.7z'/><path stroke='#2b2102' d='M8 6v3.6m0 2.5v.01'/>"
draw CLUTPaletteWarning 16 16 "$warning"
draw 16001 32 32 "<g transform='scale(2)'>$warning</g>"
draw 17042 16 16 "<g stroke-width='1.2'><circle cx='8' cy='8' r='6.4'/><ellipse cx='8' cy='8' rx='2.8' ry='6.4'/><path d='M1.6 8h12.8'/></g>"
draw 3500 16 16 "<rect $area x='1' y='1' width='14' height='14' rx='3.5'/><path stroke='#fff' stroke-width='1.7' d='m4.7 8.2 2.3 2.3 4.3-4.8'/>" $accent
draw 3501 16 16 "<rect x='1.5' y='1.5' width='13' height='13' rx='3' stroke-width='1'/>" '#8a8e97'

draw 19004 16 16 "<path d='M4 4v8'/><path $solid stroke-width='1' d='M12 4.2v7.6L6.7 8z'/>"
draw 19005 16 16 "<path d='M10 4 6 8l4 4'/>"
draw 19006 16 16 "<rect $area x='4' y='4' width='8' height='8' rx='1.2'/>"
draw 19007 16 16 "<path $solid stroke-width='1' d='M5 3.5v9L12.5 8z'/>"
draw 19009 16 16 "<path d='m6 4 4 4-4 4'/>"
draw 19010 16 16 "<path d='M12 4v8'/><path $solid stroke-width='1' d='M4 4.2v7.6L9.3 8z'/>"

link="<path d='M3 5.3V3.5a2.5 2.5 0 0 1 5 0v1.8m0 2.4v1.8a2.5 2.5 0 0 1-5 0V7.7m2.5-3.5v4.6' stroke-width='1.2'/>"
bracket="<path stroke-width='1' d='M1.5 5.5h6a2 2 0 0 1 2 2V11m0 18v3.5a2 2 0 0 1-2 2h-6'/><g transform='translate(4 13.5)'>$link</g>"
draw LinkIcon 16 40 "$bracket"
draw LinkIconRTL 16 40 "<g transform='matrix(-1 0 0 1 16 0)'>$bracket</g>"
draw SlicePaletteLinked 11 13 "$link"

# thumb NAME FILL RIM: the tip is the middle of the top edge.
thumb() {
  local look="fill='$2' stroke='$3' stroke-width='1'"
  draw "$1" 13 13 "<path $look d='m6.5 1 5.5 10.5H1z'/>"
  draw "$1Left" 13 13 "<path $look d='M6.5 1v10.5H.5z'/>"
  draw "$1Right" 13 13 "<path $look d='M6.5 1v10.5h6z'/>"
}
thumb ThumbBlack '#16171a' '#a0a4ad'
thumb ThumbWhite '#fff' '#55585f'

# Covers the lower right half of a swatch, inside its frame.
draw RemappedTransColorSwatch 13 13 "<clipPath id='half'><path d='M12 1v11H1z'/></clipPath><g clip-path='url(#half)' stroke='none'><path fill='#fff' d='M1 1h11v11H1z'/><path fill='#a0a0a3' d='M8 2h3v3H8zM5 5h3v3H5zM2 8h3v3H2zm6 0h3v3H8z'/></g><path stroke-width='.7' stroke-linecap='butt' d='M12 1 1 12'/>"

dots SliceDigitsSmall \
  '.##.. ..#.. .##.. .##.. ...#. ####. .##.. ####. .##.. .##..' \
  '#..#. .##.. #..#. #..#. ..##. #.... #.... ...#. #..#. #..#.' \
  '#..#. ..#.. ...#. ...#. .#.#. ###.. ###.. ...#. #..#. #..#.' \
  '#..#. ..#.. ..#.. ..#.. #..#. ...#. #..#. ..#.. .##.. #..#.' \
  '#..#. ..#.. .#... ...#. ####. ...#. #..#. ..#.. #..#. .###.' \
  '#..#. ..#.. #.... #..#. ...#. #..#. #..#. .#... #..#. ...#.' \
  '.##.. .###. ####. .##.. ...#. .##.. .##.. .#... .##.. .##..'
# Image, no image, table, layer, markup.
dots SliceTypesSmall \
  '######### ######### ######### ....#.... .....#...' \
  '#.......# #.#...#.# #...#...# ..#####.. ..#..##..' \
  '#.....#.# #..#.#..# #...#...# ######### .#..#..#.' \
  '#..#....# #...#...# ######### ..#####.. #...#...#' \
  '#.###.#.# #..#.#..# #...#...# ##..#..## .#..#..#.' \
  '######### #.#...#.# #...#...# ..##.##.. ..##..#..' \
  '######### ######### ######### ....#.... ...#.....'
dots SliceLinkSmall '.........' '.###.###.' '#.......#' '#.#####.#' '#.......#' '.###.###.' '.........'

# cells WIDTH PATH…: the paths side by side.
cells() {
  local width=$1 x=0 path
  shift
  for path; do
    echo "<path transform='translate($x)' d='$path'/>"
    x=$((x + width))
  done
}
strip SliceDigitsLarge 70 10 "<g stroke-width='1.2'>$(cells 7 \
  'M.6 3a2.4 2.4 0 0 1 4.8 0v4A2.4 2.4 0 0 1 .6 7z' \
  'M1.5 2 3.5.6v8.8' \
  'M.7 2.5C1 0 5.3 0 5.3 2.8c0 2-2.5 3.7-4.6 6.6h4.7' \
  'M.8 1.9C1.7-.1 5.2.3 5.2 2.6 5.2 4 4 4.6 3 4.6c3.4 0 3.2 4.8 0 4.8-1.2 0-1.9-.5-2.3-1.2' \
  'M4.5 9.4V.6L.6 6.5h4.9' \
  'M5 .6H1.3L.9 4.6C6.6 2 6.6 9.4 2.9 9.4c-1 0-1.7-.4-2.2-1.1' \
  'M4.6 1C2 0 .6 2 .6 5v2a2.4 2.4 0 0 0 4.8 0c0-3.5-4.2-3.3-4.8-.8' \
  'M.6.6h4.8L2 9.4' \
  'M3 4.6c-2.9 0-2.9-4 0-4s2.9 4 0 4c-3.2 0-3.2 4.8 0 4.8s3.2-4.8 0-4.8z' \
  'M1.4 9c2.6 1 4-1 4-4V3A2.4 2.4 0 0 0 .6 3c0 3.5 4.2 3.3 4.8.8')</g>"
page='M.5.5h11v9H.5z'
strip SliceTypesLarge 60 10 "$(cells 12 \
  "${page}M1 8l3-3.5L7 8l1.5-1.5L11 9M8.5 3.5h.01" \
  "${page}M4 3l4 4M8 3 4 7" \
  "${page}M.5 3.5h11M.5 6.5h11M4.5.5v9" \
  'M6 .7 11.2 3.5 6 6.3.8 3.5zM1.2 6.7 6 9.3l4.8-2.6' \
  'M3 2.5.8 5 3 7.5m6-5L11.2 5 9 7.5M7 1 5 9')"
strip SliceLinkLarge 12 10 "$(cells 12 'M4.5 2.5H3.5a2.9 2.5 0 0 0 0 5h1m3-5h1a2.9 2.5 0 0 1 0 5h-1M4 5h4')"

# The hot spots stand in src/framework/dialogs/cursors.cpp.
lens="<circle cx='9.5' cy='9.5' r='6.5' fill='#fff' fill-opacity='.45'/><path d='m14.5 14.5 6 6'/><path $area d='m16.5 15 5 5-1.5 1.5-5-5z'/>"
cursor 2006 "$lens<path d='M6.5 9.5h6m-3-3v6'/>"
cursor 2007 "$lens<path d='M6.5 9.5h6'/>"
cursor 2008 "$lens"
cursor 2017 "<g transform='translate(-1 1) scale(1.2)'>$dropper</g>"
cursor 2125 "<path $solid d='M3 3v12.5l3.6-3.6h5.3z'/><path d='M13.5 15.5h8v6h-8zm3.5 0v6'/>"

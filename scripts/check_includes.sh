#!/usr/bin/env bash
# Fails when a folder includes one that stands after it, or when the host includes the plug-in. The order is that of
# CMakeLists.txt, and inside these two folders the following.
set -euo pipefail
cd "$(dirname "$0")/.."
ui="context panes color_table output panels main_dialog"
host="window actions documents suites export command_line"
grep -rn '^#include "' platform api src host | awk -v ui="$ui" -v host="$host" '
  # The listed folder that a file belongs to: the one with the longest name.
  function folder_of(file,    name, found) {
    for (name in place)
      if (index(file, name "/") == 1 && length(name) > length(found)) found = name
    return found
  }
  function place_inner(outer, names, first,    name, i, n) {
    n = split(names, name, " ")
    for (i = 1; i <= n; i++) place[outer "/" name[i]] = first + i / 100
  }
  FILENAME != "-" {
    if (match($0, /^trimwell_folder\([^ )]+/)) place[substr($0, 17, RLENGTH - 16)] = ++count
    next
  }
  FNR == 1 {
    place_inner("src/ui", ui, place["src/ui"] - 1)  # what stands in src/ui itself may use them all
    place["host"] = ++count                         # what stands in host itself serves them all, but for main.cpp
    place_inner("host", host, count)
  }
  {
    split($0, part, /:[0-9]+:#include "|"/)
    included = folder_of(part[2]) != "" ? part[2] : "src/" part[2]
    user = folder_of(part[1]); used = folder_of(included)
    from_host = part[1] ~ /^host\//
    if (used != "" && (from_host && included ~ /^src\// ||
                       part[1] != "host/main.cpp" && place[used] > place[user])) {
      print part[1] " may not include " part[2]
      failed = 1
    }
  }
  END { exit failed }' CMakeLists.txt -

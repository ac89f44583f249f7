#!/usr/bin/env bash
# Fails when a folder includes one that CMakeLists.txt lists below it, or when the host includes the plug-in.
set -euo pipefail
cd "$(dirname "$0")/.."
grep -rn '^#include "' platform api src host | awk '
  # The listed folder that a file belongs to: the one with the longest name.
  function folder_of(file,    name, found) {
    for (name in place)
      if (index(file, name "/") == 1 && length(name) > length(found)) found = name
    return found
  }
  FILENAME != "-" {
    if (match($0, /^trimwell_folder\([^ )]+/)) place[substr($0, 17, RLENGTH - 16)] = ++count
    next
  }
  {
    split($0, part, /:[0-9]+:#include "|"/)
    included = folder_of(part[2]) != "" ? part[2] : "src/" part[2]
    user = folder_of(part[1]); used = folder_of(included)
    if (part[1] ~ /^host\// ? included ~ /^src\// && used != "" : used != "" && place[used] > place[user]) {
      print part[1] " may not include " part[2]
      failed = 1
    }
  }
  END { exit failed }' CMakeLists.txt -

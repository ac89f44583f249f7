#!/usr/bin/env bash
# Fails when a source file isn't formatted as .clang-format says. Other versions of the program format differently.
set -euo pipefail
cd "$(dirname "$0")/.."
find api host platform scripts src tests \( -name '*.cpp' -o -name '*.h' \) -print0 |
  xargs -0 -n 100 -P "$(nproc)" clang-format-14 --dry-run -Werror

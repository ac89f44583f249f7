#!/usr/bin/env bash
# Builds as packagers do, and as the search for damaged data does, and exports a sample with each program. ./test takes
# neither way. It needs `clang` and `libclang-rt-14-dev`, and half an hour of one core.
set -euo pipefail
cd "$(dirname "$0")/.."

# check FOLDER OPTION…
check() {
  cmake -B "$1" -G Ninja -DTRIMWELL_TESTS=OFF "${@:2}" >/dev/null
  cmake --build "$1"
  "$1/trimwell" samples/badge.png --preferences "$1" --out "$1/"
}

# The linker sees the whole program: it finds two classes with one name, and leaves out what nobody seems to use.
check build-linked -DCMAKE_BUILD_TYPE=None -DCMAKE_CXX_FLAGS='-flto=auto -Werror=odr'
# Each file alone, so that it must include what it needs.
CC=clang CXX=clang++ check build-clang -DCMAKE_BUILD_TYPE=Debug -DTRIMWELL_FILE_BY_FILE=ON -DTRIMWELL_FUZZING=ON

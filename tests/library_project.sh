#!/usr/bin/env bash
# library_project.sh BUILD-FOLDER: another project links the libraries as docs/library.md says. Its small example is built
# whole; of the large one only its own file is compiled, since all folders of the image library would be built again.
set -euo pipefail
root=$(cd "$(dirname "$0")/.." && pwd)
project=$1/library_project
mkdir -p "$project"
ln -sfn "$root" "$project/trimwell"
page=$root/docs/library.md

# blocks LANGUAGE: the code of all such blocks, each ending with a line "//".
blocks() { sed -n "/^\`\`\`$1\$/,/^\`\`\`\$/{s/^\`\`\`\$/\/\//;/^\`\`\`/!p}" "$page"; }
{
  echo 'cmake_minimum_required(VERSION 3.25)'
  echo 'project(card CXX)'
  blocks cmake | sed '$d'
  echo 'add_executable(meter meter.cpp)'
  echo 'target_link_libraries(meter PRIVATE messaging)'
} >"$project/CMakeLists.txt"
blocks cpp | awk '/^\/\/$/ && ++count == 2 { exit } { print }' >"$project/card.cpp"
{
  blocks cpp | sed -n '/messaging\/endpoints/,/^\/\/$/p'
  echo 'int main() { return AskMeter("hello").empty() ? 0 : 1; }'
} >"$project/meter.cpp"

cmake -S "$project" -B "$project/build" -G Ninja >/dev/null
nice cmake --build "$project/build" --target meter CMakeFiles/card.dir/card.cpp.o
mkdir -p "$project/run"
XDG_RUNTIME_DIR=$project/run "$project/build/meter"

#!/usr/bin/env bash
# library_project.sh BUILD-FOLDER: another project links the libraries as docs/library.md says. It has an `operator new` and
# targets with plain names of its own, is built for release, with unity builds on and warnings as errors, and has neither Qt
# nor what else only the program needs.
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
  echo 'add_compile_options(-Wall -Wextra -Wpedantic -Wshadow -Werror)'
  echo 'add_library(export own.cpp)'
  blocks cmake | sed '$d'
  echo 'target_link_libraries(card PRIVATE export)'
  echo 'add_executable(meter meter.cpp)'
  echo 'target_link_libraries(meter PRIVATE trimwell_messaging)'
} >"$project/CMakeLists.txt"
cat >"$project/own.cpp" <<'END'
#include <cstdlib>
#include <new>
void* operator new(std::size_t size) {
  if (void* block = std::malloc(size)) return block;
  throw std::bad_alloc();
}
void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, std::size_t) noexcept { std::free(block); }
END
{
  echo '#define main ShowCard'
  blocks cpp | sed '/messaging\/endpoints/,$d'
  cat <<'END'
#undef main
#include "webdoc/register_webdoc.h"
int main(int count, char** arguments) {
  if (ShowCard(count, arguments) != 0) return 1;
  RegisterWebDoc();
  const FilePath banner = MakeAbsoluteFilePath("banner.layers");
  SaveBanner(MakeCard(MakeAbsoluteFilePath("card.layers")), banner);
  WritePage(banner, MakeAbsoluteFilePath("page.html"));
}
END
} >"$project/card.cpp"
{
  blocks cpp | sed -n '/messaging\/endpoints/,/^\/\/$/p'
  echo 'int main() { return AskMeter("hello").empty() ? 0 : 1; }'
} >"$project/meter.cpp"

cmake -S "$project" -B "$project/build" -G Ninja -DCMAKE_BUILD_TYPE=Release \
  -DCMAKE_UNITY_BUILD=ON -DCMAKE_DISABLE_FIND_PACKAGE_{Qt6,PNG,JPEG,nlohmann_json}=ON >/dev/null
nice cmake --build "$project/build" --target meter card
rm -rf "$project/run"
mkdir "$project/run"
cd "$project/run"
XDG_RUNTIME_DIR=$PWD ../build/meter
../build/card first.layers
grep -q 'href="shop.html"' page.html
[ "$(identify images/*_01.gif | wc -l)" = 2 ] || { ls images; echo "the animation is gone"; exit 1; }

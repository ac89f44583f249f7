# Sourced by run, test and bench: installs what is missing and builds.
build_folder=${build_folder:-build}

# After a run with sudo, all of the build folder or a part of it can't be written to.
foreign=$(find "$build_folder" \( -type d -o -name '.ninja_*' \) ! -writable -print -quit 2>/dev/null || true)
if [ -w . ] && [ -n "$foreign" ]; then
  echo "$foreign belongs to $(stat -c %U "$foreign"): sudo rm -r $build_folder out" >&2
  exit 1
fi

# install PACKAGE…: Debian packages, only those that aren't there yet.
install() {
  local missing
  missing=$(comm -23 <(printf '%s\n' "$@" | sort -u) \
    <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' 2>/dev/null | sed -n 's/^installed //p' | sort -u))
  [ -n "$missing" ] || return 0
  if ! command -v apt-get >/dev/null; then  # all of it may be there, by other names
    trap "[ \$? = 0 ] || echo 'Is one of these missing here? As Debian calls them:' ${missing//$'\n'/ } >&2" EXIT
    return
  fi
  echo "Installing:" $missing >&2
  local as_root=()
  [ "$(id -u)" = 0 ] || as_root=(sudo)
  "${as_root[@]}" apt-get update -qq -o DPkg::Lock::Timeout=600
  # shellcheck disable=SC2086
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq -o DPkg::Lock::Timeout=600 --no-install-recommends $missing >/dev/null
}

build_packages=(g++ cmake ninja-build ccache mold pkg-config zlib1g-dev libdeflate-dev liblcms2-dev libxml2-dev libfontconfig-dev
  libxcb1-dev libpng-dev libisal-dev libjpeg62-turbo-dev nlohmann-json3-dev qt6-base-dev qt6-qpa-plugins qt6-wayland fonts-inter)

# configure: makes the build files. Those of a folder that was copied or renamed would go on building the old one.
configure() {
  local fresh=()
  [ ! -f "$build_folder/CMakeCache.txt" ] || is_configured_here || fresh=(--fresh)
  cmake --preset release -B "$build_folder" "${fresh[@]}" "${cmake_options[@]}" >/dev/null
}

is_configured_here() {
  [ -f "$build_folder/build.ninja" ] &&
    [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$build_folder/CMakeCache.txt")" -ef . ]
}

# build TARGET…: configures once, then builds; shows one line of progress on a terminal, and what went wrong.
build() {
  [ -w "$build_folder" ] || [ ! -x "$build_folder/trimwell" ] || return 0  # a read-only checkout is used as it is
  is_configured_here || configure
  local log status=0
  log=$(mktemp)
  NINJA_STATUS='[%f/%t] ' cmake --build "$build_folder" --target "$@" 2>&1 | tee "$log" | show_progress || status=1
  [ $status = 0 ] || grep -v '^\[[0-9]*/[0-9]*\] ' "$log" >&2 || true
  rm -f "$log"
  return $status
}

show_progress() {
  [ -t 2 ] || { cat >/dev/null; return; }
  local line
  while IFS= read -r line; do
    [[ ! $line =~ ^\[([0-9]+)/([0-9]+)\] ]] || printf '\rBuilding: %d of %d\033[K' "${BASH_REMATCH[@]:1}" >&2
  done
  printf '\r\033[K' >&2
}

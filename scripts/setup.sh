# Sourced by run and test: installs what is missing and builds.

# install PACKAGE…: Debian packages, only those that aren't there yet.
install() {
  local missing
  missing=$(comm -23 <(printf '%s\n' "$@" | sort -u) \
    <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' 2>/dev/null | sed -n 's/^installed //p' | sort -u))
  [ -n "$missing" ] || return 0
  echo "Installing:" $missing >&2
  local as_root=()
  [ "$(id -u)" = 0 ] || as_root=(sudo)
  "${as_root[@]}" apt-get update -qq -o DPkg::Lock::Timeout=600
  # shellcheck disable=SC2086
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq -o DPkg::Lock::Timeout=600 --no-install-recommends $missing >/dev/null
}

build_packages=(g++ cmake ninja-build ccache mold pkg-config zlib1g-dev liblcms2-dev libxml2-dev
  libpng-dev libjpeg62-turbo-dev nlohmann-json3-dev)

# build TARGET…: configures once, then builds; prints only what went wrong.
build() {
  [ -f build/build.ninja ] || cmake --preset release "${cmake_options[@]}" >/dev/null
  cmake --build build --target "$@" >build/build.log 2>&1 || { cat build/build.log >&2; return 1; }
}

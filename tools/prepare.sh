# Sourced by ./run, ./test and ./bench: installs what is missing, configures a preset, builds targets.
source "$(dirname "${BASH_SOURCE[0]}")/env.sh"

say() { printf '%s\n' "$*" >&2; }

install_packages() {
    local missing=()
    for package in $(cat "$root/tools/packages.txt"); do
        dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
    done
    command -v npm >/dev/null || missing+=(npm)
    [ ${#missing[@]} -eq 0 ] && return
    local as_root=()
    [ "$(id -u)" = 0 ] || as_root=(sudo)
    say "Installing: ${missing[*]}"
    "${as_root[@]}" apt-get update -qq
    DEBIAN_FRONTEND=noninteractive "${as_root[@]}" apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# build PRESET [TARGET...]
build() {
    local preset=$1
    shift
    install_packages
    # A folder that an earlier version set up with another compiler starts anew.
    if [ -z "${CXX:-}" ] && grep -qs 'COMPILER_ID "GNU"' "$root/build/$preset"/CMakeFiles/*/CMakeCXXCompiler.cmake; then
        rm -rf "$root/build/$preset/CMakeCache.txt" "$root/build/$preset/CMakeFiles"
    fi
    cmake --preset "$preset" >"$root/build/$preset.log" 2>&1 || { cat "$root/build/$preset.log" >&2; exit 1; }
    cmake --build "$root/build/$preset" ${1:+--target "$@"}
}

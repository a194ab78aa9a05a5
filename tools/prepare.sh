# Sourced by ./run, ./test and ./bench: installs what is missing, configures a preset, builds targets.
source "$(dirname "${BASH_SOURCE[0]}")/env.sh"

say() { printf '%s\n' "$*" >&2; }

# packages.txt names, above its empty line, what builds and runs the terminal, and below it what tests and pictures need as well.
# list_missing PACKAGE...
list_missing() {
    for package; do
        dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || printf '%s\n' "$package"
    done
}

install_packages() {
    local list=$root/tools/packages.txt needed useful missing known
    needed=$(list_missing $(sed '/^$/,$d' "$list"))
    useful=$(list_missing $(sed '1,/^$/d' "$list"))
    command -v npm >/dev/null || needed+=" npm"
    missing=$(echo $needed $useful)
    [ -n "$missing" ] || return 0
    local as_root=()
    if [ "$(id -u)" != 0 ]; then
        as_root=(sudo)
        if ! command -v sudo >/dev/null || ! sudo -p "Password of %u, to install $missing: " true; then
            say "An administrator has to install what is missing: apt-get install --no-install-recommends $missing"
            [ -z "${needed// }" ] || exit 1
            return 0
        fi
    fi
    "${as_root[@]}" apt-get update -qq || true # what was fetched before may do
    # One that this system doesn't know would hold back all the others; the build tells whether it does without.
    known=$(apt-cache pkgnames | grep -Fx "${missing// /$'\n'}" || true)
    say "Installing:" $known
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y -qq --no-install-recommends -o DPkg::Lock::Timeout=-1 $known >/dev/null
}

# build PRESET [TARGET...]
build() {
    local preset=$1
    shift
    install_packages
    mkdir -p "$root/build"
    # A folder that an earlier version set up with another compiler starts anew.
    if [ -z "${CXX:-}" ] && grep -qs 'COMPILER_ID "GNU"' "$root/build/$preset"/CMakeFiles/*/CMakeCXXCompiler.cmake; then
        rm -rf "$root/build/$preset/CMakeCache.txt" "$root/build/$preset/CMakeFiles"
    fi
    cmake --preset "$preset" >"$root/build/$preset.log" 2>&1 || { cat "$root/build/$preset.log" >&2; exit 1; }
    cmake --build "$root/build/$preset" ${1:+--target "$@"}
}

# Sourced by ./run and ./test: installs what is missing and builds one preset.

say() { printf '\033[1m== %s\033[0m\n' "$*"; }
stop() { printf '%s\n' "$*" >&2; exit 1; }

# install_packages [NAME ...]: those of packages.txt and the given ones, if any is missing.
install_packages() {
    local wanted missing=() as_root=()
    wanted=$(grep -v '^#' tools/packages.txt)
    for package in $wanted "$@"; do
        dpkg-query -W -f '${db:Status-Status}\n' "$package" 2>/dev/null | grep -qx installed || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    if [ "$(id -u)" -ne 0 ]; then
        command -v sudo >/dev/null || stop "Missing packages: ${missing[*]}
Install them as root (apt-get install ${missing[*]}), then start this again."
        as_root=(sudo)
    fi
    say "Installing ${missing[*]}"
    "${as_root[@]}" apt-get update -q || stop "The package lists can't be read. Is there a network?"
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -q --no-install-recommends "${missing[@]}" ||
        stop "Installing failed: ${missing[*]}"
}

# build PRESET TARGET... [-- CMAKE-OPTION...]
build() {
    local preset=$1 targets=()
    shift
    while [ $# -gt 0 ] && [ "$1" != -- ]; do targets+=("$1"); shift; done
    [ "${1:-}" = -- ] && shift
    say "Building ($preset)"
    cmake --preset "$preset" "$@" >build/configure.log 2>&1 || { cat build/configure.log; stop "Configuring failed"; }
    cmake --build --preset "$preset" --target "${targets[@]}" || stop "The build failed"
}

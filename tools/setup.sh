# Sourced by ./run and ./test: installs what is missing and builds one preset.

say() { printf '\033[1m== %s\033[0m\n' "$*"; }
stop() { printf '%s\n' "$*" >&2; exit 1; }

installed() { dpkg-query -W -f '${db:Status-Status}\n' "$1" 2>/dev/null | grep -qx installed; }
available() { apt-cache policy "$1" 2>/dev/null | grep -q 'Candidate: [^(]'; }

# first CHECK 'NAME|NAME...': the first of the names that passes the check.
first() {
    local name
    for name in ${2//|/ }; do "$1" "$name" && echo "$name" && return; done
    return 1
}

# install_packages [NAME ...]: those of packages.txt and the given ones, if any is missing.
install_packages() {
    local wanted name missing=() found=() unknown=() as_root=()
    command -v dpkg-query >/dev/null || return 0 # Another system: configuring names the library that it lacks.
    for wanted in $(grep -v '^#' tools/packages.txt) "$@"; do
        first installed "$wanted" >/dev/null || missing+=("$wanted")
    done
    [ ${#missing[@]} -eq 0 ] && return
    if [ "$(id -u)" -ne 0 ]; then
        command -v sudo >/dev/null || stop "Missing packages: ${missing[*]%%|*}
Install them as root (apt-get install ${missing[*]%%|*}), then start this again."
        as_root=(sudo)
    fi
    say "Installing ${missing[*]%%|*}"
    "${as_root[@]}" apt-get update -q || stop "The package lists can't be read. Is there a network?"
    for wanted in "${missing[@]}"; do
        if name=$(first available "$wanted"); then found+=("$name"); else unknown+=("$wanted"); fi
    done
    [ ${#unknown[@]} -eq 0 ] || stop "This release has no package named ${unknown[*]}"
    "${as_root[@]}" dpkg --configure -a # An interrupted installation is finished first.
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -q --no-install-recommends "${found[@]}" ||
        stop "Installing failed: ${found[*]}"
}

# build PRESET TARGET... [-- CMAKE-OPTION...]
build() {
    local preset=$1 targets=()
    shift
    while [ $# -gt 0 ] && [ "$1" != -- ]; do targets+=("$1"); shift; done
    [ "${1:-}" = -- ] && shift
    say "Building ($preset); the first time takes several minutes, and an interrupted build continues where it stopped"
    cmake --preset "$preset" "$@" >build/configure.log 2>&1 || { cat build/configure.log; stop "Configuring failed"; }
    NINJA_STATUS="[%p, %f of %t] " cmake --build --preset "$preset" --target "${targets[@]}" || stop "The build failed"
}

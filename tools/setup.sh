# Sourced by ./run and ./test: installs what is missing and builds one preset. Set `next` to what follows the build.

say() { printf '\033[1m== %s\033[0m\n' "$*"; }
stop() { printf '%s\n' "$*" >&2; exit 1; }
trap 'printf "\nInterrupted. The next start continues from here.\n" >&2; exit 130' INT

# failed WHAT: stops, and names a full disk, which the messages of compilers and packages hide.
failed() {
    local folder
    for folder in build /usr /var /tmp; do
        [ "$(df -Pm "$folder" | awk 'NR == 2 { print $4 }')" -ge 100 ] ||
            stop "$1: the disk that holds $(readlink -f "$folder") is full. Make room, then start this again."
    done
    stop "$1"
}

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
    local wanted name missing=() found=() unknown=() as_root=() options listed=true
    command -v dpkg-query >/dev/null || return 0 # Another system: configuring names the library that it lacks.
    for wanted in $(grep -v '^#' tools/packages.txt) "$@"; do
        first installed "$wanted" >/dev/null || missing+=("$wanted")
    done
    [ ${#missing[@]} -eq 0 ] && return
    if [ "$(id -u)" -ne 0 ]; then
        as_root=(sudo)
        { command -v sudo && sudo true; } >/dev/null || {
            for wanted in "${missing[@]}"; do found+=("$(first available "$wanted" || echo "${wanted##*|}")"); done
            stop "Packages are missing. Install them as root, then start this again: apt-get install ${found[*]}"
        }
    fi
    say "Installing ${#missing[@]} packages and what they need; then the build starts"
    # A source that can't be read matters only if one of the packages is then unknown.
    "${as_root[@]}" apt-get update -o APT::Update::Error-Mode=any || listed=false
    for wanted in "${missing[@]}"; do
        if name=$(first available "$wanted"); then found+=("$name"); else unknown+=("$wanted"); fi
    done
    if [ ${#unknown[@]} -gt 0 ]; then
        $listed || failed "The package lists could not be read. Is there a network?"
        stop "This release has no package named ${unknown[*]}"
    fi
    as_root+=(env DEBIAN_FRONTEND=noninteractive)
    options=(-y --fix-broken --no-install-recommends -o Dpkg::Progress-Fancy=1 -o DPkg::Lock::Timeout=300)
    "${as_root[@]}" dpkg --configure -a || true # Finishes an interrupted installation, and apt-get what this can't.
    "${as_root[@]}" apt-get install "${options[@]}" "${found[@]}" || {
        $listed || failed "The packages could not be downloaded. Is there a network?"
        failed "The packages could not be installed; the lines above say why"
    }
}

# build PRESET TARGET... [-- CMAKE-OPTION...]
build() {
    local preset=$1 targets=()
    shift
    while [ $# -gt 0 ] && [ "$1" != -- ]; do targets+=("$1"); shift; done
    [ "${1:-}" = -- ] && shift
    # Other systems give the compiler no version in its name.
    command -v clang++-19 >/dev/null || set -- "$@" -DCMAKE_C_COMPILER=clang -DCMAKE_CXX_COMPILER=clang++
    say "Building, which takes several minutes the first time; then $next"
    cmake --preset "$preset" "$@" >build/configure.log 2>&1 || {
        cat build/configure.log
        failed "Configuring failed; the lines above name what is missing. README.md lists the libraries."
    }
    NINJA_STATUS="[%p, %f of %t] " cmake --build --preset "$preset" --target "${targets[@]}" || failed "The build failed"
}

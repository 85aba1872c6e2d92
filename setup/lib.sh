# What `play`, `check` and `.ci/run` share. To be sourced by bash, from the project's top folder.

# install_packages [PACKAGE...]: installs those of setup/packages.txt and these others that are missing, and says which.
install_packages() {
    local package missing=() as_root=()
    while read -r package; do
        # Some come by another way, such as npm with a newer nodejs.
        command -v "$package" >/dev/null || missing+=("$package")
    done < <(LC_ALL=C comm -13 \
        <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' 2>/dev/null | sed -n 's/^installed //p' | LC_ALL=C sort -u) \
        <({ cat setup/packages.txt; (($# == 0)) || printf '%s\n' "$@"; } | LC_ALL=C sort -u))
    ((${#missing[@]})) || return 0

    if ! command -v apt-get >/dev/null; then
        # Whether another system has them, under names of its own, only the build can tell.
        compgen -G 'build/*/velmor' >/dev/null ||
            echo "There is no apt-get here. The build needs what Debian calls ${missing[*]}" >&2
        return 0
    fi
    ((EUID == 0)) || as_root=(sudo)
    echo "Installing ${missing[*]}"
    # One source that is gone, such as the installer's DVD, doesn't keep the others from having them. What was broken off
    # before, as by a closed terminal, is finished first: apt-get would refuse.
    "${as_root[@]}" sh -c 'export DEBIAN_FRONTEND=noninteractive
        apt-get update -q
        dpkg --configure -a </dev/null
        apt-get install -q -y --no-install-recommends "$@" </dev/null' \
        sh "${missing[@]}" >/dev/null && return
    # Not this script: what root builds, nobody else can build on.
    ((EUID == 0)) || echo "Where sudo won't, root can: apt-get install --no-install-recommends ${missing[*]}" >&2
    return 1
}

# build PRESET TARGET...: configures when that is due, then builds.
build() (
    local preset=$1 log home jobs fresh=() minutes="6 to 10"
    shift
    if ! mkdir -p "build/$preset" 2>/dev/null || [[ ! -w build/$preset ]]; then
        echo "build/$preset can't be written. If root built it, root can make it yours:" >&2
        echo "chown -R $(id -un) ${PWD@Q}/build" >&2
        return 1
    fi
    # Two at once would change what the other's compilers read. The lock (9) ends with this function's own shell;
    # no server that a compiler starts keeps it. Folders that can't be locked end with more than 1.
    exec 9<"build/$preset"
    flock -n 9 2>/dev/null || if (($? == 1)); then
        echo "Somebody builds build/$preset already. Waiting for that."
        flock 9
    fi
    if [[ -f build/$preset/CMakeCache.txt ]]; then
        home=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$preset/CMakeCache.txt")
        [[ $home -ef . ]] || fresh=(--fresh)  # the project has been moved
    fi
    # Without its cache a folder was left in the middle of being set up.
    if [[ ! -f build/$preset/build.ninja || ! -f build/$preset/CMakeCache.txt || CMakePresets.json -nt build/$preset/build.ninja ]] || ((${#fresh[@]})); then
        [[ $preset == play ]] && minutes="2 to 4"
        echo "Setting up build/$preset. The first build takes $minutes minutes."
        log=build/$preset/configure.log
        cmake --preset "$preset" "${fresh[@]}" >"$log" 2>&1 9<&- || { cat "$log"; return 1; }
    fi
    # A source takes up to 1 GB while it is compiled. Many laptops have less than that for each core.
    jobs=$(awk -v cores="$(nproc)" '/^MemAvailable:/ {
        fit = int($2 / 1e6)
        print fit < 1 ? 1 : fit < cores ? fit : cores }' /proc/meminfo || true)
    CMAKE_BUILD_PARALLEL_LEVEL=${CMAKE_BUILD_PARALLEL_LEVEL:-$jobs} \
        cmake --build --preset "$preset" --target "$@" 9<&-
)

# run_tests PRESET [OPTION...]: all test programs side by side, or those that ctest's options choose; each one's
# closing line, then the sum.
run_tests() {
    local preset=$1 result=0
    shift
    # Tests never touch what the player has stored.
    XDG_DATA_HOME=$PWD/build/$preset/user-data ctest --preset "$preset" -j "$(nproc)" "$@" || result=$?
    local log=build/$preset/Testing/Temporary/LastTest.log
    [[ -f $log ]] || return "$result"
    awk '
        /^[0-9]+\/[0-9]+ Testing: / { name = $3 }
        /^\[  PASSED  \] [0-9]+ test/ { passed += $4; here = $4 }
        /^\[  SKIPPED \] [0-9]+ test/ { skipped += $4 }
        /^\[  FAILED  \] [0-9]+ test/ { failed += $4; bad = $4 }
        /^Test time =/ {
            if (!here && !bad) { failed += 1; bad = 1 }  # ended without its closing line
            printf "%s: %d passed%s\n", name, here, bad ? ", " bad " failed" : ""
            here = 0; bad = 0
        }
        /^content: / { mistakes = mistakes "\n" $0 }
        END {
            printf "%d passed, %d failed\n", passed, failed
            # Much else fails with these.
            if (mistakes) print "Begin with what is wrong in content/:" mistakes
        }' "$log"
    return "$result"
}

# For ./run, ./test and install-packages: one line for each stage, which counts. The details go to a log that is named
# when something fails.
#
#   stage "Building" build/release/build.log cmake --build --preset release

# What build tools, apt and their like say about how far they are.
progress_of() {
    if [[ $1 =~ ^\[([0-9]+)/([0-9]+)\] ]]; then
        echo "${BASH_REMATCH[1]} of ${BASH_REMATCH[2]}"
    elif [[ $1 =~ ^dlstatus:[^:]*:([0-9]+) ]]; then
        echo "${BASH_REMATCH[1]} % downloaded"
    elif [[ $1 =~ ^pmstatus:[^:]*:([0-9]+) ]]; then
        echo "${BASH_REMATCH[1]} %"
    fi
}

# Shows how far the output of a stage is, and keeps it. 130 after Ctrl+C, as for commands that it ends.
count() { # TITLE LOG
    local title=$1 log=$2 line progress status=0
    trap 'status=130' INT # which builders catch, to end as after an error
    while IFS= read -r line; do
        printf '%s\n' "$line" >>"$log"
        if [ -t 1 ] && progress=$(progress_of "$line") && [ -n "$progress" ]; then
            printf '\r%s … %s\e[K' "$title" "$progress"
        fi
    done
    return $status
}

stage() { # TITLE LOG COMMAND…
    local title=$1 log=$2
    shift 2
    mkdir -p "$(dirname "$log")"
    : >"$log"
    printf '%s …' "$title"
    local status=0
    "$@" </dev/null 2>&1 | count "$title" "$log" || status=$?
    [ $status = 0 ] && printf '\n' && return
    [ $status = 130 ] && printf '\n' && exit 130
    printf ' failed\n'
    { grep -A16 -m1 -E '^(FAILED|CMake Error|E: |dpkg: error)' "$log" || tail -n 8 "$log"; } | cut -c1-200 | sed 's/^/    /'
    echo "All of it is in $log"
    return 1
}

# Prepares the build when there is none yet, or when the presets have changed: a build sees everything else itself.
configure() {
    local folder=build/release home
    # What was built in a folder of another name is of no use in this one.
    home=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' $folder/CMakeCache.txt 2>/dev/null || true)
    [ -z "$home" ] || [ "$home" -ef . ] || rm -rf $folder
    [ -e $folder/build.ninja ] && cmp -s CMakePresets.json $folder/presets.json && return
    stage "Preparing the build" build/configure.log cmake --fresh --preset release
    cp CMakePresets.json $folder/presets.json
}

#!/usr/bin/env bash
# scripts/fuzz.sh [SECONDS [NAME...]]: runs the programs of fuzz/, or only those named, for so many seconds (5 by default).
# The inputs that they find are kept in build/PRESET/fuzz/NAME/. An input that fails is written beside that folder.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
scripts/install.sh
preset=${PRESET:-release}
seconds=${1:-5}
names=("${@:2}")
((${#names[@]})) || mapfile -t names < <(basename -s .cpp fuzz/*.cpp)
scripts/build.sh "$preset" "${names[@]/#/fuzz_}"
export ASAN_OPTIONS=external_symbolizer_path=/usr/bin/addr2line:print_legend=0
for name in "${names[@]}"; do
  learned=build/$preset/fuzz/$name
  mkdir -p "$learned"
  # Each line of fuzz/NAME.seeds is an input to start from.
  [[ ! -f fuzz/$name.seeds ]] || split -l 1 "fuzz/$name.seeds" "$learned/seed-"
  "build/$preset/fuzz_$name" "$learned" -max_total_time="$seconds" -timeout=20 -print_funcs=0 \
    -artifact_prefix="$learned-" 2>"$learned.log" || { tail -n 60 "$learned.log" >&2; exit 1; }
  echo "$name: $(tail -n 1 "$learned.log")"
done

#!/usr/bin/env bash
# scripts/build.sh PRESET TARGET...: configures on the first call, then builds.
set -euo pipefail
cd "$(dirname "$0")/.."
preset=$1
shift
[[ -f build/$preset/build.ninja ]] || cmake --preset "$preset" >&2
cmake --build "build/$preset" --target "$@" >&2

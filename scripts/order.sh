#!/usr/bin/env bash
# scripts/order.sh: names each include that points up the README's tree, in which a folder uses only those before it.
set -euo pipefail
cd "$(dirname "$0")/.."
folders=$(sed -n '/^src\/engine\//,/^src\/host\//p' README.md | grep -oP '^ *\K([a-z\/]+\/( +|$))+' | xargs -n 1 |
  sed '/^src/!s|^|src/game/|')
grep -rn '^#include "' src | awk -F '[:"]' -v folders="${folders//$'\n'/ }" '
  function place(path,  i, found) {  # in the tree, of the innermost folder that holds it
    for (i = 1; i <= count; ++i)
      if (index(path, folder[i]) == 1 && length(folder[i]) > length(folder[found])) found = i
    return found
  }
  BEGIN { count = split(folders, folder, " ") }
  { included = ($4 ~ /^(engine|host)\// ? "src/" : "src/game/") $4 }
  place($1) < place(included) { print $1 ":" $2 ": " $4 " stands after it"; up = 1 }
  END { exit up }' >&2

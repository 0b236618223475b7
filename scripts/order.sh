#!/usr/bin/env bash
# scripts/order.sh: names each include of a header that stands in a later folder of the tree in CONTRIBUTING.md, each
# folder that the tree lacks, each source that stands in another folder than its header, and the rows of members that
# start/Members.cpp lacks.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
folders=$(sed -n '/^src\/mordane\//,/^   host\//p' CONTRIBUTING.md | grep -oP '^ +\K([a-z\/]+\/( +|$))+' | xargs -n 1 |
  sed 's|^|src/mordane/|')
grep -rn '^#include "' src | awk -F '[:"]' -v folders="${folders//$'\n'/ }" '
  function place(path,  i, found) {  # in the tree, of the innermost folder that holds it
    for (i = 1; i <= count; ++i)
      if (index(path, folder[i]) == 1 && length(folder[i]) > length(folder[found])) found = i
    return found
  }
  BEGIN { count = split(folders, folder, " ") }
  { included = "src/" $4 }
  !place($1) {
    sub("/[^/]*$", "", $1)
    if (!missing[$1]++) print $1 " is missing in the tree of CONTRIBUTING.md"
    wrong = 1
    next
  }
  place($1) < place(included) { print $1 ":" $2 ": " $4 " stands in a later folder of the tree"; wrong = 1 }
  END { exit wrong }' >&2

# These headers have their source in a later folder, since it calls what stands there. Every other source stands beside
# its header: a new line here is a decision.
apart='characters/Character.h     fight/Character.cpp
fight/battle/AttrManager.h fight/AttrManager.cpp
fight/battle/Battle.h      fight/Battle.cpp
fight/battle/FightBattleManager.h fight/FightBattleManager.cpp
foundation/GameDevice.h    presentation/GameDevice.cpp
foundation/GameMain.h      start/GameMain.cpp'
found=$(cd src/mordane && grep -r --include='*.cpp' '^#include "' . | sed 's|"mordane/|"|' | awk -F '[:"]' '
  { source = substr($1, 3); sources[source] = 1 }
  { name = source; sub(/.*\//, "", name); sub(/cpp$/, "h", name) }
  $3 ~ "(^|/)" name "$" { header[source] = $3 }
  END {
    for (source in header) {
      beside = header[source]
      sub(/h$/, "cpp", beside)
      if (!(beside in sources)) print header[source], source
    }
  }')
diff -b <(sort -b <<< "$apart") <(sort -b <<< "$found") >&2 ||
  { echo "Above are sources that stand apart from their headers (>), or no longer do (<)" >&2; exit 1; }

lost=$(grep -rhoP '^extern const Rows \K\w+' src | grep -vxFf <(grep -oP '\w+' src/mordane/start/Members.cpp) || true)
[[ -z $lost ]] || { echo "src/mordane/start/Members.cpp lacks ${lost//$'\n'/ }" >&2; exit 1; }

#!/bin/sh
# Types have no namespaces here, and two of one name would link without a word and then overwrite each other's
# memory. Only what stands in an unnamed namespace may share a name.
cd "$(dirname "$0")/.." || exit 1
find src services tests -name '*.h' -o -name '*.cpp' | xargs awk '
  FNR == 1 { depth = 0 }
  /^namespace.*\{$/ { depth++ }
  /^\}  \/\/ namespace/ { depth-- }
  depth == 0 && /^(struct|class|enum class|enum) [A-Za-z0-9]+( final)?( :[^:;][^;]*| (:.*)?\{.*)$/ || /^ENUMERATION\(/ && depth == 0 {
    name = $0
    sub(/^(struct |class |enum class |enum |ENUMERATION\()/, "", name)
    sub(/[^A-Za-z0-9].*/, "", name)
    if (name in home && home[name] != FILENAME) { print name " stands in " home[name] " and in " FILENAME; clashes++ }
    home[name] = FILENAME
  }
  END { exit clashes > 0 }'

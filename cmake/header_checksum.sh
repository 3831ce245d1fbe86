#!/usr/bin/env bash
# header_checksum.sh OUTPUT COMPILER [FLAG...] HEADER: a checksum of all that the header includes.
set -euo pipefail
output=$1
shift
"$@" -M | sed 's/^[^:]*://; s/\\$//' | xargs cat | sha256sum >"$output"

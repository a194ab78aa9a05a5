# Sourced by ./run, ./test and ./bench: settings for the compiler cache, so that every working copy shares it.
root=$(CDPATH= cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)
# The folder above, since paths that equal the base folder itself stay absolute.
export CCACHE_BASEDIR=$(dirname "$root") CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_PCH_EXTSUM=1 CCACHE_MAXSIZE=20G
# Never include_file_mtime: what was compiled while a header changed would be kept for the new header.
export CCACHE_SLOPPINESS=pch_defines,time_macros

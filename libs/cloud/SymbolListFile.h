#pragma once

#include "libs/cloud/ListMerge.h"

#include <optional>
#include <string>

// The lists in the bytes of a SymbolList.xml; none when they can't be read.
std::optional<NamedLists> ReadSymbolListFile(const std::string& bytes);
// The same file with other lists; all else in it stays. `theirs` is the file that has renamed or deleted some.
std::string ReplaceSymbolLists(const std::string& bytes, const NamedLists& lists, const std::string& theirs = {});

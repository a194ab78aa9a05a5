#pragma once

#include "libs/cloud/ListMerge.h"

#include <optional>
#include <string>

// The conditions in the bytes of an AlertList.xml, as one list; none when they can't be read.
std::optional<NamedLists> ReadAlertListFile(const std::string& bytes);
std::string WriteAlertListFile(const NamedLists& lists);

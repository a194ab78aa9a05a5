#pragma once

#include "libs/cloud/ListMerge.h"

#include <optional>
#include <string>

// The conditions in the bytes of an AlertList.xml, as one list; none when they can't be read.
std::optional<NamedLists> ReadAlertListFile(const std::string& bytes);
// Each condition goes on from where this program has watched it; new ones from where theirs has.
std::string ReplaceAlerts(const std::string& mine, const NamedLists& lists, const std::string& theirs);

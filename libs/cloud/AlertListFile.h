#pragma once

#include "libs/cloud/ListMerge.h"

#include <optional>
#include <string>

// The alerts in the bytes of an AlertList.xml as the user has set them, and those of them that were met; none when they
// can't be read.
std::optional<NamedLists> ReadAlertListFile(const std::string& bytes);
// Of a condition that was set in both programs, the later setting stays.
std::string ReplaceAlerts(const std::string& mine, const NamedLists& lists, const std::string& theirs);

#pragma once

#include <string>

// Two workspaces show the same page, and the other one has saved it: `stored` with what has changed here from `before`
// to `now`. Empty when the cells or their kinds have changed, so that nobody knows what belongs where.
std::string JoinPageChanges(const std::string& stored, const std::string& before, const std::string& now);

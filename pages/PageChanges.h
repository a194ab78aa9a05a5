#pragma once

#include <string>

// Two workspaces show the same page, and the other one has saved it: `now` with what has changed since `before` in
// `stored` alone, and with the drawings of both. Of a setting that both have changed, the last one stays. Empty when
// the tabs are others, or both have changed the cells or a chart's areas: the user must choose.
std::string JoinPages(const std::string& stored, const std::string& before, const std::string& now);

#pragma once

#include <string>

// Two workspaces show the same page, and the other one has saved it: `now` with the drawings of `stored`, less what was
// removed here since `before`. Empty when the pages differ in more than their drawings, and the user must choose.
std::string JoinDrawings(const std::string& stored, const std::string& before, const std::string& now);

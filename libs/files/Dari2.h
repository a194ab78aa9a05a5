#pragma once

#include <optional>
#include <string>

// Inflates gzip. Nothing for a damaged stream and for one that would take more than 64 MB.
std::optional<std::string> Dari2A(std::string_view source);

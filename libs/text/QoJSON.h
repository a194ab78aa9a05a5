#pragma once

#include <json/json.h>

#include <optional>
#include <string_view>

// Nothing when the text isn't JSON, or is nested too deeply.
std::optional<Json::Value> ParseJson(std::string_view text);

#pragma once

#include "libs/text/QoJSON.h"
#include "platform/text/string.h"

// JSON from pages, where anything may be missing or of another type: such a value reads as null, or as empty.
const Json::Value& MemberOf(const Json::Value& object, const char* name);
CString TextOf(const Json::Value& value); // of a text or a number
CString WritePageJson(const Json::Value& value); // on one line

#pragma once

#include "libs/qoTrade/Order.h"

#include <optional>

class CWnd;

// Files of prepared orders. One that the broker may have already stands in none.

constexpr auto BucketOrdersRoot = "QamOrdersFile";

CString AskForOrdersFile(CWnd& parent, bool opens); // in the user's folder of such files; empty: none chosen
bool SaveOrdersFile(const CString& path, const char* root, const std::vector<COrder>& orders);
std::optional<std::vector<COrder>> LoadOrdersFile(const CString& path, const char* root); // none: it isn't one

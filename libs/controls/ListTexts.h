#pragma once

#include "platform/res/texts.h"

// What the dialogs of lists and of their symbols say alike.
namespace list_text {

constexpr DialogText Code { 61511, "代碼" };
constexpr DialogText Name { 61512, "名稱" };
constexpr DialogText CloudLists { 61516, "雲端商品組合" };
constexpr DialogText NameIsTaken { 61517, "已經有這個名稱的組合。" };

}

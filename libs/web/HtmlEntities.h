#pragma once

#include <string_view>

// The character that "&name;" stands for in a page; 0: there is no such name.
char32_t CharacterOfEntity(std::string_view name);
// The one that "&#number;" stands for. Old editors mean their own characters by 128 to 159.
char32_t CharacterOfNumber(unsigned number);

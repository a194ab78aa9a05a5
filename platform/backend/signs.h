/*
 * A constant table tying the digits and the punctuation signs to the keys that give them. The
 * column in which a sign stands tells whether Shift is held; letters and space are absent.
 */
#pragma once

#include "platform/base/constants.h"

// What the keys of the American layout give, alone and with Shift.
constexpr struct {
    char plain;
    char shifted;
    // Digit keys carry the character code of their digit, so '1' and '!' both lead to '1'.
    int virtualKey;
} KeySigns[] = {
    { '1', '!', '1' },
    { '2', '@', '2' },
    { '3', '#', '3' },
    { '4', '$', '4' },
    { '5', '%', '5' },
    { '6', '^', '6' },
    { '7', '&', '7' },
    { '8', '*', '8' },
    { '9', '(', '9' },
    { '0', ')', '0' },
    { '-', '_', VK_OEM_MINUS },
    { '=', '+', VK_OEM_PLUS },
    { '[', '{', VK_OEM_4 },
    { ']', '}', VK_OEM_6 },
    { ';', ':', VK_OEM_1 },
    { '\'', '"', VK_OEM_7 },
    { '`', '~', VK_OEM_3 },
    { '\\', '|', VK_OEM_5 },
    { ',', '<', VK_OEM_COMMA },
    { '.', '>', VK_OEM_PERIOD },
    { '/', '?', VK_OEM_2 },
};

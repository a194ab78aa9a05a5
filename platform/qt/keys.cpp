/*
 * Translates keys both ways with the same tables. ToVirtualKey tries the keypad, the named keys,
 * the function keys and Latin letters, then the place on the keyboard and last the printed sign; 0
 * means that nothing fits. ToQtKey goes back from the virtual key alone, so what shares a virtual
 * key comes back as one Qt key.
 */
#include "platform/qt/keys.h"

#include "platform/backend/signs.h"

#include <string_view>

namespace {

struct KeyPair {
    int qt;
    int virtualKey;
};

// The first match counts in both directions, so the order matters: VK_TAB gives Key_Tab and not
// Key_Backtab, VK_RETURN gives Key_Return and not Key_Enter.
constexpr KeyPair NamedKeys[] = {
    { Qt::Key_Backspace, VK_BACK },
    { Qt::Key_Tab, VK_TAB },
    { Qt::Key_Backtab, VK_TAB },
    { Qt::Key_Clear, VK_CLEAR },
    { Qt::Key_Return, VK_RETURN },
    { Qt::Key_Enter, VK_RETURN },
    { Qt::Key_Shift, VK_SHIFT },
    { Qt::Key_Control, VK_CONTROL },
    { Qt::Key_Alt, VK_MENU },
    { Qt::Key_AltGr, VK_MENU },
    { Qt::Key_Pause, VK_PAUSE },
    { Qt::Key_CapsLock, VK_CAPITAL },
    { Qt::Key_Escape, VK_ESCAPE },
    { Qt::Key_Space, VK_SPACE },
    { Qt::Key_PageUp, VK_PRIOR },
    { Qt::Key_PageDown, VK_NEXT },
    { Qt::Key_End, VK_END },
    { Qt::Key_Home, VK_HOME },
    { Qt::Key_Left, VK_LEFT },
    { Qt::Key_Up, VK_UP },
    { Qt::Key_Right, VK_RIGHT },
    { Qt::Key_Down, VK_DOWN },
    { Qt::Key_Print, VK_SNAPSHOT },
    { Qt::Key_Insert, VK_INSERT },
    { Qt::Key_Delete, VK_DELETE },
    { Qt::Key_Super_L, VK_LWIN },
    { Qt::Key_Meta, VK_LWIN },
    { Qt::Key_Super_R, VK_RWIN },
    { Qt::Key_Menu, VK_APPS },
    { Qt::Key_NumLock, VK_NUMLOCK },
    { Qt::Key_ScrollLock, VK_SCROLL },
};

// The places of the main block, named after the American layout; rows start at these codes of the X keyboard.
constexpr struct {
    quint32 first;
    std::string_view keys;
} Rows[] = {
    { 10, "1234567890-=" },
    { 24, "QWERTYUIOP[]" },
    { 38, "ASDFGHJKL;'`" },
    { 51, "\\ZXCVBNM,./" },
};

int FromSymbol(int key)
{
    if (key >= 'A' && key <= 'Z')
        return key;
    for (auto& sign : KeySigns)
        if (key == sign.plain || key == sign.shifted)
            return sign.virtualKey;
    return 0;
}

// Needs the keypad modifier to be set, as a 5 has the same Qt key in both places. 0 sends Enter,
// arrows and the like on to the named keys.
int FromKeypad(int key)
{
    if (key >= Qt::Key_0 && key <= Qt::Key_9)
        return VK_NUMPAD0 + key - Qt::Key_0;
    switch (key) {
    case Qt::Key_Asterisk:
        return VK_MULTIPLY;
    case Qt::Key_Plus:
        return VK_ADD;
    case Qt::Key_Minus:
        return VK_SUBTRACT;
    case Qt::Key_Period:
    case Qt::Key_Comma:
        return VK_DECIMAL;
    case Qt::Key_Slash:
        return VK_DIVIDE;
    }
    return 0;
}

}

int ToVirtualKey(const QKeyEvent& event)
{
    auto key = event.key();
    if (event.modifiers() & Qt::KeypadModifier)
        if (auto found = FromKeypad(key))
            return found;
    for (auto& named : NamedKeys)
        if (named.qt == key)
            return named.virtualKey;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24)
        return VK_F1 + key - Qt::Key_F1;
    if (key >= 'A' && key <= 'Z')
        return key;
    // Reached by keys that print no Latin letter. On a Cyrillic layout code 24 is place 0 of the
    // second row and gives Q. The subtraction is unsigned and wraps below the row's start, hence
    // the check against first.
    for (auto& row : Rows)
        if (auto place = event.nativeScanCode() - row.first;
            event.nativeScanCode() >= row.first && place < row.keys.size())
            return FromSymbol(row.keys[place]);
    return FromSymbol(key);
}

int ToQtKey(int virtualKey)
{
    for (auto& named : NamedKeys)
        if (named.virtualKey == virtualKey)
            return named.qt;
    if (virtualKey >= VK_F1 && virtualKey < VK_F1 + 24)
        return Qt::Key_F1 + virtualKey - VK_F1;
    if (virtualKey >= VK_NUMPAD0 && virtualKey <= VK_NUMPAD9)
        return Qt::Key_0 + virtualKey - VK_NUMPAD0;
    switch (virtualKey) {
    case VK_MULTIPLY:
        return Qt::Key_Asterisk;
    case VK_ADD:
        return Qt::Key_Plus;
    case VK_SUBTRACT:
        return Qt::Key_Minus;
    case VK_DECIMAL:
        return Qt::Key_Period;
    case VK_DIVIDE:
        return Qt::Key_Slash;
    }
    for (auto& sign : KeySigns)
        if (sign.virtualKey == virtualKey)
            return sign.plain;
    // Letters have the same code on both sides; a key that no table knows passes through unchanged
    // too.
    return virtualKey;
}

/*
 * Keeps accelerator tables on the heap and turns a key message into the WM_COMMAND of the first
 * entry that matches it. Whoever creates a table owns it until DestroyAcceleratorTable, and a list
 * got from GetAcceleratorKeys ends with it.
 */
#include "platform/win/accel.h"

struct AcceleratorData {
    std::vector<AcceleratorTemplate> keys;
};

HACCEL CreateAcceleratorTable(std::vector<AcceleratorTemplate> keys)
{
    return new AcceleratorData { std::move(keys) };
}

BOOL DestroyAcceleratorTable(HACCEL table)
{
    delete table;
    return table != nullptr;
}

const std::vector<AcceleratorTemplate>& GetAcceleratorKeys(HACCEL table)
{
    static const std::vector<AcceleratorTemplate> none;
    return table ? table->keys : none;
}

namespace {

// As an open list wants Escape.
bool IsWantedByControl(const MSG& key)
{
    return SendMessage(key.hwnd, WM_GETDLGCODE, key.wParam, reinterpret_cast<LPARAM>(&key)) & DLGC_WANTMESSAGE;
}

}

BOOL TranslateAccelerator(HWND window, HACCEL table, const MSG* message)
{
    bool isKey = message->message == WM_KEYDOWN || message->message == WM_SYSKEYDOWN;
    bool isCharacter = message->message == WM_CHAR || message->message == WM_SYSCHAR;
    if (!table || (!isKey && !isCharacter))
        return FALSE;
    constexpr int Modifiers = FSHIFT | FCONTROL | FALT;
    auto held = (GetKeyState(VK_SHIFT) < 0 ? FSHIFT : 0) | (GetKeyState(VK_CONTROL) < 0 ? FCONTROL : 0)
        | (GetKeyState(VK_MENU) < 0 ? FALT : 0);
    for (auto& key : table->keys) {
        bool isVirtual = key.modifiers & FVIRTKEY;
        // A character has its shift in itself.
        auto wanted = key.modifiers & (isVirtual ? Modifiers : FALT);
        // The held keys must match exactly: a virtual key entry with FCONTROL alone ignores
        // Ctrl+Shift. A character entry compares only Alt.
        if (isVirtual != isKey || key.key != message->wParam || wanted != (isVirtual ? held : held & FALT))
            continue;
        // Asked only once an entry matches; FALSE leaves the message for the caller to dispatch to
        // the control.
        if (IsWantedByControl(*message))
            return FALSE;
        // The handler runs before this returns and may destroy the table, so nothing of it is read
        // afterwards.
        SendMessage(window, WM_COMMAND, MAKEWPARAM(static_cast<int>(key.command & 0xFFFF), 1));
        return TRUE;
    }
    return FALSE;
}

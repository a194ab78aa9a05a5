/*
 * Turns accelerator keys into readable text and keeps that text by command. Taking over a table
 * drops the old one, then walks the new one's keys and stores a text for each command, which
 * FindText looks up later. The manager owns its table and destroys it when another replaces it.
 */
#include "platform/toolkit/bars/Shortcuts.h"

namespace {

// The modifier bits of an accelerator entry, as Windows defines them.
constexpr int FShift = 4;
constexpr int FControl = 8;
constexpr int FAlt = 16;

struct NamedKey {
    int key;
    const char* name;
};
constexpr NamedKey ShortcutsNames[] = {
    { VK_BACK, "Backspace" },
    { VK_TAB, "Tab" },
    { VK_RETURN, "Enter" },
    { VK_ESCAPE, "Esc" },
    { VK_SPACE, "Space" },
    { VK_PRIOR, "Page Up" },
    { VK_NEXT, "Page Down" },
    { VK_END, "End" },
    { VK_HOME, "Home" },
    { VK_LEFT, "Left" },
    { VK_UP, "Up" },
    { VK_RIGHT, "Right" },
    { VK_DOWN, "Down" },
    { VK_INSERT, "Ins" },
    { VK_DELETE, "Del" },
    { VK_ADD, "Num +" },
    { VK_SUBTRACT, "Num -" },
    { VK_MULTIPLY, "Num *" },
    { VK_DIVIDE, "Num /" },
    { 0xBB, "+" },
    { 0xBD, "-" },
    { 0xBC, "," },
    { 0xBE, "." },
    { 0xBF, "/" },
    { 0xBA, ";" },
    { 0xC0, "`" },
    { 0xDB, "[" },
    { 0xDC, "\\" },
    { 0xDD, "]" },
    { 0xDE, "'" },
};

}

CString GetKeyText(const AcceleratorTemplate& key)
{
    CString text;
    // The order of the prefixes is fixed. Modifiers of 20, which is 16 and 4, with VK_F1 + 1 give
    // "Alt+Shift+F2".
    if (key.modifiers & FControl)
        text += "Ctrl+";
    if (key.modifiers & FAlt)
        text += "Alt+";
    if (key.modifiers & FShift)
        text += "Shift+";
    // Letters and digits fall through to the last branch, because their key codes equal their
    // characters.
    if (key.key >= VK_F1 && key.key < VK_F1 + 24)
        text.AppendFormat("F%d", key.key - VK_F1 + 1);
    else if (key.key >= VK_NUMPAD0 && key.key < VK_NUMPAD0 + 10)
        text.AppendFormat("Num %d", key.key - VK_NUMPAD0);
    else if (auto* named = std::find_if(
                 std::begin(ShortcutsNames), std::end(ShortcutsNames), [&](auto& name) { return name.key == key.key; });
        named != std::end(ShortcutsNames))
        text += named->name;
    else
        text += static_cast<char>(key.key);
    return text;
}

void CXTPShortcutManager::Clear()
{
    if (m_table)
        DestroyAcceleratorTable(std::exchange(m_table, nullptr));
    m_texts.clear();
}

BOOL CXTPShortcutManager::SetAccelerators(UINT id)
{
    // A failed load gives a null table, which also clears the old table and its texts.
    SetAcceleratorTable(LoadAccelerators(id));
    return m_table != nullptr;
}

void CXTPShortcutManager::SetAcceleratorTable(HACCEL table)
{
    // Setting the table already held must not destroy it. Its texts then stay as they are, because
    // try_emplace keeps existing entries.
    if (m_table != table)
        Clear();
    m_table = table;
    if (!table)
        return;
    // Of several keys the first is shown.
    for (auto& key : GetAcceleratorKeys(table))
        m_texts.try_emplace(key.command, GetKeyText(key));
}

CString CXTPShortcutManager::FindText(UINT command) const
{
    auto found = m_texts.find(command);
    return found == m_texts.end() ? CString() : found->second;
}

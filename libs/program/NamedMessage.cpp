/*
 * Keeps one process-wide set of windows per name and sends a command to its members one after the
 * other, waiting for each.
 */
#include "libs/program/NamedMessage.h"

#include "platform/win/wnd.h"

#include <map>
#include <set>

namespace {

// Windows belong to the user-interface thread, and so does this.
std::map<CString, std::set<HWND>>& Members()
{
    static std::map<CString, std::set<HWND>> members;
    return members;
}

}

void CNamedMessage::Join(HWND window)
{
    Members()[m_name].insert(window);
}
void CNamedMessage::Leave(HWND window)
{
    Members()[m_name].erase(window);
}

int CNamedMessage::SendCommand(UINT id, HWND except) const
{
    int count = 0;
    // Goes through a copy, since a window may join or leave while it handles the command.
    for (auto window : std::set(Members()[m_name])) {
        if (window == except || !::IsWindow(window))
            continue;
        ::SendMessage(window, WM_COMMAND, id);
        ++count;
    }
    return count;
}

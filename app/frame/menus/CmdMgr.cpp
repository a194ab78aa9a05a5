/*
 * Hands out command ids from a range and keeps what each stands for; the search goes on after the
 * id given last and then starts again from the first.
 */
#include "app/frame/menus/CmdMgr.h"

void CCmdMgr::Reset(UINT first, UINT end)
{
    m_first = first;
    m_end = end;
    Clear();
}

void CCmdMgr::Clear()
{
    m_commands.clear();
    m_last = m_first;
}

UINT CCmdMgr::FindFreeId() const
{
    // After Reset(10, 13) the ids are 11, 12, 10 and then 0 for none.
    for (UINT id = m_last + 1; id < m_end; ++id) {
        if (!m_commands.contains(id))
            return id;
    }
    for (UINT id = m_first; id <= m_last; ++id) {
        if (!m_commands.contains(id))
            return id;
    }
    return 0;
}

UINT CCmdMgr::AddCommand(const CString& address, const CString& text, const CString& description)
{
    UINT id = FindFreeId();
    if (id)
        m_commands[m_last = id] = { address, text, description };
    return id;
}

const CCmdMgr::Command* CCmdMgr::GetCommand(UINT id) const
{
    auto found = m_commands.find(id);
    return found == m_commands.end() ? nullptr : &found->second;
}

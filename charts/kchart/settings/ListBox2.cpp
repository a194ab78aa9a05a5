/*
 * Digits typed within two seconds of the first one build up a number, and its item is selected
 * after each digit.
 */
#include "charts/kchart/settings/ListBox2.h"

#include "platform/text/time.h"

BEGIN_MESSAGE_MAP(CListBox2, CListBox)
ON_WM_CHAR()
END_MESSAGE_MAP()

int CListBox2::AddNumbered(const CString& name)
{
    return AddString(CString(FormatText("%-3d  %s", GetCount() + 1, name)));
}

void CListBox2::OnChar(UINT character, UINT, UINT)
{
    constexpr DWORD NumberMs = 2000;
    if (character < '0' || character > '9')
        return;
    if (!m_firstDigitMs || GetTickCount() - *m_firstDigitMs > NumberMs) {
        m_firstDigitMs = GetTickCount();
        m_typed = 0;
    }
    m_typed = m_typed * 10 + static_cast<int>(character - '0');
    // With 20 items, 125 is cut to 25 and then to 5; a single digit too large becomes 0.
    while (m_typed > GetCount()) // without its first digit
        m_typed = std::atoi(std::to_string(m_typed).c_str() + 1);
    // A 0 gives -1, which clears the selection.
    SetCurSel(m_typed - 1);
    GetParent()->PostMessage(WM_LIST_NUMBERTYPED);
}

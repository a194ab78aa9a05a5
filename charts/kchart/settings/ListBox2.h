#pragma once

#include "platform/afx.h"
#include "platform/ctl/listbox.h"

#include <optional>

constexpr UINT WM_LIST_NUMBERTYPED = WM_USER + 0x1f4; // posted to the parent

// A list of numbered items, in which typing a number selects its item.
class CListBox2 : public CListBox {
public:
    int AddNumbered(const CString& name);

private:
    void OnChar(UINT character, UINT repeat, UINT flags);

    int m_typed = 0;
    std::optional<DWORD> m_firstDigitMs;

    DECLARE_MESSAGE_MAP()
};

#pragma once

#include "platform/afx.h"
#include "shell/Messages.h"

class CListID;

// The symbol of a text "<symbol>|<list id>".
inline CString WithoutList(const CString& symbol)
{
    return symbol.SpanExcluding("|");
}

// To a pane or a page view, which may be gone afterwards.

inline LRESULT SendSymbol(CWnd& window, const CString& symbol)
{
    return window.SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>(symbol.GetString()));
}

inline void SendList(CWnd& window, const CListID& list)
{
    window.SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list));
}

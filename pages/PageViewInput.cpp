/*
 * Takes the keys, cursor requests and symbol or list messages that reach the page view and passes
 * them to the sync group picker, the active pane, the relay or the shown panes. The picker comes
 * first: it sees input before a pane does, and while it is picking, a cancel ends it and the
 * cursor is its own. Other keys go to the pane of m_activeCell; without one they get 0 or fall
 * through to the base class. The remaining methods report that pane's symbol and list, or open
 * another symbol page.
 */
#include "pages/Doc.h"
#include "pages/PageSplitWnd.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ModeData.h"
#include "pages/XmlConfigMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "shell/PaneKinds.h"
#include "util/ColorSet.h"
#include "util/KeyBoardMap.h"

namespace {

constexpr UINT PickCursor = 996; // + color style, up to 2

}

BOOL CPageViewWnd::PreTranslateMessage(MSG* message)
{
    if (m_groupPicker.TakeInput(*message))
        return TRUE;
    // FALSE lets the message go on to its window by normal dispatch. The base class is left out,
    // so it cannot translate a key that the pane claims for itself.
    if (auto* pane = GetActivePane(); pane && pane->IsPaneHotKey(message))
        return FALSE;
    return CChildViewWnd::PreTranslateMessage(message);
}

int CPageViewWnd::CancelTool(int key)
{
    if (m_groupPicker.IsPicking()) {
        m_groupPicker.End();
        return 1;
    }
    return GetActivePane() ? GetActivePane()->CancelTool(key) : 0;
}

int CPageViewWnd::OnKeyCommand(UINT key)
{
    bool isHandled = false;
    int result = GetActivePane() ? GetActivePane()->OnFunctionKey(static_cast<int>(key), isHandled) : 0;
    // A result of 0, from the pane or for want of one, passes the key on to the base class.
    return result ? result : CChildViewWnd::OnKeyCommand(key);
}

int CPageViewWnd::ExecuteKBCommand(int id)
{
    return GetActivePane() ? GetActivePane()->ExecuteKBCommand(id) : 0;
}

int CPageViewWnd::HandleKeyCode(const CString& code)
{
    auto* pane = GetActivePane();
    if (!pane)
        return 0;
    // The pane has first claim on the code; only what it refuses is looked up as a mode shortcut.
    if (pane->HandleKeyText(code))
        return 1;
    static const CKeyBoardMap codes(CKeyBoardMap::PageView);
    int index = 0;
    if (GetPageSet()->System || !codes.Lookup(code, index))
        return 0;
    // The map yields an offset: index 3 asks for ModeTick + 3. m_activeCell needs no test of its
    // own because the pane above was reached through it.
    int mode = ModeTick + index;
    return IsPaneModeOffered(mode) && m_activeCell->SwitchModeCommand(mode, false);
}

// The style column is held to 0..2, so 5 gives cursor 998 and a negative one 996. False, also when
// the cursor fails to load, leaves the choice to the caller.
bool CPageViewWnd::GetPageCursor(HCURSOR* cursor) const
{
    auto* colors = m_groupPicker.IsPicking() ? GetColorSetOf(this) : nullptr;
    if (!colors)
        return false;
    *cursor = LoadCursor(PickCursor + static_cast<UINT>(std::clamp(colors->GetStyleColumn(), 0, 2)));
    return *cursor != nullptr;
}

BOOL CPageViewWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    HCURSOR cursor = nullptr;
    // The page tabs keep their usual cursor even while a group is being picked.
    if (window == &m_pageTabs || !GetPageCursor(&cursor))
        return CChildViewWnd::OnSetCursor(window, hitTest, message);
    ::SetCursor(cursor);
    return TRUE;
}

// ---- Symbols and lists --------------------------------------------------------------------------------------------

LRESULT CPageViewWnd::OnSetSymbol(WPARAM text, LPARAM)
{
    return text && m_relay.GiveSymbol(reinterpret_cast<const char*>(text)) ? 1 : -1;
}

LRESULT CPageViewWnd::OnListChanged(WPARAM listAddress, LPARAM sortText)
{
    if (!GetActivePane() || !listAddress)
        return 0;
    // Often a pane's own, which it may change meanwhile.
    auto list = *reinterpret_cast<const CListID*>(listAddress);
    if (!sortText)
        return m_relay.GiveList(list);
    // SendMessage returns only when the pane has dealt with the message, so the address of the
    // local copy stays valid for the receivers.
    GetActiveSplitWnd()->ForEachShownPane(
        [&](CPaneWnd& shown) { shown.SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list), sortText); });
    return 1;
}

int CPageViewWnd::AcceptsSymbol(const CString& symbol, bool check)
{
    return !check || (GetActivePane() && GetActivePane()->MatchesSymbol(WithoutList(symbol)));
}

// Cells that were joined to a group follow that alone.
LRESULT CPageViewWnd::OnSetSymbolInAllCells(WPARAM symbol, LPARAM flag)
{
    auto* window = m_activeCell ? GetActiveSplitWnd() : nullptr;
    if (!window)
        return 0;
    // With the active cell in group 2, the panes of group 2 and the ungrouped ones get the symbol,
    // those of group 3 do not. With an ungrouped active cell only ungrouped panes get it.
    window->ForEachShownPane([&, active = GetSyncGroupOf(*m_activeCell)](CPaneWnd& pane) {
        int group = GetSyncGroupOf(*pane.GetPaneFrame());
        if (group == CPaneData::NoSyncGroup || group == active)
            pane.SendMessage(WM_PANE_SETSYMBOLALL, symbol, flag);
    });
    return 0;
}

bool CPageViewWnd::RedirectSymbolPage(const CString& symbol, const CString& listText)
{
    auto* frame = GetPageSet() ? GetMainFrameOf(this) : nullptr;
    auto shown = frame ? CAppValues::GetRcFileName(GetDocument()->GetUrl()) : CString();
    auto kind = GetXmlConfigMgr() ? GetXmlConfigMgr()->FindSymbolPageKind(shown) : std::nullopt;
    CLinkUrl link;
    if (!kind || !link.Parse(GetSymbolPageUrl(*kind, CPaneWnd::JoinSyncText(symbol, listText))))
        return false;
    // Equal file names, whatever their case, give false, so that a page which already suits the
    // symbol is not opened over itself.
    return CAppValues::GetRcFileName(link.GetPath()).CompareNoCase(shown) != 0 && frame->OpenUrl(link.GetAddress());
}

// ---- What the active pane shows -----------------------------------------------------------------------------------

const CListID* CPageViewWnd::GetActiveListID() const
{
    auto* settings = GetActivePane() ? GetActivePane()->GetCurrentModeData() : nullptr;
    return settings ? settings->GetListID(FALSE) : nullptr;
}

// Both texts are emptied first, and the list is asked for only once a symbol is found, so listText
// is empty whenever this returns false.
bool CPageViewWnd::GetCellReference(CString& symbol, CString& listText) const
{
    symbol.Empty();
    listText.Empty();
    auto* pane = GetActivePane();
    if (!pane || !pane->GetSymbolID(symbol) || symbol.IsEmpty())
        return false;
    pane->GetSymbolListText(listText);
    return true;
}

int CPageViewWnd::GetActiveSymbol(CString& symbol)
{
    CString listText;
    return GetCellReference(symbol, listText);
}

int CPageViewWnd::GetActiveListName(CString& name)
{
    name.Empty();
    auto* list = GetActiveListID();
    return list && GetListDisplayName(list->GetType(), list->GetID(), name);
}

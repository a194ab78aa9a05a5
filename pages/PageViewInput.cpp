#include "pages/PageViewWnd.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "shell/AppValues.h"
#include "shell/PaneKinds.h"
#include "util/ColorSet.h"
#include "util/KeyBoardMap.h"

namespace {

constexpr UINT PickCursor = 996; // + color style, up to 2

}

BOOL CPageViewWnd::PreTranslateMessage(MSG* message)
{
    if (IsPickingSyncGroup() && PickWith(*message))
        return TRUE;
    if (auto* pane = GetActivePane(); pane && pane->IsPaneHotKey(message))
        return FALSE;
    return CChildViewWnd::PreTranslateMessage(message);
}

int CPageViewWnd::CancelTool(int key)
{
    if (IsPickingSyncGroup()) {
        EndPicking();
        return 1;
    }
    return GetActivePane() ? GetActivePane()->CancelTool(key) : 0;
}

int CPageViewWnd::OnKeyCommand(UINT key)
{
    bool isHandled = false;
    int result = GetActivePane() ? GetActivePane()->OnFunctionKey(static_cast<int>(key), isHandled) : 0;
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
    if (pane->HandleKeyText(code))
        return 1;
    static const CKeyBoardMap codes(CKeyBoardMap::PageView);
    int index = 0;
    if (GetPageSet()->System || !codes.Lookup(code, index))
        return 0;
    int mode = ModeTick + index;
    return IsPaneModeOffered(mode) && m_activeCell->SwitchModeCommand(mode, false);
}

bool CPageViewWnd::GetPageCursor(HCURSOR* cursor) const
{
    auto* colors = IsPickingSyncGroup() ? GetColorSetOf(this) : nullptr;
    if (!colors)
        return false;
    *cursor = LoadCursor(PickCursor + static_cast<UINT>(std::clamp(colors->GetStyleColumn(), 0, 2)));
    return *cursor != nullptr;
}

BOOL CPageViewWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    HCURSOR cursor = nullptr;
    if (window == &m_pageTabs || !GetPageCursor(&cursor))
        return CChildViewWnd::OnSetCursor(window, hitTest, message);
    ::SetCursor(cursor);
    return TRUE;
}

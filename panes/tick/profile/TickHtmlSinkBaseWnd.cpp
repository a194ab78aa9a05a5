/*
 * Shows web pages in a tab through a view borrowed while the tab is shown. OnShowChild borrows or
 * returns it, and the other handlers pass notices on only while m_sink is set.
 */
#include "panes/tick/profile/TickHtmlSinkBaseWnd.h"

#include "panes/tick/profile/TickHtmlSink.h"
#include "shell/Messages.h"

IMPLEMENT_DYNCREATE(CTickHtmlSinkBaseWnd, CTickChildWnd)

BEGIN_MESSAGE_MAP(CTickHtmlSinkBaseWnd, CTickChildWnd)
ON_WM_SIZE()
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CTickHtmlSinkBaseWnd::OnShowChild(bool isShown)
{
    if (!isShown) {
        // Cleared before the return, so a notice arriving meanwhile finds no view.
        if (auto* sink = std::exchange(m_sink, nullptr))
            sink->GiveBack();
        return;
    }
    // After a failed loan the pointer stays null and the next showing tries again.
    if (!m_sink)
        m_sink = CTickHtmlSink::Lend(*this);
    OnSymbolChange();
}

void CTickHtmlSinkBaseWnd::OnSymbolChange()
{
    if (m_sink)
        m_sink->ShowPage(GetWebPageOfChild(GetChildType()));
}

void CTickHtmlSinkBaseWnd::OnReload()
{
    if (m_sink)
        m_sink->PostMessage(WM_PANE_RELOAD);
}

void CTickHtmlSinkBaseWnd::OnFontChange()
{
    if (m_sink)
        m_sink->ApplyPageFont();
}

void CTickHtmlSinkBaseWnd::OnColorChange()
{
    if (m_sink)
        m_sink->PostMessage(WM_PANE_COLORSCHANGED);
}

void CTickHtmlSinkBaseWnd::Print(CDC* dc, int scale)
{
    if (m_sink)
        m_sink->PrintTo(dc, scale);
}

void CTickHtmlSinkBaseWnd::OnSize(UINT type, int width, int height)
{
    if (m_sink && type != SIZE_MINIMIZED && width && height)
        m_sink->MoveWindow(0, 0, width, height);
}

void CTickHtmlSinkBaseWnd::OnDestroy()
{
    m_sink = nullptr; // ends with this window
    CTickChildWnd::OnDestroy();
}

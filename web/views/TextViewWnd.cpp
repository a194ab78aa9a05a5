/*
 * Keeps a view's text in step with its symbol, font and colors. Subscribe replaces the key by what
 * MakeKey returns and calls Refresh, which wraps the text from ReadBody and hands it to m_body.
 * While there is a key, notifications go to OnDataNotify; a change of the exchanges or a line that
 * is back subscribes anew instead.
 */
#include "web/views/TextViewWnd.h"

#include "libs/login/QOSProxy.h"
#include "libs/quotes/StockKey.h"
#include "pages/pane/PaneCommands.h"
#include "services/LoginState.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"
#include "util/FontCommands.h"
#include "util/TextLists.h"

namespace {

constexpr UINT BodyId = 6501;

}

BEGIN_MESSAGE_MAP(CTextViewWnd, CChildViewWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_KEYDOWN()
ON_MESSAGE(WM_RW_NOTIFY, OnDataMessage)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginMessage)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdFontLarger, CmdFontDefault, OnUpdateFontCommand)
END_MESSAGE_MAP()

CTextViewWnd::CTextViewWnd() = default;
CTextViewWnd::~CTextViewWnd() = default;

int CTextViewWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CChildViewWnd::OnCreate(create) == -1 || !GetSymbolHub() || !GetSymbolHub()->AddNotifyWnd(m_hWnd)
        || !m_body.Create(*this, BodyId))
        return -1;
    if (auto* colors = GetColorSetOf(this))
        m_body.SetColors(*colors);
    m_font.ResetToDefault();
    // Last, because it reads the font and writes into m_body.
    Subscribe();
    return 0;
}

void CTextViewWnd::OnDestroy()
{
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    m_key.reset();
    CChildViewWnd::OnDestroy();
}

void CTextViewWnd::OnSize(UINT type, int width, int height)
{
    // Layout moves m_body, so sizes that come before that window exists are passed over.
    if (type != SIZE_MINIMIZED && width > 0 && height > 0 && m_body.m_hWnd)
        Layout(width, height);
}

void CTextViewWnd::OnActivateView(int active)
{
    // An inactive view holds no key and so gets no data; activating it reads everything anew.
    if (active)
        Subscribe();
    else
        m_key.reset();
}

void CTextViewWnd::Subscribe()
{
    m_key = MakeKey();
    // Runs without a key too, so that the text of the last symbol doesn't stay.
    Refresh();
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

void CTextViewWnd::Refresh()
{
    CString style;
    int size = m_font.GetSize();
    AppValues().ExpandFontSizeMacros(style, &size, GetColorSetOf(this));
    // ReadBody runs at each refresh, and a derived class may update windows of its own there; only
    // setting an equal text is spared.
    if (auto html = WrapHtml(style, ReadBody()); html != m_html)
        m_body.SetHtml(m_html = html);
}

LRESULT CTextViewWnd::OnDataMessage(WPARAM kind, LPARAM payload)
{
    auto notify = DataNotify::FromMessage(kind, payload);
    bool isLineBack = notify.GetConnCode() && IsConnectedCode(*notify.GetConnCode());
    if (kind == RWS_ExchChange || kind == RWS_ExchSymbolChage || isLineBack) {
        // A hidden view is left as it is; OnActivateView subscribes when it is activated.
        if (IsWindowVisible())
            Subscribe();
    } else if (m_key)
        OnDataNotify(notify);
    return 0;
}

LRESULT CTextViewWnd::OnLoginMessage(WPARAM kind, LPARAM)
{
    // A view that already has a key doesn't need the answer.
    if (kind == QOS_LoginAnswer && !m_key && IsWindowVisible())
        Subscribe();
    return 0;
}

LRESULT CTextViewWnd::OnColorsChanged(WPARAM, LPARAM)
{
    if (auto* colors = GetColorSetOf(this))
        m_body.SetColors(*colors);
    Restyle();
    return 0;
}

LRESULT CTextViewWnd::OnReload(WPARAM, LPARAM)
{
    Subscribe();
    return 0;
}

void CTextViewWnd::OnFontCommand(UINT id)
{
    if (id == CmdFontLarger ? m_font.Enlarge() : id == CmdFontSmaller ? m_font.Shrink() : m_font.ResetToDefault())
        Restyle();
}

void CTextViewWnd::Restyle()
{
    CRect client;
    GetClientRect(&client);
    // The window keeps its size, so no size message would come to run Layout.
    OnSize(SIZE_RESTORED, client.Width(), client.Height());
    Refresh();
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

void CTextViewWnd::OnPrint(CDC* dc, int, int, CPrintInfo*)
{
    PrintTo(*dc);
}

void CTextViewWnd::PrintTo(CDC& dc)
{
    CRect client;
    GetClientRect(&client);
    m_body.PrintTo(dc, client);
}

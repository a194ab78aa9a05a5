#include "host/mini/MiniChartDlg.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/Pictures.h"
#include "libs/market/Fields.h"
#include "libs/mini/MiniWV.h"
#include "libs/orders/Order.h"
#include "libs/orders/TradeMessages.h"
#include "libs/orders/TradeUtility.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "platform/backend/display.h"
#include "services/StockMgr.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"
#include "util/Values.h"

IMPLEMENT_DYNAMIC(CMiniWVChartDlg, CDialog)

BEGIN_MESSAGE_MAP(CMiniWVChartDlg, CDialog)
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_SIZE()
ON_WM_TIMER()
ON_WM_SHOWWINDOW()
ON_WM_NCHITTEST()
ON_WM_NCLBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONUP()
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotify)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
END_MESSAGE_MAP()

namespace {

constexpr UINT DialogId = 25532, ChartId = 1009;
constexpr UINT ClosePicture = 25530, HotClosePicture = 25531;
constexpr UINT CloseText = 63106;
constexpr UINT_PTR FadeTimer = 12;
constexpr UINT FadeMs = 50;
constexpr CSize SmallestSize(160, 160);
constexpr int Border = 4, CaptionHeight = 20, CloseSize = 16, BadgeSize = 18, AlertSize = 16;
constexpr int ColorFrame = 422, ColorCaptionLeft = 435, ColorCaptionRight = 436;

CRect GetScreenRect(HWND window)
{
    CRect rect;
    ::GetWindowRect(window, &rect);
    return rect;
}

// The border that sizes the window; near a corner it moves both.
UINT HitTestEdge(CSize size, CPoint point)
{
    constexpr int CornerReach = 12;
    constexpr UINT Edges[3][3] = { { HTTOPLEFT, HTTOP, HTTOPRIGHT }, { HTLEFT, HTCLIENT, HTRIGHT },
        { HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT } };
    CRect inner(Border, Border, size.cx - Border, size.cy - Border);
    if (inner.PtInRect(point))
        return HTCLIENT;
    int column = point.x < CornerReach ? 0 : point.x >= size.cx - CornerReach ? 2 : 1;
    int row = point.y < CornerReach ? 0 : point.y >= size.cy - CornerReach ? 2 : 1;
    return Edges[row][column];
}

CRect GetMonitorAt(CPoint point)
{
    auto monitors = GetDisplay().GetMonitors();
    auto found = std::ranges::find_if(monitors, [&](auto& monitor) { return monitor.bounds.PtInRect(point); });
    return found == monitors.end() ? monitors.front().bounds : found->bounds;
}

}

// ---- Life ---------------------------------------------------------------------------------------------------------

CMiniWVChartDlg::CMiniWVChartDlg()
    : CDialog(DialogId)
{
}

void CMiniWVChartDlg::PreInitDialog(DialogTemplate& dialog)
{
    dialog.style = (dialog.style & ~(WS_CAPTION | WS_SYSMENU)) | WS_POPUP; // it draws its own
    dialog.exStyle |= WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE;
}

bool CMiniWVChartDlg::Create(CWnd* owner)
{
    return CDialog::Create(DialogId, owner);
}

BOOL CMiniWVChartDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_toolTip.Create(this, 0);
    m_chartWnd.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, CRect(), this, ChartId);
    Arrange();
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(*this);
    return FALSE;
}

void CMiniWVChartDlg::OnDestroy()
{
    SetFadeTimer(false);
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(*this);
    WithdrawAlertMark();
    m_chartWnd.DestroyWindow();
    m_placedAt.reset();
    CDialog::OnDestroy();
}

CColorSet* CMiniWVChartDlg::GetOwnColorSet()
{
    auto* frame = GetMainFrameOf(nullptr);
    return frame ? frame->GetColorSet() : nullptr;
}

// ---- The symbol ---------------------------------------------------------------------------------------------------

void CMiniWVChartDlg::SetSymbol(const CString& symbol)
{
    m_symbol = symbol;
    m_chartWnd.SetSymbol(symbol);
    int point = symbol.ReverseFind('.');
    auto name = FormatSymbolTitle(symbol);
    m_captionText.Format("%s(%s)", name.IsEmpty() ? symbol : name, point < 0 ? symbol : symbol.Left(point));
    m_captionText.Replace("&", GetString(texts::WideAmpersand));
    m_lastLook = ReadLook();
    WithdrawAlertMark();
    Invalidate(FALSE);
}

CMiniWVChartDlg::Look CMiniWVChartDlg::ReadLook()
{
    auto* key = m_chartWnd.GetStockKey();
    return key ? Look { key->GetField(market::FieldState), key->GetField(market::FieldUpLimit),
        key->GetField(market::FieldDownLimit) }
               : Look();
}

LRESULT CMiniWVChartDlg::OnQuoteNotify(WPARAM, LPARAM)
{
    if (auto look = ReadLook(); IsWindowVisible() && std::exchange(m_lastLook, look) != look)
        InvalidateRect(m_captionRect, FALSE);
    return 1;
}

LRESULT CMiniWVChartDlg::OnTradeAction(WPARAM action, LPARAM payload)
{
    if (static_cast<int>(action) != ActionFillOrder)
        return 0;
    std::unique_ptr<COrder> order(reinterpret_cast<COrder*>(payload));
    return order && GetFrameMgr()
        && GetFrameMgr()->ShowMiniTradeWithOrder(
            order.get(), CTradeUtility::GetPriceRuleOpt(order.get()), GetMainFrameOf(nullptr));
}

LRESULT CMiniWVChartDlg::OnReload(WPARAM, LPARAM)
{
    m_chartWnd.SendMessage(WM_PANE_RELOAD);
    return 1;
}

BOOL CMiniWVChartDlg::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_KEYDOWN && message->wParam == VK_F5)
        OnReload(0, 0);
    return CDialog::PreTranslateMessage(message);
}

// ---- Its place ----------------------------------------------------------------------------------------------------

void CMiniWVChartDlg::ShowBeside(CPoint anchor, MiniChartSide side)
{
    auto now = GetScreenRect(*this);
    auto mini = m_mini ? GetScreenRect(m_mini->GetWindow()) : CRect();
    m_isMovedByUser |= m_placedAt && *m_placedAt != now.TopLeft();
    if (!m_isMovedByUser) {
        m_placedAt = PlaceMiniChart(now.Size(), anchor, GetMonitorAt(anchor), mini, side);
        SetWindowPos(&wndTopMost, m_placedAt->x, m_placedAt->y, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE);
    }
    ShowWindow(SW_SHOWNOACTIVATE);
}

void CMiniWVChartDlg::OnShowWindow(BOOL isShown, UINT)
{
    m_chartWnd.ShowChildren(isShown);
    SetFadeTimer(isShown && m_fadeLimit > 0);
    m_fadeLevel = 0;
    SetAlpha(255);
    if (!isShown && m_mini)
        m_mini->OnChartHidden();
}

void CMiniWVChartDlg::OnSize(UINT, int, int)
{
    Arrange();
}

void CMiniWVChartDlg::Arrange()
{
    CRect client;
    GetClientRect(client);
    if (!m_chartWnd.GetSafeHwnd() || client.IsRectEmpty())
        return;
    m_captionRect = { Border, Border, client.right - Border, Border + CaptionHeight };
    m_closeRect = { CPoint(m_captionRect.right - CloseSize - 5, m_captionRect.top + (CaptionHeight - CloseSize) / 2),
        CSize(CloseSize, CloseSize) };
    m_toolTip.AddRectTool(this, GetString(CloseText), &m_closeRect, CloseText);
    client.DeflateRect(Border, Border + CaptionHeight, Border, Border);
    m_chartWnd.MoveWindow(client);
    Invalidate(FALSE);
}

// ---- Fading -------------------------------------------------------------------------------------------------------

void CMiniWVChartDlg::SetFadeLimit(int limit)
{
    m_fadeLimit = std::clamp(limit, 0, MostFadeLevels);
    SetFadeTimer(m_fadeLimit > 0 && IsWindowVisible());
    if (m_fadeLevel > m_fadeLimit) {
        m_fadeLevel = m_fadeLimit;
        SetAlpha(255 * (MostFadeLevels - m_fadeLevel) / MostFadeLevels);
    }
}

void CMiniWVChartDlg::SetFadeTimer(bool isOn)
{
    if (isOn)
        SetTimer(FadeTimer, FadeMs);
    else
        KillTimer(FadeTimer);
}

void CMiniWVChartDlg::SetAlpha(int alpha)
{
    SetLayeredWindowAttributes(0, static_cast<BYTE>(alpha), LWA_ALPHA);
    if (m_mini)
        m_mini->SetFading(alpha);
}

bool CMiniWVChartDlg::IsMouseAtWork() const
{
    CPoint mouse;
    ::GetCursorPos(&mouse);
    return GetScreenRect(m_hWnd).PtInRect(mouse) || (m_mini && GetScreenRect(m_mini->GetWindow()).PtInRect(mouse));
}

void CMiniWVChartDlg::OnTimer(UINT_PTR)
{
    int level = IsMouseAtWork() ? std::max(0, m_fadeLevel - 1) : std::min(m_fadeLimit, m_fadeLevel + 1);
    if (std::exchange(m_fadeLevel, level) != level)
        SetAlpha(255 * (MostFadeLevels - level) / MostFadeLevels);
}

// ---- The caption --------------------------------------------------------------------------------------------------

void CMiniWVChartDlg::OnPaint()
{
    CPaintDC dc(this);
    DrawFrame(dc);
}

std::optional<StateBadge> CMiniWVChartDlg::GetBadge()
{
    auto* key = m_chartWnd.GetStockKey();
    return key
        ? GetStateBadge(key->GetField(market::FieldState), key->GetField(market::FieldDeferral), GetOwnColorSet())
        : std::nullopt;
}

void CMiniWVChartDlg::DrawFrame(CDC& dc)
{
    auto* colors = GetOwnColorSet();
    if (!colors)
        return;
    CRect client;
    GetClientRect(client);
    auto frame = colors->GetColor(ColorFrame);
    for (auto edge : { CRect(0, 0, client.right, Border), CRect(0, 0, Border, client.bottom),
             CRect(0, client.bottom - Border, client.right, client.bottom),
             CRect(client.right - Border, 0, client.right, client.bottom) })
        dc.FillSolidRect(edge, frame);
    CDrawFunc::DrawGradientFill(
        &dc, m_captionRect, colors->GetColor(ColorCaptionLeft), colors->GetColor(ColorCaptionRight));
    auto cross = CutStrip(m_isCloseHot ? HotClosePicture : ClosePicture, { CloseSize, CloseSize }, 0);
    bool isOnDark = IsDark(colors->GetColor(ColorCaptionRight));
    PaintPicture(dc, m_closeRect.TopLeft(), isOnDark ? Lighten(cross) : cross);

    dc.SetBkMode(TRANSPARENT);
    CRect text(m_captionRect.left + 3, m_captionRect.top, m_closeRect.left - AlertSize - 6, m_captionRect.bottom);
    if (auto badge = GetBadge()) {
        CContextObjHandler<CFont> font(&dc, &m_badgeFont);
        CRect place(CPoint(text.left, text.top + (CaptionHeight - BadgeSize) / 2), CSize(BadgeSize, BadgeSize));
        CDrawFunc::DrawTextICON(&dc, place, badge->text, badge->textColor, badge->fillColor);
        text.left = place.right + 2;
    }
    CContextObjHandler<CFont> font(&dc, &m_captionFont);
    dc.SetTextColor(GetSymbolColor(m_symbol, colors));
    dc.DrawText(m_captionText, text, DT_LEFT | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    PlaceAlertMark(std::min<int>(text.right, text.left + dc.GetTextExtent(m_captionText).cx) + 2);
    if (!m_alert.symbol.IsEmpty() && GetIWVSymbolAlertMgr())
        GetIWVSymbolAlertMgr()->Draw(*this, &dc, m_alert);
}

void CMiniWVChartDlg::PlaceAlertMark(int left)
{
    auto* alerts = GetIWVSymbolAlertMgr();
    auto* frame = GetMainFrameOf(nullptr);
    auto* inspector = frame ? frame->GetAlertInspector() : nullptr;
    CRect place(CPoint(left, m_captionRect.top + (CaptionHeight - AlertSize) / 2), CSize(AlertSize, AlertSize));
    if (!alerts || !inspector || (m_alert.symbol == m_symbol && m_alert.rect == place))
        return;
    WithdrawAlertMark();
    m_alert = { m_symbol, place };
    alerts->Register(*this, { m_alert }, 0, inspector, &m_toolTip);
}

void CMiniWVChartDlg::WithdrawAlertMark()
{
    if (!std::exchange(m_alert, {}).symbol.IsEmpty() && GetIWVSymbolAlertMgr())
        GetIWVSymbolAlertMgr()->Remove(*this, "");
}

// ---- The mouse ----------------------------------------------------------------------------------------------------

LRESULT CMiniWVChartDlg::OnNcHitTest(CPoint point)
{
    ScreenToClient(&point);
    CRect client;
    GetClientRect(client);
    if (auto edge = HitTestEdge(client.Size(), point); edge != HTCLIENT)
        return edge;
    bool isCaption = m_captionRect.PtInRect(point) && !m_closeRect.PtInRect(point) && !m_alert.rect.PtInRect(point);
    return isCaption ? HTCAPTION : HTCLIENT;
}

void CMiniWVChartDlg::OnNcLButtonDown(UINT hitTest, CPoint)
{
    m_drag.Begin(*this, static_cast<int>(hitTest), SmallestSize);
}

void CMiniWVChartDlg::OnMouseMove(UINT, CPoint point)
{
    if (m_drag.Follow(*this))
        return;
    bool isHot = m_closeRect.PtInRect(point);
    if (std::exchange(m_isCloseHot, isHot) != isHot)
        InvalidateRect(m_closeRect, FALSE);
    if (!m_alert.symbol.IsEmpty() && GetIWVSymbolAlertMgr())
        GetIWVSymbolAlertMgr()->OnMouse(FALSE, *this, point);
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&track);
}

void CMiniWVChartDlg::OnMouseLeave()
{
    OnMouseMove(0, { -1, -1 });
}

void CMiniWVChartDlg::OnLButtonUp(UINT, CPoint point)
{
    if (m_drag.End())
        return;
    if (m_closeRect.PtInRect(point)) {
        ShowWindow(SW_HIDE);
        return;
    }
    if (!m_alert.rect.PtInRect(point) || !GetIWVSymbolAlertMgr())
        return;
    GetIWVSymbolAlertMgr()->OnMouse(TRUE, *this, point);
    auto* frame = GetMainFrameOf(nullptr);
    if (!frame || !GetIWVSymbolAlertMgr()->Update(*this, m_alert))
        return;
    auto text = CListID::Join(m_symbol, m_mini ? m_mini->GetListID().ToString() : CString());
    frame->GetWnd()->SendMessage(WM_FRAME_REQUEST, MiniOpenFromOutside, reinterpret_cast<LPARAM>(text.GetString()));
}

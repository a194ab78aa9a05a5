/*
 * Hosts a news list as a child window and tells it which symbol and period to show. Showing the
 * pane, a change of symbol, a new trading day and news of a later day all lead to ShowSymbol,
 * which does nothing without a key, a window and a visible pane. m_lastDay keeps the end of the
 * listed period, against which later news is compared. The framed variant moves the list inwards
 * by its frame width, on screen and in print.
 */
#include "panes/tick/tables/TickNewsWnd.h"

#include "libs/controls/DrawFunc.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/TickModeData.h"

IMPLEMENT_DYNCREATE(CTickNewsWnd, CTickNoToolChildWnd)
IMPLEMENT_DYNCREATE(CTickNewsHKModuleWnd, CTickNewsWnd)

BEGIN_MESSAGE_MAP(CTickNewsWnd, CTickNoToolChildWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_KEYDOWN()
END_MESSAGE_MAP()

namespace {

constexpr UINT ViewId = 9102;
constexpr int ShownDays = 31;

// As yyyymmdd; 0: there is no news.
int FindNewestNewsDate()
{
    // Without a news array or any item the result is 0, which loses against any real date in
    // ShowSymbol.
    auto news = GetNewsArray();
    if (!news)
        return 0;
    news->Query(nullptr, 1);
    return news->GetCount() > 0 ? std::atoi(news->GetItem(0)->record.Date) : 0;
}

}

// The page of a Hong Kong stock has settings of its own.
CFontRef* CTickNewsWnd::CView::GetNewsFont() const
{
    return m_child.GetFontRef(FontText);
}

int CTickNewsWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CTickNoToolChildWnd::OnCreate(create) == -1)
        return -1;
    return m_view.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), this, ViewId) ? 0 : -1;
}

void CTickNewsWnd::OnSize(UINT type, int width, int height)
{
    CTickNoToolChildWnd::OnSize(type, width, height);
    // The frame is taken off both sides. With a width of 1 and a frame of 1 the result would be
    // -1, so it is raised to 0.
    if (m_view.GetSafeHwnd())
        m_view.MoveWindow(GetFrameWidth(), GetFrameWidth(), std::max(width - 2 * GetFrameWidth(), 0),
            std::max(height - 2 * GetFrameWidth(), 0));
}

void CTickNewsWnd::OnShowChild(bool isShown)
{
    if (isShown)
        ShowSymbol();
}

void CTickNewsWnd::ShowSymbol()
{
    auto* key = GetStockKey();
    if (!key || !GetSafeHwnd() || !IsChildShown())
        return;
    CString symbol;
    key->GetID(symbol);
    m_view.UpdateLook();
    // There is news at the weekend, too.
    m_lastDay = std::max({ key->GetTradingDate(), FindNewestNewsDate(), 0 });
    // The later of the two dates ends the period: with a trading date on Friday and news from
    // Sunday, it ends on Sunday.
    m_view.ShowPeriod(symbol, m_lastDay, ShownDays);
}

// The list hears of news by itself, but not of another day.
void CTickNewsWnd::OnRwDataNotify(const DataNotify& notify, bool)
{
    int kind = notify.GetKind();
    bool isNews = kind == RWS_NewsTick || kind == RWS_NewsTickList || kind == RWS_NewsSunrise;
    if ((isNews && FindNewestNewsDate() > m_lastDay)
        || (notify.AsSunrise() && GetStockKey() && GetStockKey()->IsNotifyForMe(notify)))
        ShowSymbol();
}

void CTickNewsWnd::OnColorChange()
{
    if (GetSafeHwnd())
        m_view.UpdateLook();
    Repaint();
}

void CTickNewsHKModuleWnd::OnDraw(CDC* dc)
{
    constexpr int ColorFrame = 70;
    CRect client;
    GetClientRect(client);
    DrawBackground(dc);
    CDrawFunc::DrawChartBorder(dc, client, GetColor(ColorFrame));
}

void CTickNewsHKModuleWnd::Print(CDC* dc, int scale)
{
    // The background goes first, as it would otherwise cover the printed list.
    OnDraw(dc);
    // The call returns the former origin, which is put back at the end so that later drawing on
    // this device context is not shifted.
    auto origin = dc->OffsetViewportOrg(GetFrameWidth() * scale, GetFrameWidth() * scale);
    CTickNewsWnd::Print(dc, scale);
    dc->SetViewportOrg(origin);
}

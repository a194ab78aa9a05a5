#include "panes/tick/tables/TickNewsWnd.h"

#include "libs/qoGraphic/DrawFunc.h"
#include "libs/qoStock/StockKey.h"
#include "panes/tick/TickModeData.h"

IMPLEMENT_DYNCREATE(CTickNewsWnd, CTickNoToolChildWnd)
IMPLEMENT_DYNCREATE(CTickNewsHKModuleWnd, CTickNewsWnd)

BEGIN_MESSAGE_MAP(CTickNewsWnd, CTickNoToolChildWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_KEYDOWN()
END_MESSAGE_MAP()

constexpr UINT ViewId = 9102;
constexpr int ShownDays = 31;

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
    m_view.ShowPeriod(symbol, std::max(key->GetTradingDate(), 0), ShownDays);
}

// The list hears of news by itself.
void CTickNewsWnd::OnRwDataNotify(const DataNotify& notify, bool)
{
    if (notify.AsSunrise() && GetStockKey() && GetStockKey()->IsNotifyForMe(notify))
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
    OnDraw(dc);
    auto origin = dc->OffsetViewportOrg(GetFrameWidth() * scale, GetFrameWidth() * scale);
    CTickNewsWnd::Print(dc, scale);
    dc->SetViewportOrg(origin);
}

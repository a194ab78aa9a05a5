#include "trade/mini/MiniQuoteSearchWnd.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/TickHost.h"
#include "panes/tick/TickModeData.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "ui/grid/TitleQuote.h"
#include "ui/TradingState.h"
#include "util/Values.h"

IMPLEMENT_DYNCREATE(CMiniQuoteSearchWnd, CWnd)

BEGIN_MESSAGE_MAP(CMiniQuoteSearchWnd, CWnd)
ON_WM_CREATE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

namespace {

constexpr int LeastTextHeight = 12, LeastHeight = 16, Padding = 6;
constexpr int Margin = 2, BadgeMargin = 4;
constexpr UINT BadgeTip = 1;

}

ITickHost* CMiniQuoteSearchWnd::GetHost() const
{
    return dynamic_cast<ITickHost*>(GetParent());
}

int CMiniQuoteSearchWnd::OnCreate(const CREATESTRUCT* create)
{
    return CWnd::OnCreate(create) == -1 || !m_toolTip.Create(this, 0) ? -1 : 0;
}

int CMiniQuoteSearchWnd::GetWantedHeight() const
{
    auto* settings = GetHost() ? GetHost()->GetTickModeData() : nullptr;
    if (!settings || !settings->GetFontRef(FontText))
        return 0;
    int text = std::max(settings->GetFontRef(FontText)->GetHeight(), settings->GetFontRef(FontDigit)->GetHeight());
    return text < LeastTextHeight ? LeastHeight : text + Padding;
}

void CMiniQuoteSearchWnd::OnPaint()
{
    CPaintDC dc(this);
    CRect area;
    GetClientRect(area);
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    dc.FillSolidRect(area, colors->GetColor(ColorPaneBack));
    area.DeflateRect(Margin, Margin);
    if (GetHost() && GetHost()->GetStockKey())
        Draw(dc, area);
}

void CMiniQuoteSearchWnd::Draw(CDC& dc, CRect area)
{
    if (Has(market::FieldName))
        area.left = DrawName(dc, area) + TitleQuotePainter::Gap;
    auto& settings = *GetHost()->GetTickModeData();
    auto quote = ReadTitleQuote(*GetHost()->GetStockKey());
    TitleQuotePainter painter(
        dc, *settings.GetFontRef(FontText), *settings.GetFontRef(FontDigit), *GetColorSetOf(this), quote);
    for (auto [field, value] : { std::pair(market::FieldPrice, &quote.price), { market::FieldChange, &quote.change },
             { market::FieldChangeRatio, &quote.ratio }, { market::FieldVolume, &quote.volume } }) {
        if (!Has(field))
            continue;
        CRect place(area.left, area.top, area.left + painter.Measure(*value), area.bottom);
        if (place.right > area.right)
            return;
        painter.Draw(*value, place);
        area.left = place.right + TitleQuotePainter::Gap;
    }
}

int CMiniQuoteSearchWnd::DrawName(CDC& dc, CRect place)
{
    auto& key = *GetHost()->GetStockKey();
    auto& font = *GetHost()->GetTickModeData()->GetFontRef(FontText);
    auto* colors = GetColorSetOf(this);
    CString symbol;
    key.GetID(symbol);
    CContextObjHandler<CFont> selected(&dc, font.GetFont());

    int state = key.GetField(market::FieldState), direction = key.GetField(market::FieldDeferral);
    auto badge = GetHaltStateBadge(state, direction, colors);
    CRect square(CPoint(place.left + BadgeMargin, place.CenterPoint().y - font.GetHeight() / 2),
        CSize(font.GetHeight(), font.GetHeight()));
    if (badge && square.right <= place.right) {
        CDrawFunc::DrawTextICON(&dc, square, badge->text, badge->textColor, badge->fillColor);
        place.left = square.right + BadgeMargin;
        ShowBadgeTip(square, GetHaltStateText(state, direction));
    } else {
        ShowBadgeTip({}, {});
    }

    auto name = FormatSymbolTitle(symbol);
    CColorText color(&dc, colors->GetColor(ColorValue));
    CColorBk back(&dc, colors->GetColor(ColorPaneBack));
    dc.DrawText(name, place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    return std::min<int>(place.right, place.left + font.CalcTextSizeCached(&dc, name).cx);
}

void CMiniQuoteSearchWnd::ShowBadgeTip(const CRect& badge, const CString& text)
{
    if (badge == m_badge && text == m_badgeText)
        return;
    m_badge = badge;
    m_badgeText = text;
    m_toolTip.ClearAllToolTip(this);
    if (!text.IsEmpty())
        m_toolTip.AddRectTool(this, text, &badge, BadgeTip);
}

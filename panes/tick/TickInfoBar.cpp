/*
 * Shows a symbol's title, state badge, alert mark and last trade in one line. Create must come
 * first, as the other steps use m_page. SetSymbol and UpdateQuote read the values into m_title and
 * m_quote, Layout turns them into rectangles, and DrawInfoBar and the mouse handlers work from
 * those rectangles. The alert mark is registered with a manager outside, so m_alert records what
 * is registered there and is empty when nothing is.
 */
#include "panes/tick/TickInfoBar.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "pages/pane/PaneWnd.h"
#include "panes/tick/TickModeData.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "ui/TradingState.h"
#include "util/Values.h"

namespace {

constexpr int Gap = TitleQuotePainter::Gap;
constexpr UINT BadgeTip = 1;
constexpr UINT TextFormat = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;

void DrawIn(CDC& dc, CFontRef& font, const CString& text, CRect rect, COLORREF color)
{
    CContextObjHandler<CFont> selected(&dc, font.GetFont());
    CColorText textColor(&dc, color);
    dc.DrawText(text, rect, TextFormat);
}

// The values of the last trade, of which those that matter least give way in a narrow bar.
void DrawQuoteFields(const TitleQuotePainter& painter, const TitleQuote& quote, CRect free)
{
    std::vector<const TitleQuote::Value*> fitting;
    int room = free.Width();
    // In order of importance, and it stops at the first that doesn't fit, even if a later one
    // would. With 100 free, a gap of 8 and widths of 40, 30 and 50, price and change take 78 and
    // volume ends the search.
    for (auto* field : { &quote.price, &quote.change, &quote.volume, &quote.ratio, &quote.time }) {
        if ((room -= painter.Measure(*field)) < 0)
            break;
        fitting.push_back(field);
        room -= Gap;
    }
    // Drawn in reading order, which differs from the order of importance above.
    for (auto* field : { &quote.time, &quote.price, &quote.change, &quote.ratio, &quote.volume }) {
        if (!std::ranges::count(fitting, field))
            continue;
        free.right = free.left + painter.Measure(*field);
        painter.Draw(*field, free);
        free.left = free.right + Gap;
    }
}

}

bool CTickInfoBar::Create(CPaneWnd& page)
{
    m_page = &page;
    return m_toolTip.Create(&page, 0);
}

int CTickInfoBar::GetLineHeight(CDC& dc, const CTickModeData& settings)
{
    int height = std::max(settings.GetFontRef(FontText)->CalcTextSizeCached(&dc, "國").cy,
        settings.GetFontRef(FontDigit)->CalcTextSizeCached(&dc, "0").cy);
    // Adds 8 percent and 2 pixels to the taller font: 20 becomes 21 + 2 = 23, as the division
    // rounds down.
    return height * 108 / 100 + 2;
}

void CTickInfoBar::SetSymbol(const CTickModeData& settings, CStockKey* key)
{
    m_symbol = settings.GetSymbolID();
    // Without a key the bare symbol is the title, and the missing quote keeps badge, alert mark
    // and values away.
    m_title = key ? FormatSymbolTitle(m_symbol, {}, settings.GetShowSymbolID()) : m_symbol;
    m_quote = key ? std::optional(ReadTitleQuote(*key)) : std::nullopt;
}

bool CTickInfoBar::UpdateQuote(CStockKey& key)
{
    auto before = std::exchange(m_quote, ReadTitleQuote(key));
    // Only the state and its deferral decide about the badge, which shifts all that follows it.
    // Other values change within the same layout and need just a repaint, which the result asks
    // for.
    if (before && (before->state != m_quote->state || before->deferral != m_quote->deferral))
        m_needsLayout = true;
    return before != m_quote;
}

void CTickInfoBar::Layout(CDC& dc, const CTickModeData& settings, const CRect& place)
{
    auto& font = *settings.GetFontRef(FontText);
    int textHeight = font.CalcTextSizeCached(&dc, "國").cy;
    // A square centred on the line, or an empty rectangle when it would pass the right edge. The
    // callers take empty as a sign to leave the item out.
    auto square = [&](int left, int size) {
        CRect rect(CPoint(left, place.CenterPoint().y - size / 2), CSize(size, size));
        return rect.right <= place.right && !place.IsRectEmpty() ? rect : CRect();
    };
    m_needsLayout = false;
    m_titleRect = place;

    bool hasBadge = m_quote && GetStateBadge(m_quote->state, m_quote->deferral, GetColorSetOf(m_page));
    m_iconRect = hasBadge ? square(place.left + 4, textHeight - 2) : CRect();
    // The tip of the last layout goes even if there is no badge now, or it would still appear at
    // the old place.
    m_toolTip.ClearAllToolTip(m_page);
    if (!m_iconRect.IsRectEmpty()) {
        auto text = GetHaltStateText(m_quote->state, m_quote->deferral);
        m_toolTip.AddRectTool(m_page, text.IsEmpty() ? GetHKSessionName(m_quote->state) : text, &m_iconRect, BadgeTip);
    }

    m_nameRect = place;
    m_nameRect.left += 2 + (m_iconRect.IsRectEmpty() ? 0 : m_iconRect.Width() + Gap);
    // A long title is cut at the edge of the bar. The mark and the values start from this right
    // edge, so it has to be settled before them.
    m_nameRect.right = std::min(place.right, m_nameRect.left + font.CalcTextSizeCached(&dc, m_title).cx);
    m_fieldsLeft = m_nameRect.right + Gap;

    PlaceAlertMark(font, m_quote && !IsMainFrameDispMode2(m_page) ? square(m_fieldsLeft, textHeight - 1) : CRect());
    if (!m_alert.symbol.IsEmpty())
        m_fieldsLeft = m_alert.rect.right + 2;
}

void CTickInfoBar::PlaceAlertMark(CFontRef& font, const CRect& place)
{
    auto* alerts = GetIWVSymbolAlertMgr();
    auto* inspector = m_page->GetMainFrame() ? m_page->GetMainFrame()->GetAlertInspector() : nullptr;
    if (!alerts || !inspector || place.IsRectEmpty())
        return WithdrawAlertMark();
    // Layout runs often with the same result, so the mark is registered anew only when its symbol
    // or place differs. The old one is withdrawn first, so that the page doesn't keep two.
    if (m_alert.symbol != m_symbol || m_alert.rect != place) {
        WithdrawAlertMark();
        m_alert = { m_symbol, place };
        alerts->Register(*m_page, { m_alert }, 0, inspector, &m_toolTip);
    }
    alerts->SetFont(font.GetFont(), *m_page);
}

void CTickInfoBar::WithdrawAlertMark()
{
    // Emptying m_alert in the same step makes a second call do nothing. It is emptied even when
    // the manager no longer exists.
    if (!std::exchange(m_alert, {}).symbol.IsEmpty() && GetIWVSymbolAlertMgr())
        GetIWVSymbolAlertMgr()->Remove(*m_page, "");
}

void CTickInfoBar::DrawInfoBar(CDC& dc, const CTickModeData& settings, const CColorSet& colors) const
{
    if (m_titleRect.IsRectEmpty())
        return;
    auto& font = *settings.GetFontRef(FontText);
    CColorBk backColor(&dc, colors.GetColor(ColorPaneBack));
    auto color = GetSymbolColor(m_symbol, &colors);
    DrawIn(dc, font, m_title, m_nameRect, color);
    if (m_isNameHot)
        dc.FillSolidRect(m_nameRect.left, m_nameRect.bottom - 1, m_nameRect.Width(), 1, color);
    if (!m_quote)
        return;
    // The badge is looked up again for the colours given here, while m_iconRect tells whether
    // Layout found room for it.
    if (auto badge = GetStateBadge(m_quote->state, m_quote->deferral, &colors); badge && !m_iconRect.IsRectEmpty()) {
        CContextObjHandler<CFont> selected(&dc, settings.GetSmallerFontRef(FontText)->GetFont());
        CDrawFunc::DrawTextICON(&dc, m_iconRect, badge->text, badge->textColor, badge->fillColor);
    }
    if (!m_alert.symbol.IsEmpty() && GetIWVSymbolAlertMgr())
        GetIWVSymbolAlertMgr()->Draw(*m_page, &dc, m_alert);
    DrawQuoteFields({ dc, font, *settings.GetFontRef(FontDigit), colors, *m_quote }, *m_quote, GetFieldsRect());
}

void CTickInfoBar::TrackHover(std::optional<CPoint> point)
{
    bool isHot = point && m_nameRect.PtInRect(*point);
    if (std::exchange(m_isNameHot, isHot) != isHot)
        m_page->InvalidateRect(m_nameRect, FALSE);
    // The manager hears of every move while a mark is registered, not just of changes as the name
    // does, and of the mouse leaving when there is no point.
    if (auto* alerts = m_alert.symbol.IsEmpty() ? nullptr : GetIWVSymbolAlertMgr())
        point ? alerts->OnMouse(FALSE, *m_page, *point) : alerts->OnMouseLeave(*m_page);
}

void CTickInfoBar::OnLButtonDown(CPoint point) const
{
    // Without a mark the rectangle is empty and contains no point, so the click goes no further.
    if (m_alert.rect.PtInRect(point) && GetIWVSymbolAlertMgr())
        GetIWVSymbolAlertMgr()->OnMouse(TRUE, *m_page, point);
}

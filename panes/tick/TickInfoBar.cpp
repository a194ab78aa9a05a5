#include "panes/tick/TickInfoBar.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/qoGraphic/DrawFunc.h"
#include "libs/qoStock/StockKey.h"
#include "libs/qoUI/FontRef.h"
#include "libs/qoUtil/ExchAuth.h"
#include "pages/pane/PaneWnd.h"
#include "panes/tick/TickModeData.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "ui/grid/QuoteCellMarks.h"
#include "ui/TradingState.h"
#include "util/NumberTexts.h"
#include "util/Values.h"

using namespace market;

namespace {

constexpr int ColorTitle = 22, ColorUpLimitBack = 31, ColorDownLimitBack = 33;
constexpr int Gap = 8;
constexpr UINT BadgeTip = 1;
constexpr UINT TextFormat = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;

int ColorOfDirection(int direction)
{
    return direction > 0 ? ColorUp : direction < 0 ? ColorDown : ColorValue;
}

int Compare(int value, int reference)
{
    return value == NoValue || reference == NoValue ? 0 : (value > reference) - (value < reference);
}

void DrawIn(CDC& dc, CFontRef& font, const CString& text, CRect rect, COLORREF color)
{
    CContextObjHandler<CFont> selected(&dc, font.GetFont());
    CColorText textColor(&dc, color);
    dc.DrawText(text, rect, TextFormat);
}

// The values of the last trade, of which those that matter least give way in a narrow bar.
class QuoteFields {
public:
    QuoteFields(CDC& dc, const CTickModeData& settings, const CColorSet& colors, const TitleQuote& quote)
        : m_dc(dc)
        , m_text(*settings.GetFontRef(FontText))
        , m_digits(*settings.GetFontRef(FontDigit))
        , m_colors(colors)
        , m_quote(quote)
        , m_markWidth(m_digits.CalcValueSizeCached(&dc, "0").cx + 4)
    {
    }

    void Draw(CRect free)
    {
        auto& [time, price, change, ratio, volume] = m_fields;
        std::vector<const Value*> fitting;
        int room = free.Width();
        for (auto* field : { price, change, volume, ratio, time }) {
            if ((room -= Measure(*field)) < 0)
                break;
            fitting.push_back(field);
            room -= Gap;
        }
        for (auto* field : m_fields) {
            if (std::ranges::count(fitting, field)) {
                DrawQuoteField(*field, CRect(free.left, free.top, free.left + Measure(*field), free.bottom));
                free.left += Measure(*field) + Gap;
            }
        }
    }

private:
    using Value = TitleQuote::Value;

    int MeasureText(const Value& value) const { return m_digits.CalcValueSizeCached(&m_dc, value.text).cx; }
    int Measure(const Value& value) const
    {
        if (&value == &m_quote.volume)
            return MeasureText(value) + m_text.CalcTextSizeCached(&m_dc, m_quote.volumeUnit).cx;
        bool hasMark = &value == &m_quote.price || (&value == &m_quote.change && m_quote.direction != 0);
        return MeasureText(value) + (hasMark ? m_markWidth + 2 : 0);
    }

    void DrawQuoteField(const Value& value, CRect rect)
    {
        auto color = m_colors.GetColor(value.color);
        auto back = m_colors.GetColor(ColorPaneBack);
        CColorBk backColor(&m_dc, back);
        if (&value == &m_quote.change && m_quote.direction != 0) {
            CColorText fill(&m_dc, color);
            CRect triangle(CPoint(rect.left, rect.CenterPoint().y - m_markWidth / 2), CSize(m_markWidth, m_markWidth));
            CDrawFunc::DrawTriangle(&m_dc, triangle, m_quote.direction > 0);
            rect.left += m_markWidth + 2;
        } else if (&value == &m_quote.price) {
            CContextObjHandler<CFont> selected(&m_dc, m_digits.GetFont());
            DrawPriceMarker(&m_dc, rect, m_quote.marker, m_colors);
            if (m_quote.limit != 0) {
                back = m_colors.GetColor(m_quote.limit > 0 ? ColorUpLimitBack : ColorDownLimitBack);
                color = m_colors.GetColor(m_quote.limit > 0 ? ColorUpperLimit : ColorLowerLimit);
            }
        }
        backColor.SetBkColor(back); // filling a mark has changed it
        DrawIn(m_dc, m_digits, value.text, rect, color);
        rect.left += MeasureText(value);
        if (&value == &m_quote.volume)
            DrawIn(m_dc, m_text, m_quote.volumeUnit, rect, color);
    }

    CDC& m_dc;
    CFontRef &m_text, &m_digits;
    const CColorSet& m_colors;
    const TitleQuote& m_quote;
    int m_markWidth;
    std::array<const Value*, 5> m_fields { &m_quote.time, &m_quote.price, &m_quote.change, &m_quote.ratio,
        &m_quote.volume };
};

}

TitleQuote ReadTitleQuote(CStockKey& key)
{
    TitleQuote quote { .state = key.GetField(FieldState), .deferral = key.GetField(FieldDeferral) };
    bool showsTrial = IsShowingSimQuote(&key);
    auto shown = [&](int field) { return showsTrial ? FieldCodeToFieldId(field) : field; };
    quote.time.color = ColorTitle;
    quote.volume.color = ColorVolume;

    if (int volume = key.GetField(shown(FieldVolume)); volume != NoValue) {
        FormatFieldVolumeText(&key, quote.volume.text, volume, FieldVolume);
        if (std::isdigit(static_cast<unsigned char>(quote.volume.text.Std().back()))) // an amount brings its own word
            GetVolumeUnitText(&key, volume, quote.volumeUnit);
    }
    int price = key.GetField(shown(FieldPrice));
    if (!key.HasPrice(price))
        return quote;
    key.GetFieldString(shown(FieldTime), quote.time.text);
    key.GetFieldString(shown(FieldPrice), quote.price.text);
    constexpr int WithoutSign = 1;
    key.GetFieldString(shown(FieldChange), quote.change.text, WithoutSign);
    key.GetFieldString(shown(FieldChangeRatio), quote.ratio.text);
    quote.direction = Compare(price, key.GetField(FieldReference));
    quote.price.color = quote.change.color = quote.ratio.color = ColorOfDirection(quote.direction);
    quote.limit = price == key.GetField(FieldUpLimit) ? 1 : price == key.GetField(FieldDownLimit) ? -1 : 0;

    auto state = ReadPriceState(key, showsTrial);
    // A close that only seems the latest keeps its mark.
    if (state.freshness != PriceState::EndOfDay && !CExchAuthUtil::IsInTradingTime(state.state))
        state.freshness = PriceState::Live;
    quote.marker = ChoosePriceMarker(state);
    return quote;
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
    return height * 108 / 100 + 2;
}

void CTickInfoBar::SetSymbol(const CTickModeData& settings, CStockKey* key)
{
    m_symbol = settings.GetSymbolID();
    m_title = key ? FormatSymbolTitle(m_symbol, {}, settings.GetShowSymbolID()) : m_symbol;
    m_quote = key ? std::optional(ReadTitleQuote(*key)) : std::nullopt;
}

bool CTickInfoBar::UpdateQuote(CStockKey& key)
{
    auto before = std::exchange(m_quote, ReadTitleQuote(key));
    if (before && (before->state != m_quote->state || before->deferral != m_quote->deferral))
        m_needsLayout = true;
    return before != m_quote;
}

void CTickInfoBar::Layout(CDC& dc, const CTickModeData& settings, const CRect& place)
{
    auto& font = *settings.GetFontRef(FontText);
    int textHeight = font.CalcTextSizeCached(&dc, "國").cy;
    auto square = [&](int left, int size) {
        CRect rect(CPoint(left, place.CenterPoint().y - size / 2), CSize(size, size));
        return rect.right <= place.right && !place.IsRectEmpty() ? rect : CRect();
    };
    m_needsLayout = false;
    m_titleRect = place;

    bool hasBadge = m_quote && GetStateBadge(m_quote->state, m_quote->deferral, GetColorSetOf(m_page));
    m_iconRect = hasBadge ? square(place.left + 4, textHeight - 2) : CRect();
    m_toolTip.ClearAllToolTip(m_page);
    if (!m_iconRect.IsRectEmpty()) {
        auto text = GetHaltStateText(m_quote->state, m_quote->deferral);
        m_toolTip.AddRectTool(m_page, text.IsEmpty() ? GetHKSessionName(m_quote->state) : text, &m_iconRect, BadgeTip);
    }

    m_nameRect = place;
    m_nameRect.left += 2 + (m_iconRect.IsRectEmpty() ? 0 : m_iconRect.Width() + Gap);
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
    if (m_alert.symbol != m_symbol || m_alert.rect != place) {
        WithdrawAlertMark();
        m_alert = { m_symbol, place };
        alerts->Register(*m_page, { m_alert }, 0, inspector, &m_toolTip);
    }
    alerts->SetFont(font.GetFont(), *m_page);
}

void CTickInfoBar::WithdrawAlertMark()
{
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
    if (auto badge = GetStateBadge(m_quote->state, m_quote->deferral, &colors); badge && !m_iconRect.IsRectEmpty()) {
        CContextObjHandler<CFont> selected(&dc, settings.GetSmallerFontRef(FontText)->GetFont());
        CDrawFunc::DrawTextICON(&dc, m_iconRect, badge->text, badge->textColor, badge->fillColor);
    }
    if (!m_alert.symbol.IsEmpty() && GetIWVSymbolAlertMgr())
        GetIWVSymbolAlertMgr()->Draw(*m_page, &dc, m_alert);
    QuoteFields(dc, settings, colors, *m_quote).Draw(GetFieldsRect());
}

void CTickInfoBar::TrackHover(std::optional<CPoint> point)
{
    bool isHot = point && m_nameRect.PtInRect(*point);
    if (std::exchange(m_isNameHot, isHot) != isHot)
        m_page->InvalidateRect(m_nameRect, FALSE);
    if (auto* alerts = m_alert.symbol.IsEmpty() ? nullptr : GetIWVSymbolAlertMgr())
        point ? alerts->OnMouse(FALSE, *m_page, *point) : alerts->OnMouseLeave(*m_page);
}

void CTickInfoBar::OnLButtonDown(CPoint point) const
{
    if (m_alert.rect.PtInRect(point) && GetIWVSymbolAlertMgr())
        GetIWVSymbolAlertMgr()->OnMouse(TRUE, *m_page, point);
}

/*
 * Turns prices, volumes and labels into ValueCells, and measures and paints those. The cell
 * functions settle text, colors and face without a device context, so cells can be compared before
 * anything is drawn. The quote variants read a field of the key, pass it to the plain ones and
 * note the field in the cell. CellMetrics measures in the face that a cell asks for; CellPainter
 * builds on it, changes the context while it lives and puts font, text color and background mode
 * back in its destructor.
 */
#include "ui/table/ValueCell.h"

#include "libs/controls/FontRef.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "ui/grid/GridColors.h"
#include "util/NumberTexts.h"

using enum market::Field;

namespace {

constexpr UINT MarketPriceTextId = 63703;

// On the ask side they may stand below 0.
bool IsOfMarketOrders(int price)
{
    return price == MarketOrderPrice || price == -MarketOrderPrice;
}

}

PriceLimits PriceLimits::Of(CStockKey& key)
{
    return { key.GetField(FieldReference), key.GetField(FieldUpLimit), key.GetField(FieldDownLimit) };
}

PriceLimits PriceLimits::OfOddLots(CStockKey& key)
{
    return { key.GetField(FieldOddLotReference), key.GetField(FieldOddLotUpLimit), key.GetField(FieldOddLotDownLimit) };
}

ValueCell LabelCell(const CString& text, int color, UINT align)
{
    return { .text = text, .color = color, .align = align, .isDigits = false };
}

ValueCell LabelCell(UINT stringId, int color, UINT align)
{
    return LabelCell(GetString(stringId), color, align);
}

ValueCell MissingCell()
{
    return { "--" };
}

ValueCell PriceCell(const CStockAttr& symbol, int price, const PriceLimits& limits)
{
    if (IsOfMarketOrders(price))
        return LabelCell(MarketPriceTextId, ColorValue);
    if (!symbol.HasPrice(price))
        return MissingCell();
    ValueCell cell;
    symbol.GetPriceString(price, cell.text);
    // Without the test for 0, a price of 0 would get a box whenever the limit field holds 0 too. A
    // limit wins over the reference, and without a usable reference the cell keeps ColorValue.
    if (price != 0 && price == limits.upLimit) {
        cell.color = ColorUpperLimit;
        cell.boxColor = ColorUpperLimitBack;
    } else if (price != 0 && price == limits.downLimit) {
        cell.color = ColorLowerLimit;
        cell.boxColor = ColorLowerLimitBack;
    } else if (symbol.HasPrice(limits.reference))
        cell.color = GetDirectionColor(std::int64_t { price } - limits.reference);
    return cell;
}

ValueCell VolumeCell(CStockKey& key, double volume, int field, int color)
{
    ValueCell cell { .color = color };
    FormatFieldVolumeText(&key, cell.text, volume, field);
    return cell;
}

ValueCell QuotePriceCell(CStockKey& key, int field, const PriceLimits& limits)
{
    int price = key.GetField(field);
    auto cell = PriceCell(key, price, limits);
    // PriceCell gave the label ColorValue; in a quote it is to look like other plain text.
    if (IsOfMarketOrders(price))
        cell.color = ColorPlain;
    cell.field = field;
    return cell;
}

// For an emerging stock the field is read as text, so that "1234.5" keeps its fraction. If that
// yields INT_MIN, or for other symbols, the whole number of the field is used.
double GetQuoteVolume(CStockKey& key, int field)
{
    if (CString text; key.GetSymbolType() == market::TypeEmergingStock && key.GetFieldString(field, text) != INT_MIN)
        return std::atof(text);
    return key.GetField(field);
}

ValueCell QuoteVolumeCell(CStockKey& key, int field, int color)
{
    auto cell = VolumeCell(key, GetQuoteVolume(key, field), field, color);
    cell.field = field;
    return cell;
}

// Takes 64 bits, as the difference of two ints may not fit in an int; callers must widen before
// they subtract.
int GetDirectionColor(std::int64_t difference)
{
    return difference > 0 ? ColorUp : difference < 0 ? ColorDown : ColorValue;
}

int GetSideColor(int tradeSide)
{
    return tradeSide == market::SideOuter ? ColorUp : tradeSide == market::SideInner ? ColorDown : ColorValue;
}

// Returns the text unchanged if it fits, or if at least one character and the dots do; the caller
// then leaves the cutting to DT_END_ELLIPSIS. Otherwise just the dots are left, behind an opening
// bracket if the text has one and there is room. The sample for words is a full-width character,
// for digits a 9.
CString FitCellText(CDC* dc, const CString& text, int width, bool isDigits)
{
    auto fits = [&](const CString& probe) { return dc->GetTextExtent(probe).cx <= width; };
    bool hasBracket = text.Find('(') >= 0;
    if (fits(text) || fits(!isDigits ? "國..." : hasBracket ? "(9..." : "9..."))
        return text;
    return hasBracket && fits("(...") ? "(..." : "...";
}

int CellMetrics::GetTextHeight() const
{
    return m_textFont.GetHeight() + 1;
}

int CellMetrics::GetDigitHeight() const
{
    return m_digitFont.CalcTextSizeCached(nullptr, "0").cy + 1;
}

int CellMetrics::GetWidth(const ValueCell& cell) const
{
    return (cell.isDigits ? m_digitFont.CalcValueSizeCached(nullptr, cell.text)
                          : m_textFont.CalcTextSizeCached(nullptr, cell.text))
        .cx;
}

CellPainter::CellPainter(CDC* dc, const CColorSet& colors, const CellMetrics& fonts)
    : CellMetrics(fonts)
    , m_dc(dc)
    , m_colors(colors)
    , m_oldFont(dc->GetCurrentFont())
    , m_oldColor(dc->GetTextColor())
    , m_oldMode(dc->GetBkMode())
{
}

CellPainter::~CellPainter()
{
    m_dc->SelectObject(m_oldFont);
    m_dc->SetTextColor(m_oldColor);
    m_dc->SetBkMode(m_oldMode);
}

void CellPainter::Draw(const ValueCell& cell, const CRect& rect)
{
    if (cell.text.IsEmpty() || rect.IsRectEmpty())
        return;
    // Has to come before FitCellText, which measures in the selected font.
    m_dc->SelectObject((cell.isDigits ? m_digitFont : m_textFont).GetFont());
    m_dc->SetBkMode(TRANSPARENT);
    m_dc->SetTextColor(cell.userColor == CLR_NONE ? m_colors.GetColor(cell.color) : cell.userColor);
    int spare = rect.Width() - GetWidth(cell);
    if (cell.boxColor != NoColor) {
        // The box is as wide as the text and sits where the text will. In a cell of 100 with a
        // text of 60, room is 40: the box starts 40 in when right-aligned, 20 in when centered, at
        // the left edge otherwise. A text that is too wide gets a box over the whole cell.
        int room = std::max(spare, 0), before = cell.align == DT_RIGHT ? room : cell.align == DT_CENTER ? room / 2 : 0;
        Fill(CRect(rect.left + before, rect.top, rect.right - (room - before), rect.bottom), cell.boxColor);
    }
    CRect box = rect;
    UINT format = cell.align | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX;
    if (spare >= 0)
        m_dc->DrawText(cell.text, &box, format);
    else
        m_dc->DrawText(FitCellText(m_dc, cell.text, rect.Width(), cell.isDigits), &box, format | DT_END_ELLIPSIS);
}

void CellPainter::Fill(const CRect& rect, int color)
{
    m_dc->FillSolidRect(rect, m_colors.GetColor(color));
}

void CellPainter::FillFramed(const CRect& rect, int color, int frameColor)
{
    if (rect.IsRectEmpty())
        return;
    Fill(rect, color);
    m_dc->Draw3dRect(rect, m_colors.GetColor(frameColor), m_colors.GetColor(frameColor));
}

/*
 * Draws a sector pane's figures as a bar chart and turns mouse positions over it into calls on the
 * pane. A paint computes m_scale and fills m_items with a slot and a label rectangle per group
 * position. Hit tests and partial repaints use the rectangles of the last paint, so they follow
 * the picture on screen. Figures, names, fonts and settings are asked of the pane whenever they
 * are needed, and a position means the same group in both.
 */
#include "panes/sector/SectorChart.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/text/Texts.h"
#include "panes/sector/SectorModeData.h"
#include "panes/sector/SectorPaneWnd.h"
#include "platform/text/mbcs.h"
#include "platform/toolkit/core/ToolTipContext.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT FirstTitle = 40310, SectorNameText = 40302; // titles: + kind
constexpr int TickLength = 6, NameGap = 6, SmallestPlot = 5;
constexpr const char* OneCharacter = "國";

}

IMPLEMENT_DYNAMIC(CSectorChart, CWnd)

BEGIN_MESSAGE_MAP(CSectorChart, CWnd)
ON_WM_PAINT()
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
ON_WM_ERASEBKGND()
ON_WM_SETCURSOR()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

CSectorChart::CSectorChart(CSectorPaneWnd& pane)
    : m_pane(pane)
{
}

CSectorChart::~CSectorChart()
{
    // By the time the base class destructor runs, this object's overrides are gone, so the window
    // has to go first.
    if (GetSafeHwnd())
        DestroyWindow();
}

BOOL CSectorChart::Create(CWnd* parent, UINT id)
{
    return CWnd::Create(nullptr, "", WS_CHILD | WS_CLIPCHILDREN, CRect(), parent, id) && EnableToolTips();
}

// ---- Values

bool CSectorChart::IsShare() const
{
    return m_pane.GetSettings()->GetType() == CSectorModeData::KindShare;
}

std::vector<double> CSectorChart::GetValues() const
{
    std::vector<double> values;
    // A missing figure becomes 0 instead of being left out, which keeps index and group position
    // equal; DrawBar draws nothing for 0.
    for (int position = 0; position < m_pane.GetGroupCount(); ++position)
        values.push_back(m_pane.GetFigures(position).GetCompared(m_pane.GetSettings()->GetType()).value_or(0));
    return values;
}

// Depends on the current figures, their kind, the client height and the font height, so a result
// equal to m_scale means that the drawn axis still holds.
SectorScale CSectorChart::MakeScale() const
{
    CRect client;
    GetClientRect(client);
    auto* font = m_pane.GetSettings()->GetFontRef(FontText);
    return MakeSectorScale(GetValues(), IsShare(), client.Height(), font ? font->GetHeight() : 0);
}

void CSectorChart::InvalidateBar(int position)
{
    // Another scale moves the other bars and the ticks too, so one slot is not enough; nor is
    // there a slot for a position the last paint didn't have.
    if (position < 0 || position >= std::ssize(m_items) || MakeScale() != m_scale)
        return Invalidate(FALSE);
    InvalidateRect(m_items[position].slot, FALSE);
}

// ---- Drawing

void CSectorChart::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc);
}

LRESULT CSectorChart::OnPrintClient(WPARAM dc, LPARAM)
{
    Draw(*CDC::FromHandle(reinterpret_cast<HDC>(dc)));
    return 0;
}

void CSectorChart::PaintTo(CDC& dc)
{
    Draw(dc);
}

void CSectorChart::Draw(CDC& dc)
{
    auto* colors = GetColorSetOf(this);
    auto* settings = m_pane.GetSettings();
    auto* font = settings ? settings->GetFontRef(FontText) : nullptr;
    auto* smallText = settings ? settings->GetSmallerFontRef(FontText) : nullptr;
    auto* smallDigits = settings ? settings->GetSmallerFontRef(FontDigit) : nullptr;
    CRect client;
    GetClientRect(client);
    if (colors)
        dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
    // Emptied ahead of the early returns: a chart that stops there keeps empty rectangles, which
    // no point hits.
    m_items.assign(static_cast<std::size_t>(m_pane.GetGroupCount()), {});
    if (!colors || !font || !smallText || !smallDigits)
        return;
    m_scale = MakeScale();
    if (m_scale.tickCount == 0)
        return;

    int line = font->GetHeight(), letter = font->ufnGetEngWidth();
    int titleWidth = smallText->CalcTextSizeCached(&dc, OneCharacter).cx + NameGap;
    int axisWidth = std::max(smallDigits->CalcTextSizeCached(&dc, FormatTick(m_scale.maximum)).cx,
        smallDigits->CalcTextSizeCached(&dc, FormatTick(m_scale.minimum)).cx);
    // From the left come title, axis labels and tick marks. With a title column of 20 and labels
    // of 30 the plot starts at 62, the ticks at 56, and the labels end at 55. Half a line stays
    // free above for the topmost label, and one row of names below.
    CRect plot(titleWidth + axisWidth + 2 * TickLength, client.top + line / 2 + TickLength, client.right - 2 * letter,
        client.bottom - line - NameGap);

    std::vector<CString> names;
    for (int position = 0; position < m_pane.GetGroupCount(); ++position)
        names.push_back(m_pane.GetGroupName(position));
    auto slots = MakeSectorSlots(static_cast<int>(names.size()), plot.left + 1, plot.right - 1);
    auto labels = FitSectorLabels(
        names, slots, plot.Width(), [&](auto& text) { return font->CalcTextSizeCached(&dc, text).cx; });
    // The number of rows is known once the names are fitted to the width, so the plot's height is
    // settled after that. One row is already reserved; with a line of 16, three rows take another
    // 2 * 22 = 44 pixels.
    plot.bottom -= (labels.rowCount - 1) * (line + NameGap);
    if (plot.Width() <= SmallestPlot || plot.Height() <= SmallestPlot)
        return;

    CContextObjHandler<CFont> usesFont(&dc, font->GetFont());
    int mode = dc.SetBkMode(TRANSPARENT);
    dc.FillSolidRect(plot, colors->GetColor(ColorPlot));
    DrawTitle(dc, plot, titleWidth);
    DrawAxis(dc, plot);
    CDrawFunc::DrawChartBorder(&dc, plot, colors->GetColor(ColorPlotBorder));
    auto values = GetValues();
    for (std::size_t i = 0; i < slots.size(); ++i) {
        auto& item = m_items[i];
        item.slot = { slots[i].left, plot.top, slots[i].right, plot.bottom };
        DrawBar(dc, plot, item.slot, values[i]);
        // Slots beyond the fitted labels keep an empty label rectangle, so just their bars react
        // to the mouse.
        if (i >= labels.labels.size())
            continue;
        auto& label = labels.labels[i];
        int top = plot.bottom + label.row * (line + NameGap);
        item.label = { label.left, top, label.right, top + line + NameGap };
        DrawLabel(dc, static_cast<int>(i), label.text);
    }
    dc.SetBkMode(mode);
}

// One character below the other, when they have room.
void CSectorChart::DrawTitle(CDC& dc, const CRect& plot, int width) const
{
    auto title = GetString(FirstTitle + static_cast<UINT>(m_pane.GetSettings()->GetType())) + "%";
    std::vector<CString> characters;
    for (std::size_t from = 0, next = 0; from < title.Std().size(); from = next) {
        NextCharacter(title.Std(), next);
        characters.push_back(title.Std().substr(from, next - from));
    }
    CRect client;
    GetClientRect(client);
    int line = m_pane.GetSettings()->GetFontRef(FontText)->GetHeight();
    // One step more than there are characters leaves space after the last. Five characters in 300
    // pixels stand 50 apart; in 90 pixels the step of 15 is below a line of 16, and the title is
    // dropped because its characters would overlap.
    int step = (client.bottom - plot.top) / (static_cast<int>(characters.size()) + 1);
    if (step < line)
        return;
    CColorText usesColor(&dc, GetColorSetOf(this)->GetColor(ColorPlain));
    CRect cell(0, plot.top, width, plot.top + line);
    for (auto& character : characters) {
        dc.DrawText(character, &cell, DT_CENTER | DT_SINGLELINE | DT_NOPREFIX);
        cell.OffsetRect(0, step);
    }
}

CString CSectorChart::FormatTick(double value) const
{
    return FormatText(IsShare() ? "%.0f" : "%.1f", value);
}

void CSectorChart::DrawAxis(CDC& dc, const CRect& plot) const
{
    auto& colors = *GetColorSetOf(this);
    auto* digits = m_pane.GetSettings()->GetSmallerFontRef(FontDigit);
    CContextObjHandler<CFont> usesFont(&dc, digits->GetFont());
    auto plain = colors.GetColor(ColorPlain);
    CColorText usesColor(&dc, plain);
    int half = digits->GetHeight() / 2;
    for (int tick = 0; tick < m_scale.tickCount; ++tick) {
        double value = m_scale.GetTick(tick);
        int y = std::clamp<int>(m_scale.ValueToY(value, plot), plot.top, plot.bottom - 1);
        dc.FillSolidRect(plot.left - TickLength, y, TickLength, 1, plain);
        // Zero gets a solid line even as the first or last tick; other ticks at the ends get none,
        // since the border runs there.
        if (value == 0)
            dc.FillSolidRect(plot.left, y, plot.Width(), 1, plain);
        else if (tick > 0 && tick < m_scale.tickCount - 1)
            CDrawFunc::DrawArtLine(
                &dc, { plot.left, y }, { plot.right - 1, y }, 0xAA, colors.GetColor(ColorPlotGrid), CLR_NONE);
        CRect label(0, y - half, plot.left - TickLength - 1, y + half + 1);
        dc.DrawText(FormatTick(value), &label, DT_RIGHT | DT_SINGLELINE | DT_VCENTER | DT_NOCLIP);
    }
}

void CSectorChart::DrawBar(CDC& dc, const CRect& plot, const CRect& slot, double value) const
{
    if (value == 0)
        return;
    auto& colors = *GetColorSetOf(this);
    int quarter = slot.Width() / 4;
    int zero = m_scale.ValueToY(0, plot), end = m_scale.ValueToY(value, plot);
    // The bar takes the middle half of its slot: 100 to 140 gives 110 to 130. A slot without width
    // still gets one pixel.
    CRect bar(slot.left + quarter, 0, std::max(slot.right - quarter, slot.left + quarter + 1), 0);
    if (bar.right >= plot.right) // a narrow chart has no room for all
        return;
    if (value > 0) {
        bar.bottom = zero;
        // The bar stops above the zero line and is at least one pixel high: with zero and end both
        // at 200 it covers row 199. The inner max keeps the bounds of clamp in order, as it
        // requires.
        bar.top = std::clamp(end, plot.top + 1, std::max(plot.top + 1, zero - 1));
    } else {
        bar.top = zero + 1;
        bar.bottom = std::clamp(end + 1, zero + 2, std::max<int>(zero + 2, plot.bottom - 1));
    }
    dc.FillSolidRect(bar, colors.GetColor(IsShare() ? ColorVolume : value > 0 ? ColorUp : ColorDown));
}

void CSectorChart::DrawLabel(CDC& dc, int position, const CString& text) const
{
    auto& rect = m_items[position].label;
    auto color = GetSymbolColor(GetColorSetOf(this), m_pane.GetGroupSymbol(position));
    CColorText usesColor(&dc, color);
    auto place = rect;
    dc.DrawText(text, &place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_NOCLIP);
    if (position != m_hotLabel)
        return;
    int width = dc.GetTextExtent(text).cx;
    dc.FillSolidRect(rect.CenterPoint().x - width / 2, rect.bottom - 2, width, 1, color);
}

// ---- The mouse

CRect CSectorChart::GetLabelRect(int position) const
{
    return position >= 0 && position < std::ssize(m_items) ? m_items[position].label : CRect();
}

std::optional<int> CSectorChart::FindLabel(CPoint point) const
{
    auto found = std::ranges::find_if(m_items, [&](auto& item) { return item.label.PtInRect(point); });
    return found == m_items.end() ? std::nullopt : std::optional(static_cast<int>(found - m_items.begin()));
}

std::optional<int> CSectorChart::FindBar(CPoint point) const
{
    auto found = std::ranges::find_if(m_items, [&](auto& item) {
        auto middle = item.slot;
        // Cuts off the same quarters as DrawBar but keeps the plot's height, so the place of a
        // short or missing bar reacts too.
        middle.DeflateRect(middle.Width() / 4, 0);
        return middle.PtInRect(point);
    });
    return found == m_items.end() ? std::nullopt : std::optional(static_cast<int>(found - m_items.begin()));
}

void CSectorChart::SetHotLabel(int position)
{
    if (position == m_hotLabel)
        return;
    // m_hotLabel changes before the repaint, and the list holds the old position first, then the
    // new: one loses its underline and the other gets it.
    for (int each : { std::exchange(m_hotLabel, position), position })
        InvalidateRect(GetLabelRect(each), FALSE);
}

BOOL CSectorChart::OnSetCursor(CWnd*, UINT, UINT)
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    HCURSOR cursor = nullptr;
    if (!m_pane.GetPageCursor(&cursor))
        cursor = LoadCursor(FindBar(point) || FindLabel(point) ? IDC_HAND : IDC_ARROW);
    SetCursor(cursor);
    return TRUE;
}

void CSectorChart::OnMouseMove(UINT, CPoint point)
{
    // Windows drops the request once the leave message is sent, so it is renewed with every move.
    TRACKMOUSEEVENT track { .cbSize = sizeof track, .dwFlags = TME_LEAVE, .hwndTrack = GetSafeHwnd() };
    TrackMouseEvent(&track);
    SetHotLabel(FindLabel(point).value_or(-1));
    Default();
}

void CSectorChart::OnMouseLeave()
{
    SetHotLabel(-1);
}

void CSectorChart::OnLButtonDown(UINT, CPoint point)
{
    m_pane.SetFocus();
    auto hit = FindLabel(point);
    if (!hit)
        hit = FindBar(point);
    if (hit)
        m_pane.ChooseGroup(*hit);
}

void CSectorChart::OnLButtonDblClk(UINT, CPoint point)
{
    // The first click of the pair has already chosen the group in OnLButtonDown. A bar without its
    // label opens nothing.
    if (auto label = FindLabel(point))
        m_pane.OpenGroup(*label);
}

void CSectorChart::OnContextMenu(CWnd*, CPoint point)
{
    auto inside = point;
    ScreenToClient(&inside);
    m_pane.ShowGroupMenu(FindLabel(inside).value_or(-1), point);
}

// ---- Tips

INT_PTR CSectorChart::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    for (int position = 0; auto& item : m_items) {
        if (item.slot.PtInRect(point)) {
            // The id changes with the slot, which makes MFC renew the tip when the mouse moves on
            // to another bar.
            CXTPToolTipContext::FillInToolInfo(info, this, item.slot, position + 1, GetTipText(position));
            return position + 1;
        }
        ++position;
    }
    return -1;
}

CString CSectorChart::GetTipText(int position) const
{
    constexpr UINT ValueNames[] = { 40306, 40308, 40310 }; // with their "%"
    auto* settings = m_pane.GetSettings();
    int kind = settings->GetType();
    auto value = m_pane.GetFigures(position).GetCompared(kind);
    // Kinds count from 1. The names end in "%", which is taken off because the value carries its
    // own.
    auto valueName = GetString(ValueNames[kind - 1]);
    valueName.TrimRight("%");
    return GetString(settings->GetNationalIndex() ? texts::IndexName : SectorNameText) + " ： "
        + m_pane.GetGroupName(position) + "\r\n" + valueName + " ： "
        + (value ? CString(FormatText("%.2f%%", *value)) : CString("--"));
}

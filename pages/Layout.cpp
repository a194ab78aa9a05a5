/*
 * Builds, checks, stores and draws arrangements of cells. Cells keep a border's distance from
 * their share of the area, so two neighbours lie one bar apart, which is two borders. Filling,
 * checking and drawing all count on these values from the constructor.
 */
#include "pages/Layout.h"

#include "libs/files/AttrSet.h"
#include "pages/PageData.h"
#include "platform/win/adapt.h"

#include <cmath>

namespace {

constexpr int LayoutVersion = 100;

}

CLayout::CLayout()
{
    SetBar(2);
    SetBorder(1);
    SetMinSize(1);
}

// With a border of 1, a size of 1000 by 1000 gives the cell 1, 1, 999, 999.
void CLayout::SetSize(int width, int height)
{
    m_size = { width, height };
    m_paneCount = 1;
    m_panes[0] = CRect(GetBorder(), GetBorder(), width - GetBorder(), height - GetBorder());
}

// Uses as many columns as the square root of count, rounded up, and stretches a short last row
// over the full width. Five cells make 3 columns and 2 rows, with 3 cells above and 2 wider ones
// below. The count must be at least 1, because columns is a divisor.
void CLayout::SetGrid(CSize size, int count)
{
    int columns = static_cast<int>(std::ceil(std::sqrt(count)));
    int rows = (count + columns - 1) / columns;
    m_size = size;
    m_paneCount = count;
    for (int i = 0; i < count; ++i) {
        int row = i / columns, column = i % columns;
        int inRow = std::min(columns, count - row * columns);
        // Both edges come from the same formula, so rounding leaves no gap: a width of 1000 in
        // three parts gives 0, 333, 666 and 1000.
        CRect share(
            size.cx * column / inRow, size.cy * row / rows, size.cx * (column + 1) / inRow, size.cy * (row + 1) / rows);
        share.DeflateRect(GetBorder(), GetBorder());
        SetPaneRect(i, share);
    }
}

bool CLayout::IsTiled() const
{
    // Keeps the area of a cell, multiplied as int, in range: 32000 times 32000 is about 1.02
    // billion.
    constexpr int LongestSide = 32000;
    constexpr double LeastCovered = 0.95;
    if (m_size.cx > LongestSide || m_size.cy > LongestSide || !IsValid())
        return false;
    double covered = 0;
    for (int i = 0; i < m_paneCount; ++i) {
        auto& rect = GetPaneRect(i);
        // Each cell counts with its share of the bars. Two cells of 498 by 998 in 1000 by 1000
        // count as 500 by 1000 each and cover everything; 95 percent is enough.
        covered += (rect.Width() + GetBar()) * (rect.Height() + GetBar());
        for (int other = 0; other < i; ++other) {
            if (!(rect & GetPaneRect(other)).IsRectEmpty())
                return false;
        }
    }
    return covered >= LeastCovered * m_size.cx * m_size.cy;
}

void CLayout::Clear()
{
    m_size = {};
    m_paneCount = 0;
}

void CLayout::CopyFromPage(const CPageData& page)
{
    page.GetLayout(*this);
}

// Size and count are set last, so after a failure the layout is empty, even if some cells were
// already read. The count is checked before the loop because it runs through the fixed array of
// cells.
bool CLayout::Load(IAttrSet* root)
{
    Clear();
    try {
        int version = 0, count = 0;
        CAttrSetHelper(root).GetAttr("Version", version);
        auto param = root->GetChildSet("Param");
        if (version != LayoutVersion || !param)
            return false;
        CSize size;
        CAttrSetHelper(param.get()).GetAttr("Size", static_cast<SIZE&>(size));
        CAttrSetHelper(param.get()).GetAttr("PaneNo", count);
        if (size.cx < 1 || size.cy < 1 || count < 1 || count > MaximumPanes)
            return false;
        for (int i = 0; i < count; ++i) {
            auto pane = root->GetChildSet("Pane", "Index", CString(FormatText("%d", i)));
            CRect rect;
            if (pane)
                CAttrSetHelper(pane.get()).GetAttr("Rect", static_cast<RECT&>(rect));
            // A cell that is missing or has no rectangle ends up here too, since rect starts
            // empty.
            if (rect.IsRectEmpty())
                return false;
            m_panes[i] = rect;
        }
        m_size = size;
        m_paneCount = count;
        return true;
    } catch (const CAttrSetException&) {
        return false;
    }
}

// The cells are numbered from 0, as Load looks for them. After false the tree may be half filled;
// SaveLayoutFile then writes no file.
bool CLayout::Save(IAttrSet* root) const
{
    CAttrSetHelper(root).SetAttr("Version", LayoutVersion);
    auto param = root->GetChildSet("Param");
    if (!param)
        return false;
    CAttrSetHelper(param.get()).SetAttr("Size", static_cast<const SIZE&>(m_size));
    CAttrSetHelper(param.get()).SetAttr("PaneNo", m_paneCount);
    for (int i = 0; i < m_paneCount; ++i) {
        auto pane = root->GetChildSet("Pane", "Index", CString(FormatText("%d", i)));
        if (!pane)
            return false;
        CAttrSetHelper(pane.get()).SetAttr("Rect", static_cast<const RECT&>(GetPaneRect(i)));
    }
    return true;
}

void CLayout::DrawPreview(CDC* dc, const CRect& rect) const
{
    dc->FillSolidRect(rect, theme::Adapt(theme::Field));
    // The scale comes from the outermost cell edges rather than from the stored size. Without any
    // extent there is nothing to divide by.
    CPoint end;
    for (int i = 0; i < m_paneCount; ++i) {
        end.x = std::max(end.x, GetPaneRect(i).right);
        end.y = std::max(end.y, GetPaneRect(i).bottom);
    }
    if (end.x < 1 || end.y < 1 || rect.IsRectEmpty())
        return;
    CPen pen(PS_SOLID, 1, theme::Adapt(theme::StrongBorder));
    CContextObjHandler line(dc, &pen);
    auto x = [&](int at) { return rect.left + static_cast<int>(static_cast<long long>(at) * rect.Width() / end.x); };
    auto y = [&](int at) { return rect.top + static_cast<int>(static_cast<long long>(at) * rect.Height() / end.y); };
    for (int i = 0; i < m_paneCount; ++i) {
        auto pane = GetPaneRect(i);
        // Cells share a line; at the outer sides it stays inside.
        pane.right += pane.right == end.x ? -GetBorder() : GetBar();
        pane.bottom += pane.bottom == end.y ? -GetBorder() : GetBar();
        dc->MoveTo(x(pane.right), y(pane.top));
        dc->LineTo(x(pane.left), y(pane.top));
        dc->LineTo(x(pane.left), y(pane.bottom));
        dc->LineTo(x(pane.right), y(pane.bottom));
        dc->LineTo(x(pane.right), y(pane.top));
    }
}

// One object for the whole program, made at the first call; callers change it through the
// reference.
CLayout& GetNextLayout()
{
    static CLayout layout;
    return layout;
}

/*
 * Maps entries to rows, rows to rectangles, and draws them. Rows() flattens the open part of the
 * tree, GetRowRect places a row by m_top, and GetPlaces divides it into button, check, image and
 * text. HitTest and PaintRow share GetPlaces, so what is clicked matches what is drawn. LayOut
 * limits the scroll positions and sets the scroll bars; Paint runs it first when it is due.
 */
#include "platform/ctl/treeview.h"

#include "platform/ctl/button.h"
#include "platform/gdi/imagelist.h"
#include "platform/gdi/shade.h"
#include "platform/win/adapt.h"
#include "platform/win/scheme.h"

// Goes depth first, a parent before its children, and skips the children of closed entries.
void TreeBehaviour::AddRows(Item& item)
{
    for (auto& child : item.children) {
        m_rows.push_back(child.get());
        if (child->state & TVIS_EXPANDED)
            AddRows(*child);
    }
}

const std::vector<TreeBehaviour::Item*>& TreeBehaviour::Rows()
{
    if (!m_areRowsKnown) {
        m_rows.clear();
        AddRows(m_root);
        m_areRowsKnown = true;
    }
    return m_rows;
}

// Searches from the start; -1 for null or for an entry under a closed parent.
int TreeBehaviour::RowOf(const Item* item)
{
    auto& rows = Rows();
    auto found = std::find(rows.begin(), rows.end(), item);
    return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
}

int TreeBehaviour::GetRowHeight() const
{
    if (m_rowHeight)
        return m_rowHeight;
    // Room for the taller of the two: a line height of 13 and images 16 high give max(17, 18), so
    // 18.
    return std::max<int>(LineHeight() + 4, m_images ? m_images->GetImageSize().cy + 2 : 0);
}

TreeBehaviour::Places TreeBehaviour::GetPlaces(const Item& item, const CRect& row, CDC& dc) const
{
    Places places;
    // With an indent of 17 and no scrolling, level 2 starts at 2 + 2 * 17 = 36.
    int left = 2 - m_left + item.level * m_indent;
    // Each part taken moves left on, so the order of the calls below is the order on screen.
    auto take = [&](int width) {
        CRect taken(left, row.top, left + width, row.bottom);
        left += width;
        return taken;
    };
    if (Style() & TVS_LINESATROOT)
        places.button = take(m_indent);
    else if (item.level > 0)
        places.button = { left - m_indent, row.top, left, row.bottom };
    if (Style() & TVS_CHECKBOXES)
        places.check = take(CheckWidth);
    else if (m_stateImages && item.state & TVIS_STATEIMAGEMASK)
        places.check = take(m_stateImages->GetImageSize().cx + 2);
    if (m_images)
        places.image = take(m_images->GetImageSize().cx + 2);
    // The width depends on the font in dc, so callers select Font() first to get the same places
    // as the drawing.
    places.text = take(dc.GetTextExtent(item.text).cx + 2 * TextMargin);
    return places;
}

CRect TreeBehaviour::GetTextRect(Item& item)
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, Font());
    return GetPlaces(item, GetRowRect(RowOf(&item)), dc).text;
}

TreeBehaviour::Item* TreeBehaviour::HitTest(CPoint point, UINT& flags)
{
    flags = TVHT_NOWHERE;
    int row = m_top + point.y / GetRowHeight();
    // The client rectangle also rules out negative points, whose division could round to a valid
    // row.
    if (!ClientRect().PtInRect(point) || row >= std::ssize(Rows()))
        return nullptr;
    auto* item = Rows()[row];
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, Font());
    auto places = GetPlaces(*item, GetRowRect(row), dc);
    if (places.text.PtInRect(point))
        flags = TVHT_ONITEMLABEL;
    else if (places.image.PtInRect(point))
        flags = TVHT_ONITEMICON;
    else if (places.check.PtInRect(point))
        flags = TVHT_ONITEMSTATEICON;
    else if (places.button.PtInRect(point) && Style() & TVS_HASBUTTONS
        && (!item->children.empty() || item->showsButton))
        flags = TVHT_ONITEMBUTTON;
    else
        flags = point.x >= places.text.right ? TVHT_ONITEMRIGHT : TVHT_ONITEMINDENT;
    return item;
}

void TreeBehaviour::LayOut()
{
    // Setting a scroll bar can show or hide it and so change the client size; a call that comes
    // back here meanwhile must not start again.
    if (m_isLayingOut)
        return;
    m_isLayingOut = true;
    m_isLayoutDue = false;
    int count = static_cast<int>(Rows().size());
    // With 30 rows and 10 to a page, the top row goes no further than 20. The scroll bar agrees:
    // its largest position is 29 - 10 + 1.
    m_top = std::clamp(m_top, 0, std::max(0, count - GetPageRows()));
    SCROLLINFO down { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
        .nMin = 0,
        .nMax = std::max(0, count - 1),
        .nPage = static_cast<UINT>(GetPageRows()),
        .nPos = m_top };
    SetScroll(SB_VERT, down);

    // The widest row counts; of a long list, the widest near the window.
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, Font());
    int widest = 0;
    // Adding m_left undoes the shift in GetPlaces, so the width doesn't depend on how far the tree
    // is scrolled. Rows() above has brought m_rows up to date.
    for (int row = std::max(0, m_top - 50); row < std::min(count, m_top + 200); ++row)
        widest = std::max<int>(widest, GetPlaces(*m_rows[row], {}, dc).text.right + m_left);
    int width = ClientRect().Width();
    m_left = std::clamp(m_left, 0, std::max(0, widest - width));
    SCROLLINFO across { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
        .nMin = 0,
        .nMax = std::max(0, widest - 1),
        .nPage = static_cast<UINT>(std::max(width, 1)),
        .nPos = m_left };
    SetScroll(SB_HORZ, across);
    m_isLayingOut = false;
}

void TreeBehaviour::Scroll(int top)
{
    // The edit field would stay where it is while the rows move under it.
    EndEdit(true);
    top = std::clamp(top, 0, std::max(0, static_cast<int>(Rows().size()) - GetPageRows()));
    if (std::exchange(m_top, top) == top)
        return;
    LayOut();
    Redraw();
}

void TreeBehaviour::EnsureVisible(Item* item)
{
    if (IsRoot(item))
        return;
    // Closed parents must open first, since the entry has no row until then. If one stays closed,
    // row is -1 and nothing scrolls.
    for (auto* parent = item->parent; parent != &m_root; parent = parent->parent) {
        if (!(parent->state & TVIS_EXPANDED))
            Expand(parent, TVE_EXPAND);
    }
    int row = RowOf(item);
    if (row >= 0 && row < m_top)
        Scroll(row);
    else if (row >= m_top + GetPageRows())
        Scroll(row - GetPageRows() + 1);
}

// ---- Drawing --------------------------------------------------------------------------------------------------------

void TreeBehaviour::Paint(CDC& dc, const CRect& clip)
{
    if (m_isLayoutDue)
        LayOut();
    COLORREF back = theme::AdaptGround(m_back != CLR_NONE ? m_back : IsEnabled() ? theme::Field : theme::DisabledField);
    dc.FillSolidRect(clip, back);
    int height = GetRowHeight();
    // The clip's bottom is exclusive: with rows 20 high, a bottom of 40 gives 39 / 20 = 1, so the
    // row starting at 40 is left out.
    int last = std::min(static_cast<int>(Rows().size()) - 1, m_top + std::max(0, clip.bottom - 1) / height);
    for (int row = m_top + clip.top / height; row <= last; ++row)
        PaintRow(dc, *m_rows[row], GetRowRect(row));
}

void TreeBehaviour::PaintLines(CDC& dc, Item& item, const CRect& row)
{
    constexpr COLORREF Line = RGB(176, 192, 214);
    // The middle of a level's button column, one indent further left without lines at the root.
    // With indent 17, level 1 then has 2 + 17 + 8 - 17 = 10.
    auto centre = [&](int level) {
        return 2 - m_left + level * m_indent + m_indent / 2 - (Style() & TVS_LINESATROOT ? 0 : m_indent);
    };
    auto dots = [&](int x, int from, int to) {
        // Starts on the same parity as the row's top, so pieces of a line within a row share one
        // dot pattern.
        for (int y = from + ((from ^ row.top) & 1); y < to; y += 2)
            dc.SetPixel(x, y, Line);
    };
    int middle = row.CenterPoint().y, own = centre(item.level);
    if (item.level > 0 || Style() & TVS_LINESATROOT) {
        bool isFirst = item.level == 0 && IndexOf(item) == 0;
        // The line begins at the middle for the first top entry, which has nothing above it, and
        // ends there for a last sibling.
        dots(own, isFirst ? middle : row.top, Sibling(item, 1) ? row.bottom : middle + 1);
        for (int x = own; x < own + m_indent / 2; x += 2)
            dc.SetPixel(x, middle, Line);
    }
    // An ancestor's line runs through this row if a later sibling of that ancestor is still to
    // come below.
    for (auto* parent = item.parent; parent != &m_root; parent = parent->parent) {
        if (Sibling(*parent, 1) && (parent->level > 0 || Style() & TVS_LINESATROOT))
            dots(centre(parent->level), row.top, row.bottom);
    }
}

void TreeBehaviour::PaintRow(CDC& dc, Item& item, const CRect& row)
{
    auto places = GetPlaces(item, row, dc);
    if (Style() & TVS_HASLINES)
        PaintLines(dc, item, row);
    if (Style() & TVS_HASBUTTONS && !places.button.IsRectEmpty() && (!item.children.empty() || item.showsButton))
        theme::DrawExpandBox(dc, places.button, item.state & TVIS_EXPANDED);
    // 0 stands for no state image; the check box counts as ticked at 2.
    int state = static_cast<int>((item.state & TVIS_STATEIMAGEMASK) >> 12);
    if (Style() & TVS_CHECKBOXES)
        theme::DrawCheckMark(
            dc, places.check, { .isDisabled = !IsEnabled(), .check = state == 2 ? BST_CHECKED : BST_UNCHECKED });
    else if (m_stateImages && state)
        m_stateImages->Draw(&dc, state,
            { places.check.left, row.top + (row.Height() - m_stateImages->GetImageSize().cy) / 2 }, ILD_TRANSPARENT);
    bool isSelected = &item == m_selected;
    if (m_images)
        m_images->Draw(&dc, isSelected ? item.selectedImage : item.image,
            { places.image.left, row.top + (row.Height() - m_images->GetImageSize().cy) / 2 }, ILD_TRANSPARENT);

    COLORREF color = theme::AdaptText(!IsEnabled() ? theme::DisabledText
            : m_textColor != CLR_NONE              ? m_textColor
                                                   : theme::Text);
    // Without focus the selection shows only with TVS_SHOWSELALWAYS; a drop target shows
    // regardless.
    bool isMarked = &item == m_dropTarget || (isSelected && (HasFocus() || Style() & TVS_SHOWSELALWAYS));
    if (isMarked) {
        bool isActive = HasFocus() || &item == m_dropTarget;
        CRect mark = places.text;
        if (Style() & TVS_FULLROWSELECT)
            mark.right = row.right;
        mark.DeflateRect(0, 1);
        bool isOnDark = m_back != CLR_NONE && IsDark(m_back);
        dc.FillSolidRect(mark,
            isActive       ? theme::Selection
                : isOnDark ? GetSchemeColor(ColorScheme::Dark, xtpColorHot)
                           : theme::Adapt(theme::InactiveSelection));
        // The inactive mark is only a background; the text keeps its normal color.
        color = isActive ? theme::SelectionText : color;
    }
    dc.SetTextColor(color);
    dc.SetBkMode(TRANSPARENT);
    CRect text = places.text;
    text.left += TextMargin;
    // DT_NOPREFIX shows an ampersand as it is instead of underlining the next letter.
    dc.DrawText(item.text, &text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_NOCLIP);
}

/*
 * Sizes combo boxes by their texts and lays out dialog controls in rows. The LayoutUtil
 * constructor does all its work at once: it collects a row's controls with their present sizes,
 * then placeRow shares out the spare width, moves them and advances top for the next row.
 */
#include "libs/files/LayoutUtil.h"

#include "platform/afx.h"
#include "platform/ctl/combobox.h"
#include "platform/win/theme.h"

void LayoutUIUtil::CalcFitComboBoxWidth(CComboBox* combo)
{
    constexpr int Margins = 12, ScrollBar = 18;
    if (!combo || !combo->GetSafeHwnd())
        return;
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, combo->GetFont() ? combo->GetFont() : &theme::GetDefaultFont());
    int widest = 0;
    for (int index = 0; index < combo->GetCount(); ++index) {
        CString text;
        combo->GetLBText(index, text);
        widest = std::max<int>(widest, dc.GetTextExtent(text).cx);
    }
    CRect rect;
    combo->GetWindowRect(rect);
    // Never narrower than now. A widest text of 100 needs 100 + 12 + 18 = 130.
    int width = std::max(rect.Width(), widest + Margins + ScrollBar);
    combo->SetWindowPos(nullptr, 0, 0, width, rect.Height(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    combo->SetDroppedWidth(static_cast<UINT>(width));
}

LayoutUtil::LayoutUtil(
    const RECT& rect, const std::vector<FieldLayoutSet>& fields, CWnd* parent, int indent, int columnGap, int rowGap)
    : m_bottom(rect.top)
{
    struct Item {
        CWnd* control;
        CSize size;
        bool stretches;
    };
    std::vector<Item> row;
    int top = rect.top;
    auto placeRow = [&] {
        if (row.empty())
            return;
        // Starts one gap short, since the loop adds one for each item. Indent 10, gap 5 and widths
        // 50 and 60 give 10 - 5 + 55 + 65 = 125.
        int used = indent - columnGap, height = 0, stretching = 0;
        for (auto& item : row) {
            used += item.size.cx + columnGap;
            height = std::max<int>(height, item.size.cy);
            stretching += item.stretches;
        }
        int spare = rect.right > rect.left && stretching ? rect.right - rect.left - used : 0;
        int left = rect.left + indent;
        for (auto& item : row) {
            if (item.stretches) {
                // Dividing by the items still to come loses no remainder: 75 for two gives 37,
                // then 38. In a row that is too wide the shares are negative and shrink the items,
                // at most to 0.
                int share = spare / stretching--;
                item.size.cx = std::max<LONG>(0, item.size.cx + share);
                spare -= share;
            }
            item.control->SetWindowPos(nullptr, left, top, item.size.cx, item.size.cy, SWP_NOZORDER | SWP_NOACTIVATE);
            left += item.size.cx + columnGap;
        }
        m_bottom = top + height;
        top = m_bottom + rowGap;
        row.clear();
    };
    for (auto& field : fields) {
        auto* control = field.takesPart && parent ? parent->GetDlgItem(static_cast<int>(field.id)) : nullptr;
        if (control) {
            CRect place;
            control->GetWindowRect(place);
            row.push_back({ control, place.Size(), field.stretches != 0 });
        }
        if (field.endsRow)
            placeRow();
    }
    // For a last row without endsRow; after one with it, row is empty and nothing happens.
    placeRow();
}

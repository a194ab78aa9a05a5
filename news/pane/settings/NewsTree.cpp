/*
 * Shows sources or categories as a tree of two levels and translates between ticked boxes and
 * lists of codes. Fill builds the tree and sets the ticks, and GetTicked reads them back. While
 * there are no entries, the codes given to Fill are kept and returned unchanged, so settings
 * confirmed too early lose nothing.
 */
#include "news/pane/settings/NewsTree.h"

namespace {

constexpr UINT CheckStrip = 30996;
constexpr int CheckSize = 11;
enum Picture { UntickedPicture, TickedPicture, PartlyTickedPicture };

}

// In the order of CMutiTreeCtrl::Box.
void CNewsTree::CreateCheckImages()
{
    CImageList strip;
    strip.Create(CheckStrip, CheckSize, 0, RGB(255, 255, 255));
    m_boxes.Create(CheckSize, CheckSize);
    // A tree control draws no state image for index 0, so the first picture only fills that place.
    for (auto picture : { UntickedPicture, UntickedPicture, PartlyTickedPicture, TickedPicture }) {
        auto icon = strip.ExtractIcon(picture);
        m_boxes.Add(icon);
        // The image list has its own copy by now, so the icon must be freed here.
        DestroyIcon(icon);
    }
    SetImageList(&m_boxes, TVSIL_STATE);
}

void CNewsTree::Fill(const std::vector<Entry>& entries, const std::vector<CString>& ticked)
{
    if (m_boxes.GetImageCount() == 0)
        CreateCheckImages();
    DeleteAllItems();
    m_items.clear();
    m_awaited = entries.empty() ? ticked : std::vector<CString>();
    auto add = [&](const Entry& entry, HTREEITEM parent) {
        auto item = InsertItem(entry.name, parent);
        SetItemCheckState(item, Unchecked);
        m_items.emplace_back(item, entry.code);
    };
    for (auto& entry : entries) {
        if (entry.parent.IsEmpty())
            add(entry, TVI_ROOT);
    }
    // Only entries at the top can be parents. The copy keeps the search to them while add lets
    // m_items grow.
    auto tops = m_items;
    for (auto& entry : entries) {
        if (entry.parent.IsEmpty())
            continue;
        auto parent = std::ranges::find(tops, entry.parent, &std::pair<HTREEITEM, CString>::second);
        add(entry, parent == tops.end() ? TVI_ROOT : parent->first);
    }
    // Ticks of groups would tick all that is in them.
    for (auto& [item, code] : m_items) {
        // GetTicked also returns groups that are ticked in part. Ticking such a group here would
        // choose more than the user did, so only entries without children are ticked.
        if (!ItemHasChildren(item) && std::ranges::count(ticked, code)) {
            SetItemCheckState(item, Checked);
            if (auto parent = GetParentItem(item))
                Expand(parent, TVE_EXPAND);
        }
    }
    if (auto first = GetRootItem())
        EnsureVisible(first);
}

std::vector<CString> CNewsTree::GetTicked() const
{
    auto codes = m_awaited;
    for (auto& [item, code] : m_items) {
        if (GetBox(item) == Checked || GetBox(item) == PartlyChecked)
            codes.push_back(code);
    }
    return codes;
}

void CNewsTree::Clear()
{
    m_awaited.clear();
    for (auto& [item, code] : m_items) {
        // Unticking a group unticks what is in it, so the top level is enough.
        if (!GetParentItem(item))
            SetItemCheckState(item, Unchecked);
    }
}

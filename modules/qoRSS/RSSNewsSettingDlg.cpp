/*
 * Shows the news categories as a tree of boxes with their providers below, and turns the ticks
 * back into a list of provider ids. The categories are tidied once in the constructor; BuildTree
 * then pairs each provider's tree item with its id in m_providers, which OnOK walks to collect the
 * ticked ones. The result passes through the shared CRSSNewsDataMgr, where the caller finds it
 * after OK.
 */
#include "modules/qoRSS/RSSNewsSettingDlg.h"

#include "libs/program/Common.h"
#include "libs/program/ResourceUtil.h"
#include "libs/program/Script.h"
#include "modules/qoRSS/RSSNewsDataMgr.h"
#include "platform/res/module.h"
#include "platform/text/simplified.h"

#include <algorithm>

extern "C" const ResourceTable* qoRSSResources();

namespace {

constexpr UINT DialogId = 26120;
constexpr UINT TreeId = 1315;
constexpr UINT BoxesId = 26121;
constexpr int BoxCount = 4;
constexpr int BoxSize = 13;
constexpr UINT NotSavedText = 105;
constexpr UINT DefaultCategoryIds[] = { 101, 102, 103, 104 };

// This module has its texts in one edition only.
void TranslateText(CWnd& window)
{
    CString text;
    window.GetWindowText(text);
    window.SetWindowText(InUsersScript(text));
}

}

std::vector<CNewsCategoryInfo> SortCategories(std::vector<CNewsCategoryInfo> categories)
{
    std::erase_if(categories, [](auto& category) { return category.providers.empty(); });
    std::ranges::stable_sort(categories, {}, &CNewsCategoryInfo::name);
    for (auto& category : categories) {
        std::vector<std::pair<CString, CString>> once;
        for (auto& provider : category.providers) {
            // Sameness goes by name, not by id: of ("a1", "Money") and ("b7", "Money") only the
            // first stays.
            if (std::ranges::find(once, provider.second, &std::pair<CString, CString>::second) == once.end())
                once.push_back(provider);
        }
        category.providers = std::move(once);
    }
    return categories;
}

std::vector<CString> DefaultSelection(const std::vector<CNewsCategoryInfo>& categories)
{
    // Makes LoadString look in this module's resources instead of the program's.
    AFX_MANAGE_STATE(qoRSSResources());
    std::vector<CString> ids;
    for (auto nameId : DefaultCategoryIds) {
        CString name;
        name.LoadString(nameId);
        // The service may speak either edition.
        auto category = std::ranges::find(
            categories, ToSimplified(name.Std()), [](auto& listed) { return ToSimplified(listed.name.Std()); });
        if (category == categories.end())
            continue;
        auto providers = category->providers;
        // Ids come out by category in the order of DefaultCategoryIds, then by provider name, so
        // the order in which the service lists providers doesn't matter.
        std::ranges::stable_sort(providers, {}, &std::pair<CString, CString>::second);
        for (auto& provider : providers)
            ids.push_back(provider.first);
    }
    return ids;
}

CRSSNewsSettingDlg::CRSSNewsSettingDlg(std::vector<CNewsCategoryInfo> categories, CWnd* parent)
    : CDialog(DialogId, parent)
    , m_categories(SortCategories(std::move(categories)))
{
}

void CRSSNewsSettingDlg::DoDataExchange(CDataExchange* exchange)
{
    CDialog::DoDataExchange(exchange);
    DDX_Control(exchange, TreeId, m_tree);
}

BOOL CRSSNewsSettingDlg::OnInitDialog()
{
    // The base call runs DoDataExchange, which binds m_tree; the tree can't be used before.
    CDialog::OnInitDialog();
    TranslateText(*this);
    for (auto* control = GetWindow(GW_CHILD); control; control = control->GetWindow(GW_HWNDNEXT))
        TranslateText(*control);
    CreateStateImages();
    auto& store = CRSSNewsDataMgr::Instance();
    BuildTree(store.FindSettingXML() ? store.GetRSSNewsSels() : DefaultSelection(m_categories));
    return TRUE;
}

// As high as the dialog's characters.
void CRSSNewsSettingDlg::CreateStateImages()
{
    CClientDC dc(this);
    auto* font = dc.SelectObject(GetFont());
    // Characters 20 high give boxes of 18 and so a strip of 72 by 18; low characters still get 13.
    int size = std::max(dc.GetTextExtent("國").cy - 2, LONG(BoxSize));
    dc.SelectObject(font);
    auto bitmap = CBitmapUtil::GetResizedBitmap(BoxesId, BoxSize, BoxSize * BoxCount, size * BoxCount, size);
    m_boxes.Create(size, size);
    if (bitmap)
        m_boxes.Add(bitmap.get());
    // The tree only refers to the list, so m_boxes has to live as long as the tree does.
    m_tree.SetImageList(&m_boxes, TVSIL_STATE);
}

void CRSSNewsSettingDlg::BuildTree(const std::vector<CString>& selection)
{
    for (auto& category : m_categories) {
        auto root = m_tree.InsertItem(InUsersScript(category.name));
        // New items start at None, which SetBox leaves alone, so each needs a first box before its
        // relatives can change it.
        m_tree.SetItemCheckState(root, CMutiTreeCtrl::Unchecked);
        for (auto& [id, name] : category.providers) {
            auto item = m_tree.InsertItem(InUsersScript(name), root);
            m_providers.emplace_back(item, id);
            m_tree.SetItemCheckState(item, CMutiTreeCtrl::Unchecked);
        }
    }
    for (auto& [item, id] : m_providers) {
        if (std::ranges::find(selection, id) == selection.end())
            continue;
        // Also updates the category: with one of three providers ticked it is PartlyChecked, with
        // the third tick it becomes Checked.
        m_tree.SetItemCheckState(item, CMutiTreeCtrl::Checked);
        m_tree.Expand(m_tree.GetParentItem(item), TVE_EXPAND);
    }
    if (auto first = m_tree.GetRootItem())
        m_tree.EnsureVisible(first);
}

void CRSSNewsSettingDlg::OnOK()
{
    // With no providers listed there was nothing to choose from, so the stored choice stays as it
    // was.
    if (!m_providers.empty()) {
        std::vector<CString> ids;
        for (auto& [item, id] : m_providers) {
            // Category boxes merely follow from their providers and aren't stored. Chosen ids that
            // the tree doesn't list drop out here.
            if (m_tree.GetBox(item) == CMutiTreeCtrl::Checked)
                ids.push_back(id);
        }
        auto& store = CRSSNewsDataMgr::Instance();
        store.SetRSSNewsSels(std::move(ids));
        // A failed save doesn't hold the dialog open: the choice is still in the store for the
        // caller.
        if (!store.Save())
            qoShowMessageStr(this, InUsersScript(GetString(NotSavedText)), MB_ICONEXCLAMATION);
    }
    CDialog::OnOK();
}

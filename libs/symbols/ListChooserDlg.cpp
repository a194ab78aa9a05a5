/*
 * Lets the user pick one symbol list from a searchable tree and shows the symbols of the selected
 * one beside it. Collect gathers the entries once, when the dialog opens; Fill builds the tree
 * from them, and ShowSymbols follows the tree's selection. Tree items refer to m_entries by
 * position, so the entries must not change while the tree stands. m_chosen is first the list to
 * preselect and becomes the answer in OnOK.
 */
#include "libs/symbols/SymbolDialogs.h"

#include "libs/controls/ListTexts.h"
#include "libs/text/Search.h"
#include "platform/ctl/edit.h"

#include <map>

namespace {

constexpr UINT ListChooserTemplateId = 521;
constexpr int ListChooserSearchEdit = 1121;
constexpr int ListTree = 1315;
constexpr int SymbolList = 1225;
constexpr int MostShown = 300;

constexpr DialogText OwnLists { 61514, "我的商品組合" };
constexpr DialogText Holdings { 61515, "我的庫存股" };

// The kind under which the manager keeps the groups of a list type. Collect and ShowSymbols both
// need this mapping: a group's id is looked up again under the kind it was collected from. Types
// other than the two named here give 101.
int GroupKindOf(int listType)
{
    return listType == ListGroup ? 1 : listType == ListSpecial ? 3 : 101;
}

}

BEGIN_MESSAGE_MAP(CListChooserDlg, CXTResizeDialog)
ON_CONTROL(EN_CHANGE, ListChooserSearchEdit, OnSearchChanged)
ON_NOTIFY(TVN_SELCHANGED, ListTree, OnTreeChanged)
ON_NOTIFY(NM_DBLCLK, ListTree, OnTreeActivated)
ON_WM_SIZE()
END_MESSAGE_MAP()

CListChooserDlg::CListChooserDlg(CQOSymbolListMgr& lists, const CListID& chosen, CWnd* parent)
    : CXTResizeDialog(ListChooserTemplateId, parent)
    , m_lists(lists)
    , m_chosen(chosen)
{
}

BOOL CListChooserDlg::OnInitDialog()
{
    SetResize(ListChooserSearchEdit, { 0, 0 }, { 1, 0 });
    SetResize(ListTree, { 0, 0 }, { 0.5, 1 });
    SetResize(SymbolList, { 0.5, 0 }, { 1, 1 });
    SetResize(static_cast<int>(IDOK), { 1, 1 }, { 1, 1 });
    SetResize(static_cast<int>(IDCANCEL), { 1, 1 }, { 1, 1 });
    CXTResizeDialog::OnInitDialog();
    m_tree.SubclassDlgItem(ListTree, this);
    m_symbols.SubclassDlgItem(SymbolList, this);
    PrepareList(m_symbols, { { list_text::Code, 74 }, { list_text::Name, 100 } });
    Collect();
    Fill();
    return TRUE;
}

void CListChooserDlg::Collect()
{
    auto addLists = [this](int type, const CString& branch) {
        for (int index = 0; index < m_lists.GetQOSymbolListCount(type); ++index) {
            QOSymbolListInfo info;
            if (m_lists.GetQOSymbolListInfo(index, &info, type))
                m_entries.push_back({ { type, info.id }, info.name, branch });
        }
    };
    addLists(ListUser, OwnLists);
    addLists(ListHolding, Holdings);
    addLists(ListCloud, list_text::CloudLists);
    for (int type : { ListFeatureGroup, ListGroup, ListSpecial })
        CollectGroups(type, GroupKindOf(type));
}

// Groups are read two levels deep: the upper one names the branch, the lower one becomes the
// entry. An upper id "5" and a lower id "12" make the list id "5,12", which ShowSymbols later
// hands to GetGroupHandle.
void CListChooserDlg::CollectGroups(int listType, int groupKind)
{
    for (int index = 0; index < m_lists.GetGroupCount(groupKind); ++index) {
        GroupInfo group;
        void* handle = nullptr;
        // Without its info or handle a group is left out together with what is below it.
        if (!m_lists.GetGroupInfo(groupKind, nullptr, index, &group)
            || !m_lists.GetGroupHandle(groupKind, group.id, &handle))
            continue;
        for (int sub = 0; sub < m_lists.GetGroupCount(groupKind, handle); ++sub) {
            GroupInfo below;
            if (m_lists.GetGroupInfo(groupKind, handle, sub, &below))
                m_entries.push_back({ { listType, CString(group.id) + "," + below.id }, below.name, group.name });
        }
    }
}

// The lists that fit the search under their groups. While nothing is searched only the chosen one's group is open.
void CListChooserDlg::Fill()
{
    CString text;
    GetDlgItemText(ListChooserSearchEdit, text);
    text.Trim();
    // Deleting and inserting items can send selection notices; while this is set OnTreeChanged
    // ignores them, so the symbols aren't loaded for a tree that is half built.
    m_isFilling = true;
    m_tree.SetRedraw(FALSE);
    m_tree.DeleteAllItems();
    std::map<CString, HTREEITEM> branches;
    HTREEITEM selected = nullptr, first = nullptr;
    for (std::size_t index = 0; index < m_entries.size(); ++index) {
        auto& entry = m_entries[index];
        // A fitting branch name keeps all entries of that branch.
        if (!text.IsEmpty() && !Finds(text, entry.name) && !Finds(text, entry.branch))
            continue;
        // The lookup creates an empty handle for a new name, and the branch is inserted with its
        // first fitting entry. So no branch stands empty, and entries with the same branch name
        // share one.
        auto& branch = branches[entry.branch];
        if (!branch)
            branch = m_tree.InsertItem(entry.branch);
        auto item = m_tree.InsertItem(entry.name, branch);
        // Counted from 1, because branches keep the data 0, by which GetSelected tells them from
        // entries.
        m_tree.SetItemData(item, index + 1);
        first = first ? first : item;
        if (entry.list == m_chosen)
            selected = item;
    }
    if (!text.IsEmpty()) {
        for (auto& [name, branch] : branches)
            m_tree.Expand(branch, TVE_EXPAND);
    }
    m_tree.SetRedraw(TRUE);
    m_isFilling = false;
    // When the search hides the chosen list, the first fitting one is selected instead. If nothing
    // fits, there is no selection.
    if (auto item = selected ? selected : first) {
        m_tree.SelectItem(item);
        m_tree.EnsureVisible(item);
    }
    // If no item was left to select, no notice follows, and the symbols of the former selection
    // would stay.
    ShowSymbols();
}

const CListChooserDlg::Entry* CListChooserDlg::GetSelected() const
{
    auto item = m_tree.GetSelectedItem();
    auto number = item ? m_tree.GetItemData(item) : 0;
    // Null for no selection and for a branch. The data 1 means m_entries[0].
    return number ? &m_entries[number - 1] : nullptr;
}

void CListChooserDlg::ShowSymbols()
{
    m_symbols.SetRedraw(FALSE);
    m_symbols.DeleteAllItems();
    auto* entry = GetSelected();
    // A branch is no list, so it can't be confirmed.
    GetDlgItem(static_cast<int>(IDOK))->EnableWindow(entry != nullptr);
    auto add = [this](const RwSymbolInfo& info) {
        int row = m_symbols.InsertItem(
            m_symbols.GetItemCount(), m_lists.GetSymbolTableMgr()->HandleDefaultExchangeSymbol(info.id));
        m_symbols.SetItemText(row, 1, info.name);
    };
    int type = entry ? entry->list.GetType() : 0;
    // Group lists are read through a handle, the other kinds through their ids.
    if (type == ListGroup || type == ListSpecial || type == ListFeatureGroup) {
        void* handle = nullptr;
        m_lists.GetGroupHandle(GroupKindOf(type), entry->list.GetID(), &handle);
        // The handle stays null when the group isn't found, and the loop then shows nothing.
        // Longer groups are cut at MostShown rows.
        for (int index = 0; handle && index < std::min(MostShown, m_lists.GetGroupSymbolCount(handle)); ++index) {
            if (RwSymbolInfo info; m_lists.GetGroupSymbolInfo(handle, index, &info))
                add(info);
        }
    } else if (entry) {
        CStringArray ids;
        m_lists.GetSymbolListIDs(type, entry->list.GetID(), nullptr, &ids);
        for (int index = 0; index < std::min<int>(MostShown, static_cast<int>(ids.GetSize())); ++index) {
            // One that has left the market still shows its code.
            RwSymbolInfo info {};
            if (!m_lists.GetSymbolInfo(ids[index], &info))
                CopyFixed(info.id, ids[index]);
            add(info);
        }
    }
    m_symbols.SetRedraw(TRUE);
    m_symbols.Invalidate();
}

void CListChooserDlg::OnTreeChanged(NMHDR*, LRESULT*)
{
    if (!m_isFilling)
        ShowSymbols();
}

void CListChooserDlg::OnTreeActivated(NMHDR*, LRESULT*)
{
    // A double click on a branch only opens or closes it.
    if (GetSelected())
        OnOK();
}

void CListChooserDlg::OnSize(UINT type, int width, int height)
{
    CXTResizeDialog::OnSize(type, width, height);
    // A size message may come before OnInitDialog has attached the list.
    if (m_symbols.GetSafeHwnd())
        FillLastColumn(m_symbols);
}

void CListChooserDlg::OnOK()
{
    auto* entry = GetSelected();
    if (!entry)
        return;
    m_chosen = entry->list;
    CXTResizeDialog::OnOK();
}

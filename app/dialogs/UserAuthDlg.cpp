#include "app/dialogs/UserAuthDlg.h"

#include "libs/quotes/RwProxy.h"
#include "platform/toolkit/core/XtDefs.h"
#include "util/DialogParts.h"

namespace {

constexpr UINT RightsTemplateId = 376;

enum : int { RightsList = 6640, Categories = 6641, ChangedAt = 6642, Caption = 6643 };

enum { CheckColumn, NameColumn, StartColumn, EndColumn, RemarkColumn };
constexpr UINT ColumnTitles[] = { 37101, 37102, 37103, 37104, 38966 };

// In the order of EntitlementKind.
constexpr struct {
    UINT text;
    UINT icon;
} Kinds[] = { { 37098, 6507 }, { 37099, 6508 } };

CString FormatTime(const CString& text)
{
    if (auto time = ReadEntitlementTime(text))
        return time->Format("%Y/%m/%d %H:%M");
    return text.IsEmpty() ? "" : "Invalid DateTime"; // a right may have no limit
}

}

BEGIN_MESSAGE_MAP(CUserAuthDlg, CUserForm)
ON_MESSAGE(WM_XTP_MENULISTBOX, OnCategory)
ON_NOTIFY(LVN_ITEMCHANGING, RightsList, OnItemChanging)
END_MESSAGE_MAP()

CUserAuthDlg::CUserAuthDlg()
    : CUserForm(RightsTemplateId)
{
}

BOOL CUserAuthDlg::OnInitDialog()
{
    CUserForm::OnInitDialog();
    m_categories.Create(WS_CHILD | WS_VISIBLE | WS_BORDER, TakeControlPlace(*this, Categories), this, Categories);
    m_categories.RemoveAll();
    for (auto& kind : Kinds)
        m_categories.AddMenuItem(GetString(kind.text), kind.icon);
    m_categories.SetCurSel(static_cast<int>(m_kind));
    m_list.SubclassDlgItem(RightsList, this);
    m_list.InitColumns(ColumnTitles, true);
    SetResize(Categories, { 0, 0 }, { 0, 1 });
    SetResize(RightsList, { 0, 0 }, { 1, 1 });
    SetResize(GetDlgItem(ChangedAt)->GetWindow(GW_HWNDPREV), { 0, 1 }, { 0, 1 }); // its label
    SetResize(ChangedAt, { 0, 1 }, { 1, 1 });
    GetDlgItemText(Caption, m_captionFormat);
    Refresh();
    return FALSE;
}

LRESULT CUserAuthDlg::OnCategory(WPARAM index, LPARAM)
{
    if (index < std::size(Kinds)) {
        m_kind = static_cast<EntitlementKind>(index);
        Refresh();
    }
    return 1;
}

void CUserAuthDlg::Refresh()
{
    SetDlgItemText(Caption, CString(FormatText(m_captionFormat, GetString(Kinds[static_cast<int>(m_kind)].text))));
    auto changed = GetLoginItem(LoginItem::EntitlementsChanged);
    SetDlgItemText(ChangedAt, changed);
    auto entitlements = GetEntitlements(m_kind);
    auto find = [&](auto isOwn) {
        auto found = std::ranges::find_if(entitlements, isOwn);
        return found == entitlements.end() ? nullptr : &*found;
    };
    m_isFilling = true;
    m_list.DeleteAllItems();
    if (m_kind == EntitlementKind::Exchange) {
        for (auto& exchange : RwGetExch())
            AddRow(exchange.name, find([&](auto& right) { return std::atoi(right.id) == exchange.id; }));
    } else {
        for (auto& provider : RwGetNewsProviderInfos())
            AddRow(
                provider.name, find([&](auto& right) { return CString(right.id).CompareNoCase(provider.code) == 0; }));
    }
    m_isFilling = false;
    m_list.AutoSizeColumn();
}

void CUserAuthDlg::AddRow(const CString& name, const QosAuth* entitlement)
{
    int row = m_list.InsertItem(m_list.GetItemCount(), "");
    m_list.SetItemText(row, NameColumn, name);
    m_list.SetCheck(row, entitlement && entitlement->on);
    if (!entitlement)
        return;
    m_list.SetItemText(row, StartColumn, FormatTime(entitlement->start));
    m_list.SetItemText(row, EndColumn, FormatTime(entitlement->end));
    if (m_kind == EntitlementKind::Exchange)
        m_list.SetItemText(row, RemarkColumn, entitlement->remark);
}

// The marks are the service's to give.
void CUserAuthDlg::OnItemChanging(NMHDR* header, LRESULT* result)
{
    auto& change = *reinterpret_cast<NMLISTVIEW*>(header);
    *result = !m_isFilling && ((change.uOldState ^ change.uNewState) & LVIS_STATEIMAGEMASK) != 0;
}

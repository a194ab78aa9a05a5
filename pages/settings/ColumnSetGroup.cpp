/*
 * Offers the column sets in a combo box, previews the fields of the selected one, and opens the
 * dialogs that make or edit a set. Show takes the id from the pane's settings, OnControl replaces
 * it as the user chooses, and the owner reads it back with GetSetID. A combo position doubles as
 * an index into the title manager's list, so the box must keep the order in which FillSets adds
 * the sets.
 */
#include "pages/settings/ColumnSetGroup.h"

#include "libs/login/QOSProxy.h"
#include "libs/symbols/Title.h"
#include "pages/settings/ControlGroups.h"
#include "pages/settings/ModeData.h"
#include "services/StockMgr.h"

namespace {

CQOTitleMgr* Titles()
{
    return GetSymbolHub() ? GetSymbolHub()->GetTitleMgr() : nullptr;
}

// Works on its own copy of the id, so the caller's stays as stored. Call it only after Titles()
// gave a manager, since the hub is used here without a test.
CString KnownSetID(CString id)
{
    if (!GetSymbolHub()->IsTitle(id))
        GetSymbolHub()->GetDefaultTitleId(id);
    return id;
}

// Lines break between names: left to itself, the edit would break Chinese names anywhere.
CString ListFieldNames(const CQOTitle& set, CDC& dc, int lineWidth)
{
    CString text, line;
    for (int column = 0; column < set.GetCount(); ++column) {
        QOTitleField field;
        char name[CQOTitleMgr::FieldNameSize] = {};
        set.GetTitleField(column, &field);
        set.GetFieldName(field.level[0], name);
        // An empty line takes any name, so one wider than the preview still gets a line to itself.
        // With a width of 100, names of 40 and 50 and a space of 5 share a line (95); a third of
        // 30 would make 130 and starts the next.
        if (!line.IsEmpty() && dc.GetTextExtent(line + " " + name).cx > lineWidth)
            text += std::exchange(line, {}) + "\r\n";
        line += CString(line.IsEmpty() ? "" : " ") + name;
    }
    return text + line;
}

}

bool EditColumnSet(const CString& id, CWnd* parent)
{
    if (!Titles() || !Titles()->DoTitleEditUI(KnownSetID(id), parent))
        return false;
    QOSCall("", -1, QOSC_Titles);
    return true;
}

void CColumnSetGroup::Exchange(CDataExchange* exchange)
{
    // Exchange runs again with each UpdateData, but the controls are attached and given their
    // images once.
    if (m_sets.GetSafeHwnd())
        return;
    DDX_Control(exchange, m_ids.sets, m_sets);
    DDX_Control(exchange, m_ids.create, m_create);
    DDX_Control(exchange, m_ids.edit, m_edit);
    SetButtonImage(m_create, SettingsImage::New, xtpButtonThemed);
    SetButtonImage(m_edit, SettingsImage::Edit, xtpButtonThemed);
    m_create.SetNoFocus(FALSE);
    m_edit.SetNoFocus(FALSE);
}

void CColumnSetGroup::Show(CModeData& settings)
{
    settings.GetTitleText(m_setId);
    FillSets();
}

void CColumnSetGroup::OnControl(int id, int notification)
{
    if (!Titles())
        return;
    if (id == m_ids.sets && notification == CBN_SELCHANGE) {
        TakeSet(m_sets.GetCurSel());
        ShowSelectedSet();
    } else if (id == m_ids.create && Titles()->DoTitleNewUI(&m_page)) {
        // The new set is taken to be the last in the manager's list.
        TakeSet(Titles()->GetCount() - 1);
        FillSets();
        QOSCall("", -1, QOSC_Titles);
    } else if (id == m_ids.edit && EditColumnSet(m_setId, &m_page))
        FillSets();
}

void CColumnSetGroup::TakeSet(int index)
{
    if (auto* set = Titles()->GetTitle(index))
        m_setId = set->GetID();
}

void CColumnSetGroup::FillSets()
{
    // Before the page has its controls, Show only stores the id.
    if (!Titles() || !m_page.IsInitialized())
        return;
    auto shownId = KnownSetID(m_setId);
    m_sets.ResetContent();
    for (auto& set : Titles()->GetTitleList()) {
        auto index = m_sets.AddString(set.GetDispName());
        if (set.GetID() == shownId)
            m_sets.SetCurSel(index);
    }
    ShowSelectedSet();
}

void CColumnSetGroup::ShowSelectedSet()
{
    constexpr int PreviewMargins = 30;
    auto* set = Titles()->GetTitle(m_sets.GetCurSel());
    Enable(m_ids.edit, set != nullptr);

    auto* preview = m_page.GetDlgItem(m_ids.preview);
    CRect client;
    preview->GetClientRect(&client);
    CClientDC dc(preview);
    // A fresh DC has the system font selected; the widths are right only with the font the preview
    // draws with.
    CContextObjHandler font(&dc, preview->GetFont());
    preview->SetWindowText(set ? ListFieldNames(*set, dc, client.Width() - PreviewMargins) : CString());
}

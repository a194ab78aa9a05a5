/*
 * Groups of controls that settings pages share: font, symbol list, line width, and a number with
 * or without a check box. Exchange attaches the controls, Show fills them from the pane's settings
 * and Write puts the choices back. The symbol list group works on its own CListID, so a newly
 * chosen list reaches the settings only at Write, whereas a change to the contents of a list is
 * announced to the program as soon as its editor closes.
 */
#include "pages/settings/ControlGroups.h"

#include "libs/controls/IconButton.h"
#include "libs/login/QOSProxy.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "pages/settings/ListCaption.h"
#include "pages/settings/ModeData.h"
#include "services/StockMgr.h"
#include "util/ProgramLog.h"

namespace {

constexpr int FewestSeconds = 3, MostSeconds = 180;
constexpr int WidestLine = 5;

void ShowFaces(CComboBox& box, const CString& face, const CString& defaultFace)
{
    box.ResetContent();
    for (auto& entry : Services().GetFontMgr()->GetFaceNames())
        box.AddString(entry.first);
    // An empty face, or one that the box lacks, gives way to the default.
    if (face.IsEmpty() || box.SelectString(-1, face) == CB_ERR)
        box.SelectString(-1, defaultFace);
}

// Without a selection the second argument comes back unchanged. Write passes the stored face
// there, so it survives a box in which nothing is selected.
CString SelectedFace(const CComboBox& box, CString unselected)
{
    if (box.GetCurSel() != CB_ERR)
        box.GetLBText(box.GetCurSel(), unselected);
    return unselected;
}

}

void SetButtonImage(CQOIconButton& button, SettingsImage image, DWORD buttonStyle)
{
    constexpr UINT Strip = 55;
    constexpr int CellSize = 16;
    // The enum value is the position in the strip: New is 5, Edit is 6. Reordering SettingsImage
    // would change the pictures on the buttons.
    button.SetBitmap(Strip, CellSize, CellSize, static_cast<int>(image));
    button.SetXButtonStyle(buttonStyle);
}

// ---- Font

void CFontGroup::Exchange(CDataExchange* exchange)
{
    DDX_Control(exchange, m_ids.size, m_size);
    DDX_Control(exchange, m_ids.textFace, m_textFace);
    // An id of 0 means that the page has no box for the digit face; Show and Write make the same
    // test.
    if (m_ids.digitFace)
        DDX_Control(exchange, m_ids.digitFace, m_digitFace);
}

void CFontGroup::Show(CModeData& settings)
{
    auto* fonts = Services().GetFontMgr();
    if (!fonts)
        return;
    FillFontSizeCombo(m_size);
    SelectFontSizeInCombo(m_size, settings.GetFontSize() > 0 ? settings.GetFontSize() : fonts->GetDefaultFontSize());
    // Read back from the box and not from the settings, so that Write sees a difference only when
    // the selection has moved. A stored 0 shows as the default size and is still 0 after an
    // untouched Write.
    m_shownSize = GetSelectedFontSize(m_size);
    ShowFaces(m_textFace, settings.GetTextFontFace(), fonts->GetDefaultFace());
    if (m_ids.digitFace)
        ShowFaces(m_digitFace, settings.GetDigitFontFace(), fonts->GetDigitFace());
}

void CFontGroup::Write(CModeData& settings)
{
    // A stored size that the list lacks stays until another is chosen.
    if (auto size = GetSelectedFontSize(m_size); std::exchange(m_shownSize, size) != size)
        settings.SetFontSize(size);
    settings.SetTextFontFace(SelectedFace(m_textFace, settings.GetTextFontFace()));
    if (m_ids.digitFace)
        settings.SetDigitFontFace(SelectedFace(m_digitFace, settings.GetDigitFontFace()));
}

// ---- Symbol list

void CSymbolListGroup::Show(CModeData& settings)
{
    // A pane without a list gives null, and m_list keeps what it had.
    if (auto* list = settings.GetListID(TRUE))
        m_list = *list;
    ShowList();
}

void CSymbolListGroup::Write(CModeData& settings)
{
    settings.SetListID(m_list);
}

void CSymbolListGroup::ShowList()
{
    // An empty caption, as for a group that is gone, leaves the former text standing.
    if (auto name = GetListCaption(m_list); !name.IsEmpty())
        m_page.SetDlgItemText(m_ids.name, name);
    // These are the two types for which OnControl has an editor; a third would have to be added in
    // both places.
    Enable(m_ids.edit, m_list.GetType() == ListUser || m_list.GetType() == ListCloud);
}

void CSymbolListGroup::OnControl(int id, int notification)
{
    if (notification != BN_CLICKED || !GetSymbolLists())
        return;
    if (id == m_ids.choose)
        Choose();
    else if (id == m_ids.edit && m_list.GetType() == ListUser)
        EditUserList();
    else if (id == m_ids.edit && m_list.GetType() == ListCloud)
        EditCloudList();
}

void CSymbolListGroup::Choose()
{
    auto* lists = GetSymbolLists();
    auto type = m_list.GetType();
    // The dialog knows a cloud list by its bare name, while m_list may hold "group,list". Whatever
    // type and id hold after the dialog becomes the new list.
    auto id = type == ListCloud ? GetCloudListName(m_list.GetID()) : m_list.GetID();
    if (!CQOSymbolListMgr::DoSelectUI(lists, lists->GetSymbolTableMgr(), &m_page, type, id))
        return;
    SetListIDFromKey(&m_list, type, id);
    ShowList();
    OnListChosen();
}

void CSymbolListGroup::EditUserList()
{
    auto* lists = GetSymbolLists();
    CQOSymbolList* list = nullptr;
    if (!lists->GetSymbolList(m_list.GetID(), list, ListUser))
        return;
    // The editor may rename the list; its place among the others stays.
    auto name = list->id;
    int place = 0;
    QOSymbolListInfo info;
    while (lists->GetQOSymbolListInfo(place, &info) && name != info.id)
        ++place;
    if (!CQOSymbolListMgr::DoGroupListUI(lists, lists->GetSymbolTableMgr(), list, &m_page))
        return;
    // Asks for the same place again. If "B" stood at place 1 and that place now says "D", the list
    // was renamed and m_list follows; with an unchanged name there is nothing to set.
    if (lists->GetQOSymbolListInfo(place, &info) && name != info.id) {
        SetListIDFromKey(&m_list, ListUser, info.id);
        ShowList();
    }
    // Sent without a rename too, since the symbols may be others now.
    QOSCall("", -1, QOSC_UserLists);
}

void CSymbolListGroup::EditCloudList()
{
    auto* lists = GetSymbolLists();
    CQOSymbolList* list = nullptr;
    if (!lists->GetSymbolList(GetCloudListName(m_list.GetID()), list, ListCloud)
        || !CQOSymbolListMgr::DoCloudGroupListUI(lists, lists->GetSymbolTableMgr(), list, &m_page))
        return;
    QOSCall("", -1, QOSC_CloudLists);
    WriteProgramLog(LogInformation, "A cloud watch list was changed in the settings of a pane");
}

// ---- Numbers

void CLineWidthGroup::Exchange(CDataExchange* exchange)
{
    // A later pass must not get further: refilling the box would put the selection back to width
    // 1.
    if (m_box.GetSafeHwnd())
        return;
    DDX_Control(exchange, m_id, m_box);
    m_box.ResetContent();
    for (int width = 1; width <= WidestLine; ++width)
        m_box.AddString(CString(FormatText("%d", width)));
    m_box.SetCurSel(0);
}

void CLineWidthGroup::SetWidth(int width)
{
    // Positions count from 0 and widths from 1: width 3 selects position 2, and 9 is cut to 5 and
    // selects position 4. GetWidth adds the 1 again.
    m_box.SetCurSel(std::clamp(width, 1, WidestLine) - 1);
}

CNumberGroup::CNumberGroup(CModePropertyPage& page, int id, int low, int high)
    : CControlGroup(page)
    , m_id(id)
    , m_low(low)
    , m_high(high)
    , m_value(low)
{
    m_box.SetUseInnerMinMax(TRUE);
}

void CNumberGroup::Exchange(CDataExchange* exchange)
{
    // The exchange works on a copy. When a check fails by exception, as is the way of MFC's data
    // exchange, m_value keeps the last number that passed.
    auto value = m_value;
    DDX_SpinBox(exchange, m_id, m_box, m_low, m_high, 0, value);
    DDV_MinMaxSpinBox(exchange, m_id, m_box, m_low, m_high, 0);
    m_value = value;
}

void CNumberGroup::SetValue(int value)
{
    // Out of range values move to the nearest limit: within 3 to 180, 200 becomes 180 and 0
    // becomes 3.
    m_value = std::clamp(value, m_low, m_high);
    m_box.SetValue(m_value);
}

CSecondsGroup::CSecondsGroup(CModePropertyPage& page, Ids ids)
    : CNumberGroup(page, ids.seconds, FewestSeconds, MostSeconds)
    , m_checkId(ids.check)
{
}

void CSecondsGroup::Exchange(CDataExchange* exchange)
{
    // The loading pass must run even when the box is not ticked, because it attaches the spin box.
    // A saving pass that is skipped leaves GetValue at the earlier number.
    if (!exchange->m_bSaveAndValidate || IsOn())
        CNumberGroup::Exchange(exchange);
}

void CSecondsGroup::OnControl(int id, int notification)
{
    if (id == m_checkId && notification == BN_CLICKED)
        SetOn(IsOn());
}

void CSecondsGroup::SetOn(bool isOn)
{
    Check(m_checkId, isOn);
    m_box.EnableWindow(isOn);
}

void CSecondsGroup::Allow(bool isAllowed)
{
    Enable(m_checkId, isAllowed);
    // Forbidding clears the tick, and it isn't remembered: allowing again leaves the box unticked
    // until the user or SetOn ticks it.
    SetOn(isAllowed && IsOn());
}

/*
 * Lets the user compose his own two bars, each on its own property page. A page splits the
 * commands when it opens: those its bar holds and those that can still be added. The buttons then
 * move commands between the two list boxes, which are the working copy; the page's bar is written
 * from them only on OK, so Cancel needs no undoing. The pages don't look at each other, so one
 * command may stand on both bars. Handlers that change a list call UpdateButtons themselves, since
 * a list box sends no notice for a selection set by code.
 */
#include "ui/ToolBarCustomizeSheet.h"

#include "platform/dlg/ddx.h"
#include "shell/FrameCommands.h"

namespace {

constexpr UINT PageDialog = 334;
constexpr UINT SheetTitle = 36071;

enum Control : UINT {
    AddButton = 1101,
    RemoveButton,
    UpButton,
    DownButton,
    FirstPageKey,
    LastPageKey,
    FirstTextOption = 1178,
    AvailableList = 1225,
    BarList,
};

// Auto-play, the first seven menus and the bookmarks have bars of their own.
bool IsOffered(UINT command)
{
    return command != 6017 && (command < 5031 || command > 5037) && (command < 25341 || command > 25343);
}

}

// ---- A bar's page -------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CToolBarCustomizePage, CPropertyPage)
ON_BN_CLICKED(AddButton, OnAdd)
ON_BN_CLICKED(RemoveButton, OnRemove)
ON_BN_CLICKED(UpButton, OnMoveUp)
ON_BN_CLICKED(DownButton, OnMoveDown)
ON_CONTROL(LBN_DBLCLK, AvailableList, OnAdd)
ON_CONTROL(LBN_SELCHANGE, AvailableList, UpdateButtons)
ON_CONTROL(LBN_SELCHANGE, BarList, UpdateButtons)
END_MESSAGE_MAP()

CToolBarCustomizePage::CToolBarCustomizePage(std::span<const UINT> available, UINT title)
    : CPropertyPage(PageDialog, title)
    , m_available(available)
{
}

void CToolBarCustomizePage::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, AvailableList, m_availableList);
    DDX_Control(exchange, BarList, m_barList);
    DDX_Control(exchange, AddButton, m_addButton);
    DDX_Control(exchange, RemoveButton, m_removeButton);
    DDX_Control(exchange, UpButton, m_upButton);
    DDX_Control(exchange, DownButton, m_downButton);
    DDX_Radio(exchange, FirstTextOption, m_textOption);
}

BOOL CToolBarCustomizePage::OnInitDialog()
{
    constexpr UINT Pictures = 55;
    constexpr int Cell = 16, UpCell = 3, DownCell = 4;
    // Set before the base call, which runs the exchange and so checks the radio button. The lists
    // can be filled only after it, when their members have windows.
    m_textOption = m_bar.textOption;
    CPropertyPage::OnInitDialog();
    for (UINT command : m_bar.commands) {
        // A withdrawn command is not shown, and as OnOK saves what is shown, it leaves the bar
        // then. The search below looks in the bar itself, so the command isn't offered either.
        if (!IsWithdrawnCommand(command))
            m_barList.InsertCommand(-1, command);
    }
    for (UINT command : m_available) {
        bool isOnBar = std::ranges::find(m_bar.commands, command) != m_bar.commands.end();
        if (command == CCommandsListBox::Separator || (IsOffered(command) && !isOnBar))
            m_availableList.InsertCommand(-1, command);
    }
    m_availableList.SetCurSel(0);
    m_barList.SetCurSel(0);
    m_upButton.SetBitmap(Pictures, Cell, Cell, UpCell);
    m_downButton.SetBitmap(Pictures, Cell, Cell, DownCell);
    for (auto* button : { &m_addButton, &m_removeButton, &m_upButton, &m_downButton }) {
        button->SetStyle(xtpButtonThemed);
        button->SetNoFocus(FALSE);
    }
    UpdateButtons();
    return TRUE;
}

void CToolBarCustomizePage::OnOK()
{
    // MFC has already run the exchange for the page when it calls this, so m_textOption holds the
    // user's choice.
    m_bar = { m_barList.GetCommands(), m_textOption };
}

void CToolBarCustomizePage::OnAdd()
{
    int row = m_availableList.GetCurSel();
    if (row < 0)
        return;
    UINT command = m_availableList.GetCommand(row);
    // A separator stays in the list, as a bar can take many; another command leaves it, so it
    // can't be added twice.
    if (command != CCommandsListBox::Separator)
        m_availableList.TakeSelected();
    // The new command goes below the selected one and is selected in turn, so several added in a
    // row keep their order. With row 2 selected it goes to row 3; with none, to the end.
    int before = m_barList.GetCurSel();
    m_barList.SetCurSel(m_barList.InsertCommand(before < 0 ? -1 : before + 1, command));
    UpdateButtons();
}

void CToolBarCustomizePage::OnRemove()
{
    if (m_barList.GetCurSel() < 0)
        return;
    if (UINT command = m_barList.TakeSelected(); command != CCommandsListBox::Separator)
        PutBack(command);
    UpdateButtons();
}

// At its place in the order of all commands.
void CToolBarCustomizePage::PutBack(UINT command)
{
    auto place = std::ranges::find(m_available, command);
    if (place == m_available.end())
        return;
    // Looks for the first shown row whose command comes after this one in m_available. With A B C
    // D available and A D shown, B passes A, stops at D and goes in at row 1; if none comes after
    // it, the row ends up as the count.
    int row = 0;
    for (auto at = m_available.begin(); row < m_availableList.GetCount(); ++row) {
        at = std::find(at, m_available.end(), m_availableList.GetCommand(row));
        if (at >= place)
            break;
    }
    m_availableList.InsertCommand(row, command);
}

void CToolBarCustomizePage::MoveSelected(int step)
{
    int from = m_barList.GetCurSel(), to = from + step;
    if (from < 0 || to < 0 || to >= m_barList.GetCount())
        return;
    // The row is taken out before the insertion, so `to` counts in the shortened list: B of A B C
    // moved down has to = 2, A C is left, and B at row 2 gives A C B.
    m_barList.SetCurSel(m_barList.InsertCommand(to, m_barList.TakeSelected()));
    UpdateButtons();
}

void CToolBarCustomizePage::UpdateButtons()
{
    auto* focused = GetFocus();
    int row = m_barList.GetCurSel();
    m_addButton.EnableWindow(m_availableList.GetCurSel() >= 0);
    m_removeButton.EnableWindow(row >= 0);
    m_upButton.EnableWindow(row > 0);
    m_downButton.EnableWindow(row >= 0 && row < m_barList.GetCount() - 1);
    // A grey button would keep the keyboard to itself.
    if (!focused || !IsChild(focused) || focused->IsWindowEnabled())
        return;
    if (focused == &m_addButton)
        m_removeButton.SetFocus();
    else if (focused == &m_removeButton)
        m_addButton.SetFocus();
    else
        m_barList.SetFocus();
}

// ---- The sheet ----------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CToolBarCustomizeSheet, CPropertySheet)
ON_COMMAND_RANGE(FirstPageKey, LastPageKey, OnPageKey)
END_MESSAGE_MAP()

CToolBarCustomizeSheet::CToolBarCustomizeSheet(CWnd* parent, std::span<const UINT> available)
    : CPropertySheet(SheetTitle, parent)
    , m_barPages { { { available, FirstOwnBar }, { available, SecondOwnBar } } }
{
    m_psh.dwFlags |= PSH_NOAPPLYNOW;
    for (auto& page : m_barPages)
        AddPage(&page);
}

CToolBarCustomizePage* CToolBarCustomizeSheet::GetPage(int index) const
{
    return static_cast<CToolBarCustomizePage*>(CPropertySheet::GetPage(index));
}

BOOL CToolBarCustomizeSheet::OnInitDialog()
{
    for (auto [id, key] : { std::pair { IDOK, "(&K)" }, std::pair { IDCANCEL, "(&C)" } }) {
        CString text;
        GetDlgItemText(id, text);
        SetDlgItemText(id, text + key);
    }
    // Tabs don't listen for their keys; buttons without a size do it for them.
    m_pageKeys[0].Create("(&A)", WS_CHILD | WS_VISIBLE, CRect(), this, FirstPageKey);
    m_pageKeys[1].Create("(&B)", WS_CHILD | WS_VISIBLE, CRect(), this, LastPageKey);
    return CPropertySheet::OnInitDialog();
}

void CToolBarCustomizeSheet::OnPageKey(UINT id)
{
    SetActivePage(static_cast<int>(id - FirstPageKey));
    // A page gets its window when it is first activated, so its list can be looked up only after
    // SetActivePage.
    GetActivePage()->GetDlgItem(AvailableList)->SetFocus();
}

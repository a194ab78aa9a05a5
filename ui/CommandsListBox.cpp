/*
 * Lists bar commands, or separators, in rows that it draws itself. InsertCommand stores the
 * command as the row's item data, and that number, not the text, is what GetCommands and
 * TakeSelected give back and what drawing uses as the button's ID.
 */
#include "ui/CommandsListBox.h"

#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlButton.h"
#include "ui/ToolBar.h"

IMPLEMENT_DYNCREATE(CCommandsListBox, CListBox)

namespace {

constexpr UINT SeparatorText = 36072;

}

void CCommandsListBox::PreSubclassWindow()
{
    CListBox::PreSubclassWindow();
    SetItemHeight(0, static_cast<UINT>(XTPPaintManager()->GetListRowHeight()));
}

int CCommandsListBox::InsertCommand(int row, UINT command)
{
    // The row that InsertString returns is the real one, so a row of -1 appends and the command
    // still lands on the right item.
    row = InsertString(row, command == Separator ? GetString(SeparatorText) : GetCommandText(command, TipPart));
    SetItemData(row, command);
    return row;
}

std::vector<UINT> CCommandsListBox::GetCommands() const
{
    std::vector<UINT> commands;
    for (int row = 0; row < GetCount(); ++row)
        commands.push_back(GetCommand(row));
    return commands;
}

UINT CCommandsListBox::TakeSelected()
{
    int row = GetCurSel();
    UINT command = GetCommand(row);
    DeleteString(static_cast<UINT>(row));
    // The selection passes to the row that moves up, or to the new last one: taking row 2 of 3
    // selects row 1. An emptied list gets -1, no selection.
    SetCurSel(std::min(row, GetCount() - 1));
    return command;
}

void CCommandsListBox::DrawItem(DRAWITEMSTRUCT* draw)
{
    int row = static_cast<int>(draw->itemID);
    // An empty list that gets the focus is drawn with an item of -1, which has no text or command.
    if (row < 0 || row >= GetCount())
        return;
    CString text;
    GetText(row, text);
    // This button never joins a bar; it just carries the ID and caption to the paint manager.
    CXTPControlButton button;
    button.SetID(GetCommand(row));
    button.SetCaption(text);
    XTPPaintManager()->DrawListRow(CDC::FromHandle(draw->hDC), &button, draw->rcItem, draw->itemState & ODS_SELECTED);
}

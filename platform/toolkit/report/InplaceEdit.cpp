/*
 * Runs one editing window over a grid cell, from opening it to handing the text to the item. Open
 * creates the control and remembers the old text; Commit, Cancel or the loss of the record ends
 * it. Item handlers and focus changes can re-enter this code, so state is copied or cleared before
 * they run and checked again afterwards. The grid forwards notifications, keys and row changes,
 * and these lead back to Commit, Cancel or Close.
 */
#include "platform/toolkit/report/InplaceEdit.h"

#include "platform/ctl/takenwhole.h"
#include "platform/toolkit/report/ReportControl.h"

namespace {

constexpr UINT EditorId = 1;
constexpr int DroppedRows = 10;

}

bool CXTPReportInplaceEditor::Open(const XTP_REPORTRECORDITEM_ARGS& cell)
{
    Cancel();
    if (!cell.item || !cell.row || !cell.column)
        return false;
    m_cell = cell;
    // Record and index are kept beside the row, so that OnRowsChanged can find the row again.
    m_record = cell.row->GetRecord();
    m_rowIndex = cell.row->GetIndex();
    m_oldText = cell.item->GetEditText(cell.column);

    auto* options = cell.item->FindEditOptions(cell.column);
    m_isCombo = options && !options->GetConstraints().empty();
    auto alignment
        = static_cast<UINT>(cell.item->GetAlignment() >= 0 ? cell.item->GetAlignment() : cell.column->GetAlignment());
    CRect rect = cell.rect;
    TakenWhole<CEdit>* taken = nullptr;
    if (m_isCombo) {
        auto combo = std::make_unique<CComboBox>();
        // The height given to a combo box includes its list: a cell 20 high makes 20 + 200 = 220.
        rect.bottom += rect.Height() * DroppedRows;
        DWORD kind = options->m_allowsEdit ? CBS_DROPDOWN | CBS_AUTOHSCROLL : CBS_DROPDOWNLIST;
        if (!combo->Create(WS_CHILD | WS_VSCROLL | kind, rect, m_control, EditorId))
            return false;
        for (auto& choice : options->GetConstraints())
            combo->AddString(choice.text);
        // Without a match the index is -1, which clears the selection; an editable box then gets
        // the old text below.
        combo->SetCurSel(combo->FindStringExact(-1, m_oldText));
        if (options->m_allowsEdit)
            combo->SetWindowText(m_oldText);
        // -1 means the closed field rather than a list entry: a cell 20 high gives 14.
        combo->SetItemHeight(-1, static_cast<UINT>(std::max(8, cell.rect.Height() - 6)));
        m_window = std::move(combo);
    } else {
        auto edit = std::make_unique<TakenWhole<CEdit>>();
        // With both bits set, DT_RIGHT wins over DT_CENTER.
        DWORD side = (alignment & (DT_CENTER | DT_RIGHT)) == DT_CENTER ? ES_CENTER
            : alignment & DT_RIGHT                                     ? ES_RIGHT
                                                                       : ES_LEFT;
        if (!edit->Create(
                WS_CHILD | WS_BORDER | ES_AUTOHSCROLL | side | cell.item->GetEditStyle(), rect, m_control, EditorId))
            return false;
        if (options && options->m_maximumLength)
            edit->LimitText(options->m_maximumLength);
        edit->SetWindowText(m_oldText);
        if (!options || options->m_selectsText)
            taken = edit.get();
        m_window = std::move(edit);
    }
    m_window->SetFont(m_control->GetPaintManager()->GetTextFont(), FALSE);
    Place();
    m_window->ShowWindow(SW_SHOW);
    // Moving the focus runs handlers that may close the editor again. `taken` points into
    // m_window, hence the IsOpen tests that follow.
    m_window->SetFocus();
    if (taken && IsOpen())
        taken->TakeWhole(); // the next click sets the caret
    if (m_isCombo && IsOpen() && options->m_opensList)
        ShowList();
    return IsOpen();
}

void CXTPReportInplaceEditor::ShowList()
{
    if (m_isCombo && IsOpen())
        static_cast<CComboBox*>(m_window.get())->ShowDropDown();
}

void CXTPReportInplaceEditor::Place()
{
    if (!IsOpen())
        return;
    auto* row = m_control->GetRows()->GetAt(m_rowIndex);
    // Clipped to the report area, so that the editor does not cover what lies around the rows.
    CRect rect = row ? row->GetItemRect(m_cell.column) & m_control->GetReportRectangle() : CRect();
    if (rect.IsRectEmpty()) {
        m_window->ShowWindow(SW_HIDE);
        return;
    }
    m_cell.rect = rect;
    if (m_isCombo) {
        // Its height is that of the dropped list.
        m_window->SetWindowPos(
            nullptr, rect.left, rect.top, rect.Width(), rect.Height() * DroppedRows, SWP_NOZORDER | SWP_NOACTIVATE);
    } else
        m_window->MoveWindow(rect);
}

// Tells the item nothing; Commit and Cancel do that themselves, from a copy of the cell.
void CXTPReportInplaceEditor::Close()
{
    if (!m_window)
        return;
    // Out of the member first: its end sends notifications.
    auto window = std::move(m_window);
    // A combo box may have the focus in its inner field, so children count too.
    bool hadFocus = window->m_hWnd && (::GetFocus() == window->m_hWnd || window->IsChild(CWnd::GetFocus()));
    if (hadFocus && m_control->m_hWnd)
        m_control->SetFocus();
    if (window->m_hWnd)
        window->DestroyWindow();
    m_record = nullptr;
}

void CXTPReportInplaceEditor::Cancel()
{
    if (!IsOpen() || m_isBusy)
        return;
    // Text and cell are copied first, because the window is gone by the time the item hears of it,
    // and its handler may open another editor.
    CString text;
    m_window->GetWindowText(text);
    auto cell = m_cell;
    Close();
    cell.item->OnCancelEdit(&cell, text);
}

// True means nothing is left to commit, also when no editor was open. False means the value was
// refused or a validation is still running.
bool CXTPReportInplaceEditor::Commit()
{
    if (!IsOpen())
        return true;
    if (m_isBusy)
        return false;
    CString text;
    m_window->GetWindowText(text);
    auto* options = m_isCombo ? m_cell.item->FindEditOptions(m_cell.column) : nullptr;
    auto* found = options ? options->FindConstraint(text) : nullptr;
    // A copy, so that it outlasts any change to the options by the handlers below.
    auto choice = found ? std::optional(*found) : std::nullopt;
    // Unchanged text closes the editor without validation or notification.
    if (text == m_oldText) {
        Close();
        return true;
    }

    CXTPReportControl::Dispatch dispatch(*m_control);
    WindowGuard alive(m_control);
    auto cell = m_cell;
    // A text from the list of choices needs no validation.
    if (!choice) {
        // It may ask the user, and the program goes on meanwhile.
        m_isBusy = true;
        // The text goes by reference: what the item corrects here is what OnEditChanged receives.
        bool isFine = cell.item->OnValidateEdit(&cell, text);
        // The grid may have been destroyed by the handler, so no member is touched from here on.
        if (!alive)
            return true;
        m_isBusy = false;
        if (!isFine)
            return false;
        // The record may have been removed during validation; OnRecordRemoved has then closed the
        // editor and there is nothing to write to.
        if (!IsOpen())
            return true;
    }
    // Closed before the value is written, so that the focus change cannot commit a second time.
    Close();
    if (choice)
        cell.item->OnConstraintChanged(&cell, *choice);
    else
        cell.item->OnEditChanged(&cell, text);
    if (!alive)
        return true;
    m_control->RedrawControl();
    m_control->NotifyItem(XTP_NM_REPORT_VALUECHANGED, cell.row, cell.item, cell.column);
    return true;
}

void CXTPReportInplaceEditor::OnNotification(UINT code)
{
    if (!IsOpen() || m_isBusy)
        return;
    bool hasLeft = m_isCombo ? code == CBN_KILLFOCUS : code == EN_KILLFOCUS;
    if (hasLeft && !::GetFocus()) // for another program; he types on when he is back
        return;
    bool hasChosen = m_isCombo && code == CBN_SELENDOK;
    // A value that is refused must not hold the user back.
    if ((hasLeft || hasChosen) && !Commit() && hasLeft)
        Cancel();
}

void CXTPReportInplaceEditor::EditNeighbour(bool isBackwards)
{
    auto* columns = m_control->GetColumns();
    // Read before Commit, whose handlers may open another cell and overwrite these members.
    int index = m_cell.column->GetIndex(), row = m_rowIndex;
    if (!Commit())
        return;
    // Skips cells that EditItem declines and stops at the end of the row: backwards from column 2
    // it tries 1, then 0.
    for (index += isBackwards ? -1 : 1; index >= 0 && index < columns->GetCount(); index += isBackwards ? -1 : 1) {
        if (m_control->EditItem(m_control->GetRows()->GetAt(row), columns->GetAt(index)))
            return;
    }
}

bool CXTPReportInplaceEditor::OnKey(const MSG& message)
{
    if (!IsOpen() || message.message != WM_KEYDOWN)
        return false;
    // In an editable combo box the keys go to its inner field, a child of the window.
    if (message.hwnd != m_window->m_hWnd && !m_window->IsChild(CWnd::FromHandle(message.hwnd)))
        return false;
    bool isListOpen = m_isCombo && static_cast<CComboBox*>(m_window.get())->GetDroppedState();
    switch (message.wParam) {
    case VK_RETURN:
        // With the list open, Enter belongs to the combo box, which picks the entry and reports it
        // through OnNotification.
        if (isListOpen)
            return false;
        // The key counts as taken even if the value is refused and the editor stays open.
        Commit();
        return true;
    case VK_ESCAPE:
        Cancel();
        return true;
    case VK_TAB:
        EditNeighbour(::GetKeyState(VK_SHIFT) < 0);
        return true;
    default:
        return false;
    }
}

void CXTPReportInplaceEditor::OnRowsChanged()
{
    if (!IsOpen())
        return;
    // In virtual mode the position identifies the row; otherwise the record does, wherever sorting
    // has put it.
    auto* row = m_control->IsVirtualMode() ? m_control->GetRows()->GetAt(m_rowIndex) : m_record->GetRow();
    if (!row || row->GetIndex() < 0 || m_control->GetColumns()->IndexOf(m_cell.column) < 0) {
        Cancel();
        return;
    }
    m_cell.row = row;
    m_rowIndex = row->GetIndex();
}

void CXTPReportInplaceEditor::OnRecordRemoved(const CXTPReportRecord* record)
{
    // Removing a record takes its children along, so the ancestors of the edited one are checked
    // too. Close is used instead of Cancel because the item must not be called any more.
    for (auto* edited = IsOpen() ? m_record : nullptr; edited; edited = edited->GetParentRecord()) {
        if (edited == record) {
            m_isBusy = false;
            Close();
            return;
        }
    }
}

/*
 * Lets the user walk through a pane's list and insert, replace, move or delete symbols at its
 * cursor, by messages to the pane and calls to its editor. The icon buttons arrive in OnButton;
 * typed codes and search results both go through Enter. ShowCursor copies the pane's cursor into
 * the dialog and m_shownSymbol, and IsCursorShown compares the two before a symbol is deleted,
 * moved or replaced, so that the change hits the one the user sees.
 */
#include "panes/quote/SymbolEditDlg.h"

#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "panes/quote/QuotePaneWnd.h"
#include "platform/dlg/ddx.h"
#include "services/StockMgr.h"
#include "util/SymbolSearch.h"

namespace {

constexpr UINT DialogId = 351, ButtonStrip = 55;
// One image for each button, in the order of the Control ids from CursorUp to Replace; a new
// button needs an entry here too.
constexpr int ButtonImages[] = { 3, 4, 7, 3, 4, 2, 8, 9, 10 };
constexpr int ImageSide = 16;

}

// The range, like the loop in DoDataExchange, needs the ids from CursorUp to Replace to be
// consecutive.
BEGIN_MESSAGE_MAP(CSymbolEditDlg, CDialog)
ON_COMMAND_RANGE(CursorUp, Replace, OnButton)
END_MESSAGE_MAP()

CSymbolEditDlg::CSymbolEditDlg(CQuotePaneWnd& pane)
    : CDialog(DialogId, &pane)
    , m_pane(pane)
    , m_isPaneAlive(&pane)
{
}

void CSymbolEditDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, EntryEdit, m_entry);
    for (int id = CursorUp; auto& button : m_buttons)
        DDX_Control(exchange, id++, button);
}

BOOL CSymbolEditDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    for (std::size_t i = 0; i < m_buttons.size(); ++i)
        m_buttons[i].SetBitmap(ButtonStrip, ImageSide, ImageSide, ButtonImages[i]);
    m_toolTip.Create(this, 0);
    m_toolTip.AddWindowTool(GetDlgItem(Search), GetString(texts::SearchSymbol));
    ShowCursor();
    m_entry.SetFocus();
    // FALSE keeps the focus on the entry; with TRUE the dialog manager would set it to the first
    // control.
    return FALSE;
}

// What the search dialog found is only shown; the next Enter adds it.
BOOL CSymbolEditDlg::PreTranslateMessage(MSG* message)
{
    // Return in the entry is taken here, before the dialog can treat it as its default button and
    // close.
    if (message->message != WM_KEYDOWN || message->wParam != VK_RETURN || GetFocus() != &m_entry)
        return CDialog::PreTranslateMessage(message);
    if (auto symbols = ReadEntry(); !symbols.ids.empty())
        Enter(InsertAfter, symbols);
    else
        SearchEntry();
    return TRUE;
}

void CSymbolEditDlg::OnOK()
{
    auto typed = GetEntry().Trim();
    if (!typed.IsEmpty())
        OnButton(InsertAfter);
    // The dialog may have been destroyed while a search or message was open, and its controls
    // can't be read then.
    if (!GetSafeHwnd())
        return;
    // What is left of many codes is to be corrected; who has searched in vain may go.
    if (auto left = GetEntry().Trim(); left.IsEmpty() || left == typed)
        CDialog::OnOK();
}

void CSymbolEditDlg::OnButton(UINT id)
{
    switch (id) {
    case CursorUp:
    case CursorDown:
        m_pane.SendMessage(WM_KEYDOWN, id == CursorUp ? VK_UP : VK_DOWN);
        break;
    case Delete:
        // If the cursor has moved on meanwhile, nothing is deleted, and ShowCursor below brings
        // the dialog up to date.
        if (IsCursorShown())
            m_pane.GetEditor().DoDeleteSymbolInList();
        break;
    case MoveUp:
    case MoveDown:
        if (IsCursorShown())
            m_pane.GetEditor().DoMoveSymbol(id == MoveDown);
        break;
    case Search:
        SearchEntry();
        break;
    default: {
        auto symbols = ReadEntry();
        return Enter(id, symbols.ids.empty() ? SearchEntry() : symbols);
    }
    }
    ShowCursor();
}

CString CSymbolEditDlg::GetEntry() const
{
    CString text;
    m_entry.GetWindowText(text);
    return text;
}

EnteredSymbols CSymbolEditDlg::ReadEntry() const
{
    return EnteredSymbols::Read(*GetSymbolHub()->GetSymbolTableMgr(), GetEntry());
}

EnteredSymbols CSymbolEditDlg::SearchEntry()
{
    CString id, shown;
    auto isChosen = PickSymbolIntoEdit(&m_entry, this, {}, id, shown);
    if (isChosen && GetSymbolDisplayName(id, shown))
        m_entry.SetWindowText(shown);
    m_entry.SetFocus();
    return isChosen ? EnteredSymbols { { id } } : EnteredSymbols {};
}

void CSymbolEditDlg::Enter(UINT button, const EnteredSymbols& symbols)
{
    if (symbols.ids.empty())
        return;
    if (button == Replace && !IsCursorShown())
        return ShowCursor();
    // Of many, those that the list has are passed over without a word, and the others stay together. The one that
    // is replaced may be among them, and stays then.
    auto wanted = symbols.ids;
    auto& rows = m_pane.GetRows();
    auto replaced = button == Replace && wanted.size() > 1 ? rows.GetCursorSymbol() : CString();
    // With A, B, C in the list and the cursor on B, replacing by "A,B,D" drops A, keeps B as the
    // replaced one and adds D after it.
    if (wanted.size() > 1)
        std::erase_if(wanted, [&](auto& id) { return id != replaced && rows.FindSymbolRow(id) >= 0; });
    // When the list has all of them, the first is still handed to the editor.
    if (wanted.empty())
        wanted.push_back(symbols.ids.front());
    for (auto& symbol : wanted) {
        if (button == Replace && symbol != replaced)
            m_pane.GetEditor().DoReplaceSymbolInList(symbol);
        else if (button != Replace)
            m_pane.GetEditor().DoInsertSymbol(symbol, button == InsertBefore);
        // Only the first symbol takes the place that the button names; the others follow it.
        button = InsertAfter;
    }
    // Codes that were not recognised stay in the entry for correction. The message comes last, as
    // the pane may end while it is open.
    m_entry.SetWindowText(symbols.unknown);
    m_entry.SetFocus();
    ShowCursor();
    if (!symbols.unknown.IsEmpty())
        qoShowMessage(this, texts::UnknownSymbols, MB_ICONEXCLAMATION, symbols.unknown);
}

bool CSymbolEditDlg::IsCursorShown() const
{
    return m_pane.GetRows().GetCursorSymbol() == m_shownSymbol;
}

void CSymbolEditDlg::ShowCursor()
{
    if (!m_isPaneAlive)
        return;
    auto& rows = m_pane.GetRows();
    auto hasSymbols = rows.GetSymbolRowCount() > 0;
    // Getting the cursor's own row back means that there is no symbol further that way.
    auto isFirst = rows.FindNextSymbolRow(false) == rows.GetCursorRow();
    auto isLast = rows.FindNextSymbolRow(true) == rows.GetCursorRow();
    std::pair<Control, bool> states[] = { { CursorUp, !isFirst }, { MoveUp, !isFirst }, { CursorDown, !isLast },
        { MoveDown, !isLast }, { Delete, true }, { Replace, true } };
    for (auto [id, isUseful] : states) {
        // The focus has to leave a button before it is disabled, or the keyboard would be stuck on
        // a window that takes no input.
        if (!(hasSymbols && isUseful) && GetFocus() == GetDlgItem(id))
            m_entry.SetFocus();
        GetDlgItem(id)->EnableWindow(hasSymbols && isUseful);
    }
    m_shownSymbol = rows.GetCursorSymbol();
    auto text = m_shownSymbol;
    GetSymbolDisplayName(m_shownSymbol, text);
    SetDlgItemText(CursorEdit, text);
}

/*
 * Reads what stands in a symbol box and acts on it. When switching, the text is tried as a number
 * of a report or page, then as a key code, then as a symbol; the first reading that succeeds ends
 * the chain. The buttons for trend and chart pages go straight to the symbol. Both message
 * handlers pass through SubmitSymbolText, and a symbol that was shown is announced to the panes
 * and the other features before the box is emptied.
 */
#include "ui/SymbolBox.h"
#include "app/frame/menus/FrameMenus.h"
#include "app/frame/pagefiles/PagesAtHand.h"
#include "app/frame/symbols/SymbolPages.h"
#include "libs/market/Fields.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/symbols/SymbolListMgr.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneWnd.h"
#include "pages/View.h"
#include "platform/sys/monitor.h"
#include "platform/text/number.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "services/LoginControl.h"
#include "services/StockMgr.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "shell/PaneKinds.h"
#include "ui/ToolBar.h"
#include "util/KeyBoardMap.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"
#include "util/SymbolSearch.h"
#include "util/SysParam.h"
#include "util/Values.h"

namespace {

// Page numbers that open reports of the trade side.
struct ReportNumber {
    int number;
    UINT command;
};
constexpr ReportNumber ReportNumbers[]
    = { { 981, 6275 }, { 983, 6276 }, { 985, 6277 }, { 891, 6278 }, { 893, 6279 }, { 895, 6280 } };

// Without a monitor service the two windows count as being together, so that the box can still be
// used.
bool AreOnOneMonitor(const CWnd& one, const CWnd& other)
{
    auto* monitors = Services().GetMonitor();
    return !monitors || monitors->FindNearest(CXTPWindowRect(&one)) == monitors->FindNearest(CXTPWindowRect(&other));
}

void RememberSymbol(const CString& symbol)
{
    if (auto* recent = Services().GetRecentSymbolMgr(); recent && Services().GetSysParam()->RemRecentSymbol)
        recent->Add(symbol);
}

// One to three digits; -1: something else.
int ReadPageNumber(const CString& text)
{
    // The limit of three digits keeps atoi from overflowing. "007" gives 7, while "1234", "12a"
    // and an empty text give -1.
    bool isNumber = !text.IsEmpty() && text.GetLength() <= 3
        && std::ranges::all_of(std::string_view(text), [](char c) { return c >= '0' && c <= '9'; });
    return isNumber ? atoi(text) : -1;
}

// What the user types into a symbol box: a page number, a code of the keyboard, a symbol's code or name.
class CSymbolBox : public CFrameFeature, public ISymbolBoxFeature {
public:
    using CFrameFeature::CFrameFeature;

    bool ParseSymbolInput(const CString& typed, CString& symbol) override;
    CString GetSymbolEditText() override;
    void SetSymbolBoxText(const CString& text, bool takesFocus) override;
    void OnSymbolChosen(const CString& symbol) override;

private:
    CSymbolPages& Pages() const { return *Frame().GetFeatures().Find<CSymbolPages>(); }
    CFAPSymbolComboBoxEditCtrl* FindSymbolEdit() const; // one in sight on this frame's monitor
    // The same; when there is none and it may, it brings the command window.
    CFAPSymbolComboBoxEditCtrl* GetSymbolEditCtrl(bool mayShowCommandWindow);
    void ShowInSymbolBox(const CString& symbol);
    void OpenPageOfChosen(UINT button);

    bool SubmitSymbolText(CString text, UINT command);
    bool OpenQuickPage(const CString& text); // false: it is no number of a page or a report
    bool RunKeyCode(CString& text); // false: the text, perhaps changed, is a symbol
    void SearchSymbol(const CString& text); // always asks
    bool ShowSymbol(const CString& symbol);
    void NoteSymbolShown(const CString& symbol);
    CString WithActiveList(const CString& symbol);

    void OnSubmitSymbol();
    void OnSymbolBox(UINT id, NMHDR* header, LRESULT* result);
    void OnUpdateAlways(CCmdUI* command) { command->Enable(); }

    CKeyBoardMap m_keyCodes { CKeyBoardMap::MainFrame };
    // Set when text is put in without the focus, emptied when it is put in with the focus;
    // OnSymbolChosen uses it to tell such text from the user's typing.
    CString m_clicked; // what stands in the box without having been typed

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(CSymbolBox, 1)

BEGIN_MESSAGE_MAP(CSymbolBox, CFrameFeature)
ON_NOTIFY_RANGE(XTP_NOTIFY_EXECUTE, SymbolBox, ChartPageButton, OnSymbolBox)
ON_UPDATE_COMMAND_UI_RANGE(SymbolBoxGroup, SearchSymbolButton, OnUpdateAlways)
ON_COMMAND(SubmitSymbol, OnSubmitSymbol)
END_MESSAGE_MAP()

// ---- The box ------------------------------------------------------------------------------------------------------

CFAPSymbolComboBoxEditCtrl* CSymbolBox::FindSymbolEdit() const
{
    // The order is the preference: the box of the command window wins over those in the other
    // bars.
    for (auto id : { CommandBar, ReportBar, SimpleBar, FullScreenBar, GeneralBar, AnalysisBar, EditBar, FirstOwnBar,
             SecondOwnBar }) {
        auto* bar = Frame().GetFrameBar(id);
        auto* edit = bar && bar->IsVisible() ? bar->GetSymbolEdit() : nullptr;
        // A visible bar can have its symbol box hidden, so both are asked.
        if (edit && bar->GetSymbolBox()->IsVisible() && AreOnOneMonitor(*edit, *FrameWnd()))
            return edit;
    }
    return nullptr;
}

CFAPSymbolComboBoxEditCtrl* CSymbolBox::GetSymbolEditCtrl(bool mayShowCommandWindow)
{
    auto* edit = FindSymbolEdit();
    auto* bar = Frame().GetFrameBar(CommandBar);
    if (edit || !mayShowCommandWindow || !bar)
        return edit;
    constexpr int Edge = 8, Caption = 32, Narrowest = 300;
    // Measured before the bar is shown and moved, as the size is needed for the new place.
    CXTPWindowRect frame(FrameWnd()), rect(bar);
    bar->SetVisible(TRUE);
    // Puts the window near the frame's upper right corner. With the frame's right edge at 1000, a
    // bar 400 wide starts at 592 and ends 8 short of the edge; one 240 wide is placed as if it
    // were 300 and starts at 692.
    bar->Float(CRect(CPoint(frame.right - std::max(rect.Width(), Narrowest) - Edge, frame.top + Caption), rect.Size()));
    return bar->GetSymbolEdit();
}

CString CSymbolBox::GetSymbolEditText()
{
    auto* edit = FindSymbolEdit();
    return edit ? edit->GetControlComboBox()->GetEditText().Trim() : CString();
}

void CSymbolBox::ShowInSymbolBox(const CString& symbol)
{
    if (auto* edit = GetSymbolEditCtrl(false))
        edit->GetControlComboBox()->SetEditText(symbol);
}

void CSymbolBox::SetSymbolBoxText(const CString& text, bool takesFocus)
{
    auto* content = Frame().GetActiveContent();
    // Content that doesn't accept typing leaves the box alone. Otherwise the command window is
    // brought up when no box is in sight.
    auto* edit = !content || content->AcceptsTyping() ? GetSymbolEditCtrl(true) : nullptr;
    if (!edit)
        return;
    auto* box = edit->GetControlComboBox();
    if (takesFocus)
        edit->SetFocus();
    box->SetEditText(text);
    // An empty selection behind the last character, so that the next key adds to the text instead
    // of replacing it.
    edit->SetSel(text.GetLength(), text.GetLength());
    // With the focus the text counts as typed: nothing is kept as clicked, and the box is told of
    // the change as if a key had been pressed.
    m_clicked = takesFocus ? CString() : text;
    if (takesFocus)
        box->OnEditChanged();
}

void CSymbolBox::OnSymbolChosen(const CString& symbol)
{
    // Only the part before the bar is compared, so choosing "A|1" while "A" is the clicked text
    // changes nothing.
    if (m_clicked.IsEmpty() || symbol.SpanExcluding("|") == m_clicked)
        return;
    // Text that the user has typed over the clicked one in the meantime stays.
    if (GetSymbolEditText() == m_clicked)
        ShowInSymbolBox("");
    m_clicked.Empty();
}

void CSymbolBox::OnSubmitSymbol()
{
    // Refused text stays in the box, so that it can be corrected.
    if (SubmitSymbolText(GetSymbolEditText(), SwitchSymbolButton))
        ShowInSymbolBox("");
}

void CSymbolBox::OnSymbolBox(UINT id, NMHDR* header, LRESULT* result)
{
    *result = 1;
    auto* control = reinterpret_cast<const NMXTPCONTROL*>(header)->control;
    auto* bar = control ? DYNAMIC_DOWNCAST(CQOToolBar, control->GetParent()) : nullptr;
    // A control outside a CQOToolBar has no box of its own; the one in sight is used then.
    auto* edit = bar ? bar->GetSymbolEdit() : GetSymbolEditCtrl(false);
    if (!edit)
        return;
    auto* box = static_cast<CFAPSymbolComboBox*>(edit->GetControlComboBox());
    auto text = box->GetEditText().Trim();
    if (box->TakeWantsSearch() || id == SearchSymbolButton) {
        SearchSymbol(text);
        return;
    }
    // Text of blanks only is empty after the trim. The box is cleared, and the two page buttons
    // fall back on the symbol chosen for the menus.
    if (text.IsEmpty()) {
        box->SetEditText("");
        if (id == TrendPageButton || id == ChartPageButton)
            OpenPageOfChosen(id);
        return;
    }
    // Submitting sends commands and may open dialogs, in which the frame's window can go away. The
    // guard has to exist before that, and after it neither this feature nor the box may be touched
    // unless the window is still there.
    WindowGuard alive(FrameWnd());
    // A notification from the box itself counts as the switch button; the other buttons keep their
    // meaning.
    bool isTaken = SubmitSymbolText(text, id == SymbolBox ? UINT(SwitchSymbolButton) : id);
    if (!alive)
        return;
    if (isTaken) {
        box->SetEditText(""); // what stands there is yet to be chosen
        // The focus moves to the view only if the box still has it, so a window that took it while
        // the text was submitted keeps it.
        if (auto* view = Frame().GetActiveDocView(); view && box->IsFocused())
            view->SetFocus();
        if (bar && bar->GetBarID() == CommandBar)
            bar->SetVisible(FALSE);
        return;
    }
    // A dialog in between has taken the command window away.
    if (bar)
        bar->SetVisible(TRUE);
    edit->SetFocus();
    // Selects all of the refused text, so that typing replaces it.
    edit->SetSel(0, -1);
}

void CSymbolBox::OpenPageOfChosen(UINT button)
{
    auto chosen = Frame().GetFeatures().Find<CFrameMenus>()->GetChosenSymbol();
    if (!chosen.IsEmpty())
        Pages().TryOpenSymbolPage(chosen, button == TrendPageButton ? TrendKind : ChartKind);
}

// ---- What it means ------------------------------------------------------------------------------------------------

bool CSymbolBox::SubmitSymbolText(CString text, UINT command)
{
    text = ToPlainCodes(text);
    bool switches = command == SwitchSymbolButton;
    // Only switching translates typed text into a number; for a page button the text goes on as a
    // symbol.
    if (CString number; switches && CKeyBoardMap(CKeyBoardMap::TypedText).TranslateCode(text, number))
        text = number;
    // The order matters: RunKeyCode can drop a leading dot from the text, and the symbol is then
    // parsed from what is left.
    if (switches && (OpenQuickPage(text) || RunKeyCode(text)))
        return true;
    CString symbol;
    if (!ParseSymbolInput(text, symbol))
        return false;
    // Remembered as soon as the symbol is known, even if no page can show it afterwards.
    if (switches)
        RememberSymbol(symbol);
    int kind = command == TrendPageButton ? TrendKind : ChartKind;
    if (!(switches ? ShowSymbol(symbol) : Pages().TryOpenSymbolPage(WithActiveList(symbol), kind)))
        return false;
    NoteSymbolShown(symbol);
    return true;
}

bool CSymbolBox::OpenQuickPage(const CString& text)
{
    int number = ReadPageNumber(text);
    // 985 finds command 6277. Text that is no number arrives as -1, matches no report and goes on
    // to OpenPageNumber.
    auto report = std::ranges::find(ReportNumbers, number, &ReportNumber::number);
    if (report == std::end(ReportNumbers))
        return Frame().GetFeatures().Find<CPagesAtHand>()->OpenPageNumber(number);
    // When the user has no right to the report or the command isn't handled, the result is false
    // and the text is tried as a key code or symbol next.
    return IsLoggedIn() && GetVersionType() != 0 && FrameWnd()->SendMessage(WM_COMMAND, report->command);
}

bool CSymbolBox::RunKeyCode(CString& text)
{
    constexpr int ShortestLongCode = 3;
    bool isLong = text.GetLength() >= ShortestLongCode;
    // A dot before a digit stays: ".50" is kept, ".AB" becomes "AB". The cast is needed because
    // isdigit must not get a negative char, as bytes of double-byte text can be.
    if (isLong && text[0] == '.' && !isdigit(static_cast<unsigned char>(text[1])))
        text = text.Mid(1);
    char prefix = Services().GetSysParam()->KeyBoardType == CKeyBoardMap::SlashCodes ? '/' : '*';
    if (text.IsEmpty() || text[0] != prefix)
        return false;
    // The length from before the dot was dropped counts: ".*1" becomes "*1" and still goes to the
    // active content, while a typed "*1" is looked up as a workspace.
    if (isLong)
        return Frame().GetActiveContent() && Frame().GetActiveContent()->HandleKeyCode(text);
    int workspace = 0;
    if (!m_keyCodes.Lookup(text, workspace))
        return false;
    // The workspace's index is added to the first tab command: index 2 sends FirstTabCommand + 2.
    FrameWnd()->SendMessage(WM_COMMAND, FirstTabCommand + static_cast<UINT>(workspace));
    return true;
}

bool CSymbolBox::ParseSymbolInput(const CString& typed, CString& symbol)
{
    auto text = typed;
    text.Trim();
    auto* view = Frame().GetActiveDocView();
    CString resolved;
    // The view may translate the input first, as what a text means can depend on the page; an
    // empty answer leaves the typed text in use.
    if (view && view->GetContentWnd() && view->ResolveSymbolInput(text, resolved) && !resolved.IsEmpty())
        text = resolved;
    auto* hub = GetSymbolHub();
    if (!hub || text.IsEmpty())
        return false;
    // A direct hit needs no dialog and leaves the box as it is; only a symbol found by the search
    // is written into it.
    if (hub->LookUpSymbolGetString(market::FieldId, text, symbol) && !symbol.IsEmpty())
        return true;
    // The only one that fits, else what the user picks.
    CSingleDBChecker checker;
    if (!checker.Check(FrameWnd()) || !OpenSymbolSearch(FrameWnd(), text, symbol) || symbol.IsEmpty())
        return false;
    ShowInSymbolBox(symbol);
    return true;
}

void CSymbolBox::SearchSymbol(const CString& text)
{
    CString symbol, shown;
    // Declared in the condition, so the checker is gone before the symbol is opened.
    if (CSingleDBChecker checker;
        !checker.Check(FrameWnd()) || !PickSymbolIntoEdit(nullptr, FrameWnd(), text, symbol, shown))
        return;
    // A symbol that can't be opened stays in the box, and it is neither remembered nor announced.
    if (!Frame().OpenSymbol(symbol))
        return ShowInSymbolBox(symbol);
    ShowInSymbolBox("");
    RememberSymbol(symbol);
    NoteSymbolShown(symbol);
}

// A quote list shows many symbols: one that is typed over it gets a page of its own, where there is one.
bool CSymbolBox::ShowSymbol(const CString& symbol)
{
    auto* pane = Frame().GetActivePane();
    if (pane && pane->GetTraits().isSymbolList && Pages().HasPage(TrendKind))
        return Pages().TryOpenSymbolPage(symbol, TrendKind);
    return Frame().OpenSymbol(symbol);
}

void CSymbolBox::NoteSymbolShown(const CString& symbol)
{
    // Sent and not posted, because the pointer is good only while the symbol lives.
    FrameWnd()->SendMessage(WM_PANE_SETSYMBOLALL, reinterpret_cast<WPARAM>(symbol.GetString()), 1);
    AllFeatures().Tell(&CFrameFeature::OnSymbolEntered, symbol);
    if (auto* view = Frame().GetActiveDocView())
        view->SetFocus();
}

// ---- The pages of a symbol ----------------------------------------------------------------------------------------

// With the list of the active pane when that has it, so that the new page can step through the list.
CString CSymbolBox::WithActiveList(const CString& symbol)
{
    auto* page = Frame().GetActivePageView();
    auto* list = page ? page->GetActiveListID() : nullptr;
    // The hub isn't checked here: without one, ParseSymbolInput has already failed and no symbol
    // gets this far.
    auto* lists = GetSymbolHub()->GetSymbolListMgr();
    CStringArray members;
    if (!list || list->GetType() == ListSpecial
        || !lists->GetSymbolListIDs(list->GetType(), list->GetID(), nullptr, &members))
        return symbol;
    // Case is ignored, so "a.tw" matches a member "A.TW". A symbol that isn't in the list is
    // returned without it, as are those for which no list can be read.
    bool isMember = std::ranges::any_of(members, [&](auto& member) { return member.CompareNoCase(symbol) == 0; });
    return isMember ? CListID::Join(symbol, list->ToString()) : symbol;
}

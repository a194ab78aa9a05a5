/*
 * Turns text typed into a symbol box into an action: a page opened by its number, a tab or pane
 * command, or a symbol shown in a page. OnSymbolBox and OnSubmitSymbol hand the text to
 * SubmitSymbolText, which tries numbers and key codes before it looks for a symbol through
 * ParseSymbolInput. The symbol then goes to the active view or, through TryOpenSymbolPage, to a
 * trend or chart page, and NoteSymbolShown tells the panes and features. FindSymbolPages fills
 * m_hasSymbolPage, which the page buttons and the choice of a fallback page rely on, so it has to
 * run again when the configured pages change.
 */
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "libs/market/Fields.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "pages/PageViewWnd.h"
#include "pages/View.h"
#include "pages/XmlConfig.h"
#include "platform/sys/monitor.h"
#include "platform/sys/sound.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "services/LoginControl.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "shell/PaneKinds.h"
#include "ui/SymbolBox.h"
#include "ui/ToolBar.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"
#include "util/SymbolSearch.h"
#include "util/SysParam.h"
#include "util/Values.h"

// What the user types into a symbol box: a page number, a code of the keyboard, a symbol's code or name.

namespace {

constexpr UINT AskForSystemPageText = 47090;
constexpr UINT TrendPageText = 47094;
constexpr UINT ChartPageText = 47095;

// Page numbers that open reports of the trade side.
struct ReportNumber {
    int number;
    UINT command;
};
constexpr ReportNumber ReportNumbers[]
    = { { 981, 6275 }, { 983, 6276 }, { 985, 6277 }, { 891, 6278 }, { 893, 6279 }, { 895, 6280 } };

SymbolPage ToSymbolPage(int kind)
{
    return kind == CMainFrame::TrendKind ? SymbolPage::Trend : SymbolPage::Chart;
}

// Beep returns when the tone has ended, so the calling thread stands still for these 600 ms.
// MessageBeep steps in when no tone could be played.
void BeepRefusal()
{
    constexpr UINT Hertz = 500, Milliseconds = 600;
    if (!Beep(Hertz, Milliseconds))
        MessageBeep(MB_ICONWARNING);
}

bool AreOnOneMonitor(const CWnd& one, const CWnd& other)
{
    auto* monitors = Services().GetMonitor();
    // Without a monitor service the two windows count as being on one monitor, so FindSymbolEdit
    // still accepts a visible box.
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
    // The limit of three leaves longer strings of digits to the symbol lookup. "007" reads as 7,
    // while "12a" and an empty text give -1.
    bool isNumber = !text.IsEmpty() && text.GetLength() <= 3
        && std::ranges::all_of(std::string_view(text), [](char c) { return c >= '0' && c <= '9'; });
    return isNumber ? atoi(text) : -1;
}

}

// ---- The box ------------------------------------------------------------------------------------------------------

CFAPSymbolComboBoxEditCtrl* CMainFrame::FindSymbolEdit() const
{
    // The order is the priority: the first visible bar with a visible box on the frame's own
    // monitor wins. Null when there is none.
    for (auto id : { CommandBar, ReportBar, SimpleBar, FullScreenBar, GeneralBar, AnalysisBar, EditBar, FirstOwnBar,
             SecondOwnBar }) {
        auto* bar = GetFrameBar(id);
        auto* edit = bar && bar->IsVisible() ? bar->GetSymbolEdit() : nullptr;
        if (edit && bar->GetSymbolBox()->IsVisible() && AreOnOneMonitor(*edit, *this))
            return edit;
    }
    return nullptr;
}

// Falls back on the command window when no box is in sight, but just for callers that ask for it.
// Those that merely read or update the box pass false, so that no window pops up.
CFAPSymbolComboBoxEditCtrl* CMainFrame::GetSymbolEditCtrl(bool mayShowCommandWindow)
{
    auto* edit = FindSymbolEdit();
    auto* bar = GetFrameBar(CommandBar);
    if (edit || !mayShowCommandWindow || !bar)
        return edit;
    constexpr int Edge = 8, Caption = 32, Narrowest = 300;
    CXTPWindowRect frame(this), rect(bar);
    bar->SetVisible(TRUE);
    // Floats the bar inside the top right corner of the frame. With the frame's right edge at 1600
    // and a bar 200 wide, the left edge is 1600 - 300 - 8 = 1292; a bar 400 wide starts at 1192.
    // The minimum of 300 moves the position, not the size.
    bar->Float(CRect(CPoint(frame.right - std::max(rect.Width(), Narrowest) - Edge, frame.top + Caption), rect.Size()));
    return bar->GetSymbolEdit();
}

CString CMainFrame::GetSymbolEditText() const
{
    auto* edit = FindSymbolEdit();
    return edit ? edit->GetControlComboBox()->GetEditText().Trim() : CString();
}

void CMainFrame::ShowInSymbolBox(const CString& symbol)
{
    if (auto* edit = GetSymbolEditCtrl(false))
        edit->GetControlComboBox()->SetEditText(symbol);
}

void CMainFrame::SetSymbolBoxText(const CString& text, bool takesFocus, bool)
{
    auto* content = GetActiveContent();
    // Content that doesn't accept typing keeps the box, and with it the command window, from
    // appearing.
    auto* edit = !content || content->AcceptsTyping() ? GetSymbolEditCtrl(true) : nullptr;
    if (!edit)
        return;
    auto* box = edit->GetControlComboBox();
    if (takesFocus)
        edit->SetFocus();
    box->SetEditText(text);
    // An empty selection at the end puts the caret behind the text, so that the next key adds to
    // it instead of replacing it.
    edit->SetSel(text.GetLength(), text.GetLength());
    if (takesFocus)
        box->OnEditChanged();
}

void CMainFrame::OnSubmitSymbol()
{
    SubmitSymbolText(GetSymbolEditText(), SwitchSymbolButton);
}

void CMainFrame::OnSymbolBox(UINT id, NMHDR* header, LRESULT* result)
{
    *result = 1;
    auto* control = reinterpret_cast<const NMXTPCONTROL*>(header)->control;
    auto* bar = control ? DYNAMIC_DOWNCAST(CQOToolBar, control->GetParent()) : nullptr;
    // A notice whose control sits in no toolbar of ours falls back on whichever box is visible;
    // bar stays null then, and the steps below that show or hide it are skipped.
    auto* edit = bar ? bar->GetSymbolEdit() : GetSymbolEditCtrl(false);
    if (!edit)
        return;
    auto* box = static_cast<CFAPSymbolComboBox*>(edit->GetControlComboBox());
    auto text = box->GetEditText().Trim();
    // Comes before the test for empty text, because a search may start from nothing.
    if (box->TakeWantsSearch() || id == SearchSymbolButton) {
        SearchSymbol(text);
        return;
    }
    if (text.IsEmpty()) {
        box->SetEditText("");
        return;
    }
    // Enter in the box itself means the same as the switch button. The other buttons pass their
    // own id on, which decides the kind of page.
    if (SubmitSymbolText(text, id == SymbolBox ? UINT(SwitchSymbolButton) : id)) {
        // Takes the focus out of the box if it is still there, since a page number or key code
        // doesn't go through NoteSymbolShown, which would have moved it.
        if (auto* view = GetActiveDocView(); view && box->IsFocused())
            view->SetFocus();
        if (bar && bar->GetBarID() == CommandBar)
            bar->SetVisible(FALSE);
        return;
    }
    // A dialog in between has taken the command window away.
    if (bar)
        bar->SetVisible(TRUE);
    edit->SetFocus();
    // Selects the whole refused text, so that typing again replaces it.
    edit->SetSel(0, -1);
}

// ---- What it means ------------------------------------------------------------------------------------------------

bool CMainFrame::SubmitSymbolText(CString text, UINT command)
{
    text.Trim();
    bool switches = command == SwitchSymbolButton;
    if (CString number; switches && CKeyBoardMap(CKeyBoardMap::TypedText).TranslateCode(text, number))
        text = number;
    // Numbers go first. RunKeyCode may strip a leading dot from text even when it returns false,
    // and the symbol lookup below works on the stripped text.
    if (switches && (OpenQuickPage(text) || RunKeyCode(text))) {
        ShowInSymbolBox(""); // which keeps symbols only
        return true;
    }
    CString symbol;
    if (!ParseSymbolInput(text, symbol))
        return false;
    // Remembered as soon as it is recognised, even if no page takes it afterwards.
    if (switches)
        RememberSymbol(symbol);
    int kind = command == TrendPageButton ? TrendKind : ChartKind;
    if (!(switches ? ShowSymbol(symbol) : TryOpenSymbolPage(WithActiveList(symbol), kind)))
        return false;
    NoteSymbolShown(symbol);
    return true;
}

bool CMainFrame::OpenQuickPage(const CString& text)
{
    int number = ReadPageNumber(text);
    auto report = std::ranges::find(ReportNumbers, number, &ReportNumber::number);
    if (report == std::end(ReportNumbers))
        return OpenPageNumber(number);
    // Typing 983 sends command 6276. Without a login, or when the command's handler returns 0, the
    // result is false and the text goes on to be tried as a key code and a symbol.
    return IsLoggedIn() && GetVersionType() != 0 && SendMessage(WM_COMMAND, report->command);
}

bool CMainFrame::RunKeyCode(CString& text)
{
    constexpr int ShortestLongCode = 3;
    bool isLong = text.GetLength() >= ShortestLongCode;
    // A dot before a digit stays, as in ".50", while ".abc" becomes "abc". isLong was measured
    // before, so a code that is shortened to two characters here still goes to the active pane.
    if (isLong && text[0] == '.' && !isdigit(static_cast<unsigned char>(text[1])))
        text = text.Mid(1);
    char prefix = Services().GetSysParam()->KeyBoardType == CKeyBoardMap::SlashCodes ? '/' : '*';
    if (text.IsEmpty() || text[0] != prefix)
        return false;
    // Codes of three characters or more belong to the active pane, shorter ones to the table of
    // tabs in m_keyCodes.
    if (isLong)
        return GetActiveContent() && GetActiveContent()->HandleKeyCode(text);
    int workspace = 0;
    if (!m_keyCodes.Lookup(text, workspace))
        return false;
    // The table gives an offset: a code stored with 2 sends FirstTabCommand + 2, the same command
    // for which that tab stands.
    SendMessage(WM_COMMAND, FirstTabCommand + static_cast<UINT>(workspace));
    return true;
}

// Resolves in three steps, from the most local to the most general: the active view's own reading,
// an exact lookup at the hub, then the search that may ask the user. False when the text is empty,
// there is no hub, or the user picks nothing.
bool CMainFrame::ParseSymbolInput(const CString& typed, CString& symbol)
{
    auto text = typed;
    text.Trim();
    auto* view = GetActiveDocView();
    CString resolved;
    // What the view resolves replaces the typed text but is still looked up below, so symbol ends
    // up in the hub's spelling.
    if (view && view->GetContentWnd() && view->ResolveSymbolInput(text, resolved) && !resolved.IsEmpty())
        text = resolved;
    auto* hub = GetStockMgr();
    if (!hub || text.IsEmpty())
        return false;
    if (hub->LookUpSymbolGetString(market::FieldId, text, symbol) && !symbol.IsEmpty())
        return true;
    // The only one that fits, else what the user picks.
    CSingleDBChecker checker;
    if (!checker.Check(this) || !OpenSymbolSearch(this, text, symbol) || symbol.IsEmpty())
        return false;
    // The picked symbol may differ from what was typed, so the box is brought up to date.
    ShowInSymbolBox(symbol);
    return true;
}

void CMainFrame::SearchSymbol(const CString& text)
{
    CString symbol, shown;
    if (CSingleDBChecker checker; !checker.Check(this) || !PickSymbolIntoEdit(nullptr, this, text, symbol, shown))
        return;
    ShowInSymbolBox(symbol);
    // Here the symbol is remembered after it has been opened, unlike in SubmitSymbolText, so a
    // refused one leaves no trace in the recent symbols.
    if (!OpenSymbol(symbol))
        return;
    RememberSymbol(symbol);
    NoteSymbolShown(symbol);
}

// A quote list shows many symbols: one that is typed over it gets a page of its own, where there is one.
bool CMainFrame::ShowSymbol(const CString& symbol)
{
    if (GetPaneTraits(GetActivePaneMode()).isSymbolList && m_hasSymbolPage[TrendKind])
        return TryOpenSymbolPage(symbol, TrendKind);
    return OpenSymbol(symbol);
}

void CMainFrame::NoteSymbolShown(const CString& symbol)
{
    // The panes get a bare pointer to the characters. SendMessage returns after they have handled
    // it, so the string lives long enough; a posted message would not give that guarantee.
    SendMessage(WM_PANE_SETSYMBOLALL, reinterpret_cast<WPARAM>(symbol.GetString()), 1);
    m_features.Tell(&CFrameFeature::OnSymbolEntered, symbol);
    if (auto* view = GetActiveDocView())
        view->SetFocus();
}

bool CMainFrame::OpenSymbol(const CString& symbol, int)
{
    enum Unhandled { Sound, Trend, Chart };
    auto* view = GetActiveDocView();
    // Set before anybody has accepted the symbol, so it holds the last one asked for, not the last
    // one shown.
    m_menuSymbol = symbol;
    // The view is asked first whether it accepts the symbol; an answer of -1 to the message still
    // counts as a refusal.
    bool isTaken = view && view->GetContentWnd() && view->AcceptsSymbol(symbol, true)
        && view->SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>(symbol.GetString())) != -1;
    if (isTaken)
        return true;
    int action = Services().GetSysParam()->UnhandledSymbol;
    // The setting picks the fallback: 0 beeps, 1 opens the trend page, other values the chart
    // page. A page that m_hasSymbolPage reports as missing ends in the beep too.
    int kind = action == Trend ? TrendKind : ChartKind;
    if (action != Sound && m_hasSymbolPage[kind])
        return TryOpenSymbolPage(symbol, kind);
    BeepRefusal();
    return false;
}

// ---- The pages of a symbol ----------------------------------------------------------------------------------------

void CMainFrame::FindSymbolPages()
{
    // A default symbol stands in for the real one, since the check is made ahead of time and its
    // result is kept for all symbols.
    auto symbol = AppValues().ReplaceUrlMacros("[ZOLT.DEFSYMBOL0]");
    for (int kind : { ChartKind, TrendKind })
        m_hasSymbolPage[kind] = CanOpenUrl(::GetSymbolPageUrl(ToSymbolPage(kind), symbol));
}

void CMainFrame::OnUpdateSymbolPage(CCmdUI* command)
{
    command->Enable(m_hasSymbolPage[command->m_nID == TrendPageButton ? TrendKind : ChartKind]);
}

// With the list of the active pane when that has it, so that the new page can step through the list.
CString CMainFrame::WithActiveList(const CString& symbol)
{
    auto* page = GetActivePageView();
    auto* list = page ? page->GetActiveListID() : nullptr;
    auto* lists = GetStockMgr()->GetSymbolListMgr();
    CStringArray members;
    // Special lists and lists that can't be read leave the symbol as it is.
    if (!list || list->GetType() == ListSpecial
        || !lists->GetSymbolListIDs(list->GetType(), list->GetID(), nullptr, &members))
        return symbol;
    bool isMember = std::ranges::any_of(members, [&](auto& member) { return member.CompareNoCase(symbol) == 0; });
    // For a member the result is the symbol, a '|' and the list's text; the comparison ignores
    // case.
    return isMember ? symbol + "|" + list->ToString() : symbol;
}

void CMainFrame::OpenSymbolChartPage(const CString& symbol, int kind, int)
{
    TryOpenSymbolPage(symbol, kind);
}

// Opens the trend or chart page of a symbol and handles failure itself, so callers need no message
// of their own. An address that can't be opened ends in a beep before any workspace is switched.
bool CMainFrame::TryOpenSymbolPage(const CString& symbol, int kind)
{
    auto address = ::GetSymbolPageUrl(ToSymbolPage(kind), symbol);
    if (!CanOpenUrl(address)) {
        BeepRefusal();
        return false;
    }
    // Symbol pages belong in a quotes workspace; from a report or trade workspace the frame moves
    // to the first one.
    if (m_statusBar->GetItemState(m_workspace) != WorkQuotes)
        SwitchWorkspace(0);
    if (OpenUrl(address, OpenQuietly))
        return true;
    auto* parameters = Services().GetSysParam();
    // A reference, so that emptying it below changes the setting itself and not a copy.
    auto& own = kind == TrendKind ? parameters->CustomPage0 : parameters->CustomPage1;
    if (own.IsEmpty()) {
        ShowFileError(texts::OpenFailed, GetString(kind == TrendKind ? TrendPageText : ChartPageText));
        return false;
    }
    if (qoShowMessage(this, AskForSystemPageText, MB_YESNO | MB_ICONEXCLAMATION) == IDNO)
        return false;
    own.Empty();
    parameters->SaveAndNotify();
    FindSymbolPages();
    // Builds the address anew now that the user's own page is cleared. The call can't go on for
    // ever: with own empty, a second failure stops at the error message above.
    return TryOpenSymbolPage(symbol, kind);
}

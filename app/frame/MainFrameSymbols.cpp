#include "app/frame/FrameCommands.h"
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "libs/qoCommon/Common.h"
#include "libs/qoSymbol/SymbolListMgr.h"
#include "libs/qoUtil/SingleDBChecker.h"
#include "pages/PageViewWnd.h"
#include "pages/View.h"
#include "pages/XmlConfig.h"
#include "platform/sys/sound.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "shell/PaneKinds.h"
#include "ui/SymbolBox.h"
#include "ui/ToolBar.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"
#include "util/SymbolSearch.h"
#include "util/SysParam.h"

// What the user types into a symbol box: a page number, a code of the keyboard, a symbol's code or name.

namespace {

constexpr UINT OpenFailedText = 35042;
constexpr UINT AskForSystemPageText = 47090;
constexpr UINT TrendPageText = 47094;
constexpr UINT ChartPageText = 47095;
constexpr int SlashCodes = 1; // KeyBoardType

SymbolPage ToSymbolPage(int kind)
{
    return kind == CMainFrame::TrendKind ? SymbolPage::Trend : SymbolPage::Chart;
}

void BeepRefusal()
{
    constexpr UINT Hertz = 500, Milliseconds = 600;
    if (!Beep(Hertz, Milliseconds))
        MessageBeep(MB_ICONWARNING);
}

// One to three digits; -1: something else.
int ReadPageNumber(const CString& text)
{
    bool isNumber = !text.IsEmpty() && text.GetLength() <= 3
        && std::ranges::all_of(std::string_view(text), [](char c) { return c >= '0' && c <= '9'; });
    return isNumber ? atoi(text) : -1;
}

}

// ---- The box ------------------------------------------------------------------------------------------------------

CFAPSymbolComboBox* CMainFrame::FindSymbolBox() const
{
    for (auto id : { CommandBar, ReportBar, SimpleBar, FullScreenBar, GeneralBar, AnalysisBar, EditBar, FirstOwnBar,
             SecondOwnBar }) {
        auto* bar = GetFrameBar(id);
        if (auto* box = bar && bar->IsVisible() ? bar->GetSymbolBox() : nullptr)
            return box;
    }
    return nullptr;
}

CFAPSymbolComboBox* CMainFrame::TakeSymbolBox()
{
    if (auto* box = FindSymbolBox())
        return box;
    auto* bar = GetFrameBar(CommandBar);
    if (!bar)
        return nullptr;
    CRect frame, rect;
    GetWindowRect(&frame);
    bar->GetWindowRect(&rect);
    constexpr int Edge = 8, Caption = 32;
    bar->SetVisible(TRUE);
    bar->Float(CRect(CPoint(frame.right - std::max(rect.Width(), 300) - Edge, frame.top + Caption), rect.Size()));
    return bar->GetSymbolBox();
}

CString CMainFrame::GetSymbolEditText() const
{
    auto* box = FindSymbolBox();
    return box ? box->GetEditText().Trim() : CString();
}

void CMainFrame::SetSymbolBoxText(const CString& text, bool takesFocus, bool)
{
    auto* content = GetActiveContent();
    auto* box = !content || content->AcceptsTyping() ? TakeSymbolBox() : nullptr;
    if (!box)
        return;
    box->SetEditText(text);
    auto* edit = box->GetSymbolEdit();
    if (!edit || !takesFocus)
        return;
    edit->SetFocus();
    edit->SetSel(text.GetLength(), text.GetLength());
    edit->StartSearch(text);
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
    auto* box = bar ? bar->GetSymbolBox() : FindSymbolBox();
    if (!box)
        return;
    auto text = box->GetEditText().Trim();
    auto* edit = box->GetSymbolEdit();
    if (box->TakeWantsSearch() || id == SearchSymbolButton) {
        SearchSymbol(text);
        return;
    }
    if (text.IsEmpty()) {
        box->SetEditText("");
        return;
    }
    if (SubmitSymbolText(text, id == SymbolBox ? UINT(SwitchSymbolButton) : id)) {
        if (bar && bar->GetBarID() == CommandBar)
            bar->SetVisible(FALSE);
        return;
    }
    if (edit) {
        edit->SetFocus();
        edit->SetSel(0, -1);
    }
}

// ---- What it means ------------------------------------------------------------------------------------------------

bool CMainFrame::SubmitSymbolText(CString text, UINT command)
{
    text.Trim();
    bool switches = command == SwitchSymbolButton;
    if (switches && (OpenPageNumber(ReadPageNumber(text)) || RunKeyCode(text)))
        return true;
    CString symbol;
    if (!ParseSymbolInput(text, symbol))
        return false;
    int kind = command == TrendPageButton ? TrendKind : ChartKind;
    if (!(switches ? ShowSymbol(symbol) : TryOpenSymbolPage(WithActiveList(symbol), kind)))
        return false;
    NoteSymbolShown(symbol);
    return true;
}

bool CMainFrame::RunKeyCode(CString& text)
{
    constexpr int ShortestLongCode = 3;
    bool isLong = text.GetLength() >= ShortestLongCode;
    if (isLong && text[0] == '.' && !isdigit(static_cast<unsigned char>(text[1])))
        text = text.Mid(1);
    char prefix = Services().GetSysParam()->KeyBoardType == SlashCodes ? '/' : '*';
    if (text.GetLength() < 2 || (text[0] != prefix && text[0] != '*'))
        return false;
    if (isLong)
        return GetActiveContent() && GetActiveContent()->HandleKeyCode(text);
    int workspace = text[1] - '1';
    if (workspace < 0 || workspace >= PageWorkspaces)
        return false;
    SwitchWorkspace(workspace);
    return true;
}

bool CMainFrame::ParseSymbolInput(const CString& typed, CString& symbol)
{
    auto text = typed;
    text.Trim();
    auto* view = GetActiveDocView();
    CString resolved;
    if (view && view->GetContentWnd() && view->ResolveSymbolInput(text, resolved) && !resolved.IsEmpty())
        text = resolved;
    auto* hub = GetStockMgr();
    if (!hub || text.IsEmpty())
        return false;
    if (hub->LookUpSymbolGetString(SymbolIdField, text, symbol) && !symbol.IsEmpty())
        return true;
    // The only one that fits, else what the user picks.
    CSingleDBChecker checker;
    if (!checker.Check(this) || !OpenSymbolSearch(this, text, symbol) || symbol.IsEmpty())
        return false;
    if (auto* box = FindSymbolBox())
        box->SetEditText(symbol);
    return true;
}

void CMainFrame::SearchSymbol(const CString& text)
{
    CString symbol, shown;
    if (CSingleDBChecker checker; !checker.Check(this) || !PickSymbolIntoEdit(nullptr, this, text, symbol, shown))
        return;
    if (auto* box = FindSymbolBox())
        box->SetEditText(symbol);
    if (ShowSymbol(symbol))
        NoteSymbolShown(symbol);
}

// A quote list shows many symbols: one that is typed over it gets a page of its own, where there is one.
bool CMainFrame::ShowSymbol(const CString& symbol)
{
    if (GetActivePaneMode() == ModeQuote && m_hasSymbolPage[TrendKind])
        return TryOpenSymbolPage(symbol, TrendKind);
    return OpenSymbol(symbol);
}

void CMainFrame::NoteSymbolShown(const CString& symbol)
{
    if (auto* recent = Services().GetRecentSymbolMgr(); recent && Services().GetSysParam()->RemRecentSymbol)
        recent->Add(symbol);
    SendMessage(WM_PANE_SETSYMBOLALL, reinterpret_cast<WPARAM>(symbol.GetString()), 1);
    if (auto* view = GetActiveDocView())
        view->SetFocus();
}

bool CMainFrame::OpenSymbol(const CString& symbol, int)
{
    enum Unhandled { Sound, Trend, Chart };
    auto* view = GetActiveDocView();
    m_menuSymbol = symbol;
    bool isTaken = view && view->GetContentWnd() && view->AcceptsSymbol(symbol, true)
        && view->SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>(symbol.GetString())) != -1;
    if (isTaken)
        return true;
    int action = Services().GetSysParam()->UnhandledSymbol;
    int kind = action == Trend ? TrendKind : ChartKind;
    if (action != Sound && m_hasSymbolPage[static_cast<std::size_t>(kind)])
        return TryOpenSymbolPage(symbol, kind);
    BeepRefusal();
    return false;
}

// ---- The pages of a symbol ----------------------------------------------------------------------------------------

void CMainFrame::FindSymbolPages()
{
    auto symbol = AppValues().ReplaceUrlMacros("[ZOLT.DEFSYMBOL0]");
    for (int kind : { ChartKind, TrendKind })
        m_hasSymbolPage[static_cast<std::size_t>(kind)] = CanOpenUrl(::GetSymbolPageUrl(ToSymbolPage(kind), symbol));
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
    if (!list || list->GetType() == ListSpecial
        || !lists->GetSymbolListIDs(list->GetType(), list->GetID(), nullptr, &members))
        return symbol;
    bool isMember = std::ranges::any_of(members, [&](auto& member) { return member.CompareNoCase(symbol) == 0; });
    return isMember ? symbol + "|" + list->ToString() : symbol;
}

void CMainFrame::OpenSymbolChartPage(const CString& symbol, int kind, int)
{
    TryOpenSymbolPage(symbol, kind);
}

bool CMainFrame::TryOpenSymbolPage(const CString& symbol, int kind)
{
    auto address = ::GetSymbolPageUrl(ToSymbolPage(kind), symbol);
    if (!CanOpenUrl(address)) {
        BeepRefusal();
        return false;
    }
    if (m_statusBar->GetItemState(m_workspace) != WorkQuotes)
        SwitchWorkspace(0);
    if (OpenUrl(address, OpenQuietly))
        return true;
    auto* parameters = Services().GetSysParam();
    auto& own = kind == TrendKind ? parameters->CustomPage0 : parameters->CustomPage1;
    if (own.IsEmpty()) {
        ShowFileError(OpenFailedText, GetString(kind == TrendKind ? TrendPageText : ChartPageText));
        return false;
    }
    if (qoShowMessage(this, AskForSystemPageText, MB_YESNO | MB_ICONEXCLAMATION) == IDNO)
        return false;
    own.Empty();
    parameters->SaveAndNotify();
    FindSymbolPages();
    return TryOpenSymbolPage(symbol, kind);
}

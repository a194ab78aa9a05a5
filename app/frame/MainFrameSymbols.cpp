#include "app/frame/FrameCommands.h"
#include "app/frame/MainFrame.h"
#include "app/frame/StatusBar.h"
#include "libs/qoCommon/Common.h"
#include "libs/qoUtil/SingleDBChecker.h"
#include "pages/ChildViewWnd.h"
#include "pages/View.h"
#include "pages/XmlConfig.h"
#include "platform/sys/sound.h"
#include "services/LoginControl.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "ui/SymbolBox.h"
#include "ui/ToolBar.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"
#include "util/SymbolSearch.h"
#include "util/SysParam.h"

// What the user types into a symbol box: a page number, a code of the keyboard, a symbol's code or name.

namespace {

constexpr UINT OpenFailedText = 35042;
constexpr int TrendKind = 1;

// One to three digits; -1: something else.
int ReadPageNumber(const CString& text)
{
    bool isNumber = !text.IsEmpty() && text.GetLength() <= 3 && std::ranges::all_of(std::string_view(text), [](char c) { return c >= '0' && c <= '9'; });
    return isNumber ? atoi(text) : -1;
}

}

// ---- The box ------------------------------------------------------------------------------------------------------

CFAPSymbolComboBox* CMainFrame::FindSymbolBox() const
{
    for (auto id : { CommandBar, ReportBar, SimpleBar, FullScreenBar, GeneralBar, AnalysisBar, EditBar, FirstOwnBar, SecondOwnBar }) {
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

void CMainFrame::OnSubmitSymbol() { SubmitSymbolText(GetSymbolEditText(), SwitchSymbolButton); }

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
    if (command == SwitchSymbolButton) {
        if (OpenPageNumber(ReadPageNumber(text)))
            return true;
        auto* parameters = Services().GetSysParam();
        char prefix = parameters && parameters->KeyBoardType == 1 ? '/' : '*';
        auto* content = GetActiveContent();
        if (text.GetLength() >= 3 && text[0] == prefix && content && content->HandleKeyCode(text))
            return true;
        if (text.GetLength() >= 3 && text[0] == '.')
            text = text.Mid(1);
    }
    CString symbol;
    if (!ParseSymbolInput(text, symbol))
        return false;
    if (auto* recent = Services().GetRecentSymbolMgr())
        recent->Add(symbol);
    if (command != SwitchSymbolButton) {
        OpenSymbolChartPage(symbol, command == TrendPageButton ? TrendKind : 0);
        return true;
    }
    return OpenSymbol(symbol);
}

bool CMainFrame::ParseSymbolInput(const CString& typed, CString& symbol)
{
    constexpr int NormalisedId = 1;
    auto text = typed;
    text.Trim();
    auto* view = GetActiveDocView();
    CString resolved;
    if (view && view->GetContentWnd() && view->ResolveSymbolInput(text, resolved) && !resolved.IsEmpty())
        text = resolved;
    auto* hub = GetStockMgr();
    if (!hub || text.IsEmpty())
        return false;
    if (hub->LookUpSymbolGetString(NormalisedId, text, symbol) && !symbol.IsEmpty())
        return true;
    // The only one that fits, else what the user picks.
    CSingleDBChecker checker;
    return checker.Check(this) && OpenSymbolSearch(this, text, symbol) && !symbol.IsEmpty();
}

void CMainFrame::SearchSymbol(const CString& text)
{
    CString symbol, shown;
    CSingleDBChecker checker;
    if (!checker.Check(this) || !PickSymbolIntoEdit(nullptr, this, text, symbol, shown) || symbol.IsEmpty())
        return;
    if (auto* box = FindSymbolBox())
        box->SetEditText(symbol);
    if (auto* recent = Services().GetRecentSymbolMgr())
        recent->Add(symbol);
    OpenSymbol(symbol);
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
    auto* parameters = Services().GetSysParam();
    int action = parameters ? parameters->UnhandledSymbol : Sound;
    if (action == Sound) {
        MessageBeep(MB_ICONWARNING);
        return false;
    }
    OpenSymbolChartPage(symbol, action == Trend ? TrendKind : 0);
    return true;
}

void CMainFrame::OpenSymbolChartPage(const CString& symbol, int kind, int)
{
    constexpr UINT AskForSystemPage = 47090, TrendName = 47094, ChartName = 47095;
    auto page = kind == TrendKind ? SymbolPage::Trend : SymbolPage::Chart;
    auto address = ::GetSymbolPageUrl(page, symbol);
    if (!address.IsEmpty() && OpenUrl(address, 2))
        return;
    auto* parameters = Services().GetSysParam();
    auto* own = !parameters ? nullptr : kind == TrendKind ? &parameters->CustomPage0 : &parameters->CustomPage1;
    if (own && !own->IsEmpty()) {
        if (qoShowMessage(this, AskForSystemPage, MB_YESNO | MB_ICONEXCLAMATION) == IDNO)
            return;
        own->Empty();
        parameters->SaveAndNotify();
        OpenSymbolChartPage(symbol, kind);
        return;
    }
    CString name;
    name.LoadString(kind == TrendKind ? TrendName : ChartName);
    char reason[256] = {};
    qoGetErrString(reason, sizeof reason);
    qoShowMessage(this, OpenFailedText, MB_ICONEXCLAMATION, name, reason);
}

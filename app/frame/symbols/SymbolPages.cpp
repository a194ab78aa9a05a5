/*
 * Offers a symbol to the view and, when that refuses it, opens the trend or chart page that the
 * system parameters name, or beeps. Whether the two pages can be opened is found out ahead,
 * whenever menus or parameters change, and kept for the commands and for OpenSymbol.
 * TryOpenSymbolPage asks again for the actual address, so it doesn't depend on these flags.
 */
#include "app/frame/symbols/SymbolPages.h"

#include "app/frame/pagefiles/FileError.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "pages/View.h"
#include "pages/XmlConfig.h"
#include "platform/sys/sound.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "ui/BarCommands.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

constexpr UINT AskForSystemPageText = 47090;
constexpr UINT TrendPageText = 47094;
constexpr UINT ChartPageText = 47095;

SymbolPage ToSymbolPage(int kind)
{
    return kind == TrendKind ? SymbolPage::Trend : SymbolPage::Chart;
}

void BeepRefusal()
{
    constexpr UINT Hertz = 500, Milliseconds = 600;
    if (!Beep(Hertz, Milliseconds))
        MessageBeep(MB_ICONWARNING);
}

}

REGISTER_FEATURE(CSymbolPages, 1)

BEGIN_MESSAGE_MAP(CSymbolPages, CFrameFeature)
ON_UPDATE_COMMAND_UI_RANGE(TrendPageButton, ChartPageButton, OnUpdateSymbolPage)
END_MESSAGE_MAP()

bool CSymbolPages::OpenSymbol(const CString& symbol)
{
    // The values of the UnhandledSymbol parameter: 0 beeps, 1 opens the trend page; others open
    // the chart page.
    enum Unhandled { Sound, Trend, Chart };
    auto* view = Frame().GetActiveDocView();
    Frame().SetCurrentSymbolText(symbol);
    // The view can refuse twice: before the message is sent, and by answering it with -1.
    bool isTaken = view && view->GetContentWnd() && view->AcceptsSymbol(symbol, true)
        && view->SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>(symbol.GetString())) != -1;
    if (isTaken)
        return true;
    int action = Services().GetSysParam()->UnhandledSymbol;
    int kind = action == Trend ? TrendKind : ChartKind;
    if (action != Sound && m_hasSymbolPage[kind])
        return TryOpenSymbolPage(symbol, kind);
    BeepRefusal();
    return false;
}

void CSymbolPages::FindSymbolPages()
{
    // The default symbol stands for all symbols here.
    auto symbol = AppValues().ReplaceUrlMacros("[ZOLT.DEFSYMBOL0]");
    for (int kind : { ChartKind, TrendKind })
        m_hasSymbolPage[kind] = Frame().CanOpenUrl(::GetSymbolPageUrl(ToSymbolPage(kind), symbol));
}

void CSymbolPages::OnUpdateSymbolPage(CCmdUI* command)
{
    command->Enable(m_hasSymbolPage[command->m_nID == TrendPageButton ? TrendKind : ChartKind]);
}

void CSymbolPages::OpenSymbolChartPage(const CString& symbol, int kind)
{
    TryOpenSymbolPage(symbol, kind);
}

bool CSymbolPages::TryOpenSymbolPage(const CString& symbol, int kind)
{
    Frame().SetCurrentSymbolText(symbol);
    auto address = ::GetSymbolPageUrl(ToSymbolPage(kind), symbol);
    if (!Frame().CanOpenUrl(address)) {
        BeepRefusal();
        return false;
    }
    if (Frame().GetWorkspaceKind(Frame().GetCurrentWorkspace()) != WorkQuotes)
        Frame().SwitchWorkspace(0);
    // Opened quietly, since the failure is reported below, where the user's own page can be given
    // up.
    if (Frame().OpenUrl(address, OpenQuietly))
        return true;
    auto* parameters = Services().GetSysParam();
    auto& own = kind == TrendKind ? parameters->CustomPage0 : parameters->CustomPage1;
    if (own.IsEmpty()) {
        ShowFileError(FrameWnd(), texts::OpenFailed, GetString(kind == TrendKind ? TrendPageText : ChartPageText));
        return false;
    }
    if (qoShowMessage(FrameWnd(), AskForSystemPageText, MB_YESNO | MB_ICONEXCLAMATION) == IDNO)
        return false;
    // The retry finds the own page empty, so a second failure ends with the error message instead
    // of the same question.
    own.Empty();
    parameters->SaveAndNotify();
    FindSymbolPages();
    return TryOpenSymbolPage(symbol, kind);
}

/*
 * Builds and shows the popup menus of a pane and carries out commands that come from them. A menu
 * goes through TrackContextMenu or straight to TrackMenu, which lets the main frame receive the
 * choice as WM_COMMAND or, with TPM_RETURNCMD, gives it back to the caller, who can hand it to
 * OnMenuCommand. Menus and dialogs run a message loop of their own, so the pane may have ended
 * when they return; window guards tell whether it may still be touched.
 */
#include "libs/market/Quote.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/StockKey.h"
#include "pages/ActivePaneGuard.h"
#include "pages/PageCommands.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ModeData.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "shell/AppValues.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/PageDialogs.h"

#include <climits>
#include <cmath>

namespace {

constexpr UINT ContentMenu = 8475;
constexpr UINT AlertText = 6626;
constexpr UINT CompanionTrendText = 40057;
constexpr UINT CompanionChartText = 40058;
constexpr UINT SystemPageOptionsText = 59327;

void AppendCommand(CMenu* menu, UINT command, UINT textId)
{
    menu->AppendMenu(MF_STRING, command, GetString(textId));
}

// Null without a frame manager as well as without a bridge, so callers need a single test.
ICompanionBridge* GetCompanion()
{
    return GetFrameMgr() ? GetFrameMgr()->GetCompanionBridge() : nullptr;
}

}

// ---- Menus --------------------------------------------------------------------------------------------------------

void CPaneWnd::OnContextMenu(CWnd*, CPoint point)
{
    auto* frame = GetMainFrame();
    CMenu menus;
    if (!frame || !GetPageSet() || IsRotating() || !menus.LoadMenu(ContentMenu) || !menus.GetSubMenu(0))
        return;
    auto* menu = menus.GetSubMenu(0);
    // The command that opens a kind is CmdNewPane plus its mode, so the menu resource may list
    // kinds that are not offered here; their entries are taken out before the menu shows.
    for (int mode = ModeUnassigned + 1; mode < PaneModeCount; ++mode) {
        if (!IsPaneModeOffered(mode))
            menu->DeleteMenu(CmdNewPane + static_cast<UINT>(mode), MF_BYCOMMAND);
    }
    TrimContextMenu(menu);
    TrackMenu(*menu, point);
}

CPoint CPaneWnd::GetMenuPlace(CPoint point) const
{
    if (point != CPoint(-1, -1))
        return point;
    CRect place;
    GetWindowRect(place);
    return place.CenterPoint();
}

// Needs a main frame, whose window owns the menu and so gets the commands.
UINT CPaneWnd::TrackMenu(CMenu& menu, CPoint point, UINT flags)
{
    auto place = GetMenuPlace(point);
    CActivePaneGuard guard(this);
    WindowGuard alive(this);
    auto command
        = CXTPCommandBars::TrackPopupMenu(&menu, flags | TPM_RIGHTBUTTON, place.x, place.y, GetMainFrame()->GetWnd());
    // The command counts only if the pane still lives; a caller that gets 0 must not assume that
    // the pane does.
    return alive && flags & TPM_RETURNCMD ? static_cast<UINT>(command) : 0;
}

void CPaneWnd::TrackContextMenu(CMenu& menu, CPoint point)
{
    // The kind trims last, so it can also remove the entry that was just appended.
    TrimSystemPageMenu(&menu);
    AppendSystemPageMenu(&menu);
    TrimContextMenu(&menu);
    TrackMenu(menu, point);
}

std::unique_ptr<CMenu> CPaneWnd::GetSymbolMenu(const CStockAttr* symbol) const
{
    auto* frame = GetMainFrame();
    return frame ? frame->GetSymbolMenu(symbol) : nullptr;
}

void CPaneWnd::AppendAlertMenu(CMenu* menu)
{
    AppendCommand(menu, CmdSymbolAlert, AlertText);
}

void CPaneWnd::AppendSystemPageMenu(CMenu* menu)
{
    if (AppValues().CanEditSystemPage())
        AppendCommand(menu, CmdSystemPageOptions, SystemPageOptionsText);
}

void CPaneWnd::AppendUSChartMenu(CMenu* menu)
{
    menu->AppendMenu(MF_SEPARATOR);
    AppendCommand(menu, CmdCompanionTrend, CompanionTrendText);
    AppendCommand(menu, CmdCompanionChart, CompanionChartText);
}

void CPaneWnd::TrimSystemPageMenu(CMenu* menu) const
{
    if (auto* view = GetPageView())
        view->TrimSystemPageMenu(menu);
}

// ---- Commands -----------------------------------------------------------------------------------------------------

bool CPaneWnd::OffersCompanionCharts(CStockKey& key)
{
    // Three things must hold: there is a bridge, the user's own entitlement for the exchange is
    // end of day, and the companion does not report end of day for it too.
    auto* companion = GetFrameMgr() ? GetFrameMgr()->GetCompanionBridge() : nullptr;
    return companion && CExchAuthUtil::IsEOD(key.GetExchID(), key.GetField(market::FieldEntitlement))
        && !companion->CheckEOD(key.GetExchID());
}

void CPaneWnd::OnMenuCommand(UINT command, CStockKey* key)
{
    // The alert is opened here because it needs the key. Other commands go to the main frame, and
    // 0, which stands for no choice, does nothing.
    if (command == CmdSymbolAlert)
        OpenAlertSettings(key);
    else if (auto* frame = GetMainFrame(); frame && command)
        frame->GetWnd()->SendMessage(WM_COMMAND, command);
}

void CPaneWnd::OpenAlertSettings(CStockKey* key)
{
    AlertSetup setup;
    if (key) {
        key->GetID(setup.symbol);
        // INT_MIN marks a field without a value. The reference price then steps in, and if that is
        // missing too, the price in the setup stays as it was constructed.
        int price = key->GetField(market::FieldPrice);
        if (price == INT_MIN)
            price = key->GetField(market::FieldReference);
        // Prices are whole numbers scaled by the decimals of the symbol: 12345 with 2 decimals
        // becomes 123.45.
        if (price != INT_MIN)
            setup.price = price / std::pow(10.0, key->GetDecimalPt());
    }
    // Sent, not posted: the setup lives on this stack frame and must outlast the handling of the
    // message.
    if (auto* frames = GetFrameMgr())
        frames->GetWnd()->SendMessage(WM_ALERT_SETUP, 0, reinterpret_cast<LPARAM>(&setup));
}

void CPaneWnd::OnCmdOpenChartPage(UINT id)
{
    constexpr int ChartPage = 0, TrendPage = 1;
    auto text = GetSyncText();
    if (auto* frame = GetMainFrame(); frame && !text.IsEmpty())
        frame->OpenSymbolChartPage(text, id == CmdSymbolTrendPage ? TrendPage : ChartPage);
}

void CPaneWnd::OnCmdPaneOptions()
{
    CSingleDBChecker checker;
    auto* settings = GetCurrentModeData();
    if (!settings || !checker.Check(this))
        return;
    CPageSetDlg dialog(this, GetCurrentModeNo());
    // The last box depends on the kind: panes with sub modes show UserSubMode, the others
    // UserDualSymbol. Both stand for the same option of the settings.
    auto& kindsOption = GetTraits().hasSubModes ? dialog.UserSubMode : dialog.UserDualSymbol;
    // Pairs each box of the dialog with the option behind it, so that loading and storing walk the
    // same table. An option may be null where a kind has none; its box starts unchecked and is not
    // stored.
    const std::pair<bool*, int*> options[] = {
        { &dialog.UseUserFont, &settings->UseUserFont },
        { &dialog.UseUserSymbol, &settings->UseUserSymbol },
        { &dialog.UseUserList, &settings->UseUserList },
        { &dialog.SyncTradeBar, &settings->SyncTradeBar },
        { &kindsOption, settings->GetOwnUserOption() },
    };
    for (auto [box, option] : options)
        *box = option && *option;
    WindowGuard alive(this);
    // The option pointers were taken before the dialog opened, so nothing is written through them
    // once the pane has gone.
    if (qoDoModal(&dialog) != IDOK || !alive)
        return;
    for (auto [box, option] : options) {
        if (option)
            *option = *box;
    }
}

void CPaneWnd::OnCmdApplyDefaultFont()
{
    if (auto* frame = GetMainFrame())
        frame->GetWnd()->PostMessage(WM_COMMAND, page_command::ApplyDefaultFont);
}

void CPaneWnd::OnCmdRestoreSystemPage()
{
    if (auto* frame = GetMainFrame())
        frame->GetWnd()->PostMessage(WM_COMMAND, page_command::RestoreSystemPage);
}

void CPaneWnd::OnCompanionChart(UINT id)
{
    auto* frame = GetMainFrame();
    auto* companion = GetCompanion();
    // The text of the frame may carry a list after the symbol: "X|5" is cut to "X". It is the
    // current symbol of the frame, not one asked of this pane.
    auto symbol = frame ? frame->GetCurrentSymbolText().SpanExcluding("|") : CString();
    if (!companion || symbol.IsEmpty())
        return;
    if (id == CmdCompanionTrend)
        companion->ExecTick(symbol);
    else
        companion->Execk(symbol);
}

void CPaneWnd::OnUpdateCompanionChart(CCmdUI* command)
{
    // Only the bridge is tested here; a missing symbol is dealt with when the command runs.
    command->Enable(GetCompanion() != nullptr);
}

void CPaneWnd::OnUpdateAddToList(CCmdUI* command)
{
    command->Enable(GetCurrentModeData() && GetTraits().addsSymbolToLists);
}

void CPaneWnd::OnUpdateNewPane(CCmdUI* command)
{
    auto* cell = GetPaneFrame();
    command->Enable(cell && cell->IsPageEditable());
}

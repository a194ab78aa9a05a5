/*
 * Hears trade reports and decides how the user is told of them. They come through a listener that
 * queues them for this window, or directly as window messages. Present sees to the tray, the sound
 * and the refresh, and leaves the showing to ActReportWarnning, which applies the user's switches
 * and the filter, and ShowActWarnning, which picks the pop-up or the centre. Failed orders from
 * WM_ORDER_NOTICE enter at ShowActWarnning. Unexpected reports that can't be told yet wait in
 * m_missed until ShowMissed tries them again.
 */
#include "trade/notices/ActReportWnd.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeSymbols.h"
#include "platform/sys/sound.h"
#include "platform/win/hand.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameMgrFeature.h"
#include "shell/IMainFrame.h"
#include "shell/ReportTray.h"
#include "shell/TradePlaces.h"
#include "trade/notices/ActReportSettings.h"
#include "trade/notices/ReportConversion.h"
#include "util/ProgramLog.h"

namespace {

constexpr UINT WM_REPORTS_QUEUED = WM_USER + 0x263;
constexpr UINT WindowId = 338;
constexpr UINT ReportSound = 825;
constexpr DWORD QuietMs = 1000;

void OpenDetails(const COrder& report)
{
    // Without an account the frame is looked up with an empty uid. A disabled frame, as under a
    // modal dialog, is left alone.
    auto* account = DealMgr()->FindAccountOf(report);
    auto* frame = FindFrameOf(account ? account->uid : CString()); // his orders turn the lists there
    if (!frame || !frame->GetWnd()->IsWindowEnabled())
        return;
    if (auto* mini = FindFrameMgrFeature<IMiniModeFeature>())
        mini->ReturnToNormal();
    BringWindowToFront(frame->GetWnd());
    frame->OpenUrl(BuildReportActionText(report));
}

// In mini mode only the unexpected is told at once; while the program is hidden, nothing is.
bool IsToldLater(const COrder& report)
{
    auto* mini = FindFrameMgrFeature<IMiniModeFeature>();
    return mini && (mini->IsHidden() || (mini->IsMiniMode() && !IsUnexpected(report)));
}

bool FilterActReport(const COrder& report)
{
    // True lets the report through. One with OFT_PREORDER or OFT_ONLYIFFAILED gets past this test
    // only if it failed; after that, a missing config or a value above 0 for its code is enough.
    if (report.m_dwOFT & (OFT_PREORDER | OFT_ONLYIFFAILED) && !HasFailed(report))
        return false;
    auto* config = GetActReportConfig(report.TSID);
    return !config || config->GetActReportInfoShow(report.reportCode) > 0;
}

void NotifyTrayForReport(const COrder& report)
{
    auto* tray = FindFrameMgrFeature<IReportTray>();
    if (!tray || !(report.m_dwOFT & OFT_FILL) || !FilterActReport(report) || IsToldLater(report))
        return;
    bool isContract = AccountKindOf(report.market) == GX_ACCOUNT_FUTOPT;
    tray->PulseReportIcon(
        report.orderTime.Format("%H:%M:%S"), isContract ? report.MergeOptFutID() : report.FormatSymbolString(1));
}

}

BEGIN_MESSAGE_MAP(CActReportWnd, CWnd)
ON_WM_DESTROY()
ON_MESSAGE(WM_REPORTS_QUEUED, OnReportsQueued)
ON_MESSAGE(WM_TRADEMSG, OnTradeMessage)
ON_MESSAGE(WM_ORDER_NOTICE, OnOrderNotice)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
END_MESSAGE_MAP()

CActReportWnd::CActReportWnd()
    : m_popup(OpenDetails)
    , m_centre(OpenDetails)
{
}

BOOL CActReportWnd::Create(CWnd* owner)
{
    // Both windows exist before anything is registered, so no report meets a missing one.
    if (!CWnd::Create(nullptr, "", WS_CHILD, CRect(), owner, WindowId) || !m_centre.Create(owner))
        return FALSE;
    if (auto* messages = GetMgrMsg()) {
        messages->AddDataUpdateListener(this);
        messages->AddNotifyWnd(WM_TRADEMSG, m_hWnd);
    }
    DealMgr()->AddNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Add(m_hWnd);
    return TRUE;
}

void CActReportWnd::OnDestroy()
{
    if (auto* messages = GetMgrMsg())
        messages->RemoveDataUpdateListener(this);
    DealMgr()->RemoveNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Remove(m_hWnd);
    m_popup.CloseAll();
    m_centre.DestroyWindow();
    CWnd::OnDestroy();
}

// ---- Hearing ------------------------------------------------------------------------------------------------------

std::optional<COrder> CActReportWnd::Convert(int kind, CMsgSymbol* symbol)
{
    // Any other kind, a null symbol or an unknown service gives an empty result; symbol is tested
    // before its index is read.
    GxTSInfo service;
    if ((kind != TradeMsgTaggedReport && kind != TradeMsgFixedReport) || !symbol
        || !GxPGetTSInfo(symbol->serviceIndex, &service))
        return {};
    auto convert = kind == TradeMsgTaggedReport ? ConvertTaggedReport : ConvertFixedReport;
    auto report = convert(symbol->latest.Std(), GetActReportConfig(service.id));
    if (report) {
        report->TSID = service.id;
        report->account = symbol->key;
    }
    return report;
}

void CActReportWnd::OnTradeDataUpdate(int kind, CMsgSymbol* symbol)
{
    auto report = Convert(kind, symbol);
    if (!report)
        return;
    std::lock_guard guard(m_lock);
    m_queue.push_back(std::move(*report));
    // One message is enough for the whole queue: it is posted when the first report goes in, and
    // OnReportsQueued takes all that have come by then.
    if (m_queue.size() == 1)
        PostMessage(WM_REPORTS_QUEUED);
}

LRESULT CActReportWnd::OnReportsQueued(WPARAM, LPARAM)
{
    std::vector<COrder> reports;
    {
        // Held for the swap alone, so reports can be queued while others are shown. The queue is
        // then empty, and the next one posts again.
        std::lock_guard guard(m_lock);
        reports.swap(m_queue);
    }
    for (auto& report : reports)
        Present(report);
    return 1;
}

LRESULT CActReportWnd::OnTradeMessage(WPARAM kind, LPARAM symbol)
{
    auto report = Convert(static_cast<int>(kind), reinterpret_cast<CMsgSymbol*>(symbol));
    if (report)
        Present(*report);
    return report.has_value();
}

LRESULT CActReportWnd::OnOrderNotice(WPARAM kind, LPARAM orders)
{
    if (kind < NoticeReport || kind > NoticeBatchAnswered)
        return 0;
    // These skip the switches, the filter and the sound, which lie in the steps before
    // ShowActWarnning.
    for (auto* order : *reinterpret_cast<const COrderArray*>(orders)) {
        if (HasFailed(*order))
            ShowActWarnning(*order);
    }
    return 1;
}

// Reports go with their client. What was unexpected and is unread waits for his next login.
LRESULT CActReportWnd::OnTradeAction(WPARAM action, LPARAM)
{
    if (static_cast<int>(action) != ActionConnectionChanged)
        return 0;
    std::vector<COrder> unread;
    // Says whether the report's account is gone and, on the way, collects the unexpected ones.
    auto takeUnread = [&](const COrder& report) {
        bool isOfNobody = !DealMgr()->FindAccountOf(report);
        if (isOfNobody && IsUnexpected(report))
            unread.push_back(report);
        return isOfNobody;
    };
    m_popup.CloseThose(takeUnread);
    std::ranges::reverse(unread); // the newest came first
    bool usesCentre = ActReportSettings::Load().usesCentre; // which may stay open: he reads it while he works
    // In pop-up mode an unexpected report stands in the centre as well, so it is collected from
    // the pop-up alone; else it would be told twice. A press since it was added counts as having
    // read it.
    m_centre.RemoveReports([&](auto& message) {
        bool isUnread = usesCentre && !HasPressedSince(message.addedAt);
        return isUnread ? takeUnread(message.report) : !DealMgr()->FindAccountOf(message.report);
    });
    std::ranges::move(unread, std::back_inserter(m_missed));
    if (!DealMgr()->IsConnected())
        m_centre.Hide();
    ShowMissed();
    return 0;
}

// ---- Telling ------------------------------------------------------------------------------------------------------

void CActReportWnd::Present(const COrder& report)
{
    if (!DealMgr()->IsConnected(report.TSID))
        return;
    auto settings = ActReportSettings::Load();
    if (settings.pulsesTray)
        NotifyTrayForReport(report);
    // True also comes back for a report that the switches keep from view, so with orders switched
    // off an ordinary order can still ring.
    if (ActReportWarnning(report) && settings.rings && IsTradeLoginMode())
        Ring();
    if (report.m_dwOFT & OFT_CANCEL)
        DealMgr()->ActReportNotify(&report);
    if (auto* sessions = GetMgrGx2(); sessions && report.m_dwOFT & (OFT_ORDER | OFT_FILL))
        sessions->MarkForRefresh(
            sessions->FindTradeServiceIndex(report.TSID), AccountKindOf(report.market), report.account);
}

bool CActReportWnd::ActReportWarnning(const COrder& report)
{
    auto settings = ActReportSettings::Load();
    // OFT_ORDER decides before OFT_FILL; a report with neither is wanted when either switch is on.
    bool isWanted = report.m_dwOFT & OFT_ORDER ? settings.showsOrders
        : report.m_dwOFT & OFT_FILL            ? settings.showsFills
                                               : settings.showsOrders || settings.showsFills;
    if (!isWanted && !IsUnexpected(report)) // he believes it done, and no switch is about that
        return true;
    if (FilterActReport(report))
        return ShowActWarnning(report);
    WriteProgramLog(LogDebug, "msn msg be filtered!!");
    return false;
}

bool CActReportWnd::ShowActWarnning(const COrder& report)
{
    auto content = GetReportContent(report);
    if (!content) {
        WriteProgramLog(LogError, "CFrameMgr::GetReportContent() fali!! ");
        return false;
    }
    auto settings = ActReportSettings::Load();
    bool isToldLater = IsToldLater(report);
    // Kept for ShowMissed and not yet added to the centre, since this method does that when the
    // report is told at last.
    if (isToldLater && IsUnexpected(report)) {
        m_missed.push_back(report);
        return false;
    }
    // In mini mode with pop-ups, an expected fill is listed here and goes no further: the result
    // is false, so there is no sound.
    if (settings.usesCentre || isToldLater || IsUnexpected(report))
        m_centre.AddReport(report, *content);
    if (isToldLater)
        return false;
    if (settings.usesCentre)
        m_centre.Show();
    else
        m_popup.Add(GetParent(), report, settings.closeSeconds);
    WriteProgramLog(LogDebug, "CFrameMgr::ShowActWarnning show %s!! - %s,%s,%s,%d", settings.usesCentre ? "DLG" : "msn",
        report.account, report.HasTwoLegs() ? report.symbol + "," + report.leg2.symbol : report.symbol, report.orderNo,
        report.m_dwOFT);
    return true;
}

void CActReportWnd::ShowMissed()
{
    // Takes the list away first, because both branches may add to m_missed: one puts back what has
    // no account, the other what still has to wait.
    for (auto& report : std::exchange(m_missed, {})) {
        if (!DealMgr()->FindAccountOf(report))
            m_missed.push_back(report);
        else
            ShowActWarnning(report);
    }
}

void CActReportWnd::Ring()
{
    // Reports at 0, 600 and 1200 ms ring at 0 and 1200: one that is kept silent doesn't prolong
    // the quiet.
    if (m_lastRing && GetTickCount() - *m_lastRing <= QuietMs)
        return;
    m_lastRing = GetTickCount();
    PlaySound(ReportSound);
}

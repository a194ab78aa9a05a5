/*
 * Shows the strategies of the current login with their gain, and sets what they hold against the
 * positions of the selected account. The strategy history is the shared state: edits and deletions
 * change it first and then announce the change, and WM_STRATEGIES_CHANGED makes Reload rebuild the
 * rows, the total and the analysis. Quotes only refresh the rows in place. Positions take their
 * own path, from MakeRequest to OnRequestResult, which keeps them in m_held for ShowPositions to
 * compare. Rows can also be handed to the order page, either to repeat a strategy or to close it.
 */
#include "trade/strategy/ViewStrategyTrack.h"

#include "libs/broker/GxObj.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/program/Common.h"
#include "libs/quotes/PriceAge.h"
#include "libs/text/Texts.h"
#include "libs/tradegrid/ActionCells.h"
#include "platform/win/adapt.h"
#include "shell/Messages.h"
#include "trade/rows/GridColors.h"
#include "trade/strategy/SentStrategies.h"
#include "trade/strategy/StrategyColumns.h"
#include "trade/strategy/StrategyLegs.h"
#include "trade/strategy/StrategyRecordEditSetting.h"
#include "trade/strategy/TrackedStrategy.h"
#include "util/TextLists.h"

#include <cmath>

IMPLEMENT_DYNCREATE(CViewStrategyTrack, CViewStrategyTitleReport)

namespace {

enum : UINT {
    TotalLabel = 45191,
    DeleteText = 45195,
    DeleteSeveralText = 38878,
    NothingLeftText = 45196,
    NothingFilledText = 45612,
};

// Keeping the unticked ones means that a strategy not seen before starts out ticked.
constexpr auto Unticked = "unticked"; // strategies, by their keys

// What was filled while the user edited the numbers counts too. Of an order that no list tells of, he knows best.
void TakeEdited(CStrategyRecord& record, const CStrategyRecord& before, const CStrategyRecord& edited)
{
    auto* center = DealMgr()->GetTradeCenter();
    // Without a trade center the map is empty, so each unit whose volume was edited loses its link
    // to an order below.
    auto progress = center ? center->GetProgress() : std::map<CString, SentProgress>();
    auto nameOf = [](const CStrategyUnit& unit) { return std::tie(unit.ProdID, unit.Ordered, unit.Closes); };
    // Units are paired by position, so both lists must name the same units in the same order.
    // Volume and price are left out of the comparison since they may differ. If the lists don't
    // match, the edits to units are dropped, but profit and loss are still taken.
    bool hasSameUnits = std::ranges::equal(record.Units, before.Units, {}, nameOf, nameOf); // none has ended or joined
    for (std::size_t i = 0; hasSameUnits && i < edited.Units.size(); ++i) {
        auto& unit = record.Units[i];
        // The edit is applied as a difference, which keeps fills that came in meanwhile. With 2
        // before, 5 entered and 3 in the record by now, more is 3 and the unit ends at 6; an
        // untouched volume gives 0 and leaves the 3.
        int more = edited.Units[i].Vol - before.Units[i].Vol;
        unit.Vol += more;
        // Only a price the user really changed is marked as his own; otherwise the record keeps
        // its current one.
        if (edited.Units[i].Price != before.Units[i].Price) {
            unit.Price = edited.Units[i].Price;
            unit.HasOwnPrice = true;
        }
        if (more != 0 && !progress.contains(unit.Order))
            unit.Order.Empty();
    }
    record.Profit = edited.Profit;
    record.Loss = edited.Loss;
}

}

BEGIN_MESSAGE_MAP(CViewStrategyTrack, CViewStrategyTitleReport)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_BN_CLICKED(SendSameButton, OnSendSame)
ON_BN_CLICKED(SendOppositeButton, OnSendOpposite)
ON_BN_CLICKED(DeleteButton, OnDelete)
ON_BN_CLICKED(TickAllButton, OnTickAll)
ON_BN_CLICKED(RefreshButton, OnRefresh)
ON_NOTIFY(QOT_NM_REPORT_BUTTON, CQotReportCtrl::UsualId, OnRowButton)
ON_NOTIFY(XTP_NM_REPORT_CHECKED, CQotReportCtrl::UsualId, OnTicked)
ON_NOTIFY(NM_CLICK, CQotReportCtrl::UsualId, OnGridClick)
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotice)
ON_MESSAGE(WM_TRADESESSION, OnTradeNotice)
ON_MESSAGE(WM_STRATEGIES_CHANGED, OnStrategiesChanged)
ON_MESSAGE(WM_XTP_DOCKINGPANE, OnDockingNotice)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

CViewStrategyTrack::CViewStrategyTrack()
    : CViewStrategyTitleReport(424)
{
}

CStrategyMgr* CViewStrategyTrack::GetHistory() const
{
    return StrategyMgr();
}

int CViewStrategyTrack::OnCreate(CREATESTRUCT* create)
{
    // The base class has to come first, as the panels and totals are created on its window.
    // Returning -1 makes Windows give up the creation.
    if (CViewStrategyTitleReport::OnCreate(create) == -1 || !m_panels.Create(*this) || !m_totals.CreatePanel(*this))
        return -1;
    ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    GetDlgItem(Heading)->SetFont(m_fonts.GetSecondTextFont());
    // The account box is a child of the totals panel, so this works only after CreatePanel.
    m_accountBox.SubclassDlgItem(AccountBox, &m_totals);
    m_panels.AddBesideRows(m_totals);
    FollowColorSet(GetGrid());
    CCustomReportHeader::InitHeader(&GetGrid(), StrategyTrackDetailColumns);
    // Both registrations hold the bare window handle and are undone in OnDestroy.
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    DealMgr()->AddNotifyWnd(m_hWnd);
    return 0;
}

void CViewStrategyTrack::OnDestroy()
{
    // Notices are stopped before the panels go, so none is sent to a page that is half taken down.
    // The base class comes last.
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    DealMgr()->RemoveNotifyWnd(m_hWnd);
    m_panels.Destroy();
    m_totals.DestroyWindow();
    CViewStrategyTitleReport::OnDestroy();
}

void CViewStrategyTrack::LayOut(CRect area)
{
    // The panels take their share of the area first and the rows get what Place leaves over.
    CViewStrategyTitleReport::LayOut(m_panels.Place(area));
}

void CViewStrategyTrack::PaintBackground(CDC& dc, const CRect& area)
{
    dc.FillSolidRect(area, theme::Adapt(theme::Face));
}

LRESULT CViewStrategyTrack::OnDockingNotice(WPARAM code, LPARAM payload)
{
    if (StrategyPanels::OnDockingNotice(code, payload))
        LayOutPage();
    return 1;
}

LRESULT CViewStrategyTrack::OnColorsChanged(WPARAM, LPARAM)
{
    FollowColorSet(GetGrid());
    Invalidate();
    return 0;
}

// ---- The strategies -----------------------------------------------------------------------------------------------

std::vector<CTrackDetailRec*> CViewStrategyTrack::GetStrategies()
{
    std::vector<CTrackDetailRec*> rows;
    for (int i = 0; i < GetGrid().GetRecords()->GetCount(); ++i)
        rows.push_back(static_cast<CTrackDetailRec*>(GetGrid().GetRecords()->GetAt(i)));
    return rows;
}

// Tells the user when nothing is ticked, so callers need only stop on an empty list. Code that
// runs without a click, such as AnalyseTicked, checks the ticks itself to avoid the message.
std::vector<CTrackDetailRec*> CViewStrategyTrack::GetTicked()
{
    auto rows = GetStrategies();
    std::erase_if(rows, [](auto* row) { return !row->IsTicked(); });
    if (rows.empty())
        qoShowMessage(this, texts::TickOrders, MB_OK | MB_ICONEXCLAMATION);
    return rows;
}

LRESULT CViewStrategyTrack::OnStrategiesChanged(WPARAM, LPARAM)
{
    Reload();
    return 0;
}

// Keeps the order of the history, on which the comparison in EnableDeal relies. Records of other
// logins, and those that give no tracked strategy, are left out.
std::vector<TrackedStrategy> CViewStrategyTrack::ListTracked() const
{
    std::vector<TrackedStrategy> strategies;
    auto* history = GetHistory();
    for (int index = 0; history && index < history->GetCount(); ++index) {
        auto& record = *history->GetStrategy(index);
        if (auto strategy = IsOfThisLogin(record) ? MakeTrackedStrategy(record) : std::nullopt)
            strategies.push_back(*strategy);
    }
    return strategies;
}

void CViewStrategyTrack::Reload()
{
    auto* history = GetHistory();
    if (!history)
        return;
    // The ticks live in the rows, so they have to be saved before Clear throws the rows away.
    KeepTicks();
    // Goes backwards because removing an entry moves up those behind it. The key is copied since
    // it belongs to the record that is being removed.
    for (int index = history->GetCount() - 1; index >= 0; --index) {
        if (auto& record = *history->GetStrategy(index); IsOfThisLogin(record) && HaveAllLegsEnded(record))
            history->RemoveStrategy(CString(record.Key));
    }
    GetGrid().Clear();
    auto unticked = GetUnticked();
    // The tag of the first leg serves as the key of the whole strategy, so a tracked strategy must
    // have at least one leg.
    for (auto& strategy : ListTracked())
        GetGrid().AddRecord(new CTrackDetailRec(strategy, !unticked.contains(strategy.legs.front().tag)));
    GetGrid().Populate();
    GetGrid().AdjustColWidth();
    ShowPositions();
    ShowTotal();
    AnalyseTicked();
}

void CViewStrategyTrack::ShowTotal()
{
    // A single gain that is NaN makes the sum NaN, and the page then shows "--" rather than a
    // total of only some strategies. A question mark follows the number while quotes aren't live.
    double total = 0;
    for (auto* row : GetStrategies())
        total += row->GetStrategy().lastGain;
    CString text = GetStrategies().empty() || std::isnan(total)
        ? CString("--")
        : COrderUtil::ConvertNumber(FormatText("%.0f", total)) + (AreQuotesLive() ? "" : "?");
    SetDlgItemText(TotalText, GetString(TotalLabel) + "  " + text);
}

std::set<CString> CViewStrategyTrack::GetUnticked() const
{
    std::set<CString> keys;
    // The keys are stored as one text with commas between them, so a key must not contain a comma.
    for (auto& key : SplitText(DealMgr()->GetLogins().GetPlaces().Get(GetPlace().name, Unticked), ','))
        keys.insert(key);
    return keys;
}

void CViewStrategyTrack::KeepTicks()
{
    // Starts from the stored keys and changes only those that have a row, so the choice for
    // strategies not shown now survives. With "a,b" stored and rows for b, ticked, and c,
    // unticked, the result is "a,c".
    auto unticked = GetUnticked();
    for (auto* row : GetStrategies()) {
        if (CString key = row->GetKey(); row->IsTicked())
            unticked.erase(key);
        else
            unticked.insert(key);
    }
    CString text;
    for (auto& key : unticked)
        text += (text.IsEmpty() ? "" : ",") + key;
    DealMgr()->GetLogins().GetPlaces().Set(GetPlace().name, Unticked, text);
}

void CViewStrategyTrack::OnTicksChanged()
{
    KeepTicks();
    AnalyseTicked();
}

void CViewStrategyTrack::AnalyseTicked()
{
    std::vector<COrder> legs;
    for (auto* row : GetStrategies()) {
        // Legs with nothing filled don't count. If no leg remains, the analysis is given an empty
        // list and so doesn't keep the former legs.
        auto isHeld = [&](auto& leg) { return row->IsTicked() && leg.GetQty() > 0; };
        std::ranges::copy_if(row->GetStrategy().legs, std::back_inserter(legs), isHeld);
    }
    m_panels.GetAnalysis().SetLegs(legs);
}

LRESULT CViewStrategyTrack::OnQuoteNotice(WPARAM kind, LPARAM payload)
{
    auto notice = DataNotify::FromMessage(kind, payload);
    if (notice.GetKind() == RWS_ExchChangeEnd) { // the contracts are listed anew once all windows have heard of it
        // Both messages are posted, not sent, so they run after this notice has been dealt with.
        // The rows are rebuilt first, then the positions are asked for again.
        PostMessage(WM_STRATEGIES_CHANGED);
        PostMessage(WM_COMMAND, RefreshButton);
    }
    bool areAllMeant = notice.GetConnCode().has_value(); // they are old, or live again
    if (!notice.IsQuote() && !areAllMeant)
        return 1;
    m_panels.GetAnalysis().OnQuote(notice);
    bool hasChanged = false;
    for (auto* row : GetStrategies()) {
        // A quote touches only the rows it concerns, while a connection notice refreshes them all,
        // as their prices may have become old or live.
        if (!areAllMeant && !row->IsQuotedBy(notice))
            continue;
        row->ShowPrices();
        hasChanged = true;
    }
    m_totals.ShowQuote(notice);
    // Column widths and the total are brought up to date once per notice, however many rows
    // changed.
    if (hasChanged) {
        GetGrid().GrowColumns();
        ShowTotal();
    }
    return 1;
}

// ---- What the user does -------------------------------------------------------------------------------------------

void CViewStrategyTrack::OnGridClick(NMHDR* header, LRESULT*)
{
    // Goes on only for clicks outside the rows, as on the header, which can change all ticks at
    // once. A tick in a single row has its own notification, XTP_NM_REPORT_CHECKED.
    if (reinterpret_cast<XTP_NM_REPORTRECORDITEM*>(header)->row)
        return;
    OnCheckAllHeaderClick(header);
    OnTicksChanged();
}

void CViewStrategyTrack::OnTickAll()
{
    GetGrid().CheckAllItems(TRUE, CTrackDetailRec::Tick);
    OnTicksChanged();
}

void CViewStrategyTrack::OnRowButton(NMHDR* header, LRESULT*)
{
    auto& notice = *reinterpret_cast<QOT_NM_REPORTBUTTON*>(header);
    // Gives null for a click without a row or on a row whose record is of another type.
    auto* row = notice.row ? dynamic_cast<CTrackDetailRec*>(notice.row->GetRecord()) : nullptr;
    if (!row)
        return;
    // A copy of the key is used from here on, since deleting or editing can lead to a reload that
    // frees the row.
    CString key = row->GetKey();
    if (notice.action == RowDelete)
        Delete({ key });
    else if (notice.action == RowEdit)
        Edit(key);
    else
        HandOver({ row }, notice.action == RowSend);
}

void CViewStrategyTrack::OnDelete()
{
    // Collects keys instead of rows, which may be gone by the time the user has answered the
    // question.
    std::vector<CString> keys;
    for (auto* row : GetTicked())
        keys.push_back(row->GetKey());
    if (!keys.empty())
        Delete(keys);
}

void CViewStrategyTrack::Delete(const std::vector<CString>& keys)
{
    if (qoShowMessage(this, keys.size() > 1 ? DeleteSeveralText : DeleteText, MB_YESNO | MB_ICONQUESTION,
            static_cast<int>(keys.size()))
        != IDYES)
        return;
    for (auto& key : keys)
        GetHistory()->RemoveStrategy(key);
    // Announced once after the last removal, so that several deletions don't each cause a reload.
    TellStrategiesChanged();
}

void CViewStrategyTrack::Edit(const CString& key)
{
    auto* record = GetHistory()->FindStrategy(key);
    if (!record)
        return;
    // The dialog works on this copy while its message loop lets fills and other changes reach the
    // real record. The copy later shows TakeEdited what the user himself changed.
    auto before = *record;
    CStrategyRecordEditSetting dialog(before, this);
    if (qoDoModal(&dialog) != IDOK)
        return;
    record = GetHistory()->FindStrategy(key); // it may have gone meanwhile, as this page may
    if (!record)
        return;
    TakeEdited(*record, before, dialog.GetRecord());
    GetHistory()->OnChanged();
    // Asked only after the edit has been taken over, so fills that came in during the dialog
    // count. If the user says no, the strategy stays with its zero volumes.
    bool isEmpty = std::ranges::all_of(record->Units, [](auto& unit) { return unit.Vol == 0; });
    if (isEmpty && qoShowMessage(this, NothingLeftText, MB_YESNO | MB_ICONQUESTION) == IDYES)
        GetHistory()->RemoveStrategy(key);
    TellStrategiesChanged();
}

// Turned round, the orders end what is held and open nothing.
void CViewStrategyTrack::HandOver(const std::vector<CTrackDetailRec*>& strategies, bool turnsRound)
{
    std::vector<COrder> orders;
    for (auto* row : strategies) {
        // Closing orders keep the key of the strategy they end. A repeated one gets a new key,
        // shared by its legs, and so counts as a strategy of its own.
        auto tag = turnsRound ? row->GetKey() : NewStrategyKey();
        for (auto& held : row->GetStrategy().legs) {
            // Turned round, a held sell gives a buy and a held buy gives a sell. When repeating,
            // the two sides being compared swap: a held buy gives false == false and stays a buy.
            auto side = held.IsSell() == turnsRound ? GX_BS_BUY : GX_BS_SELL;
            // Only what was filled is handed over; a leg below one contract is skipped.
            auto leg = held.GetQty() < 1 ? std::nullopt
                                         : MakeHeldLeg(held.symbol, side, static_cast<int>(held.GetQty()), tag);
            if (!leg)
                continue;
            // The account comes from the strategy's own order, not from the account selected on
            // this page.
            leg->account = row->GetOrder()->account;
            if (turnsRound) {
                leg->offsetType = GX_OFFSET_CLOSE;
                leg->state |= ORDER_ENDSSTRATEGY;
            }
            orders.push_back(*leg);
        }
    }
    // An empty list of strategies gets no message here, because GetTicked has already given one.
    if (orders.empty() && !strategies.empty())
        qoShowMessage(this, NothingFilledText, MB_OK | MB_ICONEXCLAMATION);
    HandToOrderPage(*this, std::move(orders));
}

// ---- The account's positions --------------------------------------------------------------------------------------

std::vector<int> CViewStrategyTrack::GetAccountKinds() const
{
    return { GX_ACCOUNT_FUTOPT };
}

// The strategies come and go with the login of those who sent them.
void CViewStrategyTrack::EnableDeal(const char* tsid, BOOL enable)
{
    CViewStrategyTitleReport::EnableDeal(tsid, enable);
    auto rows = GetStrategies();
    auto keyOf = [](auto& strategy) { return strategy.legs.front().tag; };
    auto keyOfRow = [](auto* row) { return row->GetKey(); };
    // Rebuilds the rows only if there are none or if the keys differ in content or order. Changed
    // volumes or prices alone don't count as a difference here.
    if (enable && (rows.empty() || !std::ranges::equal(ListTracked(), rows, {}, keyOf, keyOfRow)))
        Reload();
    else if (enable) // the page is shown again
        AnalyseTicked();
}

void CViewStrategyTrack::ResetView()
{
    CViewStrategyTitleReport::ResetView();
    m_held.clear();
    m_totals.Show({});
    m_totals.GetGrid().MarkAsCurrent();
    ShowTotal();
    AnalyseTicked();
}

void CViewStrategyTrack::OnAccountSelected()
{
    // Positions already held for the same account stay visible until the new answer comes; those
    // of another account are cleared at once.
    if (auto* account = GetSelectedAccount(); !account || m_heldBy != account->id) {
        StopQuery(); // its answer would pass for this one's
        m_held.clear(); // also when the broker doesn't answer
        ShowPositions();
    }
    // A WM_COMMAND with only the id counts as a click, since BN_CLICKED is zero. The refresh thus
    // takes the same path as the button.
    PostMessage(WM_COMMAND, RefreshButton);
}

void CViewStrategyTrack::ShowPositions()
{
    auto* account = GetSelectedAccount();
    // Does nothing while the totals window doesn't exist. Without a selected account the
    // comparison runs with an empty account id.
    if (auto* history = m_totals.m_hWnd ? GetHistory() : nullptr)
        m_totals.Show(ComparePositions(m_held, account ? CString(account->id) : CString(), *history));
}

void CViewStrategyTrack::EnableQueryControls(BOOL enable)
{
    if (auto* button = m_totals.m_hWnd ? m_totals.GetDlgItem(RefreshButton) : nullptr)
        button->EnableWindow(enable);
}

BOOL CViewStrategyTrack::MakeRequest()
{
    auto service = DealMgr()->GetTSObject();
    CComPtr<ITSRequest> request;
    // FALSE means that no request was sent, for want of a service or a selected account.
    if (!service || !GetSelectedAccount())
        return FALSE;
    GxPRequest_TFXQueryOI(service, &request);
    return RunRequest(request);
}

void CViewStrategyTrack::OnRequestResult(ITSResult& result)
{
    CComPtr<ITSResultTFXQueryOI> answer;
    // Results of any other kind are ignored and leave the held positions as they are.
    if (!GxPResult_TFXQueryOI(&result, &answer))
        return;
    m_totals.GetGrid().MarkAsCurrent();
    m_held = MakeLegs(answer->records);
    // Remembers whose positions these are, for OnAccountSelected to compare. The selected account
    // is the one that was asked about, because switching to another stops the running query.
    m_heldBy = GetSelectedAccount() ? CString(GetSelectedAccount()->id) : CString();
    ShowPositions();
}

LRESULT CViewStrategyTrack::OnTradeNotice(WPARAM, LPARAM notice)
{
    ProcessTradeNotice(reinterpret_cast<const GXP_NOTIFY*>(notice));
    return 0;
}

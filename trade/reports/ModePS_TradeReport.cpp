/*
 * Lets the user choose what a trade query pane shows, by buttons of which some have a box of
 * markets. One control group serves both a settings page and a wizard page, which differ in their
 * holdings box and in the order layouts offered. Show must come first, as it fills the boxes with
 * the layouts. OnControl then keeps the chosen layout in step with button and box, and Write puts
 * it into the settings.
 */
#include "trade/reports/ModePS_TradeReport.h"

#include "libs/orders/DealMgr.h"
#include "pages/wizard/WizardStepPage.h"
#include "shell/AppValues.h"

namespace {

enum Control : int {
    OrdersButton = 1178,
    FillsButton = 1179,
    HoldingsButton = 1181,
    PositionsButton = 1182,
    OrderEntryButton = 1186,
    EquityButton = 1187,
    SummaryButton = 1188,
    OrdersBox = 1275,
    FillsBox = 1276,
    WizardHoldingsBox = 1277,
    HoldingsBox = 1278,
    SyncBox = 1279,
    SummaryBox = 1280,
};

constexpr UINT PageTemplateId = 330;
constexpr UINT FirstSyncText = 62963;
constexpr UINT FirstMarketText = 37497;
// Stands in the order of the layouts of a choice with a market box: one index picks the support
// flag, the layout and the market's text.
constexpr DWORD MarketSupport[] = { GX_SUPPORT_STOCK, GX_SUPPORT_FUTURES, GX_SUPPORT_OVERSEAS };

int ButtonOf(const CQuickReportModeData& settings)
{
    // One fills layout serves two buttons, so the summary flag has to tell which of them is
    // checked.
    if (auto list = ListLayout::Of(settings.GetLayout()))
        return list->kind == ReportKind::Orders ? OrdersButton : settings.GetMatchSum() ? SummaryButton : FillsButton;
    switch (settings.GetLayout()) {
    case LayoutPositions:
        return PositionsButton;
    case LayoutOrderEntry:
        return OrderEntryButton;
    case LayoutEquity:
        return EquityButton;
    default:
        return HoldingsButton;
    }
}

int MarketOf(ReportLayout layout)
{
    if (auto list = ListLayout::Of(layout))
        return list->market;
    return layout == LayoutOverseasHoldings ? GX_ACCOUNT_OVERSEAS : GX_ACCOUNT_STOCK;
}

}

CReportChoiceGroup::CReportChoiceGroup(CModePropertyPage& page, Options options)
    : CControlGroup(page)
{
    std::vector orders { LayoutStockOrders, LayoutFutOptOrders, LayoutOverseasOrders };
    if (options.offersSecondOrderStyle)
        orders = { LayoutStockOrders, LayoutFutOptOrders2, LayoutOverseasOrders2 };
    std::vector fills { LayoutStockFills, LayoutFutOptFills, LayoutOverseasFills };
    m_choices = { { OrderEntryButton, 0, { LayoutOrderEntry } }, { OrdersButton, OrdersBox, orders },
        { FillsButton, FillsBox, fills }, { SummaryButton, SummaryBox, fills },
        { HoldingsButton, options.holdingsMarketBox,
            { LayoutStockHoldings, LayoutStockHoldings, LayoutOverseasHoldings } },
        { PositionsButton, 0, { LayoutPositions } }, { EquityButton, 0, { LayoutEquity } } };
}

CComboBox& CReportChoiceGroup::GetBox(int id) const
{
    return *static_cast<CComboBox*>(m_page.GetDlgItem(id));
}

void CReportChoiceGroup::Show(CModeData& data)
{
    auto& settings = static_cast<CQuickReportModeData&>(data);
    m_layout = settings.GetLayout();
    // Before the trade login, all that the broker has.
    DWORD support = DealMgr()->GetAccountSupportTrade("");
    support = support ? support : DealMgr()->GetConfigObject().supportTrade;
    for (auto& choice : m_choices) {
        Check(choice.button, choice.button == ButtonOf(settings));
        if (choice.marketBox)
            FillMarkets(choice, support, MarketOf(m_layout));
    }
    m_page.GetDlgItem(HoldingsButton)->ShowWindow(support & GX_SUPPORT_STOCK ? SW_SHOWNA : SW_HIDE);
    m_page.GetDlgItem(PositionsButton)->ShowWindow(support & GX_SUPPORT_FUTURES ? SW_SHOWNA : SW_HIDE);

    auto& sync = GetBox(SyncBox);
    sync.ResetContent();
    // InsertString appends at -1 without sorting, so a position in the box is the sync type less
    // SyncNone. Write relies on this when it reads the type back.
    for (int type = SyncNone; type <= SyncTradeOnly; ++type)
        sync.InsertString(-1, GetString(FirstSyncText + static_cast<UINT>(type - SyncNone)));
    sync.SetCurSel(settings.GetMiniSyncType() - SyncNone);
    EnableBoxes();
}

void CReportChoiceGroup::FillMarkets(const Choice& choice, DWORD support, int market)
{
    auto& box = GetBox(choice.marketBox);
    box.ResetContent();
    // If no entry is for the current market, the first one is chosen.
    int chosen = 0;
    for (UINT i = 0; i < choice.layouts.size(); ++i) {
        // A repeated first layout means that the market has none of its own, so it gets no entry.
        // Holdings are stock, stock, overseas: with all three markets supported, indexes 0 and 2
        // are listed and overseas stands at position 1. That is why the layout is kept as item
        // data and not derived from the position.
        if (!(support & MarketSupport[i]) || (i && choice.layouts[i] == choice.layouts.front()))
            continue;
        int index = box.InsertString(-1, GetString(FirstMarketText + i));
        box.SetItemData(index, static_cast<DWORD_PTR>(choice.layouts[i]));
        chosen = MarketOf(choice.layouts[i]) == market ? index : chosen;
    }
    box.SetCurSel(chosen);
    // Even when hidden, the box is filled and has its selection, which OnControl reads.
    box.ShowWindow(AppValues().CanEditSystemPage() ? SW_SHOWNA : SW_HIDE);
}

const CReportChoiceGroup::Choice* CReportChoiceGroup::FindChecked() const
{
    auto found = std::ranges::find_if(m_choices, [this](auto& choice) { return IsChecked(choice.button); });
    return found == m_choices.end() ? nullptr : &*found;
}

void CReportChoiceGroup::EnableBoxes()
{
    for (auto& choice : m_choices) {
        if (choice.marketBox)
            Enable(choice.marketBox, IsChecked(choice.button));
    }
    // Goes by m_layout, so callers must set that first.
    Enable(SyncBox, m_layout == LayoutOrderEntry);
}

void CReportChoiceGroup::OnControl(int id, int notification)
{
    auto* choice = FindChecked();
    // Only the checked button and a new selection in its own box count; other notices leave the
    // layout as it is.
    if (!choice || (id != choice->button && (id != choice->marketBox || notification != CBN_SELCHANGE)))
        return;
    int market = choice->marketBox ? GetBox(choice->marketBox).GetCurSel() : -1;
    // A choice without a box, or with nothing selected in it, takes its first layout.
    m_layout = market < 0 ? choice->layouts.front()
                          : static_cast<ReportLayout>(GetBox(choice->marketBox).GetItemData(market));
    EnableBoxes();
}

void CReportChoiceGroup::Write(CModeData& data)
{
    auto& settings = static_cast<CQuickReportModeData&>(data);
    settings.SetLayout(m_layout);
    if (m_layout == LayoutOrderEntry)
        settings.SetMiniSyncType(GetBox(SyncBox).GetCurSel() + SyncNone);
    // With neither fills button checked the flag is left alone, so the last choice between single
    // fills and their summary survives a change to another layout.
    if (IsChecked(FillsButton) || IsChecked(SummaryButton))
        settings.SetMatchSum(IsChecked(SummaryButton));
}

CModePP_TradeReport_1::CModePP_TradeReport_1()
    : CModePropertyPage(PageTemplateId, ModeTradeReport)
    , m_choice(*this, { .holdingsMarketBox = HoldingsBox, .offersSecondOrderStyle = true })
{
}

CModePS_TradeReport::CModePS_TradeReport(CWnd* parent)
    : CModePropertySheet("659AAB91-AB0B-497d-B938-2A5B0BB3CEC3", parent, ModeTradeReport)
{
    AddPage(&m_page);
}

// The wizard finds it by its name.
class CWizardPP_TradeReport_1 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_TradeReport_1)
    CWizardPP_TradeReport_1()
        : CWizardStepPage(ModeTradeReport, { .dialog = 291, .title = 47143, .description = 47242 })
    {
    }

private:
    CReportChoiceGroup m_choice { *this, { .holdingsMarketBox = WizardHoldingsBox, .offersSecondOrderStyle = false } };
};

IMPLEMENT_DYNCREATE(CWizardPP_TradeReport_1, CWizardStepPage)

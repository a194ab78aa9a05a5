/*
 * Shows one holdings answer as one of several parts, where the style decides through
 * MakeHoldingRow which holdings get a row. ShowAnswer stores the records in m_holdings,
 * FindPartToShow picks the part, and ShowPart brings menu ticks, caption, columns and rows in line
 * with it. Until an answer has come m_holdings has no value, which differs from an answer without
 * holdings. m_isPartChosen and m_hasPartFilled decide how long a part picked by the user outlasts
 * new answers.
 */
#include "trade/holdings/ModeViewStockHolding.h"

#include "libs/orders/ActReportConfig.h"

IMPLEMENT_DYNCREATE(CModeViewStockHolding, CDialog)
IMPLEMENT_DYNCREATE(CModeViewHKStockHolding, CModeViewStockHolding)
IMPLEMENT_DYNCREATE(CModeViewBriskHolding, CModeViewStockHolding)

BEGIN_MESSAGE_MAP(CModeViewStockHolding, CAccountGridView)
ON_COMMAND(SelectButton, OnSelectButton)
ON_COMMAND(StyleButton, OnStyleButton)
END_MESSAGE_MAP()

namespace {

constexpr UINT StockTemplate = 391, OverseasTemplate = 392, BriskTemplate = 394;

// Also the order of preference when FindPartToShow looks for a part with rows.
constexpr std::pair<HoldingStyle, UINT> StyleNames[]
    = { { HoldingStyle::Lots, 37145 }, { HoldingStyle::OddShares, 37146 }, { HoldingStyle::Emerging, 37199 } };

}

CModeViewStockHolding::CModeViewStockHolding()
    : CAccountGridView(StockTemplate)
{
}

// A style other than HoldingStyle::Overseas is what marks the page as overseas-only, see
// IsOverseasOnly; passing that one would make it list securities accounts too.
CModeViewStockHolding::CModeViewStockHolding(UINT templateId, HoldingStyle overseasStyle)
    : CAccountGridView(templateId)
    , m_style(overseasStyle)
    , m_overseasStyle(overseasStyle)
{
}

CModeViewHKStockHolding::CModeViewHKStockHolding()
    : CModeViewStockHolding(OverseasTemplate, HoldingStyle::OverseasAvailable)
{
}

CModeViewBriskHolding::CModeViewBriskHolding()
    : CModeViewStockHolding(BriskTemplate, HoldingStyle::Brisk)
{
}

bool CModeViewStockHolding::Lists(int accountKind) const
{
    return IsOverseasOnly() ? accountKind == GX_ACCOUNT_OVERSEAS : accountKind != GX_ACCOUNT_FUTOPT;
}

int CModeViewStockHolding::GetFirstKind() const
{
    return IsOverseasOnly() || GetSetup().layout == LayoutOverseasHoldings ? GX_ACCOUNT_OVERSEAS : GX_ACCOUNT_STOCK;
}

HoldingStyle CModeViewStockHolding::GetFirstStyle() const
{
    if ((GetAccount() ? GetAccount()->kind : GetFirstKind()) == GX_ACCOUNT_OVERSEAS)
        return m_overseasStyle;
    auto isOf = [&types = GetSetup().tradeTypes](int type) { return std::ranges::count(types, type) > 0; };
    // If the setup names both types, emerging wins over odd.
    return isOf(GX_TT_EMERGING) ? HoldingStyle::Emerging
        : isOf(GX_TT_ODD)       ? HoldingStyle::OddShares
                                : HoldingStyle::Lots;
}

std::vector<int> CModeViewStockHolding::GetTools() const
{
    auto tools = CAccountGridView::GetTools();
    // Relies on the enumeration's order: styles with a menu entry must come before Overseas, and
    // the overseas ones from there on.
    if (m_style < HoldingStyle::Overseas)
        tools.push_back(SelectButton);
    if (!IsOverseasOnly() && (m_offersAllColumns || !GetAccount()))
        tools.push_back(StyleButton);
    return tools;
}

CWnd& CModeViewStockHolding::CreateContent()
{
    if (!IsOverseasOnly())
        m_selectButton.SubclassDlgItem(SelectButton, this);
    for (auto& name : StyleNames)
        m_selectButton.AddItem(UINT(name.first), GetString(name.second), [&name, this] { SetStyle(name.first); });
    return CAccountGridView::CreateContent();
}

void CModeViewStockHolding::OnAccountChanged()
{
    CAccountGridView::OnAccountChanged();
    m_isPartChosen = false;
    ShowPart(GetFirstStyle());
}

void CModeViewStockHolding::SetStyle(HoldingStyle style)
{
    m_isPartChosen = true;
    m_hasPartFilled = CountRows(style) > 0;
    ShowPart(style);
}

void CModeViewStockHolding::ShowPart(HoldingStyle style)
{
    // Comes first, as NameParts and AddRows read it.
    m_style = style;
    for (auto offered : StyleNames | std::views::keys)
        m_selectButton.GetMenu().CheckMenuItem(UINT(offered), offered == style ? MF_CHECKED : MF_UNCHECKED);
    NameParts();
    SetUpHoldingColumns(m_grid, style);
    ShowHoldingColumns(m_grid, style, m_showsAllColumns);
    // AddRows dereferences m_holdings, so rows have to wait for an answer.
    if (m_holdings)
        ShowRows();
}

void CModeViewStockHolding::OnStyleButton()
{
    m_showsAllColumns = !m_showsAllColumns;
    ShowHoldingColumns(m_grid, m_style, m_showsAllColumns);
}

CComPtr<ITSRequest> CModeViewStockHolding::MakeRequest(ITSObject& service, bool isAutomatic)
{
    CComPtr<ITSRequest> request;
    GxPRequest_QueryHoldings(&service, &request, { .isAutomatic = isAutomatic });
    return request;
}

void CModeViewStockHolding::ShowAnswer(ITSResult& result)
{
    CComPtr<ITSResultHolding> answer;
    if (!GxPResult_Holdings(&result, &answer))
        return;
    std::vector<PooledKey> quotes;
    // Has a value even when no record follows, so an empty answer still counts as one.
    m_holdings.emplace();
    for (auto& record : answer->records) {
        auto holding = MakeOrder();
        if (!holding.ImportStockHoldingRec(record))
            continue;
        if (auto* config = GetActReportConfig(holding.TSID); config && holding.market == GX_DEAL_OVERSEAS) {
            config->FillMarketInfo(&holding, true);
            config->FillCurrencyName(&holding);
        }
        quotes.emplace_back(holding.symbol);
        m_holdings->push_back(std::move(holding));
    }
    // Replaced after the new keys exist, so a symbol in both answers has a key throughout.
    m_quotes = std::move(quotes);
    // ShowPart names the parts and shows the rows itself, hence the return.
    if (auto part = FindPartToShow(); part != m_style)
        return ShowPart(part);
    NameParts();
    ShowRows();
}

std::ptrdiff_t CModeViewStockHolding::CountRows(HoldingStyle style) const
{
    // Builds a row and drops it, so the count agrees with what AddRows adds. Needs an account once
    // there is an answer.
    auto isIn = [&](auto& holding) { return MakeHoldingRow(style, holding, *GetAccount()) != nullptr; };
    return m_holdings ? std::ranges::count_if(*m_holdings, isIn) : 0;
}

// Whoever owns only odd shares would read that there is nothing.
HoldingStyle CModeViewStockHolding::FindPartToShow()
{
    bool isOfPage = !GetSetup().tradeTypes.empty(); // by its name
    if (isOfPage || m_style >= HoldingStyle::Overseas)
        return m_style;
    bool isFilled = CountRows(m_style) > 0;
    m_hasPartFilled |= isFilled;
    // Say the user picks odd shares. With 0 rows m_hasPartFilled is false and the part stays; 3
    // rows in a later answer set it to true; the next time there are 0, the search below runs.
    if (m_isPartChosen && (isFilled || !m_hasPartFilled))
        return m_style;
    auto styles = StyleNames | std::views::keys;
    // Also runs when the shown part has rows but wasn't picked by the user: on odd shares, the
    // first holding that belongs to Lots switches the page there.
    auto filled = std::ranges::find_if(styles, [this](auto style) { return CountRows(style) > 0; });
    if (filled == styles.end()) // a list may come empty once
        return m_isPartChosen ? m_style : GetFirstStyle();
    m_isPartChosen = false;
    return *filled;
}

// With what the others hold: a stock that isn't in the list would seem not to be owned.
void CModeViewStockHolding::NameParts()
{
    if (m_style >= HoldingStyle::Overseas)
        return;
    CString shown, others;
    // Parts without rows are left out: with Lots shown, 2 odd holdings and none emerging, the
    // brackets contain just the odd part's name and 2.
    for (auto& [style, text] : StyleNames) {
        if (style == m_style)
            shown = GetString(text);
        else if (auto rows = CountRows(style))
            others.AppendFormat("%s%s %d", others.IsEmpty() ? "" : ", ", GetString(text), static_cast<int>(rows));
    }
    NameShownPart(others.IsEmpty() ? shown : shown + " (" + others + ")");
}

void CModeViewStockHolding::ForgetAnswer()
{
    // Reset before NameParts, whose counts then come out as 0 and vanish from the caption.
    m_holdings.reset();
    m_quotes.clear();
    NameParts();
}

void CModeViewStockHolding::AddRows()
{
    for (auto& holding : *m_holdings) {
        if (auto row = MakeHoldingRow(m_style, holding, *GetAccount()))
            m_grid.AddRecord(row.release());
    }
}

std::optional<COrder> CModeViewStockHolding::PrepareOrder(const COrder& row, int item)
{
    return PrepareQuickOrder(m_style, row, item, GetTradeHub()->GetPoolStockKey(row.symbol));
}

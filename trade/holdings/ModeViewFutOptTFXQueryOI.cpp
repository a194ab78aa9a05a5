/*
 * Lists open futures and options positions in a grid and keeps their profit in step with the
 * quotes. MakeRequest asks for the chosen kind; ShowAnswer imports and merges the records into
 * m_positions, and AddRows filters them by m_kind. As the merged list stays in memory, SetKind can
 * often change the filter without waiting for an answer. OnQuote updates the profit cells in
 * place, and PrepareOrder derives an order from a row.
 */
#include "trade/holdings/ModeViewFutOptTFXQueryOI.h"

#include "libs/orders/ActReportConfig.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/RwProxy.h"
#include "trade/holdings/Positions.h"
#include "trade/rows/LinkedRec.h"
#include "trade/rows/LiveProfitCell.h"

#include <cmath>

IMPLEMENT_DYNCREATE(CModeViewFutOptTFXQueryOI, CDialog)

BEGIN_MESSAGE_MAP(CModeViewFutOptTFXQueryOI, CAccountGridView)
ON_COMMAND(SelectButton, OnSelectButton)
ON_MESSAGE(WM_RW_NOTIFY, OnQuote)
END_MESSAGE_MAP()

namespace {

constexpr UINT TemplateId = 393;

// The kind's number doubles as the menu command id, both when an entry is added and when it is
// ticked.
constexpr std::pair<GX_TT, UINT> KindNames[]
    = { { GX_TT_ALLFUTOPT, 37293 }, { GX_TT_FUTURES, 59595 }, { GX_TT_OPTION, 59596 }, { GX_TT_OPTION2, 37292 } };

// In the order of enum Item and of the AddItem calls in the record; a column moved in one place
// alone would show another's cells.
constexpr std::pair<UINT, int> Columns[] = { { 59550, AlignLeft }, { 59551, AlignCenter }, { 59553, AlignRight },
    { 59554, AlignRight }, { 59555, AlignRight }, { 59556, AlignCenter } };

class CModeViewFutOptOIRec : public CLinkedTradeRec {
public:
    explicit CModeViewFutOptOIRec(const COrder& position)
        : m_quote(position.symbol)
        , m_legQuote(position.leg2.symbol)
    {
        // The order comes first, because AddLeg reads the quantity and the decimals through
        // GetOrder.
        SetOrder(std::make_unique<COrder>(position));
        AddLeg(position.FormatSymbolString(0), position.leg1Side, position.avgPrice);
        AddItem(m_profit = new LiveProfitCell({ position.symbol, position.leg2.symbol }));
        AddItem(new CQotBaseRecItemText(position.currency));
        UpdateProfit();
        if (position.HasTwoLegs())
            GetChilds()->Add(new CModeViewFutOptOIRec(GetOrder()));
    }

    // False: it is the same.
    bool UpdateProfit()
    {
        // Rounding to whole units before comparing keeps small moves quiet: 1234.4 and then 1233.8
        // are both 1234, so nothing counts as changed.
        double profit = std::round(GetLiveProfit(*GetOrder(), m_quote, m_legQuote));
        if (profit == m_profit->GetValue())
            return false;
        m_profit->SetValue(profit);
        m_profit->SetTextColor(profit == 0 ? CLR_DEFAULT : GetSideColor(profit > 0 ? GX_BS_BUY : GX_BS_SELL));
        return true;
    }

    bool IsChangedBy(const DataNotify& notice) const
    {
        return m_quote.IsChangedBy(notice) || m_legQuote.IsChangedBy(notice);
    }

private:
    // The second leg, under its position.
    explicit CModeViewFutOptOIRec(COrder* position)
    {
        // Points at the parent's copy of the order. m_profit stays null here, so UpdateProfit must
        // not be called on this record; OnQuote walks the top-level records and doesn't reach it.
        SetOrder(position);
        AddLeg(COrderUtil::FormatSymbolString(position->leg2.symbol, position->leg2.name, 0), position->leg2.side,
            position->leg2.price);
        // Empty cells keep the columns aligned; the parent's profit covers both legs.
        AddItem(new CQotBaseRecItemText);
        AddItem(new CQotBaseRecItemText);
    }

    void AddLeg(const CString& product, GX_BS side, double price)
    {
        AddItem(new CReportRecordItemProdID(product));
        AddItem(new CQotBaseRecItemText(CTradeFormatUtil::FormatBSString(side)))->SetTextColor(GetSideColor(side));
        AddNumber(GetOrder()->origQty, 0, true);
        constexpr int MeanDecimals = 2;
        // A mean price can fall between price steps, so at least 2 decimals are kept: with
        // priceDecimals 0 the unit is 100, and 21345.678 becomes 21345.68.
        auto unit = std::pow(10, std::max(MeanDecimals, GetOrder()->priceDecimals));
        AddNumber(std::round(price * unit) / unit);
    }

    HeldQuote m_quote, m_legQuote;
    CReportRecordItemNumber* m_profit = nullptr;
};

}

CModeViewFutOptTFXQueryOI::CModeViewFutOptTFXQueryOI()
    : CAccountGridView(TemplateId)
{
}

CWnd& CModeViewFutOptTFXQueryOI::CreateContent()
{
    m_selectButton.SubclassDlgItem(SelectButton, this);
    // Read before a kind's name replaces it, since SetKind puts this caption back for
    // GX_TT_ALLFUTOPT.
    m_selectButton.GetWindowText(m_selectCaption);
    for (auto& name : KindNames)
        m_selectButton.AddItem(UINT(name.first), GetString(name.second), [&name, this] { SetKind(name.first); });
    CAccountGridView::CreateContent();
    std::vector<ZoltFieldReport> table;
    for (int item = 0; auto [caption, alignment] : Columns)
        table.push_back({ RUNTIME_CLASS(CQotReportCol), item++, caption, 60, -1, true, alignment });
    CCustomReportHeader::InitHeader(&m_grid, table);
    return m_grid;
}

void CModeViewFutOptTFXQueryOI::OnSelectButton()
{
    for (auto& [kind, text] : KindNames)
        m_selectButton.GetMenu().CheckMenuItem(UINT(kind), kind == m_kind ? MF_CHECKED : MF_UNCHECKED);
    m_selectButton.TrackMenu();
}

void CModeViewFutOptTFXQueryOI::SetKind(GX_TT kind)
{
    // GX_TT_OPTION2 has its own request; the other kinds share one and differ in the filter. Going
    // from futures to options therefore filters m_positions anew at once. Must be worked out
    // before m_kind is overwritten.
    bool isOtherQuestion = (kind == GX_TT_OPTION2) != (m_kind == GX_TT_OPTION2);
    m_kind = kind;
    // The kind has to be one of KindNames, as its entry is dereferenced below.
    auto* name = std::ranges::find(KindNames, kind, &std::pair<GX_TT, UINT>::first);
    NameShownPart(kind == GX_TT_ALLFUTOPT ? m_selectCaption : GetString(name->second));
    if (isOtherQuestion)
        OnAccountChanged(); // the last answer says nothing of this kind
    else if (!m_positions.empty())
        ShowRows();
    QueryAnew();
}

CComPtr<ITSRequest> CModeViewFutOptTFXQueryOI::MakeRequest(ITSObject& service, bool isAutomatic)
{
    CComPtr<ITSRequest> request;
    auto make = m_kind == GX_TT_OPTION2 ? GxPRequest_TFXQueryOI2 : GxPRequest_TFXQueryOI;
    make(&service, &request, { .isAutomatic = isAutomatic });
    return request;
}

void CModeViewFutOptTFXQueryOI::ShowAnswer(ITSResult& result)
{
    CComPtr<ITSResultTFXQueryOI> answer;
    if (!GxPResult_TFXQueryOI(&result, &answer))
        return;
    std::vector<COrder> positions;
    for (auto& record : answer->records) {
        auto position = MakeOrder();
        if (!position.ImportFutOptQueryOIData(record))
            continue;
        if (auto* config = GetActReportConfig(position.TSID))
            config->FillCurrencyName(&position);
        positions.push_back(std::move(position));
    }
    // Kept whole, whatever m_kind is, so that a later SetKind can filter it again.
    m_positions = MergePositions(positions);
    ShowRows();
}

void CModeViewFutOptTFXQueryOI::ForgetAnswer()
{
    m_positions.clear();
}

void CModeViewFutOptTFXQueryOI::AddRows()
{
    for (auto& position : m_positions) {
        if (IsOfKind(position, m_kind))
            m_grid.AddRecord(new CModeViewFutOptOIRec(position));
    }
}

std::optional<COrder> CModeViewFutOptTFXQueryOI::PrepareOrder(const COrder& row, int)
{
    auto position = GetTradedNow(row);
    // The temporary HeldQuotes last until the end of the full expression, so they outlive the call
    // that uses their pointers.
    return MakeClosingOrder(position, HeldQuote(position.symbol).Get(), HeldQuote(position.leg2.symbol).Get());
}

LRESULT CModeViewFutOptTFXQueryOI::OnQuote(WPARAM kind, LPARAM payload)
{
    auto notice = DataNotify::FromMessage(kind, payload);
    bool hasChanged = notice.GetConnCode().has_value(); // the profits are old, or live again
    for (int i = 0; notice.IsQuote() && i < m_grid.GetRecords()->GetCount(); ++i) {
        auto& row = static_cast<CModeViewFutOptOIRec&>(*m_grid.GetRecords()->GetAt(i));
        // With |= the right side runs even after an earlier row has changed; || would leave later
        // rows with old profits. The && passes over rows whose quotes the notice doesn't touch.
        hasChanged |= row.IsChangedBy(notice) && row.UpdateProfit();
    }
    if (hasChanged)
        m_grid.GrowColumns();
    return 1;
}

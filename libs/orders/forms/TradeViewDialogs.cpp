/*
 * Shows three dialogs about an order: the error it met, the events it went through, and the margin
 * and short quota of its stock. The first is filled from the result kept in the order. The other
 * two copy the order, build a CAnswerDlg, start the request with Ask and then run the dialog
 * modally; a callback turns the answer into table rows, or into a note when there are none.
 */
#include "libs/orders/forms/TradeViewDialogs.h"

#include "libs/orders/BrokerCalls.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/SafetyLimits.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/program/Common.h"

namespace text = trade_text;
using Format = CTradeFormatUtil;
using text::Text;

namespace {

// Opens at once, and fills its table when the broker has answered.
class CAnswerDlg : public CTradeDialog {
public:
    using Rows = std::vector<CFormTable::Row>;

    CAnswerDlg(text::Id title, std::vector<CFormTable::Column> columns, CSize size, CWnd* parent)
        : CTradeDialog(Text(title), parent)
        , m_columns(std::move(columns))
        , m_size(size)
    {
        SetButtons(Text(text::Close), Tone::Accent, false);
    }

    void Ask(ITSObject* service, ITSRequest* request, const COrder& order, std::function<Rows(ITSResult&)> read)
    {
        // Holds a bare pointer to the dialog, so it may run only while the dialog lives. The
        // reader is copied along and called only for GXP_OK.
        auto show = [this, read](ITSResult& result) {
            auto rows = result.GetResultCode() == GXP_OK ? read(result) : Rows();
            // A failure is told before an empty answer, as there are no rows in either case.
            SetNotes(result.GetResultCode() != GXP_OK ? Text(text::NoAnswer, result.GetMsgText())
                    : rows.empty()                    ? Text(text::NoData)
                                                      : CString());
            m_table.Set(m_columns, rows);
        };
        // Without a service the request is not touched, and the note says offline, as it does when
        // Start returns false.
        bool isAsked = service && m_calls.Start(*service, request, order.account, AccountKindOf(order.market), show);
        SetNotes(isAsked ? " " : Text(text::Offline));
    }

    BOOL OnInitDialog() override
    {
        CTradeDialog::OnInitDialog();
        m_table.Create(*this, CTableDialog::TableId, false);
        m_table.Set(m_columns, {});
        m_table.MoveWindow(LayOut(m_size));
        return FALSE;
    }

private:
    std::vector<CFormTable::Column> m_columns;
    CSize m_size;
    CFormTable m_table;
    BrokerCalls m_calls;
};

CFormTable::Row DescribeEvent(const COrder& order, const GXP_ORDER_EVENT& event)
{
    enum Action { Reduced = 3, Cancelled = 4, Filled = 5, Repriced = 6, PreOrder = 9 };
    // Codes above 10 hold the action in the tens and the outcome in the last digit: 41 is a
    // refused cancel, 50 a fill that was not refused. Smaller codes are the action itself, and one
    // that is not listed above is named as a new order.
    bool isRefused = event.action > 10 && event.action % 10 == 1;
    int action = event.action > 10 ? event.action / 10 : event.action;
    auto name = Text(action == Reduced ? text::ChangeQty
            : action == Cancelled      ? text::CancelOrder
            : action == Filled         ? text::Last
            : action == Repriced       ? text::ChangePrice
            : action == PreOrder       ? text::EventPreOrder
                                       : text::EventNew);
    // A fill shows what was filled, a reduction or cancel what was taken off, and the rest the
    // current quantity.
    auto quantity = action == Filled               ? event.filled
        : action == Reduced || action == Cancelled ? event.cancelled
                                                   : event.current;
    CString price = event.price != 0 ? COrderUtil::FormatPrice(event.price) : "";
    if (event.price2 != 0)
        price += " / " + COrderUtil::FormatPrice(event.price2);
    // The time is packed as HHMMSS: 91530 with 7 ms gives 09:15:30.007.
    auto time = event.time.time;
    return { CString(FormatText("%02d:%02d:%02d.%03d", time / 10000, time / 100 % 100, time % 100, event.time.ms)),
        { isRefused ? Text(text::EventFailed, name) : name,
            isRefused              ? Tone::Warning
                : action == Filled ? Tone::Accent
                                   : Tone::Plain },
        price, Format::FormatQty(order, quantity) };
}

CAnswerDlg::Rows DescribeStanding(const StockStanding& stock)
{
    auto quota = [](bool isStopped, int lots) {
        return isStopped ? CFormTable::Cell(Text(text::Stopped), Tone::Warning)
                         : CFormTable::Cell(FormatText("%d %s", lots, Text(text::Lots)));
    };
    auto may = [](bool isAllowed) {
        return CFormTable::Cell(
            Text(isAllowed ? text::Allowed : text::Barred), isAllowed ? Tone::Plain : Tone::Warning);
    };
    auto label = [](text::Id id) { return CFormTable::Cell(Text(id), Tone::Dim); };
    // The caller sizes its dialog for these six rows; a further one needs a larger size there.
    return { { label(text::MarginQuota), quota(stock.isMarginStopped, stock.marginQuota) },
        { label(text::MarginRate), CString(FormatText("%d%%", stock.marginRate)) },
        { label(text::ShortQuota), quota(stock.isShortStopped, stock.shortQuota) },
        { label(text::ShortRate), CString(FormatText("%d%%", stock.shortRate)) },
        { label(text::ShortBelowClose), may(stock.mayShortBelowClose) },
        { label(text::CashDayTrade), may(stock.mayDayTrade) } };
}

}

void qoTradeViewOpenErrMsg(const COrder* order, CWnd* parent)
{
    if (!order)
        return;
    CTableDialog dialog(Text(text::ErrorTitle), parent);
    dialog.SetHeadline(order->result.GetStatusText(), Tone::Warning);
    dialog.SetButtons(Text(text::Close), Tone::Accent, false);
    dialog.AddFact(Text(text::Account), DescribeAccount(*order));
    dialog.AddFact(Text(text::OrderNo), order->orderNo);
    dialog.AddFact(Text(text::EventNew), Format::FormatOrder(*order));
    dialog.AddFact(Text(text::Code), order->result.GetErrorCode());
    dialog.SetNotes(order->result.GetErrorText());
    qoDoModal(&dialog);
}

void qoTradeViewOpenDetail(const char* tsid, const COrder* given, CWnd* parent)
{
    if (!given)
        return;
    // A copy, since messages run during the modal loop and could change or free the caller's
    // order.
    auto order = *given;
    CAnswerDlg dialog(text::DetailTitle,
        { { Text(text::Time) }, { Text(text::Event) }, { Text(text::Price), DT_RIGHT },
            { Text(text::Quantity), DT_RIGHT } },
        { 460, 8 * CFormTable::RowHeight }, parent);
    dialog.SetHeadline(order.orderNo + "  " + Format::FormatOrder(order), ToneOfSide(order.side));
    auto service = DealMgr()->GetTSObject(tsid);
    CComPtr<ITSRequest> request;
    GxPRequest_QueryOrders(service, &request, { .oid = order.OID });
    // The lambda refers to the local order, which outlives the modal loop below.
    dialog.Ask(service, request, order, [&](ITSResult& result) {
        CAnswerDlg::Rows rows;
        CComPtr<ITSResultQueryOrder> listed;
        // The list is fetched on the first pass and kept; if that fails, the loop ends at once and
        // the dialog says that there is no data.
        for (int i = 0; (listed || GxPResult_Orders(&result, &listed)) && i < listed->GetCount(); ++i) {
            // An order with another id yields an empty vector. The conditional makes a temporary
            // copy, which the range-for keeps alive while it runs.
            for (auto& event :
                listed->GetAt(i)->oid == order.OID ? listed->GetAt(i)->events : std::vector<GXP_ORDER_EVENT>())
                rows.push_back(DescribeEvent(order, event));
        }
        return rows;
    });
    qoDoModal(&dialog);
}

void qoTradeViewQuotaDetail(CWnd* owner, const COrder* given, CTradeServiceInterface* services)
{
    if (!given)
        return;
    auto order = *given;
    CString shown;
    // Without a symbol the user is asked for one; if none comes back, or there are no services to
    // ask with, no dialog opens.
    if (order.symbol.IsEmpty()
        && !(services && services->ResolveSymbolInput(nullptr, owner, "", &order.symbol, &shown)))
        return;
    // The broker would answer for the listed stock of that code.
    if (auto symbol = FindSymbol(order.symbol); symbol && DealKindOf(*symbol) != GX_DEAL_STOCK) {
        // Only a symbol that is found and is no stock ends here; one that FindSymbol does not know
        // is still asked about.
        auto complaint = COrderUtil::OrderCheckErrorString(ORDER_WRONG_MARKET, order.symbol);
        return void(qoShowMessageStr(owner, complaint, MB_OK | MB_ICONWARNING));
    }
    CAnswerDlg dialog(text::Quota, { {}, { {}, DT_RIGHT } }, { 380, 6 * CFormTable::RowHeight }, owner);
    dialog.SetHeadline(order.FormatSymbolString(1));
    auto service = DealMgr()->GetTSObject(order.TSID);
    // MakeRequest needs a service, so null goes in its place without one, and Ask then reports
    // offline.
    dialog.Ask(
        service, service ? StockStanding::MakeRequest(*service, order.symbol) : nullptr, order, [](ITSResult& result) {
            // An answer that cannot be read gives no rows, which the dialog shows as no data.
            auto standing = StockStanding::Read(result.GetInfoXML());
            return standing ? DescribeStanding(*standing) : CAnswerDlg::Rows();
        });
    qoDoModal(&dialog);
}

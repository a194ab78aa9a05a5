/*
 * A row of the report that shows one order and lets the user edit it. The row owns its order;
 * SetTo replaces it and the quote keys, and Show then fills all cells from it. An edit goes the
 * other way: ReadCell moves one cell's value into the order and shows the whole row again, since
 * one change can alter other fields. New quotes touch only the last price and the mark of a missed
 * one. Nothing here writes the order back to its bucket, which is left to the caller.
 */
#include "trade/views/multi/QNVStockTradeRec.h"

#include "libs/orders/ActReportConfig.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderTicket.h"
#include "libs/orders/MissedMarket.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeTexts.h"
#include "libs/program/Common.h"
#include "libs/quotes/StockKey.h"
#include "libs/tradegrid/ActionCells.h"
#include "libs/tradegrid/EditCells.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "trade/views/multi/OrderEdits.h"

IMPLEMENT_DYNAMIC(CQNVStockTradeRec, CStockTradeRec)

using enum OrderField;

namespace {

constexpr UINT RowSellFirstText = 51240, DayTradeText = 37369;
constexpr UINT SharesText = 65160, AmountText = 65161;
constexpr COLORREF TroubleColor = RGB(200, 0, 0), MissedColor = RGB(255, 225, 96);

CString CurrencyOf(const COrder& order)
{
    auto* config = GetActReportConfig(DealMgr()->GetActServiceTSID());
    return config ? config->GetCurrencyName(order.currencyCode) : order.currencyCode;
}

// What leaves with the order and has no column on this page, beside a number of it.
std::vector<CString> GetHiddenTerms(const COrder& order, const MultiOrderPage& page, OrderField number)
{
    // Each term is tied to the number cell that it follows and to the column that would make it
    // needless. On a page without a Condition column a FOK order thus names its condition behind
    // the price, while a condition other than IOC and FOK is not mentioned.
    struct {
        OrderField number, column;
        bool isSo;
        CString name;
    } terms[] = {
        { Quantity, Method, order.amountMode && order.IsBuy(), CurrencyOf(order) },
        { Price, Auction, order.orderType == GX_OT_AUCTION, trade_text::Text(trade_text::Auction) },
        { Price, LongValid, order.priceType == GX_PT_LONGVALID, trade_text::Text(trade_text::LongValid) },
        { Price, Condition, order.timeInForce == GX_COND_IOC || order.timeInForce == GX_COND_FOK,
            CTradeFormatUtil::GetCondString(order.timeInForce) },
    };
    std::vector<CString> names;
    for (auto& term : terms) {
        if (term.number == number && term.isSo && !page.Has(term.column))
            names.push_back(term.name);
    }
    return names;
}

// Says what is wrong with a number that it refuses.
class CEntryCell : public CQotRecItemComboSpin {
public:
    // Inside this class Price means the kind of cell from the base class, so the column has to be
    // written OrderField::Price.
    CEntryCell(Kind kind, const MultiOrderPage& page)
        : CQotRecItemComboSpin(0, kind)
        , m_page(page)
        , m_isPrice(kind == Price)
    {
    }

    using CQotRecItemComboSpin::GetCaption;
    CString GetCaption(CXTPReportColumn* column) override
    {
        auto* order = CStockTradeRec::OrderOf(GetRecord());
        if (!order)
            return {};
        // An order whose price can't be entered shows no number, but its terms remain: an auction
        // order may show just that word, without a leading blank.
        auto text = m_isPrice && !HasPrice(*order) ? CString() : CQotRecItemComboSpin::GetCaption(column);
        for (auto& term : GetHiddenTerms(*order, m_page, m_isPrice ? OrderField::Price : OrderField::Quantity))
            text += (text.IsEmpty() ? "" : " ") + term;
        return text;
    }

    BOOL OnValidateEdit(XTP_REPORTRECORDITEM_ARGS* args, CString& text) override
    {
        if (CQotRecItemComboSpin::OnValidateEdit(args, text))
            return TRUE;
        // Text that is no number counts as 0. If GetMost() is 499, then 600 is reported as too
        // large, but "abc" as a broken unit. In a price cell every refusal is reported as a
        // missing price.
        bool isTooMuch = ParseEntry(text).value_or(0) > GetMost();
        int fault = m_isPrice ? ORDER_NO_PRICE : isTooMuch ? ORDER_TOO_LARGE : ORDER_BROKEN_UNIT;
        auto complaint = COrderUtil::OrderCheckErrorString(fault, *CStockTradeRec::OrderOf(GetRecord()));
        qoShowMessageStr(args->control, complaint, MB_OK | MB_ICONWARNING);
        return FALSE;
    }

private:
    const MultiOrderPage& m_page;
    bool m_isPrice;
};

// A product. What stands before it takes no more room: no button moves under the mouse while an order leaves.
class CProductCell : public CQotBaseRecItem {
public:
    CString prefix;

    using CQotBaseRecItem::GetCaption;
    CString GetCaption(CXTPReportColumn*) override { return prefix + m_caption; }
    // Only the prefix is left out of the width. The status text of an order in trouble is part of
    // m_caption and does count.
    int GetItemWidth(CDC& dc, CXTPReportColumn*) override { return dc.GetTextExtent(m_caption).cx; }
};

// The fields Send and Delete get their one button; any other field gets both, with delete first.
CActionArgs ButtonsOf(OrderField field, bool hasTexts)
{
    CActionArgs buttons;
    auto add = [&](RowAction action, ReportPicture picture) {
        buttons.push_back(hasTexts ? CTextArgs(action, GetString(action)) : CArgs { action, picture });
    };
    if (field != Send)
        add(RowDelete, PictureDelete);
    if (field != Delete)
        add(RowSend, PictureSend);
    return buttons;
}

}

CQNVStockTradeRec::CQNVStockTradeRec(const COrder& order, const MultiOrderPage& page)
    : m_page(page)
{
    // SetTo assigns to the order that the row already owns and fills cells that already exist, so
    // both are made before it is called.
    SetOrder(std::make_unique<COrder>(order));
    // Cells stand in the order of the page's columns. Show and FindColumn rely on the same index
    // for both.
    for (auto& column : page.columns)
        AddItem(MakeCell(column.field).release());
    SetTo(order);
}

// The class chosen here also decides how ShowCell and ReadCell treat the field, as they mostly go
// by the type of the cell. A field without a case becomes plain text, which GetText has to supply.
std::unique_ptr<CXTPReportRecordItem> CQNVStockTradeRec::MakeCell(OrderField field) const
{
    switch (field) {
    case Tick:
        return std::make_unique<CQotRecItemCheck>();
    case SellFirst:
        return std::make_unique<CQotRecItemCheck>(FALSE, GetString(RowSellFirstText));
    case DayTrade:
        return std::make_unique<CQotRecItemCheck>(FALSE, GetString(DayTradeText));
    case LongValid:
        return std::make_unique<CQotRecItemCheck>(FALSE, GetString(trade_text::LongValid));
    case OrderField::Delete:
    case Send:
    case DeleteAndSend:
        return std::make_unique<CQotRecItemButton>(ButtonsOf(field, m_page.hasTextButtons));
    case ChangeProduct:
        return std::make_unique<CQotRecItemButton>(
            CActionArgs { CTextArgs(RowChangeSymbol, GetString(RowChangeSymbol)) });
    case Session:
    case EmergingLots:
    case OrderType:
    case Auction:
    case Offset:
    case Condition:
        return std::make_unique<CQotRecItemCombo>();
    case Side:
        return std::make_unique<CQotRecItemRadio>();
    case Quantity:
        return std::make_unique<CEntryCell>(CQotRecItemComboSpin::Volume, m_page);
    case Price:
        return std::make_unique<CEntryCell>(CQotRecItemComboSpin::Price, m_page);
    case LastPrice:
        return std::make_unique<CXTPReportRecordItemNumber>();
    case Product:
        return std::make_unique<CProductCell>();
    default:
        return std::make_unique<CXTPReportRecordItemText>();
    }
}

void CQNVStockTradeRec::SetTo(const COrder& order)
{
    Order() = order;
    // The keys are exchanged only when the symbol differs, so an update of price or quantity keeps
    // the quote that the row already has.
    if (auto quoted = COrderUtil::GetQuoteSymbol(order); quoted != m_key.GetSymbol())
        m_key = PooledKey(quoted);
    // Outside the two-legged option market the second symbol is empty, which also replaces the key
    // left from an earlier contract.
    if (auto second = order.market == GX_DEAL_OPTION2 ? order.leg2.symbol : CString();
        second != m_secondKey.GetSymbol())
        m_secondKey = PooledKey(second);
    Show();
}

void CQNVStockTradeRec::Show()
{
    for (int index = 0; auto& column : m_page.columns) {
        auto& cell = *GetItem(index++);
        ShowCell(cell, column.field);
        cell.SetEditable(IsEditable(column.field));
    }
    // The last price and the outcome have steps of their own: ShowCell has no branch for the
    // number cell, and the product's caption depends on the order's result.
    ShowLastPrice();
    ShowOutcome();
}

void CQNVStockTradeRec::ShowCell(CXTPReportRecordItem& cell, OrderField field)
{
    auto& order = Order();
    if (field == SellFirst)
        cell.SetChecked(order.orderType == GX_OT_SELLFIRST);
    else if (field == LongValid)
        cell.SetChecked(order.priceType == GX_PT_LONGVALID);
    else if (field == DayTrade) {
        // The column is there for all rows, but only a futures order has a box in it; for others
        // box and caption disappear.
        cell.SetCheckboxShown(order.market == GX_DEAL_FUTURES);
        cell.SetCaption(order.market == GX_DEAL_FUTURES ? GetString(DayTradeText) : CString());
        cell.SetChecked(order.offsetType == GX_OFFSET_DAYTRADE);
    } else if (auto* entry = dynamic_cast<CEntryCell*>(&cell)) {
        // The quantity is shown in trading units: 3000 with a unit of 1000 stands as 3. ReadCell
        // passes the entry on in units again, through EnterUnits.
        entry->SetValue(field == Price ? order.price : order.GetQty() / order.GetVolUnit());
        if (field == Price) {
            // For the price cell a long valid order is a limit order. That it is long valid shows
            // in its own column, or as a term behind the price.
            entry->SetPriceType(order.priceType == GX_PT_LONGVALID ? GX_PT_LIMIT : order.priceType);
            entry->SetPriceTypes(GetPriceTypes(order));
        }
    } else if (auto* combo = dynamic_cast<CQotRecItemCombo*>(&cell)) {
        // The side gets a value only; its choices aren't set from the order.
        if (field != Side)
            combo->SetChoices(GetChoices(order, field, m_page));
        combo->SetValue(GetChoice(order, field, m_page));
    } else if (auto* buttons = dynamic_cast<CQotRecItemButton*>(&cell)) {
        for (auto& action : buttons->GetActions())
            action.isEnabled = !order.result.IsLeaving();
    } else if (auto* text = dynamic_cast<CXTPReportRecordItemText*>(&cell))
        text->SetValue(GetText(field));
}

CString CQNVStockTradeRec::GetText(OrderField field) const
{
    auto& order = Order();
    switch (field) {
    case Account:
        return order.accountText;
    case Product:
        return order.HasTwoLegs() ? CTradeFormatUtil::FormatFutOpt2FootToOne(order)
                                  : order.FormatSymbolString(AccountKindOf(order.market) != GX_ACCOUNT_FUTOPT);
    case OrderTypeText:
        return order.FormatOTString();
    case Market:
        return order.marketText.IsEmpty() ? order.marketCode : order.marketText;
    case Method:
        return GetString(order.amountMode ? AmountText : SharesText);
    case Currency: // and the one that it is paid in, when that is another
        return CurrencyOf(order) + (order.costCurrency > 0 ? "/" + trade_text::Text(trade_text::LocalCurrency) : "");
    default:
        return {};
    }
}

// Unclear locks every field, because the order may already be on its way. A refused order stays
// open, so that the user can correct it and send it again.
bool CQNVStockTradeRec::IsOpen() const
{
    return Order().GetOutcome() != OrderOutcome::Unclear;
}

// Depends on the order as it is now, so Show asks it again after each change. ReadCell asks too
// and doesn't rely on what the cell allowed.
bool CQNVStockTradeRec::IsEditable(OrderField field) const
{
    auto& order = Order();
    switch (field) {
    case Tick:
    case Quantity:
        return IsOpen();
    case Price:
        return IsOpen() && HasPrice(order);
    case SellFirst:
        return IsOpen() && MaySellFirst(order);
    case DayTrade:
        return IsOpen() && order.market == GX_DEAL_FUTURES;
    case LongValid:
        return IsOpen() && order.priceType != GX_PT_MARKET;
    case Side:
        // Buying by amount fixes the side, and an order with two legs can be turned only where the
        // page allows it.
        return IsOpen() && !order.amountMode && (m_page.turnsTwoLegs || !order.HasTwoLegs());
    case Session:
    case EmergingLots:
    case OrderType:
    case Auction:
    case Offset:
    case Condition:
        // A list with a single choice leaves nothing to choose, so it is locked.
        return IsOpen() && GetChoices(order, field, m_page).size() > 1;
    default:
        return false;
    }
}

// False means that the order is as it was: the page lacks this column, or the field can't be
// edited at present.
bool CQNVStockTradeRec::ReadCell(OrderField field)
{
    auto* cell = GetItem(m_page.FindColumn(field));
    if (!cell || !IsEditable(field))
        return false;
    auto& order = Order();
    // Price type and number are entered together, since the one cell holds both.
    if (auto* entry = dynamic_cast<CEntryCell*>(cell); entry && field == Price)
        OrderTicket::EnterPrice(order, entry->GetPriceType(), entry->GetValue());
    else if (entry)
        EnterUnits(order, entry->GetValue());
    else if (auto* combo = dynamic_cast<CQotRecItemCombo*>(cell))
        Choose(order, field, combo->GetValue(), m_page);
    else
        Choose(order, field, cell->IsChecked(), m_page);
    // Cleared before Show, which would otherwise put the old refusal behind the product again.
    order.result = {}; // it is another order now
    Show();
    return true;
}

// What is wrong with it stands behind its product.
void CQNVStockTradeRec::ShowOutcome()
{
    auto& result = Order().result;
    auto& product = static_cast<CProductCell&>(*GetItem(m_page.FindColumn(Product)));
    auto outcome = result.GetOutcome();
    // An unclear outcome is trouble only once the order is no longer leaving. While it leaves, its
    // status stands before the product, in the default colour and outside the column's width.
    bool hasTrouble = outcome == OrderOutcome::Refused || (outcome == OrderOutcome::Unclear && !result.IsLeaving());
    product.SetTextColor(hasTrouble ? TroubleColor : CLR_DEFAULT);
    product.SetTooltip(hasTrouble ? result.GetErrorText() : CString());
    product.SetCaption(GetText(Product) + (hasTrouble ? "  " + result.GetStatusText() : CString()));
    product.prefix = result.IsLeaving() ? result.GetStatusText() + " " : CString();
}

// ---- Its quote ----------------------------------------------------------------------------------------------------

bool CQNVStockTradeRec::IsQuotedBy(const DataNotify& notice) const
{
    // Either leg's quote concerns the row, since the last price is worked out from both keys.
    auto isFor = [&](CStockKey* key) { return key && key->IsNotifyForMe(notice); };
    return isFor(m_key.Get()) || isFor(m_secondKey.Get());
}

// Tells whether the text has become longer, as from "99.5" to "100.5", so that the caller knows
// when the column may be too narrow. Without a LastPrice column this is false, but the order still
// gets its RTPrice.
bool CQNVStockTradeRec::ShowLastPrice()
{
    CString text;
    bool isLonger = false;
    Order().RTPrice = GetLastPrice(Order(), m_key.Get(), m_secondKey.Get(), text);
    if (auto* cell = dynamic_cast<CXTPReportRecordItemNumber*>(GetItem(m_page.FindColumn(LastPrice)))) {
        // Must be compared before SetCaption overwrites the old text.
        isLonger = text.GetLength() > cell->GetCaption().GetLength();
        cell->SetValue(Order().RTPrice);
        cell->SetCaption(text);
    }
    if (Order().state & ORDER_STRATEGYLEG)
        MarkMissedPrice();
    return isLonger;
}

// A leg that isn't filled leaves the others alone.
void CQNVStockTradeRec::MarkMissedPrice()
{
    constexpr UINT MissedPriceText = 45607;
    // Orders that are held or unclear get no mark. An empty text also takes an earlier mark away,
    // so the cell returns to its default colours once the price is no longer missed.
    auto market = IsOpen() && !(Order().state & ORDER_HELD) ? DescribeMissedMarket(Order()) : CString();
    auto* price = GetItem(m_page.FindColumn(Price));
    price->SetBackgroundColor(market.IsEmpty() ? CLR_DEFAULT : MissedColor);
    // Black is set along with the bright background, so that the price stays readable whatever the
    // default text colour is.
    price->SetTextColor(market.IsEmpty() ? CLR_DEFAULT : RGB(0, 0, 0));
    price->SetTooltip(market.IsEmpty() ? market : CString(FormatText(GetString(MissedPriceText), market)));
}

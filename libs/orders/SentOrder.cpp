/*
 * Carries one order of the user through its pieces: the constructor names them, ToWire puts one
 * into the broker's form, and Take or Compare settles those still unclear, by the answers to the
 * request or by the broker's lists. Take ends with Conclude, which folds the outcomes into the
 * order; after Compare the caller has to call it. A settled piece isn't decided again, except in a
 * restored order, whose pieces Compare rebuilds from the lists.
 */
#include "libs/orders/SentOrder.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"

namespace text = trade_text;
using text::Text;

namespace {

constexpr char PieceMark = '_';

GXP_SIDE ToSide(GX_BS side)
{
    return side == GX_BS_BUY ? GXP_SIDE_BUY : side == GX_BS_SELL ? GXP_SIDE_SELL : GXP_SIDE_NONE;
}

CString BrokerCodeOf(const CString& id)
{
    // An unknown symbol, or one without a tradeId, goes by the code within its own id.
    auto symbol = FindSymbol(id);
    return symbol && !symbol->tradeId.empty() ? CString(symbol->tradeId) : CodeOf(id);
}

void PutSymbols(const COrder& order, GXP_ORDER& wire)
{
    wire.side = ToSide(order.side);
    auto quoted = COrderUtil::GetQuoteSymbol(order);
    wire.symbol = BrokerCodeOf(quoted.IsEmpty() ? order.symbol : quoted);
    if (order.market != GX_DEAL_OPTION2)
        return;
    // The broker reads the price as what the first leg's side pays or gets.
    wire.symbol2 = BrokerCodeOf(order.leg2.symbol);
    wire.side2 = ToSide(order.leg2.side);
    // The leg on the order's side has to come first. For a buy whose first leg is sold the codes
    // change places and side2 becomes the sell, while `side` stays the buy set above.
    if (order.leg1Side != order.side) {
        std::swap(wire.symbol, wire.symbol2);
        wire.side2 = ToSide(order.leg1Side);
    }
}

GXP_ORDER_ANSWER NotTaken(const CString& reason)
{
    return { .outcome = GXP_OUTCOME::Refused, .errorText = reason };
}

}

CString GetWholeOf(const CString& cid)
{
    // Without the mark `find` gives npos and the name comes back unchanged: "A7_2" and "A7" both
    // give "A7".
    return cid.Std().substr(0, cid.Std().find(PieceMark));
}

bool IsPieceOf(const CString& cid, const CString& whole)
{
    auto& text = cid.Std();
    auto length = whole.Std().size();
    // The character after the prefix decides: "A7_2" is a piece of "A7", "A70" is not. The sizes
    // are compared first, so that the index stays within the text.
    return text.starts_with(whole.Std()) && (text.size() == length || text[length] == PieceMark);
}

bool AreOfSeveralClients(const std::vector<COrder>& orders)
{
    return std::ranges::any_of(orders, [&](auto& order) { return order.userId != orders.front().userId; });
}

double GetRefusedQty(const COrder& accepted)
{
    // The larger field counts, because orderQty is a whole number and may have lost a fraction
    // that orderQtyF has. With GetQty() 10 and 6 taken it gives 4.
    return accepted.GetQty() - std::max<double>(accepted.orderQty, accepted.orderQtyF);
}

SentOrder::SentOrder(COrder whole, AUTH_OPTION what, const std::vector<double>& quantities)
    : order(std::move(whole))
    , action(what)
{
    for (auto quantity : quantities) {
        auto number = static_cast<int>(pieces.size()) + 1;
        auto cid = quantities.size() == 1 ? order.CID : CString(FormatText("%s%c%d", order.CID, PieceMark, number));
        // Unclear until an answer or a list tells more, so that a lost answer doesn't pass for a
        // refusal.
        pieces.push_back({ cid, quantity, { GXP_OUTCOME::Unclear } });
    }
}

SentOrder SentOrder::Restore(const COrder& unclear)
{
    SentOrder sent(unclear, AUTH_NEWORDER, { unclear.GetQty() });
    // The earlier run may have split the order, so the one piece made here is a placeholder until
    // Compare looks for the real ones.
    sent.m_knowsPieces = false;
    return sent;
}

GXP_ORDER SentOrder::ToWire(const Piece& piece) const
{
    GXP_ORDER wire;
    PutSymbols(order, wire);
    wire.account = order.account;
    wire.deal = order.market;
    wire.tradeType = order.tradeType;
    wire.tradeDate = order.tradeDate.GetTime() ? atoi(order.tradeDate.Format("%Y%m%d")) : 0;
    wire.orderType = order.orderType == GX_OT_NONE ? GX_OT_CASH : order.orderType;
    wire.offset = order.offsetType;
    wire.cond = order.timeInForce == GX_COND_NONE ? GX_COND_ROD : order.timeInForce;
    wire.priceType = order.priceType;
    // A reference price goes along with a new order but not with a change. Fixed-price trades send
    // 0 even when the order has a limit.
    bool hasPrice = order.HasLimitPrice() || (action == AUTH_NEWORDER && order.priceType == GX_PT_REFERENCE);
    wire.price = hasPrice && order.tradeType != GX_TT_FIXED ? order.price : 0;
    wire.qty = piece.quantity;
    wire.unit = COrderUtil::GetVolUnit(order.market, GX_TT_BOARD, order.symbol);
    wire.session = order.tradingPeriod;
    wire.cid = piece.cid;
    wire.source = order.source;
    wire.isStrategyLeg = (order.state & ORDER_STRATEGYLEG) && !order.HasTwoLegs();
    wire.strategy = order.tag;
    wire.heldAs = GetHeldId(order.symbol);
    if (order.market == GX_DEAL_OVERSEAS) {
        auto symbol = FindSymbol(order.symbol);
        wire.market = order.symbol.Mid(order.symbol.ReverseFind('.') + 1);
        wire.currency = symbol ? CString(symbol->currency.data()) : order.currencyCode;
        wire.costCurrency = order.costCurrency > 0;
        wire.isByAmount = order.amountMode && order.IsBuy();
    }
    if (action != AUTH_NEWORDER) {
        wire.oid = order.OID;
        wire.orderNo = order.orderNo;
        wire.filled = order.GetFilledQty();
        // Fills are included: 3 filled and 5 open go as 8.
        wire.current = wire.filled + order.GetOpenQty();
        wire.newQty = order.newQty;
        wire.isPreOrder = order.state & ORDER_PREORDER;
    }
    return wire;
}

void SentOrder::Take(const std::vector<GXP_ORDER_ANSWER>& answers)
{
    // A change concerns an order whose number is known already, so the check for another's number
    // is made for new orders alone.
    auto* center = action == AUTH_NEWORDER ? DealMgr()->GetTradeCenter() : nullptr;
    // One request may hold the pieces of several orders in a row. With place 2 and three pieces
    // the answers 2 to 4 are read, so the vector must reach that far.
    auto answer = answers.begin() + static_cast<std::ptrdiff_t>(place);
    for (auto& piece : pieces) {
        // An earlier answer may come again, without the name of its order.
        bool isOfAnother = center && center->IsOfAnother(order.account, answer->oid, piece.cid);
        if (piece.answer.outcome == GXP_OUTCOME::Unclear && !isOfAnother)
            piece.answer = *answer;
        // Moves on past settled pieces too, because answers belong to pieces by position.
        ++answer;
    }
    Conclude();
}

// The last piece stands for whatever has not been found.
void SentOrder::FindPieces(const ListedOrders& listed)
{
    pieces.clear();
    auto rest = order.GetQty();
    for (auto* record : listed.GetOrders()) {
        if (record->cid.Std().starts_with(order.CID.Std() + PieceMark)) {
            pieces.push_back({ record->cid, record->qty, ListedOrders::AnswerOf(*record) });
            rest -= record->qty;
        }
    }
    // Of 10, listed pieces of 4 and 4 leave 2 unclear. An order that went whole matches no piece
    // name, so its full quantity lands here under its own CID, by which Compare can find it.
    if (rest > 0)
        pieces.push_back({ order.CID, rest, { GXP_OUTCOME::Unclear } });
}

void SentOrder::Compare(const ListedOrders& listed, bool isFinal)
{
    // The flag stays false, so a restored order's pieces are read anew at each call and those
    // listed later are still found.
    if (!m_knowsPieces)
        FindPieces(listed);
    for (auto& piece : pieces) {
        if (piece.answer.outcome != GXP_OUTCOME::Unclear)
            continue;
        auto wire = ToWire(piece);
        if (action == AUTH_NEWORDER) {
            auto found = listed.FindSent(piece.cid);
            auto& said = piece.answer.errorText;
            // Missing from the lists means not taken just with isFinal, and not even then while a
            // nameless listed order may be this one. Calling that refused could lead the user to
            // send it twice.
            if (found.outcome != GXP_OUTCOME::Unclear)
                piece.answer = found;
            else if (isFinal && !listed.MayHoldNameless(wire))
                piece.answer = NotTaken(Text(text::NotTaken) + (said.IsEmpty() ? CString() : "：" + said));
        } else if (auto* record = listed.Find(order.OID)) {
            // Has to come before the test for open quantity: a cancel that worked leaves nothing
            // open either and would be told as refused. An order that isn't listed at all leaves
            // the piece unclear, even with isFinal.
            if (GxPIsChanged(*record, action, wire))
                piece.answer = ListedOrders::AnswerOf(*record);
            else if (record->current <= record->filled) // it can't be changed any more
                piece.answer = NotTaken(Text(text::NothingOpen));
            else if (isFinal)
                piece.answer = NotTaken(Text(text::ChangeNotTaken, GetChangeName(action)));
        }
    }
}

void SentOrder::Conclude()
{
    auto first = [&](GXP_OUTCOME outcome) {
        auto found = std::ranges::find(pieces, outcome, [](auto& piece) { return piece.answer.outcome; });
        return found == pieces.end() ? nullptr : &found->answer;
    };
    auto *accepted = first(GXP_OUTCOME::Accepted), *refused = first(GXP_OUTCOME::Refused);
    // Outweighs an accepted piece, because the quantity taken isn't known until the last piece is
    // settled.
    if (auto* unclear = first(GXP_OUTCOME::Unclear))
        return order.result.SetUnclear(unclear->errorText, unclear->errorCode);
    // With nothing unclear or accepted, a refused piece must exist, so `pieces` mustn't be empty
    // here.
    if (!accepted)
        return order.result.Refuse(refused->errorText, refused->errorCode);
    order.result.Accept();
    if (action != AUTH_NEWORDER)
        return;
    // Pieces of 4, 4 and 2 with the last one refused make this an order of 8, and GetRefusedQty
    // then tells the 2. Number and date come from the first accepted piece.
    double taken = 0;
    for (auto& piece : pieces)
        taken += piece.answer.outcome == GXP_OUTCOME::Accepted ? piece.quantity : 0;
    order.orderQty = COrderUtil::Double2Long(order.orderQtyF = taken);
    order.OID = accepted->oid;
    order.orderNo = order.brokerOrderNo = accepted->orderNo;
    if (accepted->tradeDate)
        order.tradeDate = COrderUtil::ConvertTime(accepted->tradeDate);
    order.state |= accepted->isPreOrder ? ORDER_PREORDER : 0u;
    if (refused)
        order.result.Accept(Text(text::PartlyAcceptedStatus),
            Text(text::PartlyAccepted, CTradeFormatUtil::FormatQty(order, taken), refused->errorText),
            refused->errorCode);
    else if (accepted->isPreOrder)
        order.result.Accept(Text(text::PreOrderAccepted));
}

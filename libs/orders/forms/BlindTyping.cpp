#include "libs/orders/forms/BlindTyping.h"

#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeSymbols.h"
#include "platform/base/clock.h"
#include "platform/win/hand.h"

#include <cmath>

namespace {

// Whoever takes the last order for sent types the next code as its quantity: 0050 aren't 50 lots.
bool IsCodeOfStock(const CString& text, GX_DEAL market)
{
    constexpr int LeastLength = 4;
    bool isStock = market == GX_DEAL_STOCK || market == GX_DEAL_EMERGING;
    // Of 00679B only the digits have come here, and 0.55 is the price of a warrant.
    return isStock && text.GetLength() >= LeastLength && text.Find('.') < 0
        && (text[0] == '0' || FindTradedSymbol(text, market));
}

// The Return after a number of lots was forgotten, and the next code has joined it: 1 and 1101 aren't 11101 lots.
bool EndsWithCode(const CString& text, const COrder& order)
{
    constexpr int CodeLength = 4;
    return order.market == GX_DEAL_STOCK && !order.IsInShares() && text.GetLength() > CodeLength && text.Find('.') < 0
        && FindTradedSymbol(text.Right(CodeLength), order.market);
}

bool CanCost(COrder order, double price) // today
{
    constexpr ORDER_CHECK_ERROR Faults[] = { ORDER_ABOVE_LIMIT, ORDER_BELOW_LIMIT, ORDER_OFF_TICK };
    order.price = price;
    order.side = GX_BS_BUY; // only a whole order is asked for its price
    order.SetQty(order.GetVolUnit());
    auto fault = order.IsValid(PooledKey(order.symbol).Get());
    bool isMistyped = fault == ORDER_OFF_TICK && price == std::floor(price); // 1503 in place of 1505
    return isMistyped || !std::ranges::count(Faults, fault);
}

bool CanCostThat(const COrder& order) // also with the point that he may have left out
{
    return std::ranges::any_of(
        std::array { 1, 10, 100 }, [&](int parts) { return CanCost(order, order.price / parts); });
}

bool CanCostAsLimit(COrder order, double price)
{
    order.priceType = GX_PT_LIMIT;
    order.tradeType = order.tradeType == GX_TT_FIXED ? GX_TT_BOARD : order.tradeType;
    order.price = price;
    return CanCostThat(order);
}

bool IsUsualQuantity(double number)
{
    constexpr double UsualLots = 20, MostRoundLots = 50;
    return std::fmod(number, number <= UsualLots ? 1 : 5) == 0 && number <= MostRoundLots;
}

// A Return too many has led past the price, which comes now: 178 aren't 178 lots.
bool IsPriceOfStock(double number, const COrder& order)
{
    return order.market == GX_DEAL_STOCK && !order.IsInShares() && !IsUsualQuantity(number) && CanCost(order, number);
}

}

BlindTyping::Step BlindTyping::Read(const Key& key, const Form& form)
{
    auto letters = std::exchange(m_letters, {});
    if (key.code == VK_RETURN) {
        // Whoever has begun the next order goes on with it, wherever the last one has left the focus.
        bool isElsewhere = form.field == Field::Side || form.field == Field::Legs || form.field == Field::Other;
        bool entersNext = ShowsLastNumbers() && m_hasChoice && !isElsewhere;
        auto step = key.isRepeated ? Step::Stay : entersNext ? Step::ToGap : ReadReturn(form, !letters.text.IsEmpty());
        if (step == Step::RefuseCode && FindTradedSymbol(form.number + letters.text, form.order.market))
            m_letters = letters; // as the B of 00679B; else he has chosen the side
        return step;
    }
    if ((key.code == 'B' || key.code == 'S') && form.field != Field::Code) {
        m_letters = letters;
        m_letters.text += static_cast<char>(key.code);
        return key.code == 'B' ? Step::Buy : Step::Sell;
    }
    // A Return too many has led him to the side, or the last order to its button, and he types the next code.
    bool isAfterSide = !letters.text.IsEmpty() && key.typed <= '9'; // a price: no code begins so
    // Or a click on that button has left the keyboard with a number, which has no letters.
    bool isOverNumber = (form.field == Field::Price || form.field == Field::Quantity) && !form.isTyped
        && (m_awaitsCodeSince || !letters.text.IsEmpty()) && key.typed > '9';
    bool isPastCode
        = (form.field == Field::Side && m_awaitsCodeSince && !isAfterSide) || form.field == Field::Send || isOverNumber;
    if (key.typed > ' ' && isPastCode && form.hasCode) {
        bool hasFailedHere = form.hasWarning && !ShowsLastNumbers() && !form.order.symbol.IsEmpty();
        if (form.field == Field::Send && hasFailedHere) // the form has refused that one
            AwaitCode();
        m_letters = letters;
        return Step::ToCode;
    }
    // Shift+Tab has led him to a term before the side, and not to the code that he corrects.
    if (key.typed > ' ' && form.textField != Field::None) {
        bool isCode = form.textField == Field::Code && !isAfterSide;
        m_letters = isCode ? letters : SideLetters();
        return isCode ? Step::ToCode : Step::ToNumber;
    }
    // Or he takes the side for chosen. If it isn't, the order is refused, and what he types next is no part of it.
    bool isStep = (key.code == VK_UP || key.code == VK_DOWN) && form.order.side == GX_BS_NONE; // else it turns that
    bool isForNumber = isStep || (key.typed > ' ' && key.typed <= '9');
    return form.field == Field::Side && isForNumber ? Step::ToNumber : Step::OfField;
}

BlindTyping::Step BlindTyping::ReadReturn(const Form& form, bool hasSideLetters)
{
    bool isLedToCode = form.isForKeyboard && m_awaitsCodeSince;
    bool isMeantForLast = isLedToCode && (IsTooRecent(m_awaitsCodeSince) || form.isLastSilent);
    bool isFirstNumber = form.field == Field::Price || (form.field == Field::Quantity && !form.isPriceEntered);
    if (hasSideLetters && isFirstNumber && !form.isTyped) // later on the side is the last that he enters
        return Step::TellSide; // he may take the order for sent
    switch (form.field) {
    case Field::Code:
        return isMeantForLast                ? Step::Stay // the next code must still come into its field
            : form.order.symbol.IsEmpty()    ? Step::Search
            : isLedToCode && form.hasWarning ? Step::ToSide // he may not have read it
                                             : Step::ToGap;
    case Field::Legs:
        return isMeantForLast ? Step::Stay : Step::OfField;
    case Field::Side:
        return Step::ToGap;
    case Field::Price:
        m_price = Price::Passed;
        return Step::OfField;
    case Field::Quantity:
        return ReadQuantity(form);
    default:
        return Step::OfField;
    }
}

// 878 may be a price, but 00878 isn't. Nor is 2330 that of a cheaper stock, if a Return too many has led there or the
// last order has left him there.
bool BlindTyping::IsCode(const Form& form) const
{
    if (!IsCodeOfStock(form.number, form.order.market))
        return false;
    bool isPrice = form.field == Field::Price;
    if (isPrice && form.number[0] == '0')
        return true;
    return m_awaitsCodeSince && m_refusedCode.IsEmpty() && !(isPrice && CanCostThat(form.order));
}

BlindTyping::Step BlindTyping::ReadQuantity(const Form& form)
{
    bool hasCode
        = form.isTyped && (IsCodeOfStock(form.number, form.order.market) || EndsWithCode(form.number, form.order));
    if (hasCode && std::exchange(m_refusedCode, form.number) != form.number) // else he means it, and enters it again
        return Step::RefuseCode;
    auto typed = form.isTyped ? form.units : std::nullopt;
    auto price = std::exchange(m_price, Price::Entered);
    if (price == Price::Taken && typed == form.order.price)
        return Step::GiveBackPrice;
    if (price == Price::Passed && !form.isPriceEntered && typed && IsPriceOfStock(*typed, form.order)) {
        m_price = Price::Taken;
        return Step::TakePrice;
    }
    bool mayBePrice = typed && (!IsUsualQuantity(*typed) || CanCostAsLimit(form.order, *typed));
    if (m_quantity.AsksAgain(form.units, form.isTyped, mayBePrice))
        return form.isTyped ? Step::AskQuantity : Step::AskReturn;
    return form.isForKeyboard ? Step::Send : Step::ToSend;
}

BlindTyping::Field BlindTyping::GoToGap(const COrder& order, bool hasPrice)
{
    if (order.symbol.IsEmpty())
        return Field::Code;
    if (order.side == GX_BS_NONE)
        return Field::Side;
    return BeginNumbers(hasPrice);
}

BlindTyping::Field BlindTyping::BeginNumbers(bool hasPrice)
{
    m_hasNumber = true;
    m_hasChoice = false; // it was for this order, which has the code that stands there
    m_price = Price::Entered;
    m_quantity.BeginNumbers();
    return hasPrice ? Field::Price : Field::Quantity;
}

void BlindTyping::NoteChoice(OrderTicket::Term term, bool hasSymbol)
{
    if (term == OrderTicket::Side && ShowsLastNumbers())
        m_quantity.BeginOrder();
    m_hasChoice = true;
    if (term == OrderTicket::PriceType || term == OrderTicket::Session)
        m_quantity.NoteChoice(ShowsLastNumbers() || !hasSymbol);
}

void BlindTyping::NotePage(bool countsLots)
{
    m_countsLots = countsLots;
}

void BlindTyping::BeginOrder()
{
    m_awaitsCodeSince = 0;
    m_quantity.BeginOrder();
    m_refusedCode.Empty();
}

void BlindTyping::NoteNumbers(bool hasPrice)
{
    using Surprise = BlindQuantity::Surprise;
    m_quantity.Show(!hasPrice ? Surprise::NoPriceField : m_countsLots ? Surprise::Lots : Surprise::None);
}

void BlindTyping::AwaitCode()
{
    m_awaitsCodeSince = GetSteadyTime();
    m_hasChoice = m_hasNumber = false;
    m_letters = {}; // of a side, not of the next code
}

void BlindTyping::NoteAnswer()
{
    m_awaitsCodeSince = m_awaitsCodeSince ? GetSteadyTime() : 0;
}

void BlindTyping::NoteBeforeSide(const OrderTicket::Entry& entry)
{
    if (m_letters.text.GetLength() > 1)
        return;
    m_letters.before = entry;
    m_letters.hadChoice = m_hasChoice;
}

BlindTyping::SideLetters BlindTyping::TakeBackLetters()
{
    if (!m_letters.text.IsEmpty())
        m_hasChoice = m_letters.hadChoice;
    return std::exchange(m_letters, {});
}

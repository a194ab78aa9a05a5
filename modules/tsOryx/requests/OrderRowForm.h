#pragma once

#include "modules/tsOryx/requests/AnswerMatching.h"
#include "modules/tsOryx/requests/RecordTable.h"

#include <stdexcept>

namespace oryx {

// One value of an order's row: its place, its member of the record, what the broker gets in its stead.
template <class Record> struct Parameter {
    std::size_t place;
    CString Record::* member = nullptr;
    CString (*send)(const CString&) = nullptr;
    bool isSingleOnly = false; // a batch passes it as it is
};

// The letters of a side. No order leaves without one.
inline CString Side(const CString& number)
{
    auto letters = CXMLParser::TradeTypeToCode(number);
    if (letters.IsEmpty())
        throw std::invalid_argument("an order without a side");
    return letters;
}

inline CString SecondSide(const CString& number)
{
    return number.IsEmpty() || number == "0" ? CString() : Side(number);
}

enum class OrderAct { New, Change, Other };

// The rows in which one market's orders, or their changes, are given.
template <class Record> struct OrderRowForm {
    OrderAct act = OrderAct::Other;
    std::size_t fewest = 0; // values of a row
    std::size_t fewestForPrice = 0; // of a change of price: its first value is "2"
    std::vector<Parameter<Record>> parameters;
    bool startsWithAccount = true; // in a batch

    // The record of an order as it's sent; the row then holds what the broker gets. `first`: where the form starts in
    // it.
    std::unique_ptr<Record> Read(TSTexts& row, std::size_t first, const CString& account) const
    {
        bool changesPrice = act == OrderAct::Change && row.at(first) == "2";
        if (row.size() < first + (changesPrice ? fewestForPrice : fewest))
            throw std::out_of_range("an order's row is too short");
        auto order = std::make_unique<Record>();
        order->AID = account;
        for (auto& parameter : parameters) {
            if (first + parameter.place >= row.size() || (first > 0 && parameter.isSingleOnly))
                continue;
            auto& value = row[first + parameter.place];
            if (parameter.member)
                (*order).*parameter.member = value;
            if (parameter.send)
                value = parameter.send(value);
        }
        if (act == OrderAct::Change && !changesPrice) {
            order->Price.Empty();
            order->PriceType.Empty();
        }
        if constexpr (std::is_same_v<Record, CResultOrder> || std::is_same_v<Record, CResultIOrder>) {
            for (auto* quantity : { &order->Qoriginal, &order->Qcurrent, &order->Qmatched })
                *quantity = InShares(*quantity, order->TT, order->StockID);
        }
        return order;
    }
};

// Before an answer's row is read: its quantities count in the units of the order that was sent, whatever it says of
// that; an order that was changed is what the request called it, unless the answer has a type; and a refusal that its
// table has no place for becomes the row's error.
template <class Record> void PrepareAnswer(const Record* order, const FieldTable& answer, XmlElement row)
{
    auto set = [&](const char* name, const CString& value) {
        auto attribute = row.attribute(name);
        (attribute ? attribute : row.append_attribute(name)).set_value(value.GetString());
    };
    auto setKind = [&](const CString& kind) {
        if (!kind.IsEmpty() && AttributeText(row, "Type").empty())
            set("Type", kind);
    };
    if constexpr (std::is_same_v<Record, CResultOrder>) {
        if (order) {
            set("TT", order->TT);
            set("StockID", order->StockID);
            setKind(order->PreOrder);
        }
    } else if constexpr (std::is_same_v<Record, CResultTfxOrder>) {
        if (order)
            setKind(order->Type);
    }
    auto readsCode = [](auto& entry) { return std::string_view(entry.Name) == "Code"; };
    if (!IsSuccess(AttributeText(row, "Code")) && std::ranges::none_of(answer.Entries(), readsCode)) {
        set("ErrCode", ReadAttribute(row, "Code"));
        if (AttributeText(row, "ErrMsg").empty())
            set("ErrMsg", ReadAttribute(row, "CodeMsg"));
    }
}

// Completes an order's record by the row that answers it. False when the row doesn't tell what became of the order.
template <class Record>
bool TakeAnswer(
    Record* order, OrderAct act, const RecordTable<Record>& answer, XmlElement row, const IParserContext& engine)
{
    auto has = [row](const char* name) { return !AttributeText(row, name).empty(); };
    bool isRefused = IsRefusal(row);
    if (order) {
        answer.Fill(*order, engine, AttributeText(row, "Mode") == "1");
        order->ErrCode = ReadAttribute(row, "ErrCode");
        order->ErrMsg = ReadAttribute(row, "ErrMsg");
        if (isRefused && act == OrderAct::New)
            order->StateFlag = "1";
    }
    bool isClear = isRefused || has("OrderNo") || has("OID") || has("IOID") || has("SAOID");
    if (order)
        order->IsAnswered = isClear;
    return isClear;
}

// The records of the orders that were sent, in the order of the rows that answer them. Null: a row about none of them.
template <class Record>
std::vector<CResultCache*> FindAnswered(std::span<const std::unique_ptr<CResultCache>> sent, XmlElement data)
{
    std::vector<OrderMarks> orders, rows;
    for (auto& order : sent)
        orders.push_back(MarksOf(dynamic_cast<const Record&>(*order)));
    for (auto row : data.children("Row"))
        rows.push_back(MarksOf(row));
    std::vector<CResultCache*> answered;
    for (auto& place : MatchAnswers(orders, rows))
        answered.push_back(place ? sent[*place].get() : nullptr);
    return answered;
}

template <class Record> Record* AnsweredBy(const std::vector<CResultCache*>& answered, int row)
{
    return row < std::ssize(answered) ? dynamic_cast<Record*>(answered[row]) : nullptr;
}

inline bool AreAllAnswered(std::span<const std::unique_ptr<CResultCache>> sent)
{
    return std::ranges::all_of(sent, &CResultCache::IsAnswered);
}

// Orders, changes and cancellations. Each row that is sent leaves a record, which the answer's row completes.
template <class Record> class COrderParser : public CXMLParser {
public:
    COrderParser(RequestPage page, const OrderRowForm<Record>* form, const RecordTable<Record>* answer)
        : CXMLParser(Complete(page, answer))
        , m_form(*form)
        , m_answer(*answer)
    {
    }

    void MapParameterRow(TSTexts& row, const TSAccounts& accounts, CBrenFmt& writer) override
    {
        if (auto* set = writer.GetResultSet(); set && m_rowsMapped++ == 0)
            m_firstRecord = set->Records.size();
        bool hasAccount = IsMultiRow() && m_form.startsWithAccount;
        AddRecord(writer, m_form.Read(row, hasAccount, hasAccount ? row.at(0) : accounts.at(0)->AccountId));
    }

    int OnRowBegin(XmlElement row, int, int index, IParserContext& engine) override
    {
        auto* order = AnsweredBy<Record>(m_answered, index);
        PrepareAnswer(order, m_answer, row);
        if (!IsMultiRow() && (order || m_answered.empty())) // a batch tells each row's error; here it is the run's
            ReadErrCodeAttributes(row, ErrorCode, ErrorMessage);
        return 1;
    }

    int OnRowEnd(XmlElement row, int, int index, IParserContext& engine) override
    {
        m_isClear &= TakeAnswer(AnsweredBy<Record>(m_answered, index), m_form.act, m_answer, row, engine);
        return 1;
    }

    int ParseElement(XmlElement result, CBrenFmt& writer) override
    {
        auto* set = writer.GetResultSet();
        if (!set || set->Records.size() <= m_firstRecord)
            return CXMLParser::ParseElement(result, writer) && m_isClear;
        auto getSent = [&] { return std::span(set->Records).subspan(m_firstRecord); };
        m_answered = FindAnswered<Record>(getSent(), result.child("Data"));
        return CXMLParser::ParseElement(result, writer) && AreAllAnswered(getSent());
    }

private:
    static RequestPage Complete(RequestPage page, const FieldTable* answer)
    {
        page.isOrder = true;
        page.needsSignature = true;
        page.manyAccounts = page.manyRows;
        page.rows = answer;
        return page;
    }

    const OrderRowForm<Record>& m_form;
    const RecordTable<Record>& m_answer;
    std::size_t m_firstRecord = 0;
    int m_rowsMapped = 0;
    std::vector<CResultCache*> m_answered; // by the reply's rows
    bool m_isClear = true;
};

// How securities and futures answer: one order from field 0 on, those of a batch with their own errors in front.
template <class Record> typename RecordTable<Record>::Columns AnswerColumns(bool isBatch, CString Record::* kind)
{
    // Only securities tell milliseconds, or a time without its date.
    constexpr bool isExact = std::is_same_v<Record, CResultOrder>;
    constexpr Conversion date = isExact ? ExactDateOf : DateOf;
    constexpr Conversion time = isExact ? ExactTimeOf : TimeOf;
    typename RecordTable<Record>::Columns columns;
    int first = 0;
    if (isBatch) {
        first = 3;
        columns = { { "ErrCode", 0, nullptr, RowStatus }, { "ErrCode", 1 }, { "ErrMsg", 2 } };
    }
    columns.insert(columns.end(),
        {
            { "Type", first, kind, OrderKind },
            { "OrderNo", first + 1, &Record::OrderNo },
            { "TDate", first + 2, &Record::TDate },
            { "OID", first + 3, &Record::OID },
            { "Mode", first + 4, &Record::Mode, ZeroWhenEmpty },
            { "Code", first + 5, nullptr, SuccessFlag },
            { "Code", first + 6, &Record::Code },
            { "CodeMsg", first + 7, &Record::CodeMsg },
            { "ROID", isBatch ? -1 : 8, &Record::ROID },
            { "CreateTime", -1, &Record::CreateDate, date },
            { "CreateTime", -1, &Record::CreateTime, time },
            { "UpdateTime", -1, &Record::UpdateDate, date },
            { "UpdateTime", -1, &Record::UpdateTime, time },
        });
    return columns;
}

// ---- What the markets' own requests share with the orders of several markets ----------------------------------------

extern const OrderRowForm<CResultOrder> NewStockOrder;
extern const OrderRowForm<CResultOrder> StockChange;
extern const RecordTable<CResultOrder> StockBatchAnswer;
extern const OrderRowForm<CResultTfxOrder> NewFuturesOrder;
extern const OrderRowForm<CResultTfxOrder> FuturesChange;
extern const RecordTable<CResultTfxOrder> FuturesBatchAnswer;
extern const OrderRowForm<CResultHKOrder> NewHKOrder;
extern const OrderRowForm<CResultHKOrder> HKChange;
extern const RecordTable<CResultHKOrder> HKBatchAnswer;

}

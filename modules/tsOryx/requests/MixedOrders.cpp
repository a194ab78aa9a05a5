#include "modules/tsOryx/engine/Cipher.h"
#include "modules/tsOryx/requests/OrderRowForm.h"
#include "platform/text/mbcs.h"

// Orders of several accounts and markets in one request. Each account has a block: its rows have the account in front
// of what the market's own pages take.

namespace oryx {

namespace {

using StockOrder = CResultOrder;
using FuturesOrder = CResultTfxOrder;
using HKOrder = CResultHKOrder;

const RecordTable<HKOrder> HKCancelAnswer({
    { "ErrCode", 0, nullptr, RowStatus },
    { "ErrCode", 1 },
    { "ErrMsg", 2 },
    { "Type", 3, &HKOrder::IsPreOrder, ZeroWhenEmpty },
    { "OrderNo", 4, &HKOrder::OrderNo },
    { "TDate", 5, &HKOrder::TDate },
    { "OID", 6, &HKOrder::OID },
    { "Mode", 7, nullptr, ZeroWhenEmpty },
    { "ODID", 8 },
});

enum MarketKind { Securities = 1, Futures = 2, HongKong = 3 };

class CXMLParser_MixMultiOrder : public CXMLParser {
public:
    explicit CXMLParser_MixMultiOrder(const RequestPage& page
        = { .page = "eXMultiOrder.aspx", .api = "eXMultiOrder", .isOrder = true, .manyAccounts = true })
        : CXMLParser(page)
    {
    }

    void MapParameterRow(TSTexts& row, const TSAccounts& accounts, CBrenFmt& writer) override
    {
        switch (accounts.at(0)->MarketKind) {
        case Securities:
            Keep(writer, GetStockForm().Read(row, 1, row.at(0)));
            SendCondition(row);
            break;
        case Futures:
            Keep(writer, NameContracts(GetFuturesForm().Read(row, 1, row.at(0))));
            break;
        case HongKong:
            Keep(writer, GetHKForm().Read(row, 1, row.at(0)));
            break;
        }
    }

    int ParseElement(XmlElement result, CBrenFmt& writer) override
    {
        CParserEngine engine(writer, false);
        writer.CurrentBlock = 0;
        bool isRead = true;
        for (auto data : result.children("Data")) {
            auto id = ReadAttribute(data, "id");
            auto mk = ReadAttribute(data, "mk");
            writer.AddOrderBlock(id, mk);
            if (auto* block = writer.GetResultBlock(writer.CurrentBlock)) {
                block->id = id;
                block->mk = mk;
            }
            int kind = mk.CompareNoCase("S") == 0 || mk.CompareNoCase("EMG") == 0 ? Securities
                : mk.CompareNoCase("F") == 0                                      ? Futures
                : mk.CompareNoCase("HK") == 0                                     ? HongKong
                                                                                  : 0;
            auto* sent = writer.GetResultBlock(writer.CurrentBlock);
            if (sent && kind)
                m_answered = FindAnsweredOf(kind, sent->Records, data);
            isRead &= kind && engine.ParseRows(data, GetAnswer(kind), this, kind);
            m_isClear &= !sent || AreAllAnswered(sent->Records);
            ++writer.CurrentBlock;
        }
        return isRead && m_isClear;
    }

    int OnRowBegin(XmlElement row, int kind, int index, IParserContext& engine) override
    {
        PrepareAnswer(AnsweredBy<StockOrder>(m_answered, index), GetAnswer(kind), row);
        return 1;
    }

    int OnRowEnd(XmlElement row, int kind, int index, IParserContext& engine) override
    {
        auto take = [&]<class Record>(const OrderRowForm<Record>& form, const RecordTable<Record>& answer) {
            m_isClear &= TakeAnswer(AnsweredBy<Record>(m_answered, index), form.act, answer, row, engine);
        };
        if (kind == Securities)
            take(GetStockForm(), StockBatchAnswer);
        else if (kind == Futures)
            take(GetFuturesForm(), FuturesBatchAnswer);
        else
            take(GetHKForm(), GetHKAnswer());
        engine.CopyFields(engine.GetResultWriter().GetLastBlockRows()->emplace_back());
        return 1;
    }

protected:
    virtual const OrderRowForm<StockOrder>& GetStockForm() const { return NewStockOrder; }
    virtual const OrderRowForm<FuturesOrder>& GetFuturesForm() const { return NewFuturesOrder; }
    virtual const OrderRowForm<HKOrder>& GetHKForm() const { return NewHKOrder; }
    virtual const RecordTable<HKOrder>& GetHKAnswer() const { return HKBatchAnswer; }
    virtual std::unique_ptr<FuturesOrder> NameContracts(std::unique_ptr<FuturesOrder> order) const { return order; }
    virtual void SendCondition(TSTexts& row) const
    {
        constexpr std::size_t place = 13;
        if (row.size() > place)
            row[place] = ConditionToCode(row[place]);
    }

private:
    const FieldTable& GetAnswer(int kind) const
    {
        if (kind == HongKong)
            return GetHKAnswer();
        return kind == Futures ? static_cast<const FieldTable&>(FuturesBatchAnswer) : StockBatchAnswer;
    }

    static void Keep(CBrenFmt& writer, std::unique_ptr<CResultCache> order)
    {
        if (auto* block = writer.GetResultBlock(-1))
            block->Records.push_back(std::move(order));
    }

    static std::vector<CResultCache*> FindAnsweredOf(int kind, const CResultRecords& sent, XmlElement data)
    {
        return kind == Securities ? FindAnswered<StockOrder>(sent, data)
            : kind == Futures     ? FindAnswered<FuturesOrder>(sent, data)
                                  : FindAnswered<HKOrder>(sent, data);
    }

    std::vector<CResultCache*> m_answered; // by the block's rows
    bool m_isClear = true;
};

class CXMLParser_MixDelMultiOrder : public CXMLParser_MixMultiOrder {
public:
    CXMLParser_MixDelMultiOrder()
        : CXMLParser_MixMultiOrder(
              { .page = "eXMultiCancelOrder.aspx", .api = "eXMultiCancelOrder", .isOrder = true, .manyAccounts = true })
    {
    }

protected:
    const OrderRowForm<StockOrder>& GetStockForm() const override { return StockChange; }
    const OrderRowForm<FuturesOrder>& GetFuturesForm() const override { return FuturesChange; }
    const OrderRowForm<HKOrder>& GetHKForm() const override { return HKChange; }
    const RecordTable<HKOrder>& GetHKAnswer() const override { return HKCancelAnswer; }
    void SendCondition(TSTexts&) const override { } // the form does

    std::unique_ptr<FuturesOrder> NameContracts(std::unique_ptr<FuturesOrder> order) const override
    {
        auto* marks = GetRowObject();
        if (!marks || marks->size() < 3)
            throw std::out_of_range("a cancellation that doesn't name its contracts");
        order->CommID = (*marks)[1];
        order->CommID2 = (*marks)[2];
        return order;
    }
};

const Command<CXMLParser_MixMultiOrder> mixedOrders(Market::Mix, { 1, 3 });
const Command<CXMLParser_MixDelMultiOrder> mixedCancellations(Market::Mix, { 2, 4 });

// Any page, named by the caller, whose Data element goes back as it is.
class CXMLParser_MixQueryData : public CXMLParser {
public:
    CXMLParser_MixQueryData()
        : CXMLParser({ .manyAccounts = true, .content = ReplyContent::Element })
    {
    }
    CString GetPageName() const override { return CallerText + ".aspx"; }
    int IsAction() const override { return ChangesPassword(); }
    int HidesParameters() const override { return ChangesPassword(); }

    // The old and the new password leave enciphered, with the time of the form.
    void MapParameterRow(TSTexts& row, const TSAccounts&, CBrenFmt&) override
    {
        for (auto& password : row) {
            if (ChangesPassword())
                password = GetCipherEngine()->EncipherWithFixedKey(ToBig5(password), Stamp);
        }
    }

private:
    bool ChangesPassword() const { return CallerText.CompareNoCase("eChangePwd") == 0; }
};
const Command<CXMLParser_MixQueryData> anyPage(Market::Mix, { 5, 6 });

}

}

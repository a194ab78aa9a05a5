#include "modules/tsOryx/engine/Cipher.h"
#include "modules/tsOryx/engine/RIRObj.h"
#include "platform/file/path.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>

using namespace oryx;

namespace {

const FieldTable Rows({ { "TDate", 0 }, { "TT", 1 }, { "StockID", 2 }, { "OT", 4 }, { "PriceType", 5 }, { "Price", 6 }, { "OrderNo", 8 }, { "OID", 17 }, { "Source", 18 },
                          { "CodeMsg", 19 }, { "AID", 21 }, { "AvgPrice", 24 }, { "Code", 27 }, { "Amt", 29 }, { "CID", 30 }, { "StateMsg", 16 } },
    { "CreateTime", "BS", "Qoriginal", "Qcurrent", "Qnext", "Qmatched", "State", "UpdateTime", "CanCancel", "CanModify", "CanHigh", "Cond", "Type" });

// As much work for each row as the day's list of orders takes.
class OrderList : public CXMLParser {
public:
    OrderList() : CXMLParser({ .page = "eQueryAll.aspx", .manyAccounts = true, .rows = &Rows }) { }
    int OnRowEnd(XmlElement, int, int, IParserContext& engine) override
    {
        auto order = std::make_unique<CResultOrder>();
        auto raw = [&](int index) -> const CString& { return engine.GetRawValue(index); };
        auto& o = *order;
        SplitDateTime(raw(0), o.CreateDate, o.CreateTime);
        SplitDateTimeMs(raw(0), o.CreateDate, o.CreateTimeMs);
        SplitDateTime(raw(7), o.UpdateDate, o.UpdateTime);
        SplitDateTimeMs(raw(7), o.UpdateDate, o.UpdateTimeMs);
        o.BS = CodeToTradeType(raw(1));
        o.Qoriginal = FormatText("%d", std::atoi(raw(2)) * GetUnitSize(engine.GetField(2)));
        o.Qcurrent = FormatText("%d", std::atoi(raw(3)) * GetUnitSize(engine.GetField(2)));
        o.Qmatched = FormatText("%d", std::atoi(raw(5)) * GetUnitSize(engine.GetField(2)));
        o.Qopen = Difference(o.Qcurrent, o.Qmatched);
        o.Qreduced = SubtractByStatus(raw(2), raw(4), raw(3), raw(6));
        o.Permissions = YesFlags4(raw(8), raw(9), "", raw(10));
        o.StateFlag = StateFromStatus(raw(6), o.Qreduced);
        o.Cond = CodeToCondition(raw(11));
        constexpr std::pair<int, CString CResultOrder::*> computed[] = { { 3, &CResultOrder::BS }, { 7, &CResultOrder::Qoriginal },
            { 10, &CResultOrder::Qmatched }, { 11, &CResultOrder::Qreduced }, { 12, &CResultOrder::Permissions }, { 13, &CResultOrder::CreateDate },
            { 14, &CResultOrder::CreateTime }, { 15, &CResultOrder::StateFlag }, { 22, &CResultOrder::Qcurrent }, { 25, &CResultOrder::UpdateDate },
            { 26, &CResultOrder::UpdateTime }, { 34, &CResultOrder::Cond }, { 35, &CResultOrder::CreateTimeMs }, { 36, &CResultOrder::UpdateTimeMs } };
        for (auto& [field, member] : computed)
            engine.SetField(field, o.*member);
        constexpr std::pair<int, CString CResultOrder::*> copied[] = { { 0, &CResultOrder::TDate }, { 1, &CResultOrder::TT }, { 2, &CResultOrder::StockID },
            { 4, &CResultOrder::OT }, { 5, &CResultOrder::PriceType }, { 6, &CResultOrder::Price }, { 8, &CResultOrder::OrderNo }, { 16, &CResultOrder::StateMsg },
            { 17, &CResultOrder::OID }, { 18, &CResultOrder::Source }, { 21, &CResultOrder::AID }, { 24, &CResultOrder::AvgPrice }, { 29, &CResultOrder::Amt } };
        for (auto& [field, member] : copied)
            o.*member = engine.GetField(field);
        auto& writer = engine.GetResultWriter();
        KeyRecord(writer, *AddRecord(writer, std::move(order)));
        return 1;
    }
};
const Command<OrderList> orderList(Market::Mix, { 61 });

class Order : public CXMLParser {
public:
    Order() : CXMLParser({ .page = "eOrder.aspx", .api = "eOrder", .isOrder = true, .rows = &Rows }) { }
    void MapParameterRow(TSTexts& row, const TSAccounts&, CBrenFmt&) override { row.at(3) = TradeTypeToCode(row.at(3)); }
};
const Command<Order> order(Market::Mix, { 62 });

// A day's list of 10,000 orders, as the broker writes it.
std::string OrderList()
{
    std::string list = "<?xml version=\"1.0\" encoding=\"big5\"?><Result ServerTime=\"20260105 091500\"><Data>";
    for (int i = 0; i < 10'000; ++i) {
        list += FormatText("<Row Mode=\"1\" Type=\"0\" IsPreOrder=\"N\" OrderNo=\"a%04d\" TDate=\"20260105\" OID=\"2026010500%06d\" AID=\"9800-0000017\""
                           " CreateTime=\"20260105 091500123\" UpdateTime=\"20260105 091501456\" ConfirmTime=\"20260105 091500456\" TT=\"0\" OT=\"0\" Closed=\"N\""
                           " BS=\"B\" StockID=\"2330\" Qoriginal=\"2\" Price=\"590\" PriceType=\"0\" Qcurrent=\"2\" Qnext=\"2\" Qmatched=\"1\" Code=\"\" CodeMsg=\"\""
                           " CanCancel=\"Y\" CanModify=\"Y\" CanHigh=\"Y\" Source=\"5\" AvgPrice=\"590.00\" State=\"40\" StateMsg=\"\xB3\xA1\xA4\xC0\xA6\xA8\xA5\xE6\" CID=\"\" Cond=\"R\" Amt=\"590000\"/>",
            i, i);
    }
    return list + "</Data></Result>";
}

RIRObj& StartService()
{
    auto folder = std::filesystem::temp_directory_path() / "tsOryx_bench";
    std::filesystem::create_directories(folder);
    SetProgramFolder(folder.string());
    std::ofstream keys(folder / "keys");
    for (int i = 0; i < 32; ++i)
        keys << "phrase=a phrase for the benchmark " << i << "\n";
    keys << "field=01234567-89AB-CDEF-0123-456789ABCDEF\ncheck=fourteen chars\n";
    keys.close();
    auto& service = GetServiceObject();
    service.SetSupportFlags(0xFF);
    service.SetSessionLists({ "K200000001" }, { "9800-0000017" }, "0123456789abcdef0123456789abcdef");
    service.Init("<TSInitData><SocketEncrypt>1</SocketEncrypt><KeyFile>" + (folder / "keys").string() + "</KeyFile></TSInitData>");
    return service;
}

void ReadOrderList(benchmark::State& state)
{
    StartService();
    auto list = OrderList();
    CReqMgr manager(false, false, "");
    for (auto _ : state) {
        RequestList requests;
        TSRequestRecord record;
        CResultSet set;
        CBrenFmt writer;
        writer.AttachResultSet(&set);
        manager.DecodeReply(record, {}, list);
        if (!DispatchCommand(0xFF, 6, 61, requests) || !requests[0]->ProcessReply(record, writer))
            state.SkipWithError("not read");
        benchmark::DoNotOptimize(writer.WriteXml());
    }
}
BENCHMARK(ReadOrderList)->Unit(benchmark::kMillisecond);

void BuildOrder(benchmark::State& state)
{
    auto& service = StartService();
    TSAccount account;
    account.UserId = "K200000001";
    account.AccountId = "9800-0000017";
    account.Password = "password";
    account.MarketKind = 1;
    TSRows rows { { "20260105", "0", "0", "1", "2330", "1", "0", "590", "5", "", "", "", "0", "", "0" } };
    for (auto _ : state) {
        CString result;
        CResultSet set;
        TSApiPacket packet;
        if (service.RunByApi(6, 62, { &account }, nullptr, rows, nullptr, packet, result, &set) != TSRUN_SUCCESS)
            state.SkipWithError("not built");
    }
}
BENCHMARK(BuildOrder)->Unit(benchmark::kMicrosecond);

}

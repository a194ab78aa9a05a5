/*
 * Measures two paths through the service: reading a reply with a long list of orders, and building
 * a single order. Both first start the service with a key file written for the purpose. Reading
 * goes from the received text through DecodeReply and ProcessReply into a result set, and out
 * again as XML; building is one call of RunByApi.
 */
#include "modules/tsOryx/engine/Cipher.h"
#include "modules/tsOryx/engine/RIRObj.h"
#include "platform/file/path.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>

using namespace oryx;

namespace {

// A day's list of 10,000 orders, as the broker writes it.
std::string OrderList()
{
    std::string list = "<?xml version=\"1.0\" encoding=\"big5\"?><Result ServerTime=\"20260105 091500\"><Data>";
    for (int i = 0; i < 10'000; ++i) {
        // The counter makes each order number and OID unique, from a0000 to a9999. The state
        // message is given as raw bytes, because the list declares Big5.
        list += FormatText(
            "<Row Mode=\"1\" Type=\"0\" IsPreOrder=\"N\" OrderNo=\"a%04d\" TDate=\"20260105\" OID=\"2026010500%06d\" "
            "AID=\"9800-0000017\""
            " CreateTime=\"20260105 091500123\" UpdateTime=\"20260105 091501456\" ConfirmTime=\"20260105 091500456\" "
            "TT=\"0\" OT=\"0\" Closed=\"N\""
            " BS=\"B\" StockID=\"2330\" Qoriginal=\"2\" Price=\"590\" PriceType=\"0\" Qcurrent=\"2\" Qnext=\"2\" "
            "Qmatched=\"1\" Code=\"\" CodeMsg=\"\""
            " CanCancel=\"Y\" CanModify=\"Y\" CanHigh=\"Y\" Source=\"5\" AvgPrice=\"590.00\" State=\"40\" "
            "StateMsg=\"\xB3\xA1\xA4\xC0\xA6\xA8\xA5\xE6\" CID=\"\" Cond=\"R\" Amt=\"590000\"/>",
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
    // CipherTexts::Load accepts exactly 32 phrases, besides one field key and one check text.
    for (int i = 0; i < 32; ++i)
        keys << "phrase=a phrase for the benchmark " << i << "\n";
    keys << "field=01234567-89AB-CDEF-0123-456789ABCDEF\ncheck=fourteen chars\n";
    // Closed before Init, so that the whole text is in the file when it is read.
    keys.close();
    auto& service = GetServiceObject();
    service.SetSupportFlags(0xFF);
    service.SetSessionLists({ "K200000001" }, { "9800-0000017" }, "0123456789abcdef0123456789abcdef");
    service.Init("<TSInitData><SocketEncrypt>1</SocketEncrypt><KeyFile>" + (folder / "keys").string()
        + "</KeyFile></TSInitData>");
    return service;
}

void ReadOrderList(benchmark::State& state)
{
    StartService();
    auto list = OrderList();
    CHttpLine line;
    CReqMgr manager(line, false, false, "");
    // DecodeReply takes the text by move, so each round needs a copy of its own.
    auto received = list;
    for (auto _ : state) {
        RequestList requests;
        TSRequestRecord record;
        auto set = std::make_unique<CResultSet>();
        CBrenFmt writer;
        writer.AttachResultSet(set.get());
        manager.DecodeReply(record, {}, std::move(received));
        if (!DispatchCommand(0xFF, 2, 3, requests) || !requests[0]->ProcessReply(record, writer))
            state.SkipWithError("not read");
        // Keeps the compiler from dropping the XML as an unused result.
        benchmark::DoNotOptimize(writer.WriteXml());
        state.PauseTiming(); // the records are the caller's, for as long as he likes
        set.reset();
        // Refilled while the clock stands still, otherwise copying the list would count as reading
        // it.
        received = list;
        state.ResumeTiming();
    }
}
// Judged by elapsed time instead of the processor time of this thread, so work on other threads
// would count as well.
BENCHMARK(ReadOrderList)->Unit(benchmark::kMillisecond)->UseRealTime();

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
        // New for each round, so no round finds results of the one before; making them is part of
        // the measured time.
        CString result;
        CResultSet set;
        TSApiPacket packet;
        if (service.RunByApi(2, 1, { &account }, nullptr, rows, nullptr, packet, result, &set) != TSRUN_SUCCESS)
            state.SkipWithError("not built");
    }
}
BENCHMARK(BuildOrder)->Unit(benchmark::kMicrosecond);

}

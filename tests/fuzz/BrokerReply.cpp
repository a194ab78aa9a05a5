/*
 * Takes one reply the whole way from raw bytes to XML: the body is decoded once, then each request
 * that the chosen market and command yield receives the same record and formats it into a result
 * set of its own. The cipher engine gets its key file before the first input. The manager is
 * static, so its seed is set with the first input and stays for the later ones.
 */
#include "modules/tsOryx/engine/Cipher.h"
#include "modules/tsOryx/engine/RIRObj.h"

#include <fstream>

using namespace oryx;

// Whatever a broker's server may answer: the first three bytes choose the market, the command and how the reply came,
// the rest is its body.

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    auto path = "/tmp/tsOryx_fuzz.keys";
    std::ofstream keys(path);
    for (int i = 0; i < 32; ++i)
        keys << "phrase=a phrase of the fuzzer " << i << "\n";
    keys << "field=01234567-89AB-CDEF-0123-456789ABCDEF\ncheck=fourteen chars\n";
    keys.close();
    return !StartCipherEngine(path);
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    if (size < 3)
        return 0;
    static CHttpLine line;
    static CReqMgr manager(line, true, true, "M2");
    // The comma operator runs the seeding once and gives true whatever it returns.
    static const bool isKeySet = (manager.SetAesSeed("", "seed"), true);
    static const TSTexts headers[] = { {}, { "Content-Encoding", "gzip" },
        { "X-KV-EncMethod", "M1", "X-KV-EncKey", "20260105-52" }, { "X-KV-EncMethod", "M2" } };
    std::string body(reinterpret_cast<const char*>(data) + 3, size - 3);

    RequestList requests;
    TSRequestRecord record;
    if (!isKeySet || !manager.DecodeReply(record, headers[data[2] % std::size(headers)], body))
        return 0;
    // Bytes 7 and 65 become market 7 % 6 + 1 = 2 and command 65 % 64 = 1.
    DispatchCommand(0xFF, data[0] % 6 + 1, data[1] % 64, requests);
    for (auto& request : requests) {
        CResultSet set;
        CBrenFmt writer;
        writer.AttachResultSet(&set);
        request->OnReplyReceived(record);
        request->ProcessReply(record, writer);
        writer.WriteXml();
    }
    return 0;
}

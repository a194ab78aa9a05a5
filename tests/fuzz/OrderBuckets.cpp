#include "demo/testing/TestDealing.h"
#include "platform/file/file.h"
#include "platform/xml/dom.h"
#include "trade/views/BucketOrderMgr.h"
#include "trade/views/OrdersFile.h"

// The prepared orders that the program keeps, and the files of them that a user opens. None gets lost, and nothing is
// ordered.

namespace {

struct Desk : TestQuotes {
    TestDealing trading;
    CString folder = GetTempFolder() + FormatText("/fuzz-buckets%d", getpid());
    CString file = folder + "/OrderBucket.xml";
}* desk;

// Of all buckets; none for a file that can't be read.
std::size_t CountOrders()
{
    XmlDocument document;
    document.LoadFile(desk->file);
    std::size_t count = 0;
    for (auto& bucket : document.GetRoot().GetChildren())
        count += bucket.GetChildren().size();
    return count;
}

}

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    desk = new Desk;
    CreateFolder(desk->folder);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    if (!WriteWholeFile(desk->file, { reinterpret_cast<const char*>(data), size }))
        abort();
    for (auto& order : LoadOrdersFile(desk->file, BucketOrders).value_or(std::vector<COrder>()))
        order.IsValid(nullptr);

    auto count = CountOrders();
    auto sent = desk->trading.broker.Orders().size();
    CBucketOrderMgr buckets;
    if (!buckets.Load(desk->folder)) {
        DeleteFolder(desk->folder); // with the damaged file that was put aside
        CreateFolder(desk->folder);
        return -1;
    }
    if (!buckets.Save() || CountOrders() != count || desk->trading.broker.Orders().size() != sent)
        abort();
    return 0;
}

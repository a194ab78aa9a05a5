/*
 * Checks that storing a shorter list of waiting orders on a full disk doesn't leave the earlier
 * file behind, in which an order that has left still stands.
 */
#include "host/plugins/WaitingOrders.h"

#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/testing/fulldisk.h"

namespace {

TEST(WaitingOrders, ThatHaveLeftAreNotToldAsUnsentAfterTheDiskWasFull)
{
    auto file = CreatePrivateFolder() + "/Data/WaitingOrders.txt";
    StoreWaitingOrders(file, "first\nsecond\n");
    ASSERT_EQ(ReadWholeFile(file), "first\nsecond\n");
    {
        FullDisk disk;
        StoreWaitingOrders(file, "second\n");
    }
    EXPECT_EQ(ReadWholeFile(file).value_or("").find("first"), std::string::npos);
}

}

#include "libs/orders/tests/Desk.h"
#include "services/ServiceHost.h"
#include "trade/views/BucketOrderMgr.h"
#include "trade/views/tests/ManagerWnd.h"
#include "trade/views/TradeHost.h"

#include <filesystem>

TEST_F(Desk, TheProgramKeepsTheBucketsOfALoginInItsFolder)
{
    char name[] = "/tmp/bucketsXXXXXX";
    CString folder = mkdtemp(name);
    CManagerWnd manager;
    auto* files = manager.GetFeatures().Find<ITradeFilesHost>();
    auto* buckets = manager.GetFeatures().Find<IOrderBucketsFeature>();
    ASSERT_TRUE(files && buckets && buckets->GetBucketOrderMgr());
    auto& store = *buckets->GetBucketOrderMgr();
    auto countStored = [&] {
        CBucketOrderMgr stored;
        COrderArray orders;
        stored.Load(folder);
        for (auto* tab : stored.GetGroupTabs("X", BucketStock))
            tab->GetOrders(&orders);
        return orders.GetSize();
    };

    files->ReloadUserTradeFiles(folder);
    auto tab = store.AddTab(window.m_hWnd, "X", BucketStock, 0, "one")->Key;
    auto order = Make("2330.TW");
    store.AddOrder(window.m_hWnd, tab, order, &order.bucketKey);
    store.AddOrder(window.m_hWnd, tab, Make("2317.TW"), nullptr);
    app.Pump();
    EXPECT_EQ(countStored(), 2);

    auto path = (folder + "/OrderBucket.xml").Std();
    std::filesystem::remove(path);
    std::filesystem::create_directories(path + "/full"); // nothing can be saved for a while
    auto late = Make("2454.TW");
    store.AddOrder(window.m_hWnd, tab, late, &late.bucketKey);
    app.Pump();
    std::filesystem::remove_all(path);
    store.RemoveOrder(window.m_hWnd, tab, late);
    app.Pump();
    EXPECT_EQ(countStored(), 2);

    COrderArray list;
    list.Add(&order);
    setting.OrderOptions[WordStock] |= OptionNoConfirm;
    trading.broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "eOrder" });
    modal.AnswerNext(IDOK);
    EXPECT_FALSE(store.SendOrders(tab, list, nullptr, &window, &window));
    EXPECT_TRUE(store.FindTab(tab)->IsTicked(order)); // so that he can try again

    trading.broker.SetFault({ .kind = broker::FaultKind::Lost, .page = "eOrder" });
    modal.AnswerNext(IDOK);
    EXPECT_TRUE(store.SendOrders(tab, list, nullptr, &window, &window));
    EXPECT_TRUE(app.PumpUntil([&] { return countStored() == 1; }, 30'000)); // the broker's list settles it
    EXPECT_EQ(CountOrders(), 1);

    store.RemoveTab(window.m_hWnd, tab);
    manager.End();
    EXPECT_FALSE(buckets->GetBucketOrderMgr());
    EXPECT_EQ(countStored(), 0);
    std::filesystem::remove_all(folder.Std());
}

#include "trade/views/QotBucketWnd.h"

#include "libs/qoTrade/tests/Desk.h"
#include "platform/ctl/listbox.h"
#include "trade/views/BucketPage.h"
#include "trade/views/tests/ManagerWnd.h"

#include <filesystem>

// Keeps the orders that it is shown.
class CRowsPage : public CViewBase, public IBucketPage {
public:
    DECLARE_DYNCREATE(CRowsPage)
    CRowsPage()
        : CViewBase(400)
    {
    }
    void ShowBucket(const CString& key) override { bucket = key; }

    CString bucket;
    std::vector<CString> rows;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_TRADE_ACTION)
            return CViewBase::WindowProc(message, wParam, lParam);
        if (static_cast<int>(wParam) == ActionAddListToBucket) {
            for (auto* order : *reinterpret_cast<COrderArray*>(lParam))
                rows.push_back(order->bucketKey);
        } else if (auto* notice = reinterpret_cast<BucketChangeNotice*>(lParam);
                   static_cast<int>(wParam) == ActionBucketChanged && notice->kind == BucketChange::OrderAdded)
            rows.push_back(notice->order->bucketKey);
        return 1;
    }
};
IMPLEMENT_DYNCREATE(CRowsPage, CViewBase)

namespace {

struct BucketWnd : Desk {
    BucketWnd()
    {
        CString sets;
        for (auto [set, group] : { std::pair(21, 500), { 22, 501 }, { 23, 511 }, { 24, 509 }, { 25, 505 } })
            sets += CString(FormatText("<TradeViewSet ID='%d'><GroupDoc ID='%d' ViewCount='1'>"
                               "<View-0 Class='CRowsPage' Description='box'/></GroupDoc></TradeViewSet>",
                set, group));
        GetTradeLayoutMgr().GetViewSets().Reset();
        GetTradeLayoutMgr().GetViewSets().LoadFromXml("<KVConfig>" + sets + "</KVConfig>");
        char name[] = "/tmp/bucketsXXXXXX";
        folder = mkdtemp(name);
        store.Load(folder);
        for (auto* each : { &first, &second }) {
            each->SetInstance("X");
            each->Create(window, 1);
            each->SelectTradeViewSet(CQotBucketWnd::StockSet);
        }
    }
    ~BucketWnd() override
    {
        first.DestroyWindow();
        second.DestroyWindow();
        GetTradeLayoutMgr().GetViewSets().Reset();
        std::filesystem::remove_all(folder.Std());
    }

    static std::vector<CString> Captions(CQotBucketWnd& buckets)
    {
        std::vector<CString> captions;
        for (int i = 0; i < buckets.GetTabs().GetItemCount(); ++i)
            captions.push_back(buckets.GetTabCaption(i));
        return captions;
    }
    static CRowsPage& PageOf(CQotBucketWnd& buckets)
    {
        return dynamic_cast<CRowsPage&>(*buckets.GetTabs().GetShownPage());
    }
    LRESULT Hand(std::vector<COrder>& orders)
    {
        COrderArray list;
        ListOrders(orders, list);
        return first.SendMessage(
            WM_TRADE_ACTION, static_cast<WPARAM>(ActionAddListToBucket), reinterpret_cast<LPARAM>(&list));
    }
    void Command(UINT id) { first.SendMessage(WM_COMMAND, id); }
    void NameNext(const char* name)
    {
        modal.OnNext([=](CWnd& dialog) {
            dialog.SetDlgItemText(1121, name);
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
    }

    CManagerWnd manager;
    CBucketOrderMgr& store = *manager.GetFeatures().Find<IOrderBucketsFeature>()->GetBucketOrderMgr();
    CString folder;
    CQotBucketWnd first, second;
};

using Names = std::vector<CString>;

}

TEST_F(BucketWnd, OrdersGoToTheBucketOfTheirMarketOrNotAtAll)
{
    std::vector orders { Make("2330.TW"), Make("2317.TW", GX_BS_SELL) };
    EXPECT_TRUE(Hand(orders));
    EXPECT_EQ(PageOf(first).rows, (Names { "X_0_1", "X_0_2" }));
    EXPECT_EQ(PageOf(second).rows, PageOf(first).rows);
    EXPECT_EQ(PageOf(second).bucket, PageOf(first).bucket);

    std::vector faulty { Make("2330.TW"), Make("2330.TW") };
    faulty[1].price = 1; // below the day's limit
    modal.AnswerNext(IDNO);
    EXPECT_FALSE(Hand(faulty));
    EXPECT_EQ(PageOf(first).rows.size(), 2u);

    std::vector mixed { Make("2888.TW"), Make("TXFR1.TW") };
    EXPECT_TRUE(Hand(mixed));
    EXPECT_EQ(first.GetTradeViewSet(), CQotBucketWnd::FutOptSet);
    EXPECT_EQ(PageOf(first).rows, (Names { "X_1_1" }));
    EXPECT_EQ(PageOf(second).rows.size(), 3u);
    EXPECT_EQ(CountOrders(), 0);
}

TEST_F(BucketWnd, AllWindowsOfAnOwnerShowTheSameBuckets)
{
    enum : UINT { Add = 25156, Delete, Rename, Reorder };
    EXPECT_EQ(Captions(second), (Names { "box1", "box2", "box3" }));
    NameNext("new");
    Command(Add);
    EXPECT_EQ(first.GetTabs().GetCurSel(), 3);
    NameNext("box1"); // taken
    modal.AnswerNext(IDOK);
    Command(Rename);
    NameNext("last");
    Command(Rename);
    modal.OnNext([](CWnd& dialog) {
        dynamic_cast<CListBox&>(*dialog.GetDlgItem(1225)).SetCurSel(1);
        dialog.SendMessage(WM_COMMAND, 1102);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    Command(Reorder);
    EXPECT_EQ(Captions(first), (Names { "box1", "box3", "box2", "last" }));
    EXPECT_EQ(first.GetTabCaption(first.GetTabs().GetCurSel()), "last");
    EXPECT_EQ(Captions(second), Captions(first));

    second.GetTabs().Select(3);
    modal.AnswerNext(IDOK);
    Command(Delete);
    EXPECT_EQ(Captions(second), (Names { "box1", "box3", "box2" }));
    EXPECT_EQ(PageOf(second).bucket, PageOf(first).bucket);

    first.GetTabs().Select(1);
    first.SaveGroup();
    first.SelectTradeViewSet(CQotBucketWnd::StockSet);
    EXPECT_EQ(first.GetTabs().GetCurSel(), 1);
}

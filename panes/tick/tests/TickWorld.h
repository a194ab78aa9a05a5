/*
 * Runs tick children in a real window without the pane that would normally hold them. A test shows
 * a child on a symbol, then moves the market and the clock, and checks either what the child asked
 * of its host or how it is painted. Data notifications arrive at the host's window, update the
 * symbol's key in the pool and then go on to the child with the result. Settings and pool belong
 * to the host, so child and test work on the same ones. Resizing and comparing pictures need a
 * child that has been shown first.
 */
#pragma once

#include "libs/market/Calendar.h"
#include "libs/market/DataSets.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/StockKeyPool.h"
#include "pages/pane/tests/PageWorld.h"
#include "panes/tick/TickChildWnd.h"
#include "panes/tick/TickModeData.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"

// Shows one child over its whole area and writes down what the child asks of it.
class TestTickHost : public CWnd, public ITickHost {
public:
    CTickModeData* GetTickModeData() override { return &settings; }
    // Looked up afresh by the current symbol, so it follows each change in the settings; null is
    // possible, and callers here test for it.
    CStockKey* GetStockKey() override { return pool.GetPoolStockKey(settings.GetSymbolID()); }
    CStockkeyPoolMgr& GetKeyPool() override { return pool; }
    bool IsHostReady() const override { return true; }
    CPaneWnd* GetHostPane() override { return nullptr; }
    bool IsChildTypeAvailable() override { return isAvailable; }
    bool PutOffRepaint() override { return false; }
    void NotifyPageChanged(int level) override { changeLevel = level; }
    void ScrollChildren(int tickIndex) override { scrolledTo = tickIndex; }
    bool OnChildKey(UINT) override { return false; }
    void LinkSymbolToPage(const CString& symbol, bool, bool) override { asked.push_back("link " + symbol); }
    void OpenSymbolPage(const CString& symbol) override { asked.push_back("open " + symbol); }
    void TrackSymbolMenu(const CString& symbol, CPoint) override { asked.push_back("menu " + symbol); }
    void SetActiveToolChild(CTickChildWnd* target) override { toolChild = target; }
    void OnChildShowWindow(CTickChildWnd*, bool) override { }
    void EndToolModeOfTarget() override { asked.push_back("end tool"); }

    CTickModeData settings;
    CStockkeyPoolMgr pool;
    // Declared after settings and pool, hence destroyed before them.
    std::unique_ptr<CTickChildWnd> child;
    bool isAvailable = true;
    // CloseChild resets none of these records; a test that shows a second child still finds what
    // the first one left.
    int changeLevel = 0;
    // -1 tells "never asked" from a request for index 0.
    int scrolledTo = -1;
    CTickChildWnd* toolChild = nullptr;
    std::vector<CString> asked;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_RW_NOTIFY)
            return CWnd::WindowProc(message, wParam, lParam);
        // Without a key or a shown child the notification is dropped whole: the key isn't updated
        // either.
        if (auto* key = GetStockKey(); key && child && child->IsChildShown()) {
            auto notify = DataNotify::FromMessage(wParam, lParam);
            // The key takes in the data while the arguments are evaluated, so the child already
            // sees the new state.
            child->OnRwDataNotify(notify, key->OnRwSDataNotify(notify) != 0);
        }
        return 0;
    }
};

// Tick children on the demo market. Market and clock stand still until a test moves them.
class TickWorld : public PageWorld {
public:
    TickWorld()
    {
        RwConnect(RwRealTime);
        host.settings.Normalize();
    }
    // Runs before members and base class go, while the hub can still be told.
    ~TickWorld() { CloseChild(); }

    // In place of the one before. Change host.settings first.
    template <class Child> Child& ShowChild(const CString& symbol, CSize size = { 640, 400 })
    {
        return static_cast<Child&>(ShowChild(std::make_unique<Child>(), symbol, size));
    }
    // Takes ownership; the reference returned is good until the next ShowChild or CloseChild.
    CTickChildWnd& ShowChild(std::unique_ptr<CTickChildWnd> child, const CString& symbol, CSize size = { 640, 400 })
    {
        CloseChild();
        host.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(CPoint(), size), &frame, 1);
        hub->AddNotifyWnd(host);
        // Before host.child is set, so that SetSymbol skips ChangeSymbol and the child is created
        // with its key already filled.
        SetSymbol(symbol);
        host.child = std::move(child);
        host.child->SetParentPane(&host);
        host.child->CreateChild(&host, 0);
        host.child->ShowChild(true);
        Resize(size);
        return *host.child;
    }
    void CloseChild()
    {
        // Nothing shown yet, or closed already.
        if (!host.GetSafeHwnd())
            return;
        // Notifications stop first. The child's object outlives its window, which goes down with
        // the host's, and the keys go last.
        hub->RemoveNotifyWnd(host);
        host.DestroyWindow();
        host.child.reset();
        host.pool.ClearPoolStockKey();
    }
    void SetSymbol(const CString& symbol)
    {
        // Read before SetActiveSymbol replaces it.
        auto previous = host.settings.GetSymbolID();
        host.settings.SetActiveSymbol(symbol, TRUE);
        // Deleting comes first so that choosing the same symbol again still ends with its key
        // added.
        host.pool.DelPoolStockKey(previous);
        host.pool.AddPoolStockKey(symbol);
        if (auto* key = host.GetStockKey()) {
            key->UpdateQuote();
            key->UpdateTick(market::SetTrades);
            key->UpdateTick(market::SetMinutes);
        }
        for (int kind : { CBenchList::Relative, CBenchList::Absolute })
            host.settings.GetBenchmarkList(kind)->Refresh(host.GetStockKey(), true);
        // Told only now, when key and benchmarks are those of the new symbol.
        if (host.child)
            host.child->ChangeSymbol();
        app.Pump();
    }
    void Resize(CSize size)
    {
        host.MoveWindow(CRect(CPoint(), size));
        // The host lays out nothing by itself, so the child has to be sized separately.
        host.child->MoveWindow(CRect(CPoint(), size));
        app.Pump();
    }
    // Only while the pool holds the symbol's key, thus not after CloseChild.
    CStockKey& Key() { return *host.GetStockKey(); }

    static market::DemoMarket& Market() { return TestMarket(); }
    // Trades happen, and timers tick.
    void Advance(int milliseconds)
    {
        // 1200 ms become steps of 500, 500 and 200. In each the market moves first, so timers that
        // fire find that step's trades.
        constexpr int Step = 500;
        for (; milliseconds > 0; milliseconds -= Step) {
            Market().Advance(std::min(milliseconds, Step));
            clock.Advance(app, std::min(milliseconds, Step), Step);
        }
    }
    // To that time of the market's present date, an earlier one too.
    void Seek(int hhmmss)
    {
        Market().Seek(market::DateOf(Market().Now()), hhmmss);
        // However far the market jumps, timers get a single step of 500 ms.
        clock.Advance(app, 500, 500);
    }

    // What was scrolled and patched has to look like a fresh painting.
    void ExpectUpToDate(const CString& what)
    {
        // Paints what is still pending, so that the first picture holds the patched state;
        // Invalidate then forces the whole area anew.
        app.Pump();
        auto patched = TakePicture(*host.child);
        host.child->Invalidate();
        app.Pump();
        auto fresh = TakePicture(*host.child);
        CRect client;
        host.child->GetClientRect(&client);
        // Stops at the first row that differs. The assertion leaves only this method, and the
        // calling test runs on.
        for (int y = 0; y < client.bottom; ++y)
            ASSERT_TRUE(std::equal(fresh->Row(y), fresh->Row(y) + client.right, patched->Row(y)))
                << what << ", line " << y;
    }

    // For a look: only when the variable PICTURES names a folder.
    static void SavePictureOf(CWnd& window, const CString& name)
    {
        if (auto* folder = std::getenv("PICTURES"))
            SavePicture(window, CString(folder) + "/" + name + ".png");
    }

    // Declared before host, so it is still there while host is destroyed.
    TestClock clock;
    TestTickHost host;
};

/*
 * Measures how long a mouse move waits while trades pour in. A second thread posts trades into the
 * service's queue; the hub fetches the notifications in short slices and sends each to the lists,
 * which invalidate just the cells whose values changed. The main thread serves messages and
 * injects one move at a time, and the hub notes how long each took to arrive. Service, hub and
 * lists must be set up and connected before the storm starts, and the storm must be joined before
 * its counters go.
 */
#include "demo/testing/TestMarket.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKeyPool.h"
#include "libs/quotes/tests/TickStorm.h"
#include "platform/backend/inject.h"
#include "platform/base/clock.h"
#include "platform/testing/app.h"

#include "platform/win/loop.h"

#include <benchmark/benchmark.h>
#include <thread>

// The layers together under more trades than any exchange has: quotes flow through the service, a hub and sixteen lists
// of forty rows, while a hand moves the mouse. What counts is that the hand feels nothing.
namespace {

constexpr int Lists = 16;
constexpr int Rows = 40;
constexpr int Fields[] = { 2, 49, 50, 48, 78, 79, 51, 52, 8, 9 };
constexpr int RowHeight = 18;
constexpr int ColumnWidth = 62;
constexpr int ListWidth = ColumnWidth * static_cast<int>(std::size(Fields));

// One list of quotes. A notification updates the pool, then the cells of its row are compared with
// what was last shown, and painting fetches the texts afresh from the keys.
class CQuoteList : public CWnd {
public:
    void Show(const std::vector<CString>& symbols)
    {
        for (auto& id : symbols) {
            m_pool.AddPoolStockKey(id);
            auto* key = m_pool.GetPoolStockKey(id);
            // Each id should come once: a second row for it would take over the entry, and the
            // first would no longer be marked.
            m_rows[key->GetSymbolNo()] = static_cast<int>(m_keys.size());
            m_keys.push_back(key);
        }
        m_shown.resize(m_keys.size() * std::size(Fields));
    }

    LRESULT OnQuote(WPARAM kind, LPARAM payload)
    {
        auto notify = DataNotify::FromMessage(kind, payload);
        // The pool has to take in the notification first, since the cells are compared with the
        // values in its keys.
        if (!m_pool.DoRwSDataNotify(notify) || !notify.GetSymbolID())
            return 0;
        auto row = m_rows.find(stock_source::Find(notify.GetSymbolID()));
        if (row != m_rows.end())
            MarkChangedCells(row->second);
        return 1;
    }

    void OnPaint()
    {
        CPaintDC dc(this);
        CRect clip;
        dc.GetClipBox(clip);
        CContextObjHandler<CFont> font(&dc, &m_font);
        dc.SetBkMode(TRANSPARENT);
        // Draws just the cells that the clip touches. For a clip from 20 to 40 that is row 1, as
        // 20 / 18 = 1, and row 2, which starts at 36; row 3 starts at 54 and is left out.
        for (int row = clip.top / RowHeight; row * RowHeight < clip.bottom && row < std::ssize(m_keys); ++row) {
            for (int column = clip.left / ColumnWidth; column * ColumnWidth < clip.right && column < std::ssize(Fields);
                ++column)
                DrawCell(dc, row, column);
        }
    }

    static inline int s_cells = 0;

    DECLARE_MESSAGE_MAP()

private:
    static CRect CellRect(int row, int column)
    {
        return { CPoint(column * ColumnWidth, row * RowHeight), CSize(ColumnWidth, RowHeight) };
    }

    // Column 0 is skipped: it is painted with the list but never invalidated by a quote. Comparing
    // before invalidating keeps a trade that changes one field from repainting the whole row.
    void MarkChangedCells(int row)
    {
        auto* key = m_keys[row];
        for (int column = 1; column < std::ssize(Fields); ++column) {
            auto& shown = m_shown[row * std::size(Fields) + column];
            if (auto value = key->GetField(Fields[column]); value != shown) {
                shown = value;
                InvalidateRect(CellRect(row, column), FALSE);
            }
        }
    }

    void DrawCell(CDC& dc, int row, int column)
    {
        ++s_cells;
        auto rect = CellRect(row, column);
        dc.FillSolidRect(rect, RGB(0, 0, 0));
        auto* key = m_keys[row];
        CString text;
        key->GetFieldString(Fields[column], text);
        // The sign of field 78 colors the whole row but for its first column; zero counts as not
        // above and gets the second color.
        auto change = key->GetField(78);
        dc.SetTextColor(column == 0 ? RGB(255, 255, 255) : change > 0 ? RGB(255, 64, 64) : RGB(64, 255, 64));
        dc.DrawText(text, rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | (column == 0 ? DT_LEFT : DT_RIGHT));
    }

    CStockkeyPoolMgr m_pool;
    std::vector<CStockKey*> m_keys;
    std::unordered_map<market::SymbolNo, int> m_rows;
    // Row after row, one value for each field: row 2, column 3 lies at 2 * 10 + 3 = 23.
    std::vector<int> m_shown;
    CFont m_font { "Arial", 14 };
};

BEGIN_MESSAGE_MAP(CQuoteList, CWnd)
ON_WM_PAINT()
ON_MESSAGE(WM_RW_NOTIFY, OnQuote)
END_MESSAGE_MAP()

// The manager and the hub in one: takes notifications for a few milliseconds, then lets input and paints have their
// turn.
class CHub : public CWnd {
public:
    // Not owned: UnderStorm keeps the lists and adds each one after its window was made.
    std::vector<CQuoteList*> lists;
    std::atomic<std::int64_t> moved = 0; // when the hand moved, 0 = its last move has arrived
    std::int64_t longestWait = 0;
    int moves = 0;
    int notices = 0;

private:
    LRESULT OnWaiting(WPARAM, LPARAM)
    {
        constexpr std::int64_t SliceMicroseconds = 8000;
        alignas(8) char buffer[RwMaxPayload];
        // Times are in microseconds. The end is tested after a notification was passed on, so each
        // slice gets at least one done and may run over by the time that one takes.
        auto end = GetSteadyTime() + SliceMicroseconds;
        for (int kind = 0; RwGetNotify(&kind, buffer, sizeof buffer) > 0;) {
            ++notices;
            // SendMessage returns when the list is done, so the one buffer can be filled again for
            // the next notification.
            for (auto* list : lists)
                list->SendMessage(WM_RW_NOTIFY, static_cast<WPARAM>(kind), reinterpret_cast<LPARAM>(buffer));
            if (GetSteadyTime() > end) {
                // More may be waiting, so the hub calls itself again through the queue, behind the
                // messages that are there already. When the loop ends by itself, nothing is left
                // and no message is needed.
                PostMessage(WM_RW_NOTIFY, RwDataWaiting);
                break;
            }
        }
        return 0;
    }

    BOOL PreTranslateMessage(MSG* message) override
    {
        if (message->message == WM_MOUSEMOVE) {
            // Taking the time and clearing it in one step counts a move once and lets the main
            // loop send the next. A move that the benchmark didn't send finds 0 and isn't counted.
            if (auto since = moved.exchange(0)) {
                longestWait = std::max(longestWait, GetSteadyTime() - since);
                ++moves;
            }
        }
        return CWnd::PreTranslateMessage(message);
    }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CHub, CWnd)
ON_MESSAGE(WM_RW_NOTIFY, OnWaiting)
END_MESSAGE_MAP()

void UnderStorm(benchmark::State& state)
{
    constexpr int Seconds = 5, Subscribed = 2000, Trades = 100'000;
    TestApp app;
    HoldTestMarket({ .time = 100000 });
    RwInitData("");

    CHub hub;
    hub.CreateEx(0, AfxRegisterWndClass(0), "storm", WS_POPUP | WS_VISIBLE,
        CRect(0, 0, 4 * ListWidth, 4 * Rows * RowHeight), nullptr, 0);
    auto ids = GetMostTraded(Subscribed);
    std::vector<std::unique_ptr<CQuoteList>> lists;
    for (int i = 0; i < Lists; ++i) {
        auto& list = lists.emplace_back(std::make_unique<CQuoteList>());
        list->Show({ ids.begin() + i * Rows, ids.begin() + (i + 1) * Rows });
        list->Create(AfxRegisterWndClass(0), "", WS_CHILD | WS_VISIBLE,
            CRect(CPoint(i % 4 * ListWidth, i / 4 * Rows * RowHeight), CSize(ListWidth, Rows * RowHeight)), &hub,
            static_cast<UINT>(i + 1));
        hub.lists.push_back(list.get());
    }
    auto& service = DataService::Get();
    auto& queue = service.Queue();
    RwSetNotifyWnd(hub);
    RwConnect(RwRealTime);
    RwServerOK();
    app.Pump();

    for (auto _ : state) {
        std::atomic<bool> isOver = false;
        std::atomic<int> sent = 0;
        auto start = GetSteadyTime();
        std::vector<market::SymbolNo> numbers;
        for (auto& id : ids)
            numbers.push_back(stock_source::Find(id));
        // The market moves on while its trades rain down.
        std::thread storm([&] {
            while (!isOver) {
                // The number due since the start, not since the last round: after 20 ms it is
                // 20,000 * 100,000 / 1,000,000 = 2000. A round that comes late therefore catches
                // up. The inner loop also watches isOver, so that a long backlog can't delay the
                // join.
                auto due = static_cast<int>((GetSteadyTime() - start) * Trades / 1'000'000);
                TestMarket().Advance(50);
                for (; sent < due && !isOver; ++sent) {
                    market::Notice trade { .kind = market::NoticeTick,
                        .symbol = numbers[sent % numbers.size()],
                        .moment = service.Market().Now(),
                        .sets = market::SetBit(1) };
                    queue.Post(trade);
                }
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        });
        // Forgets the cells that were painted while the windows opened.
        CQuoteList::s_cells = 0;
        std::int64_t lastMove = 0;
        for (int x = 0; GetSteadyTime() < start + Seconds * 1'000'000LL;) {
            // At most one move is under way, and at least 10 ms lie between two. The time is
            // stored before the mouse is injected, so that the hub finds it when the move arrives.
            if (GetSteadyTime() - lastMove > 10'000 && hub.moved == 0) {
                hub.moved = lastMove = GetSteadyTime();
                InjectMouse(hub, DisplayEvents::MouseKind::Move, 0, 0, CPoint(100 + ++x % 500, 100));
            }
            MSG message;
            if (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
                ServeMessage(message);
        }
        // The thread uses locals of this round by reference, so it has to end before they do; sent
        // is final only after the join.
        isOver = true;
        storm.join();
        state.counters["trades/s"] = sent.load() / Seconds;
        state.counters["notified/s"] = hub.notices / Seconds;
        state.counters["cells/s"] = CQuoteList::s_cells / Seconds;
        state.counters["moves"] = hub.moves;
        state.counters["longest wait ms"] = static_cast<double>(hub.longestWait) / 1000;
        state.counters["waiting"] = static_cast<double>(queue.Size());
    }
    RwDisconnect(RwRealTime);
    RwFiniData();
    // Destroying the hub's window takes the lists' windows with it while their objects still
    // exist.
    hub.DestroyWindow();
}
// One iteration, because the hub's counts aren't reset between rounds and the round sets its own
// length of five seconds.
BENCHMARK(UnderStorm)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();

}

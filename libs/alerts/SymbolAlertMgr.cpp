/*
 * Marks the symbols that have alerts with a dot in the registered windows, and shows an inspector
 * with their alerts while the mouse is on a dot. News of hits comes in on the data centre's
 * thread, is gathered in m_changed under m_lock and crosses to the user-interface thread by a
 * posted message and a timer. There TellWindows repaints the windows concerned and refreshes the
 * inspector. The windows and the shown inspector are kept without a lock, so they belong to the
 * user-interface thread alone. The data object has to outlive the manager, whose destructor still
 * calls it.
 */
#include "libs/alerts/SymbolAlertMgr.h"

#include "libs/alerts/SymbolAlertData.h"

#include <map>
#include <mutex>
#include <set>

namespace {

constexpr COLORREF MarkColor = RGB(255, 160, 0);
constexpr int MarkSize = 7;
constexpr UINT WM_HITSCHANGED = WM_USER + 1;
constexpr UINT_PTR HideTimer = 1, TellTimer = 2;
constexpr UINT HideMs = 300, TellMs = 200;

// Its window brings the data centre's news to the user-interface thread.
class SymbolAlertMgr : public CWnd, public IWVSymbolAlertMgr, private IWVSymbolAlertDataEvent {
public:
    explicit SymbolAlertMgr(IWVSymbolAlertData* data)
        : m_data(data)
    {
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        // The window must exist by now, since a hit may be posted to it as soon as the listener is
        // known.
        m_data->AddListener(this);
    }
    ~SymbolAlertMgr() override
    {
        // Comes before DestroyWindow: the call waits for a callback that runs, so afterwards no
        // other thread posts to the window.
        m_data->RemoveListener(this);
        DestroyWindow();
    }

    void Register(
        HWND window, const SymbolAlertMarks& marks, int, IWVSymbolAlertInspector* inspector, CQOToolTip*, int) override
    {
        m_windows[window] = { marks, inspector };
    }

    int Update(HWND window, const SymbolAlertMarks& marks, int, int) override
    {
        // Marks are stored only for a registered window, but the answer is about the given marks
        // in either case.
        if (auto found = m_windows.find(window); found != m_windows.end())
            found->second.marks = marks;
        return std::ranges::any_of(marks, [this](auto& mark) { return HasAlerts(mark); });
    }

    int Draw(HWND, CDC* dc, const SymbolAlertMarks& marks, int) override
    {
        int drawn = 0;
        // Draws the marks it is given, while FindMark searches the stored ones; a dot answers the
        // mouse only where both agree.
        for (auto& mark : marks) {
            if (!HasAlerts(mark))
                continue;
            auto centre = mark.rect.CenterPoint();
            // GDI leaves out the right and bottom edge, hence the + 1: a centre at 10 gives 7 to
            // 14, which fills the seven pixels 7 to 13.
            CRect dot(centre.x - MarkSize / 2, centre.y - MarkSize / 2, centre.x + MarkSize / 2 + 1,
                centre.y + MarkSize / 2 + 1);
            CBrush brush(MarkColor);
            CPen pen(PS_SOLID, 1, MarkColor);
            CContextObjHandler<CPen> usesPen(dc, &pen);
            CContextObjHandler<CBrush> usesBrush(dc, &brush);
            dc->Ellipse(dot);
            ++drawn;
        }
        return drawn;
    }

    void Remove(HWND window, const CString& symbol) override
    {
        auto found = m_windows.find(window);
        if (found == m_windows.end())
            return;
        if (symbol.IsEmpty())
            m_windows.erase(found);
        else
            std::erase_if(found->second.marks, [&symbol](auto& mark) { return mark.symbol == symbol; });
    }

    // A click keeps the inspector until the user closes it.
    void OnMouse(int isClick, HWND window, CPoint point, int) override
    {
        auto* mark = FindMark(window, point);
        if (!mark)
            return OnMouseLeave(window);
        // FindMark has found the window, so the index adds no entry here.
        auto* inspector = m_windows[window].inspector;
        if (!inspector)
            return;
        // On the same mark nothing is moved or loaded again. A click pins, and a later move leaves
        // the pin as it is.
        if (m_shown.inspector == inspector && m_shown.symbol == mark->symbol) {
            m_shown.isPinned |= isClick != 0;
            return;
        }
        CPoint corner(mark->rect.left, mark->rect.bottom);
        if (auto* owner = CWnd::FromHandle(window))
            owner->ClientToScreen(&corner);
        m_shown = { window, inspector, mark->symbol, isClick != 0 };
        inspector->SetSymbol(mark->symbol);
        inspector->SetPosition(corner);
        inspector->ShowInspector(1);
    }

    // Not at once: the pointer may be on its way to the scroll bar.
    void OnMouseLeave(HWND window) override
    {
        // Setting a timer that runs starts it anew. OnTimer then looks where the pointer is, so
        // coming back to the mark in time needs no KillTimer.
        if (m_shown.window == window && !m_shown.isPinned)
            SetTimer(HideTimer, HideMs);
    }

    void OnColorChanged(HWND) override { }
    void SetFont(CFont*, HWND) override { }

    void GetAlerts(IWVSymbolAlertInspector* inspector, int first, int count, std::vector<SymbolAlert>& alerts) override
    {
        auto hits = m_data->GetHits(inspector->GetSymbol());
        // Both ends are clipped to the list: with 4 hits, first 2 and count 5 give the hits 2 and
        // 3. The results are appended to what alerts already holds.
        for (int i = std::max(first, 0); i < std::min<int>(first + count, std::ssize(hits)); ++i) {
            auto& hit = *hits[i];
            alerts.push_back({ hit.alertName.IsEmpty() ? hit.message : hit.alertName, hit.triggerTime, hit.source });
        }
    }
    int GetAlertCount(IWVSymbolAlertInspector* inspector) override
    {
        return m_data->GetTriggerCount(inspector->GetSymbol());
    }
    void RemoveInspector(IWVSymbolAlertInspector* inspector) override
    {
        // Both places that keep the pointer let go of it, so the inspector may be destroyed
        // afterwards. The marks stay and are still drawn.
        OnInspectorHidden(inspector);
        for (auto& [window, entry] : m_windows) {
            if (entry.inspector == inspector)
                entry.inspector = nullptr;
        }
    }
    void OnInspectorHidden(IWVSymbolAlertInspector* inspector) override
    {
        // Without this OnMouse would take the inspector for still shown and not open it again on
        // the same mark.
        if (m_shown.inspector == inspector)
            m_shown = {};
    }

private:
    // Stands in m_changed for all symbols at once.
    static constexpr const char* EachSymbol = "";

    struct Entry {
        SymbolAlertMarks marks;
        IWVSymbolAlertInspector* inspector = nullptr;
    };
    struct Shown {
        HWND window = nullptr; // whose mark it belongs to
        IWVSymbolAlertInspector* inspector = nullptr;
        CString symbol;
        bool isPinned = false;
    };

    int OnAlertHit(AlertHit hit) override { return AnnounceChange(hit->symbol); }
    int OnRebuild(const AlertHits&) override { return AnnounceChange(EachSymbol); }
    int OnReset() override { return AnnounceChange(EachSymbol); }

    int AnnounceChange(const CString& symbol)
    {
        std::lock_guard guard(m_lock);
        // Only the change that finds the set empty posts a message; those that follow are taken
        // along by the TellWindows already due.
        bool isDue = !m_changed.empty();
        m_changed.insert(symbol);
        return isDue || PostMessage(WM_HITSCHANGED);
    }

    // An opening may bring hundreds of hits, which the windows hear of together.
    LRESULT OnHitsChanged(WPARAM, LPARAM)
    {
        // While the timer runs the set isn't empty and nothing more is posted, so a steady flow of
        // hits can't put the timer off.
        SetTimer(TellTimer, TellMs);
        return 0;
    }

    // A name gives way to its mark, so more than the mark's place changes.
    void TellWindows()
    {
        std::set<CString, IgnoresCase> changed;
        {
            // The lock is held for the swap only, so the data centre's thread needn't wait for the
            // windows. The next change finds an empty set and posts again.
            std::lock_guard guard(m_lock);
            std::swap(changed, m_changed);
        }
        auto isChanged = [&](auto& shown) { return changed.contains(EachSymbol) || changed.contains(shown.symbol); };
        for (auto& [handle, entry] : m_windows) {
            // Gives null for a handle without a lasting CWnd, and such a window is passed over.
            auto* window = CWnd::FromHandlePermanent(handle);
            if (window && std::ranges::any_of(entry.marks, isChanged))
                window->Invalidate(FALSE);
        }
        if (m_shown.inspector && isChanged(m_shown))
            m_shown.inspector->Refresh();
    }

    bool HasAlerts(const SymbolAlertMark& mark) { return m_data->GetTriggerCount(mark.symbol) > 0; }

    const SymbolAlertMark* FindMark(HWND window, CPoint point)
    {
        auto entry = m_windows.find(window);
        if (entry == m_windows.end())
            return nullptr;
        auto& marks = entry->second.marks;
        // A mark without alerts isn't drawn and so doesn't react to the mouse either. The pointer
        // returned leads into the stored marks and holds until these are replaced.
        auto found
            = std::ranges::find_if(marks, [&](auto& mark) { return mark.rect.PtInRect(point) && HasAlerts(mark); });
        return found == marks.end() ? nullptr : &*found;
    }

    bool IsMouseOverShown()
    {
        CPoint cursor;
        GetCursorPos(&cursor);
        // Stays empty if the inspector is no CWnd or has no parent; an empty rectangle contains no
        // point, and the mark decides alone.
        CRect place;
        auto* inspector = dynamic_cast<CWnd*>(m_shown.inspector);
        if (inspector && inspector->GetParent())
            inspector->GetParent()->GetWindowRect(place);
        if (place.PtInRect(cursor))
            return true;
        auto* owner = CWnd::FromHandle(m_shown.window);
        if (!owner)
            return false;
        owner->ScreenToClient(&cursor);
        auto* mark = FindMark(m_shown.window, cursor);
        return mark && mark->symbol == m_shown.symbol;
    }

    void OnTimer(UINT_PTR id)
    {
        if (id == TellTimer) {
            KillTimer(id);
            return TellWindows();
        }
        // The timer keeps running while the pointer is over the inspector's parent or the mark, so
        // this is asked every 300 ms.
        if (m_shown.inspector && !m_shown.isPinned && IsMouseOverShown())
            return; // asks again
        KillTimer(HideTimer);
        // m_shown is cleared before the inspector is hidden, so an OnInspectorHidden that follows
        // finds nothing left to do.
        if (m_shown.inspector && !m_shown.isPinned)
            std::exchange(m_shown, {}).inspector->ShowInspector(0);
    }

    IWVSymbolAlertData* m_data;
    std::map<HWND, Entry> m_windows;
    Shown m_shown;
    std::mutex m_lock;
    std::set<CString, IgnoresCase> m_changed; // whose hits the windows have yet to hear of

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(SymbolAlertMgr, CWnd)
ON_MESSAGE(WM_HITSCHANGED, OnHitsChanged)
ON_WM_TIMER()
END_MESSAGE_MAP()

std::unique_ptr<SymbolAlertMgr> s_manager;

}

int InitWVSymbolAlertMgr(IWVSymbolAlertData* data)
{
    // A second call keeps the manager that exists and ignores its data.
    if (!s_manager && data)
        s_manager = std::make_unique<SymbolAlertMgr>(data);
    return s_manager != nullptr;
}

void FiniWVSymbolAlertMgr()
{
    s_manager.reset();
}
IWVSymbolAlertMgr* GetIWVSymbolAlertMgr()
{
    return s_manager.get();
}

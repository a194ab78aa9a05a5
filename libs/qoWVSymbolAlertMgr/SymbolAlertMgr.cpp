/*
 * Draws a dot on symbols with triggered alerts and opens a window's inspector while the mouse is
 * over such a mark. Windows hand in their marks through Register and Update, Draw paints from the
 * marks passed to it, and OnMouse and OnMouseLeave show and hide the inspector, whose rows come
 * from GetAlerts. News of hits is posted to the manager's own window, and its handler invalidates
 * the registered windows. The alert data must outlive the manager, whose destructor still calls
 * it.
 */
#include "libs/qoWVSymbolAlertMgr/SymbolAlertMgr.h"

#include "libs/WVSymbolAlertData/SymbolAlertData.h"

#include <map>

namespace {

constexpr COLORREF MarkColour = RGB(255, 160, 0);
constexpr int MarkSize = 7;
constexpr UINT WM_HITSCHANGED = WM_USER + 1;

// Its window brings the data centre's news to the user-interface thread.
class SymbolAlertMgr : public CWnd, public IWVSymbolAlertMgr, private IWVSymbolAlertDataEvent {
public:
    explicit SymbolAlertMgr(IWVSymbolAlertData* data)
        : m_data(data)
    {
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        // Listening starts only once the window exists, because the news is posted to it. The
        // destructor goes the other way round.
        m_data->AddListener(this);
    }
    ~SymbolAlertMgr() override
    {
        m_data->RemoveListener(this);
        DestroyWindow();
    }

    void Register(
        HWND window, const SymbolAlertMarks& marks, int, IWVSymbolAlertInspector* inspector, CQOToolTip*, int) override
    {
        // Registering a window again replaces its whole entry, so the symbol noted as shown is
        // forgotten too.
        m_windows[window] = { marks, inspector };
    }

    int Update(HWND window, const SymbolAlertMarks& marks, int, int) override
    {
        // Marks of a window that isn't registered aren't kept, but the result still tells whether
        // one of them has alerts.
        if (auto found = m_windows.find(window); found != m_windows.end())
            found->second.marks = marks;
        return std::ranges::any_of(marks, [this](auto& mark) { return HasAlerts(mark); });
    }

    int Draw(HWND, CDC* dc, const SymbolAlertMarks& marks, int) override
    {
        int drawn = 0;
        for (auto& mark : marks) {
            if (!HasAlerts(mark))
                continue;
            auto centre = mark.rect.CenterPoint();
            // Right and bottom edges are exclusive, hence the + 1. For a centre at 10 the dot runs
            // from 7 to 14, which is 7 pixels with 10 in the middle.
            CRect dot(centre.x - MarkSize / 2, centre.y - MarkSize / 2, centre.x + MarkSize / 2 + 1,
                centre.y + MarkSize / 2 + 1);
            CBrush brush(MarkColour);
            CPen pen(PS_SOLID, 1, MarkColour);
            // Declared after the pen and brush, so these are destroyed first, while both objects
            // still exist.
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
        // An empty symbol stands for the whole window.
        if (symbol.IsEmpty())
            m_windows.erase(found);
        else
            std::erase_if(found->second.marks, [&symbol](auto& mark) { return mark.symbol == symbol; });
    }

    void OnMouse(int, HWND window, CPoint point, int) override
    {
        auto found = m_windows.find(window);
        if (found == m_windows.end() || !found->second.inspector)
            return;
        auto& [marks, inspector, shown] = found->second;
        // A mark without alerts isn't hit, so moving onto one hides the inspector just as empty
        // space does.
        auto mark = std::ranges::find_if(
            marks, [&](auto& candidate) { return candidate.rect.PtInRect(point) && HasAlerts(candidate); });
        if (mark == marks.end()) {
            Hide(found->second);
            return;
        }
        // Moves within the same mark leave the inspector as it is, without another refresh.
        if (shown == mark->symbol)
            return;
        shown = mark->symbol;
        // The inspector is placed at the mark's lower left corner, turned from client into screen
        // coordinates.
        CPoint corner(mark->rect.left, mark->rect.bottom);
        if (auto* owner = CWnd::FromHandle(window))
            owner->ClientToScreen(&corner);
        inspector->SetSymbol(shown);
        inspector->SetPosition(corner);
        inspector->ShowInspector(1);
        inspector->Refresh();
    }

    void OnMouseLeave(HWND window) override
    {
        if (auto found = m_windows.find(window); found != m_windows.end())
            Hide(found->second);
    }

    void OnColorChanged(HWND) override { }
    void SetFont(CFont*, HWND) override { }

    void GetAlerts(IWVSymbolAlertInspector* inspector, int first, int count, std::vector<SymbolAlert>& alerts) override
    {
        auto hits = m_data->GetHits(inspector->GetSymbol());
        // The range is clamped at both ends: with 5 hits, first 3 and count 10 give rows 3 and 4.
        for (int i = std::max(first, 0); i < std::min<int>(first + count, std::ssize(hits)); ++i) {
            auto& hit = *hits[static_cast<std::size_t>(i)];
            alerts.push_back({ hit.alertName.IsEmpty() ? hit.message : hit.alertName, hit.triggerTime, hit.source });
        }
    }
    int GetAlertCount(IWVSymbolAlertInspector* inspector) override
    {
        return m_data->GetTriggerCount(inspector->GetSymbol());
    }
    void RemoveInspector(IWVSymbolAlertInspector* inspector) override
    {
        // The entries stay and keep their marks; without the pointer, OnMouse and Hide do nothing
        // for them.
        for (auto& [window, entry] : m_windows) {
            if (entry.inspector == inspector)
                entry.inspector = nullptr;
        }
    }
    void OnInspectorHidden(IWVSymbolAlertInspector* inspector) override
    {
        // With the symbol forgotten, the next mouse move over the same mark opens the inspector
        // again.
        for (auto& [window, entry] : m_windows) {
            if (entry.inspector == inspector)
                entry.shown.Empty();
        }
    }

private:
    struct Entry {
        SymbolAlertMarks marks;
        IWVSymbolAlertInspector* inspector = nullptr;
        CString shown; // symbol in the inspector
    };

    // The hit itself isn't passed on, since Draw asks the data for the current counts when the
    // windows repaint.
    int OnAlertHit(AlertHit) override { return PostMessage(WM_HITSCHANGED); }
    int OnRebuild(const AlertHits&) override { return PostMessage(WM_HITSCHANGED); }
    int OnReset() override { return PostMessage(WM_HITSCHANGED); }

    // A name gives way to its mark, so more than the mark's place changes.
    LRESULT OnHitsChanged(WPARAM, LPARAM)
    {
        for (auto& [handle, entry] : m_windows) {
            // A handle without a permanent CWnd gives null, so a window that was destroyed without
            // Remove is skipped.
            if (auto* window = CWnd::FromHandlePermanent(handle))
                window->Invalidate(FALSE);
        }
        return 0;
    }

    bool HasAlerts(const SymbolAlertMark& mark) { return m_data->GetTriggerCount(mark.symbol) > 0; }

    static void Hide(Entry& entry)
    {
        if (entry.shown.IsEmpty() || !entry.inspector)
            return;
        // Cleared before the call, so that an inspector which reports back through
        // OnInspectorHidden finds the entry already settled.
        entry.shown.Empty();
        entry.inspector->ShowInspector(0);
    }

    IWVSymbolAlertData* m_data;
    std::map<HWND, Entry> m_windows;

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(SymbolAlertMgr, CWnd)
ON_MESSAGE(WM_HITSCHANGED, OnHitsChanged)
END_MESSAGE_MAP()

std::unique_ptr<SymbolAlertMgr> s_manager;

}

int InitWVSymbolAlertMgr(IWVSymbolAlertData* data, IWVApp*)
{
    // A second call keeps the first manager and its data and still reports success. Without data
    // there is no manager, and the result is 0.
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

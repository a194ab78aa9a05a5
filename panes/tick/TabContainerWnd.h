#pragma once

#include "panes/tick/TickChildWnd.h"
#include "ui/ZuvaroTabCtrl.h"

// Up to four tick children in one place, with tabs below them. Only the chosen one exists for the page: it alone hears
// of symbol, data and fonts, and a chart among them takes the drawing tools.
class CTabContainerWnd : public CTickNoToolChildWnd {
public:
    DECLARE_DYNCREATE(CTabContainerWnd)

    static constexpr std::size_t MostChildren = 4;

    // Before there is a window. Null and 0 for what isn't used.
    void SetChildClasses(const std::array<CRuntimeClass*, MostChildren>& classes) { m_classes = classes; }
    void SetTabTitles(const std::array<UINT, MostChildren>& titles) { m_titles = titles; }
    void SetActiveChild(int index); // the nearest one that there is
    // Whether its tab stands there. The chosen one gives way to the next.
    void OfferChild(int index, bool isOffered);

    int GetActiveChild() const { return m_current; }
    CTickChildWnd* GetShownChild() const { return m_children[m_current].get(); }
    CTickChildWnd* GetChartChild() const; // null when no chart shows

    void OnShowChild(bool isShown) override;
    void OnPaneActivate(bool isActive) override;
    void OnSymbolChange() override;
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnReload() override;
    void OnFontChange() override;
    void OnColorChange() override;
    void OnModeDataChanged() override;
    void OnScroll(int tickIndex) override;
    void OnCycleTimer() override;
    void OnRepaintTimer() override;
    void OnDraw(CDC* dc) override;
    void Print(CDC* dc, int scale) override;
    CTickChildWnd* GetToolTargetChild() override { return GetChartChild(); }
    void OnToolStateChanged(bool isToolTarget) override;

protected:
    void OnSize(UINT type, int width, int height);
    void OnDestroy();
    void OnTabChanged();
    DECLARE_MESSAGE_MAP()

private:
    bool HasChild(int index) const;
    void MakeTabStrip();
    void FillTabStrip();
    void ApplyTabLooks();
    void LayoutChildren();
    void MakeShownChild();
    void DestroyChildren();
    template <class Visit> void WithShownChild(Visit visit) const
    {
        if (auto* child = GetShownChild(); child && child->GetSafeHwnd())
            visit(*child);
    }

    std::array<CRuntimeClass*, MostChildren> m_classes {};
    std::array<UINT, MostChildren> m_titles {};
    std::array<std::unique_ptr<CTickChildWnd>, MostChildren> m_children;
    std::vector<int> m_tabs; // the child of each tab
    CZuvaroTabCtrl m_tabStrip;
    std::array<bool, MostChildren> m_isWithheld {};
    int m_current = 0;
};

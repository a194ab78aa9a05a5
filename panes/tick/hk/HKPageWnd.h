#pragma once

#include "pages/pane/PaneWnd.h"
#include "panes/tick/hk/HKPageLayout.h"
#include "panes/tick/TickHost.h"
#include "panes/tick/TickHostKey.h"
#include "panes/tick/TickModeData.h"

class CHKModuleViewWnd;
class CTickIndexWnd;

// One Hong Kong symbol in ten cells at once, below a line with its name and two indexes. It is a part of its view,
// which may stand inside a tick page: then that page has the menus, the drawing tools and the other panes.
class CHKPageWnd : public CPaneWnd, public ITickHost {
public:
    DECLARE_DYNCREATE(CHKPageWnd)

    CHKPageWnd();
    ~CHKPageWnd() override;

    void AttachModuleView(CHKModuleViewWnd* view) { m_moduleView = view; }
    void SetSymbol(const CString& symbol);
    void Reload();
    bool IsPageShown() const; // the symbol is one that it can show
    void TakeHostSettings(CTickModeData& host); // fonts and reference symbols
    void OnFontsChanged();

    HKSubPages GetSubPages() const;
    void SetSubPages(HKSubPages subPages) { m_subPages = std::move(subPages); } // before Initialize
    CTickChildWnd* GetCell(HKCell cell) const { return m_cells[cell].get(); } // null: the program has none

    // CPaneWnd
    void Initialize() override;
    void Activate(bool isShown) override;
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    bool GetSymbolID(CString& symbol) override;
    bool HandleKeyText(const CString& code) override;
    CWnd* GetToolTarget() override;
    BOOL PreTranslateMessage(MSG* message) override { return CWnd::PreTranslateMessage(message); }

    // ITickHost
    CTickModeData* GetTickModeData() override { return &m_settings; }
    CStockKey* GetStockKey() override { return m_stockKey; }
    CStockkeyPoolMgr& GetKeyPool() override { return m_stockKey.GetPool(); }
    bool IsHostReady() const override { return IsInitialized(); }
    CPaneWnd* GetHostPane() override;
    bool IsChildTypeAvailable() override { return true; }
    bool PutOffRepaint() override;
    void NotifyPageChanged(int level) override;
    void ScrollChildren(int tickIndex) override;
    bool OnChildKey(UINT key) override;
    void LinkSymbolToPage(const CString& symbol, bool opens, bool follows) override;
    void OpenSymbolPage(const CString& symbol) override;
    void TrackSymbolMenu(const CString& symbol, CPoint onScreen) override;
    void SetActiveToolChild(CTickChildWnd* child) override;
    void OnChildShowWindow(CTickChildWnd* child, bool isShown) override;
    void EndToolModeOfTarget() override;

protected:
    void PostNcDestroy() override { }
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnRwDataNotify(const DataNotify& notify) override;

    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnTimer(UINT_PTR id);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnContextMenu(CWnd* window, CPoint point);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM record);
    LRESULT OnShowTool(WPARAM tool, LPARAM shows);
    LRESULT OnColorSetChanged(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    enum Timer : UINT_PTR { CycleTimer = 173, RepaintTimer = 174 };
    enum Strip : std::size_t { IndexStrip, IndustryStrip, StripCount };

    void MakeChildren();
    void ShowSymbol();
    void ShowChildren(bool isShown);
    void LayoutChildren();
    void DrawTitle(CDC& dc);
    void SetTitleHot(bool isHot);
    CTickChildWnd* GetHostTab() const; // of the tick page around it; null in a document of its own
    ITickHost* GetOuterHost() const;
    void ForEachChild(auto visit) const
    {
        for (auto& strip : m_strips) {
            if (strip)
                visit(*strip);
        }
        for (auto& cell : m_cells) {
            if (cell)
                visit(*cell);
        }
    }

    CHKModuleViewWnd* m_moduleView = nullptr;
    CTickModeData m_settings;
    TickHostKey m_stockKey;
    HKSubPages m_subPages;
    std::array<std::unique_ptr<CTickChildWnd>, StripCount> m_strips;
    std::array<std::unique_ptr<CTickChildWnd>, HKCellCount> m_cells;
    CTickChildWnd* m_toolChild = nullptr; // only to compare
    CRect m_header;
    CRect m_titleRect;
    bool m_isTitleHot = false;
};

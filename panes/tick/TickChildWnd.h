#pragma once

#include "libs/quotes/DataNotify.h"
#include "pages/pane/ToolPaneBase.h"
#include "panes/tick/TickHost.h"

class CColorSet;
class CFontRef;
class CHyperlinkStatic;

// Something that a tick page shows of its symbol. A child overrides OnDraw and the notices that matter to it; one that
// overrides no notice repaints at each. Only shown children hear of anything: OnShowChild(true) is the time to catch up
// with symbol, data and font. Without a host all answers are neutral.
class CTickChildWnd : public CToolPaneBase, public DataReceiver {
public:
    DECLARE_DYNCREATE(CTickChildWnd)

    CTickChildWnd();
    ~CTickChildWnd() override;

    // ---- What a host, or a child that holds children, does with it
    void SetParentPane(CWnd* pane) { m_pOwnerPane = pane; } // before there is a window
    void SetChildType(int type) { m_childType = type; }
    bool CreateChild(CWnd* parent, int index); // once; its control id is index + 1
    void ShowChild(bool isShown); // the window, and OnShowChild
    void ChangeSymbol(); // OnSymbolChange
    void ActivateChild(bool isActive); // its pane comes to the front or leaves it: OnPaneActivate

    // ---- What each kind may answer in its own way
    virtual bool IsSymbolSupported() { return true; } // also asked before there is a window
    virtual void OnShowChild(bool isShown);
    virtual void OnPaneActivate(bool isActive) { OnShowChild(isActive); }
    virtual void OnSymbolChange() { Repaint(); }
    // Every notification of the quote service. Dispatch(notify) sorts it into the handlers of DataReceiver.
    virtual void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol);
    virtual void OnReload();
    virtual void OnFontChange() { Repaint(); }
    virtual void OnColorChange() { Repaint(); } // hidden children too
    virtual void OnModeDataChanged() { Repaint(); } // a chart option, the indicator or a benchmark
    virtual void OnOptionChanged(int option) { } // 1 live, 0 paused
    virtual void OnPaneShow() { Repaint(); }
    virtual void OnScroll(int tickIndex) { } // a chart beside it points at that tick

    // WM_PAINT runs these three in turn. Nothing is erased.
    virtual void OnPreDraw(CDC* dc) { }
    virtual void OnDraw(CDC* dc) { }
    virtual void OnPostDraw(CDC* dc) { }
    virtual void DrawBackground(CDC* dc);
    virtual void Print(CDC* dc, int scale) { OnDraw(dc); } // all of it, into a foreign context

    UINT GetToolPaneKind() const override { return PaneKindTickChild; }
    virtual bool IsToolEnabled() const { return false; } // charts take drawing tools
    virtual CTickChildWnd* GetToolTargetChild() { return this; } // one that holds a chart gives that
    virtual bool IsMouseOver() const { return false; }
    virtual void OnToolStateChanged(bool isToolTarget) { }

    // ---- Its surroundings
    int GetChildType() const { return m_childType; }
    bool IsChildShown() const { return m_isChildShown; }
    CWnd* GetParentPane() const;
    CWnd* GetTickPane() const; // the nearest host around it
    ITickHost* GetTickHost() const { return dynamic_cast<ITickHost*>(GetTickPane()); }
    bool IsPaneInitialized() const;
    virtual CTickModeData* GetModeData() const;
    virtual CStockKey* GetStockKey() const;
    CColorSet* GetColorSet() const;
    COLORREF GetColor(int id) const;
    CFontRef* GetFontRef(int kind, bool isSmaller = false) const; // by FontKind; null without settings
    CDC* GetMemDC(int width, int height) const; // shared by all panes; may be null
    void NotifyPageChanged(int level = 1); // it has changed a stored setting
    bool IsChildTypeAvailable() const;
    bool IsEntitlementLimited() const; // the user gets the symbol only after its close

    // The symbol's data set keeps coming until the child is hidden or the symbol changes, whatever its siblings do.
    // Gives the number of records; read them through GetStockKey.
    int Subscribe(int set);
    void Unsubscribe(int set);
    // For new data: put off while a splitter is dragged.
    void Repaint(const RECT* area = nullptr);

    // ---- Measuring and drawing
    int GetFontHeight(CDC* dc, int kind, bool isSmaller = false, bool plusOne = false) const; // -1 without settings
    int GetTextWidth(CDC* dc, int kind, const CString& text, bool isSmaller = false) const;
    int GetTextWidthCached(CDC* dc, int kind, const CString& text, bool isSmaller = false) const;
    static void DrawTextOut(CDC* dc, const CString& text, int x, int y, const CRect& clip, CFontRef* font,
        COLORREF color, COLORREF background, UINT options = 0);
    void DrawNotice(CDC* dc, const CString& text); // in place of the content
    // True: the notice stands in place of the content. OnDraw asks them first.
    virtual bool DrawUnsupportedNotice(CDC* dc);
    virtual bool DrawRealtimeNotice(CDC* dc, CStockKey* key);

    // What the layouts of a page reserve for the quote panel and the trade list of this symbol.
    virtual int GetPreferredHeight(CDC* dc) const;
    int GetTimeTextWidth(CDC* dc) const;
    int GetTypeTextWidth(CDC* dc) const;
    int GetHeaderHeight(CDC* dc) const;

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    bool DrawEntitlementNotice(CDC* dc, CStockKey& key, const CString& subject); // false: the user gets today's data
    void RemoveCompanionLink();
    // A page inside a tab of another leaves the tools to the outer one. False: there is no page.
    bool EndPageToolMode() const;
    void DrawOpenFrame(CDC* dc, const CRect& rect) const; // without its bottom edge

    int OnCreate(const CREATESTRUCT* create);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnSysColorChange() { Repaint(); }

private:
    void DrawCompanionNotice(CDC* dc, const CString& text);
    LRESULT OnLinkClicked(WPARAM, LPARAM);

    CWnd* m_pOwnerPane = nullptr;
    CColorSet* m_pColorSet = nullptr;
    int m_childType = 0;
    bool m_isChildShown = false;
    std::unique_ptr<CStockKey> m_subscriber; // a handle of its own on the host's symbol
    std::unique_ptr<CHyperlinkStatic> m_pUSJump;

    DECLARE_MESSAGE_MAP()
};

// A table or strip: a click on it ends what a drawing tool is doing on the chart beside it.
class CTickNoToolChildWnd : public CTickChildWnd {
public:
    DECLARE_DYNCREATE(CTickNoToolChildWnd)

    bool IgnoresToolSync() const override { return true; }
    // The Hong Kong page calls them every 5 seconds, and twice a second.
    virtual void OnCycleTimer() { }
    virtual void OnRepaintTimer() { }

protected:
    void OnLButtonDown(UINT flags, CPoint point);

    DECLARE_MESSAGE_MAP()
};

// Where the symbol's inner and outer volume come from: market::SetTrades, SetSideValues for indexes, or 0.
int GetTickKind(const CStockKey* key);
inline bool IsTickSymbolType(const CStockKey* key)
{
    return GetTickKind(key) != 0;
}
int GetSymbolAttrV1(int attribute, const CStockKey* key); // -1: none
bool IsDelayedHongKongStock(const CStockKey* key); // the user may see neither its trades nor its depth

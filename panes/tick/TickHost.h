#pragma once

#include "platform/afx.h"

class CPaneWnd;
class CStockKey;
class CStockkeyPoolMgr;
class CTickChildWnd;
class CTickModeData;

// A window that shows tick children, as they see it: the tick page, or one that imitates it.
class ITickHost {
public:
    virtual CTickModeData* GetTickModeData() = 0;
    virtual CStockKey* GetStockKey() = 0; // null without a symbol; valid until the children hear OnSymbolChange
    virtual CStockkeyPoolMgr& GetKeyPool() = 0;
    virtual bool IsHostReady() const = 0; // started, and not closing
    virtual CPaneWnd* GetHostPane() = 0; // null outside of pages

    // False: the symbol has nothing to show for the chosen tab, and the child says so instead.
    virtual bool IsChildTypeAvailable() = 0;
    // True while a splitter is dragged; the host repaints its children afterwards.
    virtual bool PutOffRepaint() = 0;
    // A child has changed a stored setting: 1 of its content, 2 of its looks.
    virtual void NotifyPageChanged(int level) = 0;
    // A chart points at that tick; the tables scroll to it.
    virtual void ScrollChildren(int tickIndex) = 0;
    virtual bool OnChildKey(UINT key) = 0; // from a child that holds the focus; true: taken

    // Other symbols that a child lists
    virtual void LinkSymbolToPage(const CString& symbol, bool opens, bool follows) = 0;
    virtual void OpenSymbolPage(const CString& symbol) = 0; // on a double click
    virtual void TrackSymbolMenu(const CString& symbol, CPoint onScreen) = 0;

    // Drawing tools
    virtual void SetActiveToolChild(CTickChildWnd* child) = 0;
    virtual void OnChildShowWindow(CTickChildWnd* child, bool isShown) = 0;
    virtual void EndToolModeOfTarget() = 0;

protected:
    ~ITickHost() = default;
};

// One outside of pages: nothing around it shows other symbols, stores settings or draws.
class LoneTickHost : public ITickHost {
public:
    CPaneWnd* GetHostPane() override { return nullptr; }
    bool IsChildTypeAvailable() override { return true; }
    bool PutOffRepaint() override { return false; }
    void NotifyPageChanged(int) override { }
    void ScrollChildren(int) override { }
    bool OnChildKey(UINT) override { return false; }
    void LinkSymbolToPage(const CString&, bool, bool) override { }
    void TrackSymbolMenu(const CString&, CPoint) override { }
    void SetActiveToolChild(CTickChildWnd*) override { }
    void OnChildShowWindow(CTickChildWnd*, bool) override { }
    void EndToolModeOfTarget() override { }

protected:
    ~LoneTickHost() = default;
};

// A host whose prices go to another order form than the main frame's usual one.
class IOrderFormHost {
public:
    // False: that field of the quote makes no order. When it `onlyAsks`, the cursor shows that it would.
    virtual bool FillOrderFromQuote(CStockKey& quote, int field, bool onlyAsks) = 0;

protected:
    ~IOrderFormHost() = default;
};

#pragma once

#include "alerts/monitor/trades/MatchBuffers.h"
#include "libs/quotes/DataNotify.h"
#include "platform/afx.h"

class CFontRef;
class CGrid;
class RIRPaneWnd;

// What a monitor pane shows: its trades in tables, as a ticker, or the alerts. The pane makes one for its settings and
// another when they ask for it.
class IWVRTMonitortUI {
public:
    virtual ~IWVRTMonitortUI() = default;

    // Makes its windows as children of the pane, with the pane's settings, list and colors.
    virtual bool Create(RIRPaneWnd& pane) = 0;
    virtual void Layout(const CRect& client, const CRect& title) = 0; // it stands below the title
    virtual void ApplyFieldSettings() = 0; // fonts, or which columns there are
    virtual void OnColorChange() = 0;
    virtual void DrawTitle(CDC& dc, const CRect& title, CFontRef& font) = 0;

    virtual void SetSpeed(int level) { } // of a ticker
    virtual void SetHold(bool isHeld) { } // nothing moves while a menu of the pane is open
    virtual void SetShown(bool isShown) { } // its tab
    virtual std::vector<CString> GetSymbols() const = 0; // those on the screen, each once
    // Its trades, the oldest first, for the view that takes its place.
    virtual std::vector<MatchGridItem> TakeTrades() { return {}; }
    virtual void ShowTrades(const std::vector<MatchGridItem>& trades) { }
    virtual void OnQuoteNotify(const DataNotify& notify) { }
    virtual void OnLoginNotify(WPARAM kind, LPARAM payload) { }
};

// The grid of alerts. The pane scrolls its rows and columns, and passes on the commands of its buttons.
class IAlertView : public IWVRTMonitortUI {
public:
    virtual CGrid& GetGrid() = 0;
    virtual int GetRowCount() const = 0; // of the shown tab, in the shown order
    virtual int GetArrivedCount() const = 0; // rows by time that ever came above the others of the tab
    virtual void SetFirstRow(int row) = 0;
    virtual void SetOrder(int order) = 0; // a MonitorOrder, which the settings have already
    virtual void OnTabChange() = 0; // of its strip, AlertTabStrip
    virtual void FitColumn(int column) = 0; // to its widest text; -1: all columns
    virtual void SortBy(int column) = 0; // its heading was clicked
    virtual bool ChooseSources() = 0; // true: the user has changed them
    virtual void DrawSourceLabel(CDC& dc, const CRect& rect, CFontRef& font, bool isHot) = 0;
};

// Controls that stand in the pane and send it these as commands.
enum MonitorControl : UINT {
    AlertTabStrip = 8426,
    AlertsByTime = 9292,
    AlertsBySymbol = 9293,
};

// Posted to the pane by the grid of alerts: its data begin anew, and so does the view.
constexpr UINT WM_ALERTS_RESET = WM_USER + 0x27d;

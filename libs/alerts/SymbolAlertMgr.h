#pragma once

#include "libs/alerts/AlertHit.h"
#include "platform/afx.h"

class CQOToolTip;
class IWVApp;
class IWVSymbolAlertData;

// The small window of a main frame that lists the alerts of a symbol.
class IWVSymbolAlertInspector {
public:
    virtual void Refresh() = 0;
    virtual void RefreshAndRepaint() = 0;
    virtual void SetPosition(CPoint screen) = 0;
    virtual void ShowInspector(int isShown) = 0;
    virtual void ClearAlerts() = 0;
    virtual void SetSymbol(const CString& symbol) = 0;
    virtual CString GetSymbol() = 0;
    virtual void SetUserValue(int value) = 0;
    virtual int GetUserValue() = 0;

protected:
    ~IWVSymbolAlertInspector() = default;
};

// A place beside a symbol's name where a mark shows that it has alerts; client coordinates.
struct SymbolAlertMark {
    CString symbol;
    CRect rect;
    int value1 = 0;
    int value2 = 0;
};
using SymbolAlertMarks = std::vector<SymbolAlertMark>;

struct SymbolAlert {
    CString condition;
    int time = 0; // hhmmss
    CString source;
};

// Draws the marks and leads the inspector along with the mouse. User-interface thread; windows are known by their
// handle until they remove "".
class IWVSymbolAlertMgr {
public:
    virtual void Register(HWND window, const SymbolAlertMarks& marks, int, IWVSymbolAlertInspector* inspector,
        CQOToolTip* toolTip = nullptr, int tab = 0)
        = 0;
    virtual int Update(HWND window, const SymbolAlertMarks& marks, int = 1, int tab = 0)
        = 0; // does any symbol have alerts?
    virtual int Draw(HWND window, CDC* dc, const SymbolAlertMarks& marks, int = 0) = 0; // was anything drawn?
    virtual void Remove(HWND window, const CString& symbol) = 0;
    virtual void OnMouse(int isClick, HWND window, CPoint point, int tab = 0) = 0;
    virtual void OnMouseLeave(HWND window) = 0;
    virtual void OnColorChanged(HWND window) = 0;
    virtual void SetFont(CFont* font, HWND window) = 0;

    // For the inspector; 0 = the newest
    virtual void GetAlerts(IWVSymbolAlertInspector* inspector, int first, int count, std::vector<SymbolAlert>& alerts)
        = 0;
    virtual int GetAlertCount(IWVSymbolAlertInspector* inspector) = 0;
    virtual void RemoveInspector(IWVSymbolAlertInspector* inspector) = 0;
    virtual void OnInspectorHidden(IWVSymbolAlertInspector* inspector) = 0;

    void Register(HWND window, const SymbolAlertMark& mark, int flag, IWVSymbolAlertInspector* inspector)
    {
        Register(window, SymbolAlertMarks { mark }, flag, inspector);
    }
    int Update(HWND window, const SymbolAlertMark& mark) { return Update(window, SymbolAlertMarks { mark }); }
    int Draw(HWND window, CDC* dc, const SymbolAlertMark& mark) { return Draw(window, dc, SymbolAlertMarks { mark }); }

protected:
    ~IWVSymbolAlertMgr() = default;
};

int InitWVSymbolAlertMgr(IWVSymbolAlertData* data);
void FiniWVSymbolAlertMgr();
IWVSymbolAlertMgr* GetIWVSymbolAlertMgr(); // null before and after: no marks

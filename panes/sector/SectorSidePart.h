#pragma once

#include "libs/quotes/DataNotify.h"
#include "platform/afx.h"

class CStockKey;

// A window at the right of the sector table. The pane makes it by its class name, which has to be a registered runtime
// class, places it and tells it what happens. It reads settings and groups from the pane, its parent.
class SectorSidePart {
public:
    virtual ~SectorSidePart() = default;

    virtual CWnd& GetWindow() = 0;
    virtual BOOL CreatePart(CWnd* pane, UINT id) = 0; // a visible child of zero size

    virtual void Start() = 0; // settings and groups are there; again after the pane was reloaded
    virtual void OnPaneActivate(bool isShown) = 0;
    virtual void OnSettingsChanged() = 0; // any but the font
    virtual void OnFontChange() = 0;
    virtual void OnColorChange() = 0;
    virtual void OnMarketChanged() = 0;
    virtual void OnSourceChanged() = 0; // another group is selected in the table
    virtual void ReloadData() = 0;
    // Those of the quote service that the pane gets. What registers with the symbol hub itself ignores them.
    virtual void OnDataNotify(const DataNotify& notify) = 0;
    virtual void SelectSymbol(const CString& symbol) = 0;
    virtual CStockKey* GetSelectedKey() = 0; // null none
    virtual void PaintTo(CDC& dc, int scale) = 0; // at its place in the pane
};

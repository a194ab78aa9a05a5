#pragma once

#include "platform/toolkit/bars/ToolBar.h"
#include "shell/AppValues.h"

class CMiniTradeQuoteTab;

// A window of quotes outside of pages, in the colors of the first main frame. It may have a tool bar at its top.
class CMiniTradeBaseWnd : public CWnd, public IColorSetOwner {
public:
    DECLARE_DYNAMIC(CMiniTradeBaseWnd)

    CColorSet* GetOwnColorSet() override;
    virtual void ApplyFontSize(int size) = 0;

protected:
    enum Command : UINT {
        SearchSymbol = 25270,
        SymbolBox,
        SwitchSymbol,
        Synchronize,
        LargerFont = 25275,
        SmallerFont,
        EditSymbols = 25278,
        EditColumns,
        ListBox = 25284,
        FitColumns,
    };

    // The mini trade window around it; null in others.
    CMiniTradeQuoteTab* GetQuoteTab() const;
    virtual void LayOut(CRect area) = 0; // below the tool bar
    void Rearrange();

    bool LoadBar(UINT id);
    CXTPToolBar& GetBar() { return m_bar; }
    void StepFontSize(int size, bool isLarger);

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    DECLARE_MESSAGE_MAP()

private:
    CXTPToolBar m_bar;
};

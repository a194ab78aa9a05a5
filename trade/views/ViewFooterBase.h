#pragma once

#include "libs/orders/forms/ViewBase.h"
#include "libs/web/HtmlMessageWnd.h"

class CListCtrl;

// A trade page with the broker's footer along its lower edge.
class CViewStrategyBaseFooter : public CViewBase {
public:
    DECLARE_DYNCREATE(CViewStrategyBaseFooter)

    explicit CViewStrategyBaseFooter(UINT templateId = 400);

    void OnInitialUpdate() override; // ends with EnableDeal

protected:
    void CreateFooter(int footerId);
    BOOL SetFooterHtml(const char* html); // FALSE without a footer
    BOOL SetFooterUrl(const char* address);
    int GetFooterWndHeight() const { return m_footer.m_hWnd ? m_footerHeight : 0; }
    CRect GetAreaAboveFooter() const;

    // Places the page's windows; after each change of its size or its footer.
    virtual void LayOut(CRect area) { }
    // From below: a list of at most three rows, then the main window, which keeps its top. Either may be null.
    void LayoutFooterArea(CRect area, CWnd* main, CListCtrl* list, int listContentWidth);
    static CRect DockBottomList(CRect area, CListCtrl* list, int contentWidth, int maxRows); // what is left
    void LayOutPage();
    virtual void PaintBackground(CDC& dc, const CRect& area);

    // For the notification of a click on a grid's header.
    void OnCheckAllHeaderClick(NMHDR* header);
    virtual int GetCheckAllColumn() const { return -1; }

    int OnCreate(CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    BOOL OnEraseBkgnd(CDC* dc);
    DECLARE_MESSAGE_MAP()

private:
    CHtmlMessageWnd m_footer;
    int m_footerHeight = 0;
    bool m_areAllChecked = false;
};

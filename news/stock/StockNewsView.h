#pragma once

#include "news/list/NewsGrid.h"
#include "news/model/NewsArray.h"
#include "ui/table/RowScrollBar.h"

class CRSSNewsCage;

// The news about one stock in a number of days, as a list inside another pane. A click opens one in the frame's window
// for news.
class CStockNewsView : public CWnd, public INewsListOwner {
public:
    void ShowPeriod(const CString& symbol, int endDate, int days); // often with what it shows already
    void Reload(); // asks the services again
    void UpdateLook(); // fonts or colors of the pane have changed
    void HandleKey(UINT key);
    void Draw(CDC& dc);

    const CNewsArray* GetNews() const override { return m_news.get(); }
    CFontRef* GetNewsFont() const override; // that of the pane around it

protected:
    int OnCreate(const CREATESTRUCT* create);
    DECLARE_MESSAGE_MAP()

private:
    void Query();
    void Arrange();
    void OpenSelected();

    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnKeyDown(UINT key, UINT, UINT) { HandleKey(key); }
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    LRESULT OnDataNotify(WPARAM kind, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnHeadlines(WPARAM, LPARAM);
    LRESULT OnTextArrived(WPARAM symbolKey, LPARAM key);

    const CFontRef* m_shownFont = nullptr; // to be compared only
    CString m_symbol;
    int m_endDate = 0;
    int m_days = 0;
    bool m_isBehind = false; // there was news while it was hidden
    std::unique_ptr<CNewsArray> m_news;
    std::shared_ptr<CRSSNewsCage> m_cage;
    CNewsGrid m_grid { *this };
    CRowScrollBar m_scrollBar;
};

#pragma once

#include "libs/web/HtmlCtrl.h"
#include "news/text/NewsArticle.h"

class CColorSet;
class CFontRef;

// Shows a news: links to the stocks that it is about, and below them its text. The text stays a plain one, whatever the
// feed sends: no scripts, no pictures, no addresses of our own sites.
class CNewsTextView : public CWnd {
public:
    struct Events {
        std::function<void()> onActivated; // clicked, or given the focus
        std::function<void(const CString& symbol)> onStock, onStockMenu; // a left and a right click
    };

    explicit CNewsTextView(Events events)
        : m_events(std::move(events))
    {
    }

    using CWnd::Create;
    BOOL Create(CWnd* parent, UINT id);
    void SetLook(const CColorSet& colors, CFontRef* font);
    void Show(NewsArticle news);
    void Clear() { Show({}); }

    const NewsArticle& GetNews() const { return m_news; }
    CRect GetStockRect(int index) const { return m_stockRects.at(index); }
    CQOHtmlCtrl& GetText() { return m_text; }
    BOOL Print(const CString& header) { return m_text.IEDefaultPrint(header, "&b &d &t"); }
    void Draw(CDC& dc); // all of it, at the context's origin

private:
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnLButtonDown(UINT flags, CPoint point);
    void OnRButtonUp(UINT flags, CPoint point);
    void OnSetFocus(CWnd*) { m_text.SetFocusToDocument(); }
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    LRESULT OnTextActivated(WPARAM, LPARAM);
    void Arrange();
    void DrawStocks(CDC& dc) const;
    int HitTest(CPoint point) const; // -1: no stock

    Events m_events;
    NewsArticle m_news;
    CQOHtmlCtrl m_text;
    CFontRef* m_font = nullptr;
    COLORREF m_back = RGB(255, 255, 255), m_plain = 0, m_link = 0;
    std::vector<CRect> m_stockRects;

    DECLARE_MESSAGE_MAP()
};

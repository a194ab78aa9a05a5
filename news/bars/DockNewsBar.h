/*
 * Declares the docked headline bar, which is at once a control bar and the owner that its grid
 * asks for news and font. The window messages drive the private methods, while the frame uses only
 * creation, settings and layout. Creation comes first, since ApplySettings works on the grid's
 * window.
 */
#pragma once

#include "news/bars/NewsBarModeData.h"
#include "news/list/NewsGrid.h"
#include "news/model/NewsArray.h"
#include "platform/doc/bars.h"
#include "ui/table/RowScrollBar.h"

class CRSSNewsCage;

// The newest headlines at the bottom of a main frame. It reads none while it is hidden.
class CDockNewsBar : public CControlBar, private INewsListOwner {
public:
    DECLARE_DYNAMIC(CDockNewsBar)

    ~CDockNewsBar() override;

    bool CreateBar(CFrameWnd& frame); // hidden
    void ApplySettings(const CNewsBarModeData& settings);

    CSize CalcDynamicLayout(int length, DWORD mode) override;
    // CControlBar leaves this one pure, and the bar has no command controls to update.
    void OnUpdateCmdUI(CFrameWnd*, BOOL) override { }

private:
    enum Control : UINT { Grid = 9075, ScrollBar = 9074 };
    // Limits the query and the insertion of single headlines alike.
    static constexpr int MostNews = 10;

    // The grid holds no list of its own. It gets null until the first query has succeeded.
    const CNewsArray* GetNews() const override { return m_news.get(); }
    CFontRef* GetNewsFont() const override { return m_settings.GetFontRef(FontText); }

    bool ShowsChosenNews() const { return m_settings.values.ContentType == CNewsModeData::ChosenNews; }
    CNewsCriteria GetCriteria() const;
    void Subscribe();
    void ReloadNews(); // begins at the newest
    void QueryNews();
    void OnNewsChanged();
    void Arrange();
    // To be called after each move of the cursor or view, as the scroll bar does not follow by
    // itself.
    void ShowPosition() { m_scrollBar.ShowView(m_grid.GetCursor().GetView()); }
    void OpenSelected();

    void OnDestroy();
    void OnShowWindow(BOOL isShown, UINT status);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    // OnPaint fills the whole client area, so erasing first would only flicker.
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    // The focus lies on the bar, so the grid has to be told how to look.
    void OnSetFocus(CWnd*) { m_grid.SetFocusLook(true); }
    void OnKillFocus(CWnd*) { m_grid.SetFocusLook(false); }
    void OnContextMenu(CWnd* window, CPoint screen);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    LRESULT OnDataNotify(WPARAM kind, LPARAM payload);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnHeadlines(WPARAM, LPARAM);
    LRESULT OnTextArrived(WPARAM symbolKey, LPARAM key);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

    CNewsBarModeData m_settings;
    // Shared with the news arrays that QueryNews hands it to.
    std::shared_ptr<CRSSNewsCage> m_cage;
    std::unique_ptr<CNewsArray> m_news;
    // Declared after the settings and the list that it reads through its owner, so it is destroyed
    // before them.
    CNewsGrid m_grid { *this };
    CRowScrollBar m_scrollBar;
};

#pragma once

#include "news/list/NewsGrid.h"
#include "news/model/NewsArray.h"
#include "news/pane/NewsSplitWnd.h"
#include "pages/pane/PaneWnd.h"

class CNewsModeData;
class CRSSNewsCage;
class INewsTicker;
class CStockList;
struct NewsKey;

// The news pane: headlines in a table, with the text of one below it when the user wants that, or running by.
class CNewsPaneWnd : public CPaneWnd, public INewsListOwner {
public:
    DECLARE_DYNCREATE(CNewsPaneWnd)

    CNewsPaneWnd();
    ~CNewsPaneWnd() override;

    CString GetDefaultTitle(bool withSymbol) override;
    void Initialize() override;
    void OnSplitterTracking(bool isTracking) override;
    void OnOptionChanged(int isLive) override;
    void OnViewVisible(bool isVisible) override;
    void Activate(bool isShown) override;
    void Refresh() override;
    void OnModeDataChanged(CModeData* edited) override;
    bool IsPaneHotKey(const MSG* message) override;
    bool CopySelection() override;
    void ShowInspector(bool isActive) override;
    CStockList* GetListHolder() override { return m_watchList.get(); }
    void Paint(CDC* dc, int scale) override;
    void PrintAsDocument() override;

    // ---- For the windows inside it
    CNewsModeData* GetSettings() const; // null outside of a page
    const CNewsArray* GetNews() const override { return m_news.get(); }
    CFontRef* GetNewsFont() const override;
    void OpenSelected(); // a click
    void ToggleSelected(); // Enter: opens it, or closes the text that shows it already
    void FollowChoice(); // the user has moved to another headline
    void ChooseShown(); // the user reads the text: others that come leave it alone
    bool IsSelectedShown() const; // its text
    void HideText();
    void FocusText();
    void UpdateTextStrip(); // shows which part has the keyboard
    void ShowStock(const CString& symbol); // in the panes that follow this one, else on its own page
    void ShowContextMenu(CPoint point);
    void MarkChanged();

    const CNewsSplitWnd& GetParts() const { return m_split; }

protected:
    int OnRwDataNotify(const DataNotify& notify) override;

private:
    void LoadWatchList();
    void Subscribe(); // to the source that the user has chosen
    std::unique_ptr<CNewsArray> QueryNews() const;
    CNewsCriteria GetCriteria() const;
    void ReloadNews(); // other news: begins at the newest
    void UpdateNews(); // the same news, and newer ones
    void OnNewsChanged();
    void OnNewsText(const NewsKey& key);
    void RefreshWatchList();
    void ApplyDisplayType();
    void ApplyFont();
    void RunTicker();
    const CNewsItem* GetSelected() const; // null: none
    void ShowSelected(); // the text follows the selection, unless it is pinned
    void SetShowText(bool isShown);
    void ApplySettings(const CNewsModeData& edited);
    CString MakePrintedPage() const;

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* old);
    void OnContextMenu(CWnd* window, CPoint point) { ShowContextMenu(point); }
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnListChanged(WPARAM list, LPARAM);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    LRESULT OnProviderGiven(WPARAM code, LPARAM);
    LRESULT OnHeadlines(WPARAM, LPARAM);
    LRESULT OnTextArrived(WPARAM symbolKey, LPARAM key);
    void OnShowTitle();
    void OnUpdateShowTitle(CCmdUI* command);
    void OnSpeed(UINT id);
    void OnUpdateSpeed(CCmdUI* command);
    void OnFontSize(UINT id);
    void OnSettings();

    CNewsSplitWnd m_split { *this };
    std::unique_ptr<CWnd> m_tickerWnd;
    INewsTicker* m_ticker = nullptr; // the same; null in a program without tickers
    std::shared_ptr<CRSSNewsCage> m_cage;
    std::unique_ptr<CNewsArray> m_news;
    std::unique_ptr<CStockList> m_watchList;
    bool m_isLive = true, m_isViewVisible = true;

    DECLARE_MESSAGE_MAP()
};

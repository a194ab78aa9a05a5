#pragma once

#include "pages/PageViewWnd.h"
#include "panes/tick/split/SplitPageSetting.h"
#include "services/StockList.h"

class CTickPaneWnd;

// Shows a split page: a tick pane for each of several symbols of a list, which it pages through. The cells are made
// from the page's setting; the user doesn't arrange them.
class CSplitPageView : public CPageViewWnd {
public:
    DECLARE_DYNCREATE(CSplitPageView)

    const CSplitPageSetting& GetSetting() const { return m_setting; }
    bool IsNineGridPage() const { return m_setting.IsNineGrid(); }
    void ApplySetting(const CSplitPageSetting& setting); // makes the cells anew
    void MovePage(bool isForward);

    void OnInitialView() override;
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnContextMenu(CWnd* window, CPoint screen);
    LRESULT OnDataNotify(WPARAM kind, LPARAM payload);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnListChanged(WPARAM list, LPARAM sortText);

    bool UpdateCommand(CCmdUI& command) const;
    bool RunCommand(UINT id);
    void SwitchContent(int type);
    void OnFontSize(UINT id);
    void OnApplyDefaultFont();
    void OnSettings();
    void TakeFont(); // of the active pane
    void ShowInMiddle(int cell);
    void ChooseOverview(); // what the product in the middle has

    void SaveSetting();
    void RebuildStockList();
    bool HasCells() const;
    bool BuildCells();
    void FillCell(int cell) const;
    void AssignSymbols(bool keepsTyped = false); // those that the user has typed into a cell stay
    void FollowList(); // which has changed by itself
    CTickPaneWnd* GetTickPane(int cell) const; // null for the order entry
    int GetActiveIndex() const;

    CSplitPageSetting m_setting;
    std::unique_ptr<CStockList> m_list;
    std::map<int, CString> m_assigned; // by cell

    DECLARE_MESSAGE_MAP()
};

#pragma once

#include "libs/orders/forms/ViewBase.h"

// The page of the trade views that shows a report or a statement. Its view data is the market of the trade service
// times 100, plus the command.
class CViewQuery : public CViewBase {
public:
    DECLARE_DYNCREATE(CViewQuery)

    CViewQuery();

    void SetViewData(int data) override;
    void DoPropExchange(CXTPPropExchange* exchange) override; // TradeTypes: of securities, these alone
    void EnableDeal(const char* tsid, BOOL enable) override;
    void SetQueryData(COrder* order) override; // turns to its account

    CWnd* GetContent() const { return m_content.get(); } // null when the broker has no such table

private:
    bool SelectAccount(const CString& id, int kind);
    void CreateContent();
    void FitContent();
    void OnSize(UINT type, int width, int height);
    LRESULT OnColorsChanged(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

    std::vector<int> m_tradeTypes;
    std::unique_ptr<CWnd> m_content;
};

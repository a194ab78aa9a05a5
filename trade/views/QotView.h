#pragma once

#include "libs/orders/TradeSymbols.h"
#include "pages/View.h"
#include "trade/views/TradeHost.h"

// The view of the trade workspace: the order bar above one group of pages at a time. It is empty until it is given one.
class CQotView : public CqoView, public TradeHost {
public:
    DECLARE_DYNCREATE(CQotView)

    CQotView();

    bool ChangeGroup(int group); // false: the layout has no such group
    void TurnBarTo(int group); // when something else has led there than the user
    bool FollowBar(int barType); // to the group of its market. False: that is shown already
    void Reset(); // for another trade service or user
    void SetOpeningFromFrame(bool isOpening) { m_isOpening = isOpening; }

    int IsOpeningFromFrame() override { return m_isOpening; }
    void OnInitialUpdate() override { }
    BOOL PreTranslateMessage(MSG* message) override;

private:
    void TurnTo(int tradeKind) override;
    bool LoadGroup(int group);
    void ShowBarOfGroup(int group, bool isFirst);

    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* old);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);

    int m_futOptBar = BarFutures;
    bool m_isOpening = false;

    DECLARE_MESSAGE_MAP()
};

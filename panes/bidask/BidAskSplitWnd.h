#pragma once

#include "pages/pane/PaneSplitWnd.h"
#include "panes/bidask/BidAskChart.h"
#include "panes/bidask/BidAskQuoteTable.h"

// The chart above the table, or one of them alone.
class CBidAskSplitWnd : public CPaneSplitWnd {
public:
    DECLARE_DYNCREATE(CBidAskSplitWnd)

    bool SwitchPanes(const CBidAskModeData& settings); // makes and ends them as the settings say
    CBidAskChart* GetChart() const { return Find<CBidAskChart>(); }
    CBidAskQuoteTable* GetTable() const { return Find<CBidAskQuoteTable>(); }

    // To both of them
    void OnReloaded();
    void OnRowsChanged();
    void OnLooksChanged();

protected:
    void OnAction(int action) override;
    BOOL CanMergeAway(CWnd*) override { return FALSE; }
    int GetDragLimit() const override;

private:
    template <class Pane> Pane* Find() const
    {
        for (int index = 0; index < GetPaneWndCount(); ++index) {
            if (auto* pane = dynamic_cast<Pane*>(GetPaneWnd(index)))
                return pane;
        }
        return nullptr;
    }
    template <class Pane> bool Provide(bool isWanted, int place);
};

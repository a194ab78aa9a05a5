#pragma once

#include "libs/controls/SpinBox.h"
#include "libs/orders/OptionCalcEng.h"
#include "platform/toolkit/dialogs/ListCtrl.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "trade/strategy/StrategyPane.h"

// Compares the packs of a strategy's rule by premium, expected return, chance and risk. After IDOK the chosen ones are
// for an order page. IDCANCEL also ends it when the user has sent an order from here.
class CStrategyLookDlg : public CXTResizeDialog {
public:
    DECLARE_DYNAMIC(CStrategyLookDlg)

    CStrategyLookDlg(CStrategyPane& tile, CWnd* parent);

    BOOL OnInitDialog() override;
    const CStrategyPackVector& GetChosenPacks() const { return m_chosen; }

private:
    struct Row {
        CStrategyPack pack;
        std::vector<PooledKey> keys; // of its legs
        std::optional<OptionCalcEng::StatData> stat; // none: a quote is missing
        bool isSelected = false; // while the list is filled anew
    };

    void FillChoices();
    void Refill() { Fill({}); }
    void Fill(const CStrategyPackVector& selected); // the suggested one, when none of them is there
    void Recalculate(bool showsErrors);
    bool ComputeRow(Row& row) const; // false: the row keeps what it shows
    void SortBy(int column, bool isAscending);
    void ShowRows();
    void ShowFigures(int row);
    void FitColumns();
    int FindSuggested() const;
    CStrategyPackVector GetSelectedPacks() const;

    void OnRecalculate() { Recalculate(true); }
    void OnOrderBox();
    void OnPlaceOrder();
    void OnRangesChanged();
    void OnDestroy();
    void OnHeaderClick(NMHDR* header, LRESULT* result);
    void OnCustomDraw(NMHDR* header, LRESULT* result);
    LRESULT OnQuoteNotice(WPARAM kind, LPARAM payload);
    LRESULT OnContractsChanged(WPARAM, LPARAM);

    CStrategyPane& m_tile;
    CStrategyPackVector m_chosen;
    std::vector<Row> m_rows; // as the list shows them
    CXTListCtrl m_list;
    CNumEdit m_ranges;
    CNumSpinCtrl m_rangesArrows;
    CString m_acceptedRanges;
    int m_sortColumn = 0;
    bool m_isAscending = true;
    int m_repeatedClicks = 0;

    DECLARE_MESSAGE_MAP()
};

#pragma once

#include "pages/settings/ModeData.h"

// The settings of a multi-chart pane: a grid of small charts, one for each symbol of a list. The members are named as
// pages store them.
class CMultiChartModeData : public CModeData {
public:
    DECLARE_DYNCREATE(CMultiChartModeData)

    static constexpr int MostAcross = 5; // and as many rows

    CMultiChartModeData() { m_mode = ModeMultiChart; }

    CListID ListID;
    CString MarkID; // the symbol that is drawn into every chart
    CString SymbolID;
    bool LockSymbol = false; // the pane keeps its list
    int Col = 3;
    int Row = 3;
    bool Mark = false;
    bool VolChart = false;
    bool CycleMode = false;
    int CycleTime = 3; // seconds
    int ScreenStart = 0; // place in the list of the first chart's symbol
    int LineWidth = 2;
    bool ShowSymbolID = false;

    int GetPageSize() const { return Col * Row; }

    // ---- CModeData
    void Normalize() override;
    void CopyFrom(const CModeData& sameClass) override { *this = dynamic_cast<const CMultiChartModeData&>(sameClass); }
    void ResetFont() override;
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;
    void ApplySymbolParam(const CString& text) override;
    void ApplyOptionParam(const CString& text) override;
    void ApplyUserOptions() override;
    CListID* GetListID(BOOL refresh) override;
    void SetListID(const CListID& id) override { ListID = id; }
    BOOL HasListID() const override { return TRUE; }
    BOOL AcceptsListType(int) const override { return TRUE; }
    BOOL GetActiveSymbol(CString& out) override;
    BOOL SetActiveSymbol(const CString& symbol, BOOL force, BOOL checkOnly) override;
    using CModeData::IsActiveSymbolValid;
    BOOL IsActiveSymbolValid(const CString& symbol) override;
    void ClearActiveSymbol() override { SymbolID.Empty(); }
    void CheckActiveSymbol() override;
    BOOL GetLockSymbol() const override { return LockSymbol; }

private:
    void BringIntoRange();

    CString m_storedSymbol; // as the page named it
};

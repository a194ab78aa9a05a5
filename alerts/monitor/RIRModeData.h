#pragma once

#include "pages/settings/ModeData.h"
#include "ui/ticker/MarqueeData.h"

// What a monitor pane shows.
enum MonitorContent : int { MonitorTrades = 0, MonitorAlerts = 1 };
// The form of its trades.
enum MonitorForm : int { MonitorTables = 1, MonitorTicker = 2 };
// The order of its alerts.
enum MonitorOrder : int { MonitorByTime = 0, MonitorBySymbol = 1 };

// The settings of a real-time monitor pane.
class RIRModeData : public CModeData {
public:
    DECLARE_DYNCREATE(RIRModeData)

    static constexpr int MostTables = 5;
    static constexpr int MostColumns = 21;
    static constexpr int NoSortColumn = -999;

    RIRModeData() { m_mode = ModeMonitor; }

    void Normalize() override;
    void CopyFrom(const CModeData& sameClass) override; // all but m_canShowTrades
    void ResetFont() override;
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;
    void ApplyParam(const CString& text, BOOL honourLock) override;

    CListID* GetListID(BOOL refresh) override;
    void SetListID(const CListID& id) override { ListID = id; }
    BOOL HasListID() const override { return TRUE; }
    BOOL GetLockSymbol() const override { return LockSymbol; }
    int GetColumn() const override { return std::clamp(Column, 1, MostTables); }
    void SetColumn(int count) override { Column = count; }

    bool ShowsAlerts() const { return UIType == MonitorAlerts || !m_canShowTrades; }
    bool NeedsSymbolList() const { return !ShowsAlerts() || FilterProd; }

    int GetMarqueeSpeed() const { return Marquee.GetSpeed(); }
    int SetMarqueeSpeed(int level) { return Marquee.SetSpeed(level); } // the old level; an unknown one changes nothing

    // Column codes of the content that is shown, in their order: all that were chosen, and those of them that are
    // ticked.
    std::vector<CString>& GetSelectFields() { return ShowsAlerts() ? AlertSelectField : SelectField; }
    std::vector<CString>& GetCheckFields() { return ShowsAlerts() ? AlertCheckField : CheckField; }
    const std::vector<CString>& GetCheckFields() const { return ShowsAlerts() ? AlertCheckField : CheckField; }

    // Takes the user's choice among the sources that were offered to him; one that was not keeps its state.
    void UpdateTriggerSources(const std::vector<int>& offered, const std::vector<int>& chosen);

    int UIType = MonitorAlerts;
    int Type = MonitorTables;
    int Column = 1; // tables side by side
    CMarqueeData Marquee;
    CListID ListID;
    int NameField = 0; // 0 the usual name, then the Chinese and the English one, each short and full
    int SortField = MonitorByTime;
    int ShowTitle = 1;
    int LockSymbol = 0;
    int ShowHeader = 1;
    int ShowUpDownSymbol = 1;
    int ShowSymbolIDField = 1;
    int ShowSymbolnNameField = 1;
    int FilterProd = 0; // only alerts of the list's symbols
    std::vector<CString> SelectField = GetTradeFields();
    std::vector<CString> CheckField = GetTradeFields();
    std::vector<CString> AlertSelectField = GetAlertFields();
    std::vector<CString> AlertCheckField = GetAlertFields();

    // Of the grid of alerts
    int FirstCol = -1;
    std::vector<UINT> ColumnWidth; // 0: not measured yet
    int AutoCol = 1; // columns grow with new rows
    std::vector<int> TriggerSource { 0, 1 };
    int SortColumn = NoSortColumn;
    int Ascending = 0;
    int FilterKind = 0; // of the filter bar; not stored
    CString FilterText;

    // The user's account has trades at all. Not stored: he finds his choice again with an account that has them.
    bool m_canShowTrades = true;

    // Stored for pages that carry them; nothing shows them.
    int StockList = 0;
    int TitleList = 0;
    std::vector<int> ShowMsg = std::vector<int>(3, 1);
    std::vector<int> ShowField = std::vector<int>(21, 1);

private:
    static std::vector<CString> GetTradeFields();
    static std::vector<CString> GetAlertFields();
    void LoadFields(const CAttrSetHelper& attributes);
    void LoadAlertGrid(const CAttrSetHelper& attributes);
};

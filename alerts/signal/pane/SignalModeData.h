#pragma once

#include "alerts/signal/SignalSettings.h"
#include "pages/settings/ModeData.h"

// The columns of the table of signals, by their numbers in the stored order.
enum SignalField {
    SignalTime = 0,
    SignalSymbol = 1,
    SignalPrice = 2,
    SignalChange = 3,
    SignalChangeRatio = 4,
    SignalVolume = 5,
    SignalTotalVolume = 6,
    SignalMessage = 7,
    SignalFieldCount = 8,
};
constexpr int FrozenSignalColumns = 2;
constexpr bool IsMovableSignalField(int field)
{
    return field >= FrozenSignalColumns && field < SignalMessage;
}

// How a signal pane shows its signals. The names are those of the stored attributes.
struct SignalLook {
    enum Form { Table = 1, Ticker = 2 };

    int Type = Table;
    int Speed = 2; // as CMarqueeData::LevelOfStored
    int ShowTab = 1;
    int Rotate = 0;
    int CycleTime = 3; // seconds
    int ShowDB = 1; // the user may change the settings
    std::vector<int> AllFieldSort { 0, 1, 2, 3, 4, 5, 6, 7 }; // the field at each position
    std::vector<int> SelectField { SignalPrice }; // of the movable ones

    // For each tab
    std::vector<std::vector<int>> ColumnWidth; // by position; empty: as wide as needed
    std::vector<int> StartColumn; // the first one beside the frozen columns

    bool IsShown(int position) const;
    int GetFirstColumn() const;
    void SetColumns(const std::vector<int>& order, const std::vector<int>& shown); // others begin with new widths
    void ResetColumns(std::size_t tabs);

    bool operator==(const SignalLook&) const = default;
};

// The settings of a signal pane.
class CSignalModeData : public CModeData, public SignalSettings, public SignalLook {
public:
    DECLARE_DYNCREATE(CSignalModeData)

    CSignalModeData();

    void Normalize() override;
    void CopyFrom(const CModeData& sameClass) override { *this = dynamic_cast<const CSignalModeData&>(sameClass); }
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;
    CListID* GetListID(BOOL refresh) override;
    void SetListID(const CListID& id) override { WatchListID = id; }
    BOOL HasListID() const override { return TRUE; }
    BOOL CanChooseList(UINT) const override { return SymbolList; }
    BOOL AcceptsListType(int) const override { return TRUE; }

    std::size_t GetTabCount() const { return AlertID.size() > 1 ? AlertID.size() + 1 : 1; }
    // Makes alerts of the conditions, and gives each tab its columns.
    void UpdateTabs();

    std::vector<CString> AlertSelectID; // what the user has chosen; the ticked ones are in AlertID

private:
    void FillDefaultAlertID();
    void TakeFormerExchanges();
    template <class Visitor> void ForEachFilter(Visitor visit);
};

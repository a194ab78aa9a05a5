#pragma once

#include "panes/option/OptionRows.h"
#include "platform/afx.h"

#include <optional>

class CColorSet;
class CQuoteDataBuf;
class CStockkeyPoolMgr;
class COptionModeData;

enum OptionControlId : UINT {
    CallGridId = 10,
    PutGridId = 11,
    SpreadGridId = 12,
    CmdRotate = 1101,
    CmdCallRight = 1102, // one column on
    CmdPutRight = 1103,
    CmdCallLeft = 1104,
    CmdPutLeft = 1105,
    CmdSpreadCall = 1106,
    CmdSpreadPut = 1107,
    CmdSpreadBull = 1108,
    CmdSpreadBear = 1109,
    GroupComboId = 1275, // months or strikes
    CallSideComboId = 1276,
    PutSideComboId = 1277,
    ProductComboId = 1278,
    FuturesComboId = 1279,
    StrikeGapComboId = 1280,
    SpreadMonthComboId = 1281,
    CallPaneId = 9140,
    PutPaneId = 9141,
    ContractWndId = 9142,
    SpreadBarId = 9166,
    OptionScrollBarId = 9165,
};

// To the contract window: WPARAM is a const char*, the symbol.
constexpr UINT WM_OPTION_SETCALL = WM_USER + 0x25c;
constexpr UINT WM_OPTION_SETPUT = WM_USER + 0x25d;

struct OptionSort {
    enum State { Unsorted = 0, Ascending = 1, Descending = 2 };

    // A click on a heading: descending, ascending, unsorted.
    void Click(bool isCallSide, int column)
    {
        bool isOther = column != field || isCallSide != isCall;
        state = isOther || state == Unsorted ? Descending : state == Descending ? Ascending : Unsorted;
        isCall = isCallSide;
        field = state == Unsorted ? -1 : column;
    }

    bool isCall = true; // the grid that the user sorted
    int field = -1;
    int state = Unsorted;
};

// The option chain pane, as its grids and tables see it. All are its children. Pointers may be null and are good for
// the call. A "row" counts from the top of the page, not of the screen.
class IOptionPane {
public:
    virtual CWnd& GetWnd() = 0;
    virtual COptionModeData* GetOptionData() = 0;
    virtual CColorSet* GetColors() = 0;

    virtual OptionPage* GetPage() = 0;
    virtual int GetRowCount() = 0; // of the grids: fields instead of contracts while transposed
    virtual int GetScrollTop() = 0; // the first of them on the screen; -1 without a page
    virtual int GetVisibleRowCount() = 0;
    virtual bool IsTransposed() = 0; // contracts across, fields down

    // Quote fields, and the computed columns of OptionColumn.
    virtual const std::vector<int>& GetColumnIDs() = 0;
    virtual CStockkeyPoolMgr& GetContractPool() = 0;
    virtual CStockkeyPoolMgr& GetSpotPool() = 0;
    virtual CQuoteDataBuf* GetRowBuffer(bool isCall) = 0;

    struct ComputedValue {
        std::optional<double> value;
        bool isChanged = false;
    };
    virtual std::optional<ComputedValue> GetComputedValue(int row, int column) = 0; // none: not computed yet
    virtual CString GetFuturesSymbol() = 0; // FITX*1.TF
    virtual OptionSort GetSort() = 0;
    virtual CString FindAtTheMoneyStrike() = 0;

    virtual void SetFirstColumn(int column) = 0;
    virtual void SaveColumnWidths() = 0;
    virtual void PassSymbol(const CString& symbol) = 0; // to the other panes of the page

    // Subscribes these contracts in place of those before.
    virtual void ShowContracts(const std::vector<CString>& symbols) = 0;
    virtual void RebuildSpreads() = 0; // the user has chosen others
    virtual void MarkChanged() = 0; // a setting has changed: the page wants saving

protected:
    ~IOptionPane() = default;
};

/*
 * Holds what an option chain pane keeps of its arrangement, columns, sorting and chosen contracts.
 * Most values sit in one private struct behind plain getters and setters, while a few layout
 * choices are public fields that the pane reads directly. The inline setters store what they are
 * given without checking it. The pane copies whole objects to find out what an edit has changed,
 * so a new setting has to take part in the copy.
 */
#pragma once

#include "pages/settings/ModeData.h"

// The settings of an option chain pane.
class COptionModeData : public CModeData {
public:
    // Lets MFC create the object from its runtime class, which needs the constructor without
    // arguments below.
    DECLARE_DYNCREATE(COptionModeData)

    static constexpr int ShortestCycleSeconds = 3, LongestCycleSeconds = 180;
    // The same -1 that OptionSort keeps as its field while unsorted, so the stored column can go
    // straight into an OptionSort.
    static constexpr int NoSortColumn = -1;
    // The pane gets the value as command - CmdArrangeByMonth + 1, so the command one above the
    // first gives 2, ByStrike. Renumbering these breaks the menu.
    enum { ByMonth = 1, ByStrike = 2 }; // Type: what the selector lists; the rows are the other
    // Tied to the layout commands in the same way: command - CmdLayoutBoth + 1.
    enum { LayoutBoth = 1, LayoutCalls = 2, LayoutPuts = 3, LayoutSpreads = 4 }; // ShowType
    // There is no value for unsorted here, unlike in OptionSort::State, which GetSortAscending
    // returns; 1 and 2 mean the same in both.
    enum { SortAscending = 1, SortDescending = 2 }; // PriceSortType
    // A switch between the two makes ApplySettings drop the call and put widths and go back to
    // column 0.
    enum { ColumnsAreFields = 1, ColumnsAreMonths = 2 }; // FieldType
    enum { BullCall = 1, BearCall = 2, BullPut = 3, BearPut = 4 }; // SpreadQuoteType

    COptionModeData() { m_mode = ModeOption; }

    void Normalize() override;
    // Assigns the entire object, base part included. The cast is to a reference, so settings of
    // another class throw std::bad_cast.
    void CopyFrom(const CModeData& sameClass) override { *this = dynamic_cast<const COptionModeData&>(sameClass); }
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;
    void ApplyParam(const CString& text, BOOL honourLock) override; // "<symbol>", or "<list type>,<group>,<sub-group>"
    void ApplyUserOptions() override;

    BOOL GetActiveSymbol(CString& out) override; // an item of the option catalogue
    BOOL SetActiveSymbol(const CString& symbol, BOOL force, BOOL checkOnly = FALSE) override;
    BOOL GetSyncSymbol(CString& out) override;
    using CModeData::IsActiveSymbolValid;
    // This override alone would hide the base's other overloads; the using declaration above keeps
    // them callable.
    BOOL IsActiveSymbolValid(const CString& symbol) override;
    // Empties the symbol only; the active item and the two contracts stay as they are.
    void ClearActiveSymbol() override { m_values.SymbolID.Empty(); }
    void CheckActiveSymbol() override;

    static void SetDefaultTitleIDs(std::vector<UINT>& fieldIds);
    static bool GetOptionProductList(CString& out); // "TXO00.TF,TEO00.TF,"; false without a catalogue
    static bool IsOptionProduct(const CString& symbol);
    // Of the options on what that symbol is about: itself, that of a contract, or of futures; empty: there are none.
    static CString FindProductOf(const CString& symbol);

    int GetType() const { return m_values.Type; }
    void SetType(int value) { m_values.Type = value; }
    // Used as a switch: OnRotate stores its logical negation, so 0 becomes 1 and anything else
    // becomes 0.
    int GetCycleMode() const { return m_values.CycleMode; }
    void SetCycleMode(int value) { m_values.CycleMode = value; }
    int GetCycleSec() const { return m_values.CycleSec; }
    void SetCycleSec(int value) { m_values.CycleSec = value; }

    const std::vector<UINT>& GetTitleIDs() const { return m_values.TitleID; }
    void SetTitleIDs(const std::vector<UINT>& value) { m_values.TitleID = value; }
    const std::vector<UINT>& GetCallGridColWidths() const { return m_values.CallGridColWidth; }
    void SetCallGridColWidths(const std::vector<UINT>& value) { m_values.CallGridColWidth = value; }
    const std::vector<UINT>& GetPutGridColWidths() const { return m_values.PutGridColWidth; }
    void SetPutGridColWidths(const std::vector<UINT>& value) { m_values.PutGridColWidth = value; }
    const std::vector<UINT>& GetSpreadQuoteGridColWidths() const { return m_values.SpreadQuoteGridColWidth; }
    void SetSpreadQuoteGridColWidths(const std::vector<UINT>& value) { m_values.SpreadQuoteGridColWidth = value; }

    const CString& GetActiveItem() const { return m_values.ActiveItem; } // "1,2025/01" or "2,23000"
    void SetActiveItem(const CString& value) { m_values.ActiveItem = value; }
    const CString& GetScrollPosInfo() const { return m_values.ScrollPosInfo; } // the active item and the first row
    void SetScrollPosInfo(const CString& value) { m_values.ScrollPosInfo = value; }

    bool GetSortCall() const { return m_values.Call; }
    int GetSortColumn() const { return m_values.SortColumn; }
    int GetSortAscending() const { return m_values.Ascending; } // an OptionSort::State
    void SetSortInfo(bool call, int column, int ascending);

    int GetFirstCol() const { return m_values.FirstCol; }
    void SetFirstCol(int value) { m_values.FirstCol = value; }
    int GetGridAlign() const { return m_values.GridAlign; }
    void SetGridAlign(int value) { m_values.GridAlign = value; }

    // The contracts in the panes below the table.
    const CString& GetCallProdID() const { return m_values.CallProdID; }
    void SetCallProdID(const CString& value) { m_values.CallProdID = value; }
    const CString& GetPutProdID() const { return m_values.PutProdID; }
    void SetPutProdID(const CString& value) { m_values.PutProdID = value; }
    CRect GetSeparator() const { return m_values.Separator; }
    void SetSeparator(const CRect& value) { m_values.Separator = value; }

    const CString& GetSymbolGroupInfo() const { return m_values.SymbolGroupInfo; } // "<market key>,<group>,<item>"
    void SetSymbolGroupInfo(const CString& value) { m_values.SymbolGroupInfo = value; }
    const CString& GetPriceGapInfo() const { return m_values.PriceGapInfo; } // "1" to "5" strikes
    void SetPriceGapInfo(const CString& value) { m_values.PriceGapInfo = value; }

    // To change this or the fields after it, edit a copy and hand it to ApplySettings, as
    // ApplyChoice does. Writing in place skips the new layout and the redraw.
    int ShowType = LayoutBoth;
    int PriceSortType = SortAscending;
    int FieldType = ColumnsAreFields;
    int SpreadQuoteType = BullCall;
    bool ShowQuote = false; // the panes of one call and one put below the table
    bool ShowArbitrage = false;

private:
    // Named as they are stored.
    struct Values {
        CString SymbolID;
        int Type = ByMonth;
        int CycleMode = 1;
        int CycleSec = 5;
        std::vector<UINT> TitleID { 49, 50, 48, 78, 51, 52 };
        std::vector<UINT> CallGridColWidth;
        std::vector<UINT> PutGridColWidth;
        // ApplySettings leaves these widths alone when it clears those of the calls and puts.
        std::vector<UINT> SpreadQuoteGridColWidth;
        CString ActiveItem;
        CString ScrollPosInfo;
        bool Call = true;
        int SortColumn = NoSortColumn;
        int Ascending = 0;
        int FirstCol = -1;
        int GridAlign = 1;
        bool FitColumnWidth = true; // kept for older programs
        // Written when a row is selected. The series may no longer have the contract later, so
        // ShowFirstContracts looks it up before using it.
        CString CallProdID;
        CString PutProdID;
        // The whole splitter bar, stored once when a drag ends.
        CRect Separator;
        CString SymbolGroupInfo;
        CString PriceGapInfo;
    };

    void BringIntoRange();

    Values m_values;
    CString m_loadedSymbol;
};

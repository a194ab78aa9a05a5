#pragma once

#include "platform/afx.h"

#include <optional>

class CFontRef;
class CQuoteDataBuf;
class CStockKey;
class CTitleList;

// What a quote grid shows, as its pane has it at the moment. Any pointer may be null; the grid keeps none beyond one
// paint.
struct QuoteGridContent {
    CTitleList* titles = nullptr;
    CQuoteDataBuf* buffer = nullptr;
    CFontRef* textFont = nullptr;
    CFontRef* digitFont = nullptr;
    int sortField = -1;
    int sortMark = 0; // SortMark
    bool showsUpDownSymbol = true; // triangles before changes
    bool showsPriceMarker = true; // the setting ShowSuttle
    bool isWarrantView = false;
};

struct QuoteKBar {
    int open = 0;
    int high = 0;
    int low = 0;
    int close = 0;

    bool operator==(const QuoteKBar&) const = default;
};

// The pane around quote grids, as they see it.
class IQuoteGridPane {
public:
    static constexpr int NoCue = 20; // the color id of the background

    virtual QuoteGridContent GetGridContent() = 0;
    virtual CString GetCursorMarkText() = 0;
    virtual CStockKey* GetRowKey(int listIndex) = 0;
    virtual CStockKey* GetUnderlyingKey(CStockKey* key) = 0;

    // The color id behind a cell whose symbol just ticked. All label fields are asked for as field 2.
    virtual int GetCueColorId(int listIndex, int field) { return NoCue; }
    virtual std::optional<QuoteKBar> GetKBar(int listIndex) { return {}; }
    virtual bool GetSignalMessage(const CString& symbol, CString& text, int& colorId) { return false; }

    // While a splitter of the page is dragged, change marks stay.
    virtual bool IsSplitterDragged() { return false; }
    virtual HCURSOR GetPageToolCursor() { return nullptr; }

    // A click on a symbol's text, or a double click that the trade pane took.
    virtual void PassSymbol(const CString& symbol) = 0;
    // A double click on a symbol's text.
    virtual void OpenSymbol(CStockKey* key) = 0;
    // A right click on a symbol's text; the row counts in the row table, the point is the cell's bottom left on the
    // screen.
    virtual void ShowCellMenu(int row, int field, CPoint screen) { }

    // The pane of the mini trade window has an order ticket of its own.
    virtual bool IsMiniTrade() { return false; }
    virtual bool FillTicketFromQuote(CStockKey* key, int field, bool onlyAsks) { return false; }

protected:
    ~IQuoteGridPane() = default;
};

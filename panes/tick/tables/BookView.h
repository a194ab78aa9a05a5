#pragma once

#include "ui/table/RowView.h"
#include "ui/table/ValueCell.h"

// The orders of a symbol as the bid/ask table shows them: a head that stands, and rows below it that scroll.
class BookView {
public:
    virtual ~BookView() = default;

    virtual std::vector<int> GetSets() const = 0; // to subscribe
    virtual void Read(CStockKey& key, bool fromStart) = 0;

    virtual int GetRowCount() const = 0;
    virtual int GetHeadHeight(const CellMetrics& metrics) const = 0;
    virtual int GetRowHeight(const CellMetrics& metrics) const = 0;
    virtual bool KeepsScrollBar() const { return true; } // grey while all rows fit

    virtual void Draw(CellPainter& painter, CStockKey& key, const CRect& area, const RowView& view) const = 0;
};

// `isAlone`: no quote panel stands beside it, so it shows the best levels and the sides of the trades itself.
std::unique_ptr<BookView> MakeStockBookView(CStockKey& key, bool isAlone);
std::unique_ptr<BookView> MakeMarketMakerView(bool isAlone);
std::unique_ptr<BookView> MakeDealerView();
std::unique_ptr<BookView> MakeBrokerQueueView();

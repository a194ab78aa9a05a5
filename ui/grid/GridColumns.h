#pragma once

#include "platform/base/rect.h"
#include "platform/text/string.h"

#include <optional>
#include <vector>

struct GridColumn {
    int width = 0;
    CString title;
    bool inView = false; // wholly or partly
    bool borderInView = false; // the right border can be dragged
    CRect rect; // the header cell; the cells below have the same left and right
    bool pressed = false;
    bool shown = false;
};

enum GridLayoutMode : int {
    GridFromLeft = 1,
    GridFromRight = 2, // the last visible column ends at the right edge
    GridContinued = 3, // after a resize: the first scrolled column stays cut as it was
};

// The columns of a grid and their places: frozen ones on the left, scrolled ones beside them.
struct GridColumns {
    static constexpr int MaximumCount = 200;
    static constexpr int MinimumWidth = 10;

    int Count() const { return static_cast<int>(all.size()); }
    bool Has(int column) const { return column >= 0 && column < Count(); }
    GridColumn& operator[](int column) { return all[column]; }
    const GridColumn& operator[](int column) const { return all[column]; }

    void Arrange(const CRect& header);
    int FrozenRight() const;

    // The first scrolled column after a step. The step to the right also chooses the last visible one.
    int GetNextPageStart(int width);
    int StepLeft(int width) const;

    std::optional<int> ColumnAt(int x) const;
    std::optional<int> BorderAt(int x, int width) const;

    std::vector<GridColumn> all;
    int fixedCount = 2;
    int firstScrolled = 2;
    int lastVisible = -1;
    int mode = GridFromLeft;

private:
    int ScrolledStart() const { return std::max(firstScrolled, fixedCount); }
    int ShownWidth(int column) const { return (*this)[column].shown ? (*this)[column].width : 0; }
    bool FillsFromRight(int room) const;
    void ArrangeFrozen(const CRect& header);
    void ArrangeFromLeft(const CRect& header, int firstWidth);
    void ArrangeFromRight(const CRect& header);
};

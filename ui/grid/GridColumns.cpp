#include "ui/grid/GridColumns.h"

void GridColumns::Arrange(const CRect& header)
{
    // A resize continues from the part of the first scrolled column that was to be seen.
    auto first = ScrolledStart();
    auto firstWidth = Has(first) ? ShownWidth(first) : 0;
    if (mode == GridContinued && lastVisible > first && first + 2 < Count() && (*this)[first].inView)
        firstWidth = std::min(firstWidth, (*this)[first].rect.Width());

    for (auto& column : all) {
        column.inView = column.borderInView = false;
        column.rect = {};
    }
    ArrangeFrozen(header);
    if (mode == GridFromRight && FillsFromRight(header.right - FrozenRight()))
        ArrangeFromRight(header);
    else
        ArrangeFromLeft(header, firstWidth);
}

int GridColumns::FrozenRight() const
{
    int right = 0;
    for (int i = 0; i < std::min(fixedCount, Count()); ++i)
        right = std::max<int>(right, (*this)[i].rect.right);
    return right;
}

bool GridColumns::FillsFromRight(int room) const
{
    int sum = 0;
    for (int i = ScrolledStart(); i <= lastVisible && i < Count(); ++i)
        sum += ShownWidth(i);
    return Has(lastVisible) && sum >= room;
}

void GridColumns::ArrangeFrozen(const CRect& header)
{
    int left = header.left;
    for (int i = 0; i < std::min(fixedCount, Count()); ++i) {
        auto& column = (*this)[i];
        if (!column.shown)
            continue;
        auto right = left + std::max(column.width, 0);
        column.inView = left < header.right;
        column.borderInView = right <= header.right;
        column.rect = { left, 0, std::min<int>(right, header.right), header.bottom };
        left = column.rect.right;
    }
}

void GridColumns::ArrangeFromLeft(const CRect& header, int firstWidth)
{
    auto limit = header.right + 1; // a cut column has no right edge of its own inside the window
    auto left = FrozenRight();
    for (int i = ScrolledStart(); i < Count(); ++i) {
        auto& column = (*this)[i];
        if (!column.shown)
            continue;
        auto right = left + (i == ScrolledStart() ? firstWidth : column.width);
        auto isCut = right > limit;
        column.inView = true;
        column.borderInView = !isCut || mode != GridContinued;
        column.rect = { left, 0, std::min(right, limit), header.bottom };
        if (isCut && mode == GridContinued)
            lastVisible = i;
        if (isCut)
            return;
        left = right;
    }
}

void GridColumns::ArrangeFromRight(const CRect& header)
{
    auto frozenRight = FrozenRight();
    int right = header.right;
    for (int i = lastVisible; i >= ScrolledStart() && right >= frozenRight; --i) {
        auto& column = (*this)[i];
        if (!column.shown)
            continue;
        column.inView = column.borderInView = true;
        column.rect = { std::max(right - column.width, frozenRight), 0, right, header.bottom };
        right -= column.width;
    }
}

int GridColumns::GetNextPageStart(int width)
{
    auto first = ScrolledStart();
    if (!Has(first))
        return firstScrolled;
    auto cut = first;
    for (auto right = FrozenRight() + (*this)[first].rect.Width(); right <= width; right += ShownWidth(cut)) {
        if (++cut == Count())
            return first;
    }
    lastVisible = std::min(std::max(cut, first + 1), Count() - 1);
    auto room = width - FrozenRight();
    for (int i = lastVisible; i > first; --i) {
        room -= ShownWidth(i);
        if (room < 0)
            return i;
    }
    return first;
}

int GridColumns::StepLeft(int width) const
{
    if (firstScrolled <= fixedCount)
        return firstScrolled;
    if (Has(firstScrolled)) {
        auto& first = (*this)[firstScrolled];
        auto canBeWhole = FrozenRight() + first.width <= width;
        if (first.shown && first.rect.Width() < first.width && canBeWhole)
            return firstScrolled;
    }
    return std::min(firstScrolled, Count()) - 1;
}

std::optional<int> GridColumns::ColumnAt(int x) const
{
    for (int i = 0; i < Count(); ++i) {
        if (auto& column = (*this)[i]; column.inView && x >= column.rect.left && x < column.rect.right)
            return i;
    }
    return {};
}

std::optional<int> GridColumns::BorderAt(int x, int width) const
{
    constexpr int Reach = 2;
    for (int i = 0; i < Count(); ++i) {
        if (auto& column = (*this)[i]; column.inView && column.borderInView && std::abs(x - column.rect.right) < Reach)
            return i;
    }
    if (x != width - Reach)
        return {};
    // The border of a column that runs past the window is grabbed at the window's edge.
    int sum = 0;
    for (int i = 0; i < Count(); ++i) {
        sum += (*this)[i].inView ? (*this)[i].width : 0;
        if (sum > width)
            return i;
    }
    return {};
}

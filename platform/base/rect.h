/*
 * Integer points, sizes and rectangles. Plain structs hold the numbers; the classes derived from
 * them add constructors and arithmetic but no fields, so either form converts to the other.
 * Rectangles are half-open, so neighbours can share an edge without overlapping. Nothing keeps the
 * sides in order: a reversed rectangle is allowed, counts as empty, and stays reversed until
 * NormalizeRect is called.
 */
#pragma once

#include "platform/base/types.h"

#include <algorithm>
#include <utility>

struct POINT {
    LONG x = 0;
    LONG y = 0;
    bool operator==(const POINT&) const = default;
};

struct SIZE {
    LONG cx = 0;
    LONG cy = 0;
    bool operator==(const SIZE&) const = default;
};

// Right and bottom lie outside.
struct RECT {
    LONG left = 0;
    LONG top = 0;
    LONG right = 0;
    LONG bottom = 0;
    bool operator==(const RECT&) const = default;
};

class CSize : public SIZE {
public:
    constexpr CSize() = default;
    constexpr CSize(int width, int height)
        : SIZE { width, height }
    {
    }
    constexpr CSize(SIZE size)
        : SIZE(size)
    {
    }
    constexpr CSize operator+(SIZE other) const { return { cx + other.cx, cy + other.cy }; }
    constexpr CSize operator-(SIZE other) const { return { cx - other.cx, cy - other.cy }; }
    constexpr CSize operator-() const { return { -cx, -cy }; }
};

class CPoint : public POINT {
public:
    constexpr CPoint() = default;
    constexpr CPoint(int left, int top)
        : POINT { left, top }
    {
    }
    constexpr CPoint(POINT point)
        : POINT(point)
    {
    }
    // Explicit, so that a bare number is not taken for a point. Each half is a signed 16-bit
    // number, so only coordinates from -32768 to 32767 survive the packing.
    constexpr explicit CPoint(LPARAM packed)
        : POINT { GET_X_LPARAM(packed), GET_Y_LPARAM(packed) }
    {
    }
    constexpr void Offset(int dx, int dy) { x += dx, y += dy; }
    constexpr void Offset(POINT by) { Offset(by.x, by.y); }
    constexpr CPoint operator+(POINT by) const { return { x + by.x, y + by.y }; }
    constexpr CPoint operator+(SIZE by) const { return { x + by.cx, y + by.cy }; }
    constexpr CPoint operator-(SIZE by) const { return { x - by.cx, y - by.cy }; }
    // Two points give the distance between them as a size, while a point less a size is again a
    // point.
    constexpr CSize operator-(POINT other) const { return { x - other.x, y - other.y }; }
    constexpr CPoint& operator+=(POINT by) { return Offset(by), *this; }
    constexpr CPoint& operator-=(POINT by) { return Offset(-by.x, -by.y), *this; }
};

class CRect : public RECT {
public:
    constexpr CRect() = default;
    constexpr CRect(int l, int t, int r, int b)
        : RECT { l, t, r, b }
    {
    }
    constexpr CRect(RECT rect)
        : RECT(rect)
    {
    }
    // Right and bottom are position plus size: a size of 10 at 5 ends at 15, the first coordinate
    // outside.
    constexpr CRect(POINT at, SIZE size)
        : RECT { at.x, at.y, at.x + size.cx, at.y + size.cy }
    {
    }
    constexpr CRect(POINT topLeft, POINT bottomRight)
        : RECT { topLeft.x, topLeft.y, bottomRight.x, bottomRight.y }
    {
    }

    constexpr int Width() const { return right - left; }
    constexpr int Height() const { return bottom - top; }
    constexpr CSize Size() const { return { Width(), Height() }; }
    constexpr CPoint TopLeft() const { return { left, top }; }
    constexpr CPoint BottomRight() const { return { right, bottom }; }
    // The division cuts toward zero: sides 0 and 5 give 2, sides -5 and 0 give -2. The sums must
    // fit in 32 bits.
    constexpr CPoint CenterPoint() const { return { (left + right) / 2, (top + bottom) / 2 }; }
    // One collapsed or reversed axis is enough. IsRectNull asks for four zeros instead, so 3, 3,
    // 3, 9 is empty but not null.
    constexpr bool IsRectEmpty() const { return right <= left || bottom <= top; }
    constexpr bool IsRectNull() const { return left == 0 && top == 0 && right == 0 && bottom == 0; }
    // A point on an edge shared by two neighbours belongs to just one of them, and a reversed
    // rectangle holds no point.
    constexpr bool PtInRect(POINT p) const { return p.x >= left && p.x < right && p.y >= top && p.y < bottom; }

    constexpr void SetRect(int l, int t, int r, int b) { left = l, top = t, right = r, bottom = b; }
    constexpr void SetRectEmpty() { *this = {}; }
    constexpr void OffsetRect(int dx, int dy) { left += dx, right += dx, top += dy, bottom += dy; }
    constexpr void OffsetRect(POINT by) { OffsetRect(by.x, by.y); }
    constexpr void OffsetRect(SIZE by) { OffsetRect(by.cx, by.cy); }
    // Shifts by the distance from the present corner, so the size stays as it was.
    constexpr void MoveToXY(int x, int y) { OffsetRect(x - left, y - top); }
    constexpr void MoveToXY(POINT to) { MoveToXY(to.x, to.y); }
    // Both sides move, so the width grows by twice dx: 10 to 20 inflated by 3 becomes 7 to 23.
    constexpr void InflateRect(int dx, int dy) { left -= dx, right += dx, top -= dy, bottom += dy; }
    constexpr void InflateRect(int l, int t, int r, int b) { left -= l, top -= t, right += r, bottom += b; }
    // Does not stop at zero: a width of 10 deflated by 6 becomes -2.
    constexpr void DeflateRect(int dx, int dy) { InflateRect(-dx, -dy); }
    constexpr void DeflateRect(int l, int t, int r, int b) { InflateRect(-l, -t, -r, -b); }
    // The argument serves as four margins here, not as a place.
    constexpr void DeflateRect(const RECT& by) { DeflateRect(by.left, by.top, by.right, by.bottom); }
    constexpr void NormalizeRect()
    {
        if (left > right)
            std::swap(left, right);
        if (top > bottom)
            std::swap(top, bottom);
    }

    // The common part; all zero and false when there is none.
    constexpr bool IntersectRect(const RECT& a, const RECT& b)
    {
        // Worked out aside before it is assigned, since a or b may be this very rectangle. The
        // inner sides win: 0 to 10 and 5 to 20 share 5 to 10, while 0 to 10 and 10 to 20 leave 10
        // to 10, which is empty.
        CRect common { std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
            std::min(a.bottom, b.bottom) };
        *this = common.IsRectEmpty() ? CRect {} : common;
        return !IsRectEmpty();
    }

    // The smallest rectangle around both; an empty one does not count.
    constexpr bool UnionRect(const RECT& a, const RECT& b)
    {
        // An empty rectangle is left out before the minimum and maximum are taken, as its corners
        // would stretch the result.
        if (CRect(a).IsRectEmpty())
            *this = b;
        else if (CRect(b).IsRectEmpty())
            *this = a;
        else
            *this = CRect { std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
                std::max(a.bottom, b.bottom) };
        // Still empty only when both were; leftovers such as 5, 5, 1, 1 become four zeros, so that
        // empty results compare equal.
        if (IsRectEmpty())
            SetRectEmpty();
        return !IsRectEmpty();
    }

    constexpr CRect operator&(const RECT& other) const
    {
        CRect result;
        result.IntersectRect(*this, other);
        return result;
    }
    constexpr CRect operator|(const RECT& other) const
    {
        CRect result;
        result.UnionRect(*this, other);
        return result;
    }
    constexpr CRect operator+(POINT by) const
    {
        CRect result = *this;
        result.OffsetRect(by);
        return result;
    }
    constexpr CRect operator-(POINT by) const { return *this + POINT { -by.x, -by.y }; }

    // Lets a rectangle go where a pointer to RECT is wanted. It points into this object, so it
    // must not outlive it, and through the non-const form the callee can change the rectangle.
    operator const RECT*() const { return this; }
    operator RECT*() { return this; }
};

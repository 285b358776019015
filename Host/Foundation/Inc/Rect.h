#pragma once

#include <compare>

namespace Kst {

// What both kinds of rectangles can do; TRect is the rectangle itself. Right and bottom are exclusive. A rectangle with
// left >= right or top >= bottom is empty: its area is 0 and it meets nothing.
template <class TRect> struct CRectOperations {
    constexpr int Width() const { return rect().Right - rect().Left; }
    constexpr int Height() const { return rect().Bottom - rect().Top; }
    constexpr long long Area() const {
        return IsEmpty() ? 0
                         : (static_cast<long long>(rect().Right) - rect().Left) *
                (static_cast<long long>(rect().Bottom) - rect().Top);
    }
    constexpr bool IsEmpty() const { return rect().Left >= rect().Right || rect().Top >= rect().Bottom; }

    // Compares the four sides, whatever they are. Equal sides are included.
    constexpr bool IncludesRect(const TRect& other) const {
        return rect().Left <= other.Left && rect().Top <= other.Top && rect().Right >= other.Right &&
            rect().Bottom >= other.Bottom;
    }
    // Do they have a common area?
    constexpr bool Intersects(const TRect& other) const {
        return larger(rect().Left, other.Left) < smaller(rect().Right, other.Right) &&
            larger(rect().Top, other.Top) < smaller(rect().Bottom, other.Bottom);
    }

    // Without common area all sides become 0.
    constexpr void IntersectRect(const TRect& other) {
        rect().Left = larger(rect().Left, other.Left);
        rect().Top = larger(rect().Top, other.Top);
        rect().Right = smaller(rect().Right, other.Right);
        rect().Bottom = smaller(rect().Bottom, other.Bottom);
        if (IsEmpty())
            rect() = TRect();
    }
    // Ignores empty rectangles; two of them give all sides 0.
    constexpr void UnionRect(const TRect& other) {
        if (IsEmpty()) {
            rect() = other.IsEmpty() ? TRect() : other;
        } else if (!other.IsEmpty()) {
            rect().Left = smaller(rect().Left, other.Left);
            rect().Top = smaller(rect().Top, other.Top);
            rect().Right = larger(rect().Right, other.Right);
            rect().Bottom = larger(rect().Bottom, other.Bottom);
        }
    }

    // Moves the sides outward; a negative distance moves them inward. Those of the page's rectangles stop at the ends of
    // their range.
    constexpr void InflateRect(int dx, int dy) {
        rect().setSides(rect().Left - dx, rect().Top - dy, rect().Right + dx, rect().Bottom + dy);
    }
    constexpr void DeflateRect(int distance) { InflateRect(-distance, -distance); }
    constexpr void DeflateRect(int dx, int dy) { InflateRect(-dx, -dy); }
    constexpr void OffsetRect(int dx, int dy) {
        rect() = TRect(rect().Left + dx, rect().Top + dy, rect().Right + dx, rect().Bottom + dy);
    }

    constexpr bool operator==(const CRectOperations&) const = default;
    constexpr auto operator<=>(const CRectOperations&) const = default;

private:
    // Spares all users <algorithm>.
    template <class T> static constexpr T smaller(T a, T b) { return b < a ? b : a; }
    template <class T> static constexpr T larger(T a, T b) { return a < b ? b : a; }

    constexpr TRect& rect() { return static_cast<TRect&>(*this); }
    constexpr const TRect& rect() const { return static_cast<const TRect&>(*this); }
};

// Rectangles are ordered by left, top, right and bottom.
struct CRect : CRectOperations<CRect> {
    int Left = 0;
    int Top = 0;
    int Right = 0;
    int Bottom = 0;

    constexpr CRect() = default;
    constexpr CRect(int left, int top, int right, int bottom) : Left(left), Top(top), Right(right), Bottom(bottom) {}

    constexpr bool operator==(const CRect&) const = default;
    constexpr auto operator<=>(const CRect&) const = default;

private:
    friend CRectOperations<CRect>;
    constexpr void setSides(int left, int top, int right, int bottom) { *this = CRect(left, top, right, bottom); }
};

struct CPoint {
    int X = 0;
    int Y = 0;

    constexpr bool operator==(const CPoint&) const = default;
    constexpr auto operator<=>(const CPoint&) const = default;
};

struct CSize {
    int Width = 0;
    int Height = 0;

    constexpr bool operator==(const CSize&) const = default;
};

}

// The 16-bit types of the page. Made of wider values they keep the low 16 bits: whoever needs a limit clamps first.

struct CSRect : Kst::CRectOperations<CSRect> {
    short Left = 0;
    short Top = 0;
    short Right = 0;
    short Bottom = 0;

    constexpr CSRect() = default;
    constexpr CSRect(int left, int top, int right, int bottom)
        : Left(static_cast<short>(left)),
          Top(static_cast<short>(top)),
          Right(static_cast<short>(right)),
          Bottom(static_cast<short>(bottom)) {}
    constexpr explicit CSRect(const Kst::CRect& rect) : CSRect(rect.Left, rect.Top, rect.Right, rect.Bottom) {}

    constexpr operator Kst::CRect() const { return {Left, Top, Right, Bottom}; }

    constexpr bool operator==(const CSRect&) const = default;
    constexpr auto operator<=>(const CSRect&) const = default;

private:
    friend Kst::CRectOperations<CSRect>;
    // Deflating by too much leaves an empty rectangle, not one that is turned around.
    constexpr void setSides(int left, int top, int right, int bottom) {
        *this = CSRect(limit(left), limit(top), limit(right), limit(bottom));
        if (Right < Left)
            Right = Left;
        if (Bottom < Top)
            Bottom = Top;
    }
    static constexpr int limit(int side) { return side < -32768 ? -32768 : side > 32767 ? 32767 : side; }
};

struct CSPoint {
    short X = 0;
    short Y = 0;

    constexpr CSPoint() = default;
    constexpr CSPoint(int x, int y) : X(static_cast<short>(x)), Y(static_cast<short>(y)) {}

    constexpr bool operator==(const CSPoint&) const = default;
    constexpr auto operator<=>(const CSPoint&) const = default;
};

// [Begin, End)
struct CShortInterval {
    short Begin = 0;
    short End = 0;

    constexpr CShortInterval() = default;
    constexpr CShortInterval(int begin, int end) : Begin(static_cast<short>(begin)), End(static_cast<short>(end)) {}

    constexpr bool IsEmpty() const { return Begin >= End; }
    constexpr int Length() const { return End - Begin; }

    constexpr bool operator==(const CShortInterval&) const = default;
    constexpr auto operator<=>(const CShortInterval&) const = default;
};

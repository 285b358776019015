#pragma once

#include <Array.h>
#include <Errors.h>

#include <compare>
#include <cstdint>

namespace Folian {

struct CQualityPerPiece;

// How good or how sure something is: 1024 is full quality, 0 none. A number converts to a quality by itself and
// is stored as given, so `quality * 768` takes three quarters; there is no conversion back.
class CQuality {
public:
    static const CQuality BestQuality;
    static const CQuality WorstQuality;
    static const CQuality UndefinedQuality;

    constexpr CQuality() : value(-1024) {}
    constexpr CQuality(int value) : value(value) {}

    // The part of a whole, 0 <= part <= whole, truncated.
    CQuality(std::int64_t part, std::int64_t whole);
    static CQuality FromRatio(double ratio);

    // The plain number, also of an undefined quality; the conversions below refuse that one.
    constexpr int GetValue() const { return value; }
    constexpr bool IsDefined() const { return value != -1024; }
    int ToInt() const {
        Kst::Check(IsDefined());
        return value;
    }
    double ToDouble() const;

    // An amount (length, area, count) weighted with the quality, rounded to the nearest whole.
    std::int64_t Scale(std::int64_t amount) const;

    constexpr auto operator<=>(const CQuality&) const = default;

    // The product of plain numbers, for values whose sign must survive.
    static constexpr int Multiply(int a, int b) { return static_cast<int>((static_cast<std::int64_t>(a) * b) >> 10); }

    // Weighted arithmetic mean. Pieces without weight have no influence; no piece gives `WorstQuality`, an
    // undefined one an undefined result.
    static CQuality CombineQualities(const Kst::CArray<CQualityPerPiece>& pieces);
    static CQuality CombineQualities(CQuality q1, std::int64_t w1, CQuality q2, std::int64_t w2);

    // Weighted geometric mean, by the same rules, but no piece gives `BestQuality`.
    static CQuality CombineGeometricQualities(const Kst::CArray<CQualityPerPiece>& pieces);
    static CQuality CombineGeometricQualities(CQuality q1, std::int64_t w1, CQuality q2, std::int64_t w2);

private:
    int value;
};

inline constexpr CQuality CQuality::BestQuality{1024};
inline constexpr CQuality CQuality::WorstQuality{0};
inline constexpr CQuality CQuality::UndefinedQuality{-1024};

struct CQualityPerPiece {
    CQuality Quality;
    std::int64_t Weight = 0;
};

// How sure it is that both hold.
inline CQuality operator*(CQuality a, CQuality b) {
    return CQuality::Multiply(a.ToInt(), b.ToInt());
}

// How sure it is that at least one of both holds.
inline CQuality operator|(CQuality a, CQuality b) {
    return a.ToInt() + b.ToInt() - CQuality::Multiply(a.ToInt(), b.ToInt());
}

}

#include <Quality.h>

#include <algorithm>
#include <cmath>

namespace Folian {

CQuality::CQuality(std::int64_t part, std::int64_t whole) {
    Kst::Check(whole >= 1 && part >= 0 && part <= whole);
    value = static_cast<int>(static_cast<double>(part) / static_cast<double>(whole) * 1024.0);
}

CQuality CQuality::FromRatio(double ratio) {
    Kst::Check(ratio >= 0.0 && ratio <= 1.0);
    return static_cast<int>(ratio * 1024.0);
}

double CQuality::ToDouble() const {
    return ToInt() * 0.0009765625;
}

std::int64_t CQuality::Scale(std::int64_t amount) const {
    Kst::Check(amount >= 0);
    const std::int64_t product = ToInt() * amount;
    return (product + (product >= 0 ? 512 : -512)) / 1024;
}

namespace {

// The weight of all pieces together, 0 when none has any.
std::int64_t sumWeights(const Kst::CArray<CQualityPerPiece>& pieces) {
    std::int64_t sum = 0;
    for (const CQualityPerPiece& piece : pieces) {
        Kst::Check(piece.Weight >= 0);
        sum += piece.Weight;
    }
    return sum;
}

bool hasUndefinedPiece(const Kst::CArray<CQualityPerPiece>& pieces) {
    return std::ranges::any_of(
        pieces, [](const CQualityPerPiece& piece) { return piece.Weight > 0 && !piece.Quality.IsDefined(); });
}

}

CQuality CQuality::CombineQualities(const Kst::CArray<CQualityPerPiece>& pieces) {
    const std::int64_t weights = sumWeights(pieces);
    if (weights == 0)
        return WorstQuality;
    if (hasUndefinedPiece(pieces))
        return UndefinedQuality;

    std::int64_t sum = 0;
    for (const CQualityPerPiece& piece : pieces)
        if (piece.Weight > 0)
            sum += piece.Quality.value * piece.Weight;
    return static_cast<int>(sum / weights);
}

CQuality CQuality::CombineGeometricQualities(const Kst::CArray<CQualityPerPiece>& pieces) {
    const std::int64_t weights = sumWeights(pieces);
    if (weights == 0)
        return BestQuality;
    if (hasUndefinedPiece(pieces))
        return UndefinedQuality;

    double sum = 0.0;
    for (const CQualityPerPiece& piece : pieces) {
        if (piece.Weight == 0)
            continue;
        if (piece.Quality <= WorstQuality)
            return WorstQuality;
        sum += static_cast<double>(piece.Weight) * std::log(piece.Quality.value / 1024.0);
    }
    const double mean = std::exp(sum / static_cast<double>(weights));
    return static_cast<int>(std::min(1024.0, std::floor(1024.0 * mean + 0.5)));
}

CQuality CQuality::CombineQualities(CQuality q1, std::int64_t w1, CQuality q2, std::int64_t w2) {
    Kst::CFastArray<CQualityPerPiece, 2> pieces;
    pieces.Add({q1, w1});
    pieces.Add({q2, w2});
    return CombineQualities(pieces);
}

CQuality CQuality::CombineGeometricQualities(CQuality q1, std::int64_t w1, CQuality q2, std::int64_t w2) {
    Kst::CFastArray<CQualityPerPiece, 2> pieces;
    pieces.Add({q1, w1});
    pieces.Add({q2, w2});
    return CombineGeometricQualities(pieces);
}

}

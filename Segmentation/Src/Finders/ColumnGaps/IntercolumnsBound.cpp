#include "IntercolumnsBound.h"

#include <algorithm>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// What remains of the bound's quality where something of full quality crosses it.
constexpr CQuality RestAtWord = 768;
constexpr CQuality RestAtSeparator = 512;
constexpr CQuality RestOfRuleAtSeparator = 256;

CQuality getRestAtObject(CQuality objectQuality, CQuality restAtFullQuality) {
    return CQuality(1024 - objectQuality.ToInt()) | restAtFullQuality;
}

struct CRowSpan {
    int Begin;
    int End;
};

// The pixels of a row from the first to the last one; there must be some.
CRowSpan getRowSpan(const Image::IRegion& region, int y) {
    const Image::CRleRun* run = region.GetRowRuns(y);
    Kst::Check(*run != Image::RleRowEnd);
    const int begin = run->Start;
    while (run[1] != Image::RleRowEnd)
        run++;
    return {begin, run->End};
}

// Answers where the column on the right of the corridor begins in a row. The corridor's last run belongs to that
// column, its first run to the one on its left.
int getColumnLeft(const Image::IRegion& corridor, int y) {
    const Image::CRleRun* run = corridor.GetRowRuns(y);
    Kst::Check(*run != Image::RleRowEnd);
    while (run[1] != Image::RleRowEnd)
        run++;
    return (run->Start + 2 * run->End) / 3;
}
int getColumnRight(const Image::IRegion& corridor, int y) {
    const Image::CRleRun* const run = corridor.GetRowRuns(y);
    Kst::Check(*run != Image::RleRowEnd);
    return (2 * run->Start + run->End) / 3;
}

template <class TGetLeft, class TGetRight>
Kst::CPtr<Image::IRegion> createColumnRegion(int from, int to, TGetLeft getLeft, TGetRight getRight) {
    Kst::Check(from < to);
    Kst::CArray<Kst::CRect> rows;
    rows.SetBufferSize(to - from);
    for (int y = from; y < to; y++) {
        rows.Add(Kst::CRect(getLeft(y), y, getRight(y), y + 1));
        if (rows.Last().IsEmpty())
            return CreateRegion();
    }
    return CreateRegionFromRects(rows);
}

}

CIntercolumnsBound::CIntercolumnsBound(const Image::IRegion& corridor, bool isFromSeparator)
    : corridor(corridor.Copy()), isFromSeparator(isFromSeparator) {
    const Kst::CRect rect = corridor.GetBoundingRect();
    Kst::Check(!rect.IsEmpty());
    top = rect.Top;
    bottom = rect.Bottom;
}

CIntercolumnsBound::~CIntercolumnsBound() = default;

void CIntercolumnsBound::SetTop(int y) {
    Kst::Check(y < bottom);
    const Kst::CRect rect = corridor->GetBoundingRect();
    if (y > top) {
        corridor->SubtractRect({rect.Left, top, rect.Right, y});
    } else if (y < top) {
        const CRowSpan span = getRowSpan(*corridor, top);
        corridor->UniteRect({span.Begin, y, span.End, top});
    }
    top = y;
}

void CIntercolumnsBound::SetBottom(int y) {
    Kst::Check(top < y && y <= bottom);
    const Kst::CRect rect = corridor->GetBoundingRect();
    corridor->SubtractRect({rect.Left, y, rect.Right, bottom});
    bottom = y;
}

void CIntercolumnsBound::Build(const CShortInterval& limits, const Kst::CArray<CWordFragment*>& words,
    const Kst::CArray<CWhiteSeparator*>& pageWhiteSeparators, const Kst::CArray<CSeparatorVariant>& horzSeparators) {
    Kst::Check(!isBuilt);
    for (const CWordFragment* const word : words) {
        if (bottom < word->GetTop())
            break;
        if (corridor->IntersectsRect(word->GetRect()))
            crossingWords.Add(word);
    }
    for (const CWhiteSeparator* const separator : pageWhiteSeparators) {
        if (corridor->IntersectsRect(separator->GetRect()))
            addWhiteSeparator(separator);
    }
    for (const CSeparatorVariant& separator : horzSeparators) {
        if (corridor->IntersectsRect(separator.GetRect()))
            crossingSeparators.Add(separator);
    }

    const Kst::CRect rect = corridor->GetBoundingRect();
    interval = CShortInterval(std::max<int>(rect.Left, limits.Begin), std::min<int>(rect.Right, limits.End));
    if (interval.IsEmpty())
        interval = {};
    quality = calculateQuality();
    isBuilt = true;
}

// Adds a white separator. Of separators beside each other, the new one or the old ones stay, whichever cover more of
// the bound.
void CIntercolumnsBound::addWhiteSeparator(const CWhiteSeparator* separator) {
    Kst::CArray<const CWhiteSeparator*> others;
    CQuality oldCoverage = CQuality::WorstQuality;
    for (const CWhiteSeparator* const held : whiteSeparators) {
        if (held->GetTop() < separator->GetBottom() && separator->GetTop() < held->GetBottom())
            oldCoverage = oldCoverage | calculateCoverage(*held);
        else
            others.Add(held);
    }
    const bool isAlone = others.Size() == whiteSeparators.Size();
    if (!isAlone && calculateCoverage(*separator) <= oldCoverage)
        return;
    others.Add(separator);
    whiteSeparators = std::move(others);
}

CQuality CIntercolumnsBound::calculateCoverage(const CWhiteSeparator& separator) const {
    const int length = std::min<int>(bottom, separator.GetBottom()) - std::max<int>(top, separator.GetTop());
    return CQuality(std::max(length, 0), bottom - top) * separator.GetQuality();
}

CQuality CIntercolumnsBound::calculateQuality() const {
    CQuality result = CQuality::BestQuality;
    for (const CWordFragment* const word : crossingWords)
        result = result * getRestAtObject(word->GetQuality(), RestAtWord);
    for (const CWhiteSeparator* const separator : whiteSeparators)
        result = result | calculateCoverage(*separator);
    const CQuality restAtSeparator = isFromSeparator ? RestOfRuleAtSeparator : RestAtSeparator;
    for (const CSeparatorVariant& separator : crossingSeparators)
        result = result * getRestAtObject(separator.GetQuality(), restAtSeparator);
    return result;
}

Kst::CPtr<Image::IRegion> CIntercolumnsBound::CreateRegionBetween(
    const CIntercolumnsBound& left, const CIntercolumnsBound& right, int from, int to) {
    left.checkRows(from, to);
    right.checkRows(from, to);
    return createColumnRegion(
        from, to, [&](int y) { return getColumnLeft(*left.corridor, y); },
        [&](int y) { return getColumnRight(*right.corridor, y); });
}

Kst::CPtr<Image::IRegion> CIntercolumnsBound::CreateRegionRightOf(int right, int from, int to) const {
    checkRows(from, to);
    return createColumnRegion(
        from, to, [&](int y) { return getColumnLeft(*corridor, y); }, [&](int) { return right; });
}

Kst::CPtr<Image::IRegion> CIntercolumnsBound::CreateRegionLeftOf(int left, int from, int to) const {
    checkRows(from, to);
    return createColumnRegion(
        from, to, [&](int) { return left; }, [&](int y) { return getColumnRight(*corridor, y); });
}

void CIntercolumnsBound::checkRows(int from, int to) const {
    Kst::Check(isBuilt && top <= from && to <= bottom);
}

}

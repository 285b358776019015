/*
 * Tells which way the lines of a page run, whether two lines share a row, and whether a line has a
 * colon at its end or within a range. A colon is sought in three forms: a word of that shape, two
 * dots read as the end of a longer word, and two separate dot words. Both searches share the
 * helpers for the last two forms but pair separate dots differently.
 */
#include "Objects/Text/LineTools.h"
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <PunctuationLinePositioner.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int DirectionLength = 1000; // pixels, enough to tell where a direction of the page leads on the image
constexpr CQuality MaxDoubtfulWordQuality = 521;

enum TDotPosition { DP_None, DP_Upper, DP_Lower };

// Tells where a dot stands that could be one half of a colon.
TDotPosition getDotPosition(const CWordFragment& word, const CLineFragment& line) {
    // A word read with more than the doubtful quality is not taken for a dot, whatever its shape.
    if (word.GetQuality() > MaxDoubtfulWordQuality || !IsDotFragment(word))
        return DP_None;
    const int middle = (line.GetUpperLine() + line.GetBaseLine()) / 2;
    // The centre decides for an upper dot, but a lower one must lie wholly under the middle. With
    // the middle at 120, a dot from 104 to 112 is upper, one from 132 to 140 is lower, and one
    // from 118 to 126 is neither.
    if ((word.GetTop() + word.GetBottom()) / 2 < middle)
        return DP_Upper;
    return word.GetTop() > middle ? DP_Lower : DP_None;
}

// The place of a colon at the end of a word, which recognizers read as the last letter: two dots, one above the other.
// Empty without them.
CSRect findLastColon(const CWordFragment& word, const CLineFragment& line) {
    if (word.GetRasterInfo() == nullptr)
        return {};
    const Kst::CArray<Kst::CPtr<CRasterComponent>>& letters = word.GetRasterInfo()->GetComponents();
    // Two dots need at least one more component before them to be the end of a word.
    if (letters.Size() < 3)
        return {};
    const CSRect last = (*std::ranges::max_element(letters, [](const auto& a, const auto& b) {
        return a->GetRight() < b->GetRight();
    }))->GetRect();
    const int middle = (line.GetUpperLine() + line.GetBaseLine()) / 2;
    CSRect colon;
    int upperCount = 0;
    int lowerCount = 0;
    for (const Kst::CPtr<CRasterComponent>& letter : letters) {
        const CSRect& rect = letter->GetRect();
        if (!OverlapHorizontally(rect, last))
            continue;
        // One part above or below the rightmost component that is no dot rules the colon out.
        if (!IsDotShape(rect, *letter))
            return {};
        colon.UnionRect(rect);
        ((rect.Top + rect.Bottom) / 2 < middle ? upperCount : lowerCount)++;
    }
    return upperCount == 1 && lowerCount == 1 ? colon : CSRect();
}

}

bool DoLinesBeginAtRight(const Scrivo::IPageObjects& page) {
    if (!IsRtlLanguageKind(page.GetPageInfo()->GetLanguageKind()))
        return false;
    const auto convertToImage = [&page](Kst::CPoint point) {
        page.ConvertPointToImagePrepare(point);
        page.ConvertPointToImage(point);
        return point;
    };
    // Differences from the start drop the shift of the page, and the sign of the cross product
    // survives rotation. Upright, right is (1000, 0) and below is (0, 1000), so 1000000 > 0 holds;
    // mirrored, right is (-1000, 0) and it fails.
    const Kst::CPoint start = convertToImage({0, 0});
    const Kst::CPoint right = convertToImage({DirectionLength, 0});
    const Kst::CPoint below = convertToImage({0, DirectionLength});
    // On a mirrored page a turn from right to below goes the other way round on the image.
    return (right.X - start.X) * (below.Y - start.Y) > (right.Y - start.Y) * (below.X - start.X);
}

bool HaveOverlappingKernels(const CLineFragment& a, const CLineFragment& b) {
    // Negative for lines that lie apart, which then fail the test below. Kernels from 100 to 120
    // and from 108 to 130 overlap by 12, more than 20 / 2 + 1 = 11, so they share a row.
    const int overlap = std::min(a.GetBaseLine(), b.GetBaseLine()) - std::max(a.GetUpperLine(), b.GetUpperLine());
    const int height = std::min(a.GetBaseLine() - a.GetUpperLine(), b.GetBaseLine() - b.GetUpperLine());
    return overlap > height / 2 + 1;
}

bool LineEndsWithColon(const CLineFragment& line) {
    const int maxDistance = line.GetKernelHeight() / 8;
    int lastWordDistance = line.GetRect().Width();
    bool hasUpperDot = false;
    bool hasLowerDot = false;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        const int distance = line.GetRight() - word->GetRight();
        // Words that end too far from the line's end are skipped, and so are those farther left
        // than a surely read word already met.
        if (distance > maxDistance || distance > lastWordDistance)
            continue;
        if (IsColonShape(*word) || !findLastColon(*word, line).IsEmpty())
            return true;
        if (word->GetQuality() > MaxDoubtfulWordQuality)
            lastWordDistance = distance;
        const TDotPosition position = getDotPosition(*word, line);
        hasUpperDot |= position == DP_Upper;
        hasLowerDot |= position == DP_Lower;
        if (hasUpperDot && hasLowerDot)
            return true;
    }
    return false;
}

bool HasColonInRange(const CLineFragment& line, int from, int to) {
    const int tolerance = line.GetKernelHeight() / 16;
    Kst::CFastArray<const CWordFragment*, 8> upperDots;
    Kst::CFastArray<const CWordFragment*, 8> lowerDots;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        // Comes before the range test of the word, because a long word may begin left of the range
        // while its colon lies inside.
        const CSRect colon = findLastColon(*word, line);
        if (!colon.IsEmpty() && from <= colon.Left && colon.Right <= to)
            return true;
        if (word->GetLeft() < from || word->GetRight() > to)
            continue;
        if (IsColonShape(*word))
            return true;
        const TDotPosition position = getDotPosition(*word, line);
        if (position != DP_None)
            (position == DP_Upper ? upperDots : lowerDots).Add(word.Ptr());
    }
    return std::ranges::any_of(upperDots, [&](const CWordFragment* upper) {
        return std::ranges::any_of(lowerDots, [&](const CWordFragment* lower) {
            // The edges must agree, or two dots from different places in the range would pass for
            // a colon.
            return std::abs(upper->GetLeft() - lower->GetLeft()) <= tolerance &&
                std::abs(upper->GetRight() - lower->GetRight()) <= tolerance;
        });
    });
}

}

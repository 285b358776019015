#include "Objects/Text/LineTools.h"
#include <PunctuationLinePositioner.h>

namespace Folian {

namespace {

constexpr CQuality MaxDoubtfulWordQuality = 521;

enum TDotPosition { DP_None, DP_Upper, DP_Lower };

// Where a dot stands that could be one half of a colon.
TDotPosition getDotPosition(const CWordFragment& word, const CLineFragment& line) {
    if (word.GetQuality() > MaxDoubtfulWordQuality || !IsDotFragment(word))
        return DP_None;
    const int middle = (line.GetUpperLine() + line.GetBaseLine()) / 2;
    if ((word.GetTop() + word.GetBottom()) / 2 < middle)
        return DP_Upper;
    return word.GetTop() > middle ? DP_Lower : DP_None;
}

}

bool HaveOverlappingKernels(const CLineFragment& a, const CLineFragment& b) {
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
        if (distance > maxDistance || distance > lastWordDistance)
            continue;
        if (IsColonShape(*word))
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
        if (word->GetLeft() < from || word->GetRight() > to)
            continue;
        if (IsColonShape(*word))
            return true;
        const TDotPosition position = getDotPosition(*word, line);
        if (position != DP_None)
            (position == DP_Upper ? upperDots : lowerDots).Add(word.Ptr());
    }
    return std::any_of(upperDots.begin(), upperDots.end(), [&](const CWordFragment* upper) {
        return std::any_of(lowerDots.begin(), lowerDots.end(), [&](const CWordFragment* lower) {
            return std::abs(upper->GetLeft() - lower->GetLeft()) <= tolerance &&
                std::abs(upper->GetRight() - lower->GetRight()) <= tolerance;
        });
    });
}

}

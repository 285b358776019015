/*
 * Grows a header or footer line by line towards the body of the page. TryAddLine runs the tests
 * for place, print, height, gap and alignment, and a line that passes extends both the list of
 * lines and the rectangle. That rectangle is what the next line is compared with, so the order in
 * which lines are offered matters. The alignment starts open, is narrowed by the lines that join
 * and may be closed for good. Heights are measured on the kernels of the lines, while gaps and
 * alignment use their full rectangles.
 */
#include "Finders/RunningTitles/HorzRunningTitleHypothesis.h"
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageAreas.h>
#include <PageKind.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int MaxLinesCount = 5;
constexpr int SearchReach = 10; // line heights
const Kst::rational MaxLineGap(3, 2); // line heights
const Kst::rational MaxDigitalLineGap(4, 5);

// Kernels of one title are not higher than 8/5 of each other.
constexpr int HeightRatioNumerator = 8;
constexpr int HeightRatioDenominator = 5;

// A line above a footer that starts so many line heights before it.
constexpr int MinFooterIndent = 2;
constexpr int MaxFooterIndent = 5;

bool areCentresClose(const CSRect& a, const CSRect& b, int tolerance) {
    return std::abs((a.Left + a.Right) / 2 - (b.Left + b.Right) / 2) < tolerance;
}
bool areLeftsClose(const CSRect& a, const CSRect& b, int tolerance) {
    return std::abs(a.Left - b.Left) < tolerance;
}
bool areRightsClose(const CSRect& a, const CSRect& b, int tolerance) {
    return std::abs(a.Right - b.Right) < tolerance;
}

// Whether the sides are of similar length, as those of many ideographs.
bool isNearlySquare(const CSRect& rect) {
    // Each side must be shorter than 3/2 of the other. A rectangle of 40 by 30 passes, as 80 < 90,
    // but one of 45 by 30 does not, as 90 is not less than 90.
    return 2 * rect.Height() < 3 * rect.Width() && 2 * rect.Width() < 3 * rect.Height();
}

}

// The title starts with one line and never loses any, which keeps the division in
// GetAverageLineHeight valid.
CHorzRunningTitleHypothesis::CHorzRunningTitleHypothesis(
    const IExtractedObjects& extractedObjects, const Scrivo::IPageInfo& pageInfo, bool isTop, CLineFragment* firstLine)
    : CRunningTitleHypothesis(firstLine->GetRect(), isTop, firstLine->IsInverted(), CQuality::BestQuality),
      extractedObjects(extractedObjects),
      isCjk(IsCjkLanguageKind(pageInfo.GetLanguageKind())),
      isDigitalPage(Folian::IsDigitalPage(pageInfo)),
      lines({firstLine}) {
}

CHorzRunningTitleHypothesis::~CHorzRunningTitleHypothesis() = default;

bool CHorzRunningTitleHypothesis::TryAddLine(CLineFragment* line, const CLineFragment* nextLine) {
    if (lines.Size() == MaxLinesCount || HasLine(line))
        return false;
    const CSRect& lineRect = line->GetRect();
    const CSRect kernel = line->CalculateRoughKernelRect();
    if (!DoRectsOverlap(kernel, GetSearchRect()) || line->IsInverted() != IsInverted())
        return false;
    if (isZoneBound && !DoRectsOverlap(lineRect, GetRect()))
        return false;
    // A line with more than two thirds of its area inside the title belongs to it whatever its
    // height or alignment, for instance a short piece beside a longer line. It leaves the
    // alignment as it was.
    if (3 * IntersectRects(lineRect, GetRect()).Area() > 2 * lineRect.Area()) {
        addLine(line);
        return true;
    }

    const int height = GetAverageLineHeight();
    // Whole numbers avoid rounding here. With an average height of 20, kernels of 13 to 31 pass: 5
    // * 32 reaches 8 * 20, and 8 * 12 stays below 5 * 20.
    if (HeightRatioDenominator * kernel.Height() >= HeightRatioNumerator * height ||
        HeightRatioNumerator * kernel.Height() <= HeightRatioDenominator * height)
        return false;
    // alignLine must stay the last test because it changes the alignment when it succeeds. If a
    // later test refused the line, the title would keep a rule set by a line it does not have.
    if (!isVerticalGapAcceptable(*line, nextLine) || (isCjk && isNearlySquare(lineRect)) ||
        hasRuleBesideLineOnly(lineRect) || !alignLine(*line))
        return false;
    addLine(line);
    return true;
}

CSRect CHorzRunningTitleHypothesis::GetSearchRect() const {
    CSRect rect = GetRect();
    // The rectangle grows towards the body only. With an average height of 20 it gains 200 rows,
    // and the sum is clamped because coordinates are short and would otherwise wrap round.
    const int reach = SearchReach * GetAverageLineHeight();
    if (IsTop())
        rect.Bottom = static_cast<short>(std::min(rect.Bottom + reach, SHRT_MAX));
    else
        rect.Top = static_cast<short>(std::max(rect.Top - reach, SHRT_MIN));
    return rect;
}

void CHorzRunningTitleHypothesis::addLine(CLineFragment* line) {
    // The rectangle is extended and not calculated anew from the lines, since it may include an
    // inverted zone that is larger than they are.
    SetRect(UniteRects(GetRect(), line->GetRect()));
    lines.Add(line);
}

// Whether the line is close enough to the title. If it is not very close, it must be nearer to the title than to the
// line after it.
bool CHorzRunningTitleHypothesis::isVerticalGapAcceptable(
    const CLineFragment& line, const CLineFragment* nextLine) const {
    const int height = GetAverageLineHeight();
    const int gap = CalculateVertGap(line.GetRect(), GetRect());
    // With an average height of 20 the gap may be up to 30, but only 16 on a digital page.
    if (gap > (isDigitalPage ? MaxDigitalLineGap : MaxLineGap) * height)
        return false;
    // A gap below a third of the smaller height is accepted without a look at the next line, and
    // so is the last line offered. With both heights 20 that means gaps up to 6.
    if (3 * gap < std::min(line.GetRect().Height(), height) || nextLine == nullptr)
        return true;
    // A gap of 10 passes if the next line is 6 away, as 10 < 12, but not if it is 5 away.
    return gap < 2 * CalculateVertGap(nextLine->GetRect(), line.GetRect());
}

// Whether a rule in their columns stands in the rows of the line but not in those of the title. It cuts the line
// off.
bool CHorzRunningTitleHypothesis::hasRuleBesideLineOnly(const CSRect& lineRect) const {
    const CSRect united = UniteRects(lineRect, GetRect());
    auto rules = extractedObjects.GetVertBlackSeparators().FindInRect(united);
    return std::ranges::any_of(rules, [&](const CBlackSeparator* rule) {
        const CSRect& rect = rule->GetRect();
        // Rules outside the common columns of line and title are ignored. One that runs along both
        // does not part them either.
        return OverlapVertically(rect, lineRect) && !OverlapVertically(rect, GetRect()) && united.Left <= rect.Left &&
            rect.Right <= united.Right;
    });
}

// Whether the line stands as one of the title must, by the lines that joined before. Only one rule may stand in a
// header, and only below its first line; then the title ends with the line after it.
bool CHorzRunningTitleHypothesis::alignLine(const CLineFragment& line) {
    const CSRect& rect = line.GetRect();
    const int height = GetAverageLineHeight();
    const auto isAligned = [&] {
        switch (alignment) {
        case A_Left:
            return areLeftsClose(GetRect(), rect, height);
        case A_Right:
            return areRightsClose(GetRect(), rect, height);
        case A_Centre:
            return areCentresClose(GetRect(), rect, height);
        case A_Closed:
            return false;
        default:
            return areLeftsClose(GetRect(), rect, height) || areRightsClose(GetRect(), rect, height) ||
                areCentresClose(GetRect(), rect, height);
        }
    };
    // This must come before the branches for rules and indented footers, which accept a line
    // without asking isAligned.
    if (alignment == A_Closed)
        return false;
    const int rulesCount = countRulesBefore(rect);
    if (rulesCount > 0) {
        // The tests on the alignment and the side allow a rule only between the first line of a
        // header and the second to join, and that line must be no more than one line height away.
        if (alignment != A_First || !IsTop() || rulesCount > 1 || CalculateVertGap(GetRect(), rect) > height)
            return false;
        alignment = A_Closed;
        return true;
    }
    // This is tried before the common alignment, which such a line would usually fail, since it
    // starts at least two line heights to the left of the footer.
    if (alignment == A_First && !IsTop() && isIndentedBelow(line)) {
        alignment = A_Closed;
        return true;
    }
    if (!isAligned())
        return false;
    // A title that is flush on both sides stays open until a line decides. After two lines from
    // 100 to 500 a third from 100 to 300 makes it A_Left, and from then on right edges no longer
    // matter.
    if (alignment == A_First || alignment == A_LeftRight)
        alignment = findAlignment(rect);
    return true;
}

// The line must not have joined the rectangle yet, or it would be compared with itself. The edges
// go before the centre, so lines of equal width count as flush on both sides and not as centred.
CHorzRunningTitleHypothesis::TAlignment CHorzRunningTitleHypothesis::findAlignment(const CSRect& lineRect) const {
    const int height = GetAverageLineHeight();
    const bool isLeft = areLeftsClose(GetRect(), lineRect, height);
    const bool isRight = areRightsClose(GetRect(), lineRect, height);
    if (isLeft || isRight)
        return isLeft && isRight ? A_LeftRight : isLeft ? A_Left : A_Right;
    // The caller has found the line aligned in some way, so with both edges ruled out only the
    // centre is left.
    return A_Centre;
}

// Whether the footer stands below a word in the middle of the line, which starts before it.
bool CHorzRunningTitleHypothesis::isIndentedBelow(const CLineFragment& line) const {
    const int height = GetAverageLineHeight();
    const int indent = GetLeft() - line.GetLeft();
    // With a height of 20 and a footer that starts at 300, the line must start between 200 and
    // 260, and one of its words less than 20 away from 300.
    if (indent < MinFooterIndent * height || indent > MaxFooterIndent * height)
        return false;
    return std::ranges::any_of(line.GetWordFragments(),
        [&](const Kst::CPtr<CWordFragment>& word) { return std::abs(word->GetLeft() - GetLeft()) < height; });
}

int CHorzRunningTitleHypothesis::countRulesBefore(const CSRect& lineRect) const {
    const CSRect& rect = GetRect();
    // The columns are those that both share, and the rows lie between the two, whichever is above.
    // A title in rows 100 to 120 and a line in 140 to 160 give the rows 120 to 140.
    const CSRect gap(std::max(rect.Left, lineRect.Left), std::min(rect.Bottom, lineRect.Bottom),
        std::min(rect.Right, lineRect.Right), std::max(rect.Top, lineRect.Top));
    auto rules = extractedObjects.GetHorzBlackSeparators().FindInRect(gap);
    return rules.Size();
}

void CHorzRunningTitleHypothesis::Merge(const CHorzRunningTitleHypothesis& other) {
    // The count is taken before the loop, so each line is compared only with those that were here
    // at the start and not with those just added. Alignment and zone binding remain those of this
    // title.
    const int ownCount = lines.Size(); // the others are all different
    for (const Kst::CPtr<CLineFragment>& line : other.lines) {
        if (std::find(lines.begin(), lines.begin() + ownCount, line) == lines.begin() + ownCount)
            lines.Add(line);
    }
    SetRect(UniteRects(GetRect(), other.GetRect()));
}

void CHorzRunningTitleHypothesis::ExpandToInvertedZone(const CInvertedZone& zone) {
    // A title can be bound to a zone only once, and only if it is printed inverted. Afterwards its
    // rectangle may be much larger than its lines, and GetKernelRect still gives the extent of the
    // text.
    Kst::Check(IsInverted() && !isZoneBound);
    SetRect(UniteRects(GetRect(), zone.GetRect()));
    isZoneBound = true;
}

bool CHorzRunningTitleHypothesis::HasLine(const CLineFragment* line) const {
    return std::ranges::any_of(lines, [line](const auto& own) { return own == line; });
}

void CHorzRunningTitleHypothesis::AddLinesTo(CLinesSet& set) const {
    for (const Kst::CPtr<CLineFragment>& line : lines)
        set.Add(line.Ptr());
}

void CHorzRunningTitleHypothesis::RemoveLinesFrom(CLinesSet& set) const {
    for (const Kst::CPtr<CLineFragment>& line : lines)
        set.Delete(line.Ptr());
}

int CHorzRunningTitleHypothesis::GetAverageLineHeight() const {
    int sum = 0;
    for (const Kst::CPtr<CLineFragment>& line : lines)
        sum += line->CalculateRoughKernelRect().Height();
    return sum / lines.Size();
}

CSRect CHorzRunningTitleHypothesis::GetKernelRect() const {
    CSRect rect;
    for (const Kst::CPtr<CLineFragment>& line : lines)
        rect.UnionRect(line->CalculateRoughKernelRect());
    return rect;
}

int CHorzRunningTitleHypothesis::GetRowsCount() const {
    Kst::CFastArray<CShortInterval, 8> rows;
    for (const Kst::CPtr<CLineFragment>& line : lines)
        rows.Add({line->GetTop(), line->GetBottom()});
    RemoveEmptyIntervals(rows);
    // Lines side by side merge into one interval. Two lines in rows 100 to 120 and one in 140 to
    // 160 make two rows.
    MergeIntervals(rows, -1);
    return rows.Size();
}

void CHorzRunningTitleHypothesis::CalculateTextQuality(int& width, CQuality& textQuality) const {
    width = 0;
    Kst::CFastArray<CQualityPerPiece, 8> pieces;
    for (const Kst::CPtr<CLineFragment>& line : lines) {
        // Widths are added up even for lines in the same row, so the sum may exceed the width of
        // the title.
        width += line->GetRect().Width();
        pieces.Add({line->GetTextQuality(), line->GetRect().Width()});
    }
    textQuality = CQuality::CombineQualities(pieces);
}

}

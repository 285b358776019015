#include "Finders/Lines/UnderlineExpert.h"

#include "Objects/Text/LineDocumentModelObject.h"

#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <SeparatorVariant.h>

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace Folian {

namespace {

using CLineInfo = CUnderlineExpert::CLineInfo;

const CQuality MaxBadWordQuality = 341;
const CQuality MaxBadCommonUnderlineQuality = 512;

const CQualityRange<Kst::rational> HeightsRatioRange{{11, 10}, {15, 10}};

bool isLongAndThin(const CSRect& separator, const CLineInfo& line) {
    const int height = line.GetTextHeight();
    if (line.HasKernel())
        return separator.Width() >= 3 * height;
    return 2 * height >= 5 * separator.Height() && separator.Width() >= 2 * height;
}

bool isAtBase(const CSRect& separator, const CLineInfo& line) {
    const int height = line.GetTextHeight();
    const int rise = (line.HasKernel() ? 2 : 4) * height / 7;
    const int base = line.GetBase();
    return base - rise <= separator.Top && separator.Top <= base + 4 * height / 7;
}

bool isGood(const CWordFragment& word) {
    return word.GetQuality() > MaxBadWordQuality;
}

bool isBesideWord(const CSRect& separator, const CLineInfo& line) {
    const int maxGap = line.HasKernel() ? 2 * line.GetTextHeight() : 3 * line.GetTextHeight() / 2;
    return std::ranges::any_of(*line.Words, [&](const Kst::CPtr<CWordFragment>& word) {
        const int gapBehind = word->GetLeft() - separator.Right;
        const int gapBefore = separator.Left - word->GetRight();
        return isGood(*word) && ((gapBehind >= 0 && gapBehind < maxGap) || (gapBefore >= 0 && gapBefore < maxGap));
    });
}

bool isUnderWords(const CSRect& separator, const CLineInfo& line) {
    int left = INT_MAX;
    int right = INT_MIN;
    for (const Kst::CPtr<CWordFragment>& word : *line.Words) {
        const CSRect& rect = word->GetRect();
        const int covered = std::min(separator.Right, rect.Right) - std::max(separator.Left, rect.Left);
        if (!isGood(*word) || rect.Width() >= 2 * std::max(0, covered))
            continue;
        left = std::min<int>(left, rect.Left);
        right = std::max<int>(right, rect.Right);
    }
    if (left == INT_MAX)
        return false;
    const int height = line.GetTextHeight();
    const auto isNear = [height](int indent) { return -height < indent && indent < 2 * height / 3; };
    const int startIndent = left - separator.Left;
    const int endIndent = separator.Right - right;
    if (isNear(startIndent) && isNear(endIndent))
        return true;
    return (isNear(startIndent) || isNear(endIndent)) && std::abs(startIndent) + std::abs(endIndent) < 6 * height;
}

bool isUnderline(const CSRect& separator, const CLineInfo& line) {
    return isAtBase(separator, line) && isBesideWord(separator, line);
}

bool isTextUnderline(const CSRect& separator, const CLineInfo& line) {
    return isAtBase(separator, line) && isUnderWords(separator, line);
}

bool isNearBottom(const CSRect& separator, const CLineInfo& line) {
    const CSRect& rect = line.Rect;
    const int halfHeight = rect.Height() / 2;
    const bool isAroundBottom =
        separator.Top >= rect.Bottom - halfHeight && separator.Bottom <= rect.Bottom + halfHeight;
    const bool isInLowerHalf =
        OverlapVertically(separator, rect) && (rect.Top + rect.Bottom) / 2 < (separator.Top + separator.Bottom) / 2;
    return (isAroundBottom || isInLowerHalf) && CalculateHorzGap(separator, rect) <= 3 * rect.Height();
}

bool isUnderlineOrTextUnderline(const CSRect& separator, const CLineInfo& line) {
    return isAtBase(separator, line) && (isUnderWords(separator, line) || isBesideWord(separator, line));
}

bool isUnderlineOrNearBottom(const CSRect& separator, const CLineInfo& line) {
    return isUnderline(separator, line) || isNearBottom(separator, line);
}

bool isAnyUnderline(const CSRect& separator, const CLineInfo& line) {
    return isUnderlineOrTextUnderline(separator, line) || isNearBottom(separator, line);
}

}

CLineInfo::CLineInfo(const CLineFragment& line)
    : CLineInfo(line.GetRect(), line.GetBaseLine(), line.GetUpperLine(), line.GetWordFragments()) {
}

CLineInfo::CLineInfo(const CLineDocumentModelObject& line)
    : CLineInfo(line.GetRect(), line.GetBaseLine(), line.GetUpperLine(), line.GetFragments()) {
}

int CLineInfo::GetTextHeight() const {
    return HasKernel() ? KernelBottom - KernelTop : Rect.Height();
}

int CLineInfo::GetBase() const {
    return HasKernel() ? KernelBottom : Rect.Bottom;
}

CUnderlineExpert::CUnderlineExpert(const IExtractedObjects* extractedObjects) : extractedObjects(extractedObjects) {
}

bool CUnderlineExpert::isLoneHorizontal(const CSeparatorVariant& separator) const {
    if (separator.IsVertical())
        return false;
    if (SkipIsolationTest)
        return true;
    CSRect surroundings = separator.GetRect();
    const int margin = 2 * surroundings.Height();
    surroundings.InflateRect(margin, margin);
    return !HasObjectIntersectingRect(extractedObjects->GetVertBlackSeparators().GetMap(), surroundings) &&
        !HasObjectIntersectingRect(extractedObjects->GetVertDottedSeparators().GetMap(), surroundings);
}

template <class TTest>
bool CUnderlineExpert::test(const CSeparatorVariant& separator, const CLineInfo& line, TTest isUnderline) const {
    const CSRect rect = separator.GetRect();
    return isLoneHorizontal(separator) && isLongAndThin(rect, line) && isUnderline(rect, line);
}

template <class TTest>
int CUnderlineExpert::find(
    const CSeparatorVariant& separator, const Kst::CArray<CLineInfo>& lines, TTest isUnderline) const {
    if (lines.IsEmpty() || !isLoneHorizontal(separator))
        return -1;
    const CSRect rect = separator.GetRect();
    for (int i = 0; i < lines.Size(); i++) {
        if (isLongAndThin(rect, lines[i]) && isUnderline(rect, lines[i]))
            return i;
    }
    return -1;
}

bool CUnderlineExpert::IsUnderline(const CSeparatorVariant& separator, const CLineInfo& line) const {
    return test(separator, line, isUnderline);
}

bool CUnderlineExpert::IsTextUnderline(const CSeparatorVariant& separator, const CLineInfo& line) const {
    return test(separator, line, isTextUnderline);
}

bool CUnderlineExpert::IsUnderlineOrTextUnderline(const CSeparatorVariant& separator, const CLineInfo& line) const {
    return test(separator, line, isUnderlineOrTextUnderline);
}

bool CUnderlineExpert::IsUnderlineOrNearLineBottom(const CSeparatorVariant& separator, const CLineInfo& line) const {
    return test(separator, line, isUnderlineOrNearBottom);
}

int CUnderlineExpert::FindUnderlinedLine(
    const CSeparatorVariant& separator, const Kst::CArray<CLineInfo>& lines) const {
    return find(separator, lines, isUnderline);
}

int CUnderlineExpert::FindTextUnderlinedLine(
    const CSeparatorVariant& separator, const Kst::CArray<CLineInfo>& lines) const {
    return find(separator, lines, isTextUnderline);
}

int CUnderlineExpert::FindUnderlinedOrTextUnderlinedLine(
    const CSeparatorVariant& separator, const Kst::CArray<CLineInfo>& lines) const {
    return find(separator, lines, isUnderlineOrTextUnderline);
}

bool CUnderlineExpert::HasUnderlinedLine(
    const CSeparatorVariant& separator, const Kst::CArray<CLineInfo>& lines) const {
    return find(separator, lines, isAnyUnderline) != -1;
}

bool CUnderlineExpert::IsCommonUnderline(
    const CSeparatorVariant& separator, const CLineInfo& first, const CLineInfo& second) const {
    const CSRect rect = separator.GetRect();
    const int firstHeight = first.GetTextHeight();
    const int secondHeight = second.GetTextHeight();
    if (!isLoneHorizontal(separator) || !isLongAndThin(rect, first) || !isLongAndThin(rect, second) ||
        first.KernelBottom == -1 || second.KernelBottom == -1 || firstHeight < 1 || secondHeight < 1)
        return false;

    const int height = (firstHeight + secondHeight) / 2;
    const CQualityRange<long long> endsRange{height / 2, 2 * height};
    const CQuality endsQuality = FallingQuality(std::abs(first.Rect.Left - rect.Left), endsRange) *
        FallingQuality(std::abs(rect.Right - second.Rect.Right), endsRange);
    if (endsQuality <= MaxBadCommonUnderlineQuality)
        return false;
    const Kst::rational heightsRatio(std::max(firstHeight, secondHeight), std::min(firstHeight, secondHeight));
    const CQualityRange<long long> gapRange{4 * height / 10, 2 * height / 3};
    const CQuality quality = endsQuality * FallingQuality(heightsRatio, HeightsRatioRange) *
        FallingQuality(CalculateVertGap(first.Rect, rect), gapRange) *
        FallingQuality(CalculateVertGap(second.Rect, rect), gapRange);
    return quality > MaxBadCommonUnderlineQuality;
}

bool CUnderlineExpert::IsSeparatorJustAboveLine(
    const CSeparatorVariant& separator, const CLineInfo& line, int referenceHeight) const {
    return test(separator, line, [referenceHeight](const CSRect& rule, const CLineInfo& line) {
        const int height = line.GetTextHeight();
        Kst::Check(referenceHeight >= 1 && height >= 1);
        const int thickness = rule.Height();
        return rule.Bottom < line.Rect.Top && rule.Left - thickness <= line.Rect.Left &&
            line.Rect.Right <= rule.Right + thickness && 2 * (line.Rect.Top - rule.Bottom) < referenceHeight &&
            height <= referenceHeight;
    });
}

}

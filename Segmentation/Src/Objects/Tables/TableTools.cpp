/*
 * Decides which lines and words of a table count as text, and measures the white space between
 * them. A line is confident by its own quality or through one of its words, and the confident
 * lines of a cell form the rectangle and the rows in which the highest gap is sought. Gaps between
 * words or objects come from their merged horizontal extents; the full collector joins these with
 * white rectangles found between the lines. Nothing is kept between calls, and the collectors
 * append to the caller's array without merging, so its gaps may overlap or repeat.
 */
#include "Objects/Tables/TableTools.h"

#include <IntervalTools.h>
#include <LineFragment.h>
#include <RectTools.h>
#include <WhiteRectsFinder.h>

namespace Folian {

namespace {

const CQuality MinRecognizedWordQuality = 945;
const CQuality MaxRecognizedWordSecondQuality = 512;

const CQuality SureTextQuality = 896; // above it nothing else is asked
const CQuality MinConfidentWordQuality = 512;
const CQuality MaxConfidentSecondQuality = 511;

void addExtent(const CSRect& rect, Kst::CArray<CShortInterval>& extents) {
    // An empty rectangle must be left out: an extent of zero width would cut one gap into two.
    if (!rect.IsEmpty())
        extents.Add({rect.Left, rect.Right});
}

void addGaps(Kst::CArray<CShortInterval>& extents, Kst::CArray<CShortInterval>& gaps) {
    // The extents are joined in place, so the caller's array changes. Extents 0-10, 8-20 and 30-40
    // become 0-20 and 30-40 and leave the one gap 20-30. The white outside the first and last
    // extent is not a gap, and fewer than two extents give none.
    MergeIntervals(extents, 0);
    for (int i = 1; i < extents.Size(); i++)
        gaps.Add({extents[i - 1].End, extents[i].Begin});
}

}

bool PassesWordFragmentRecognitionCheck(const CWordFragment& word) {
    return word.GetQuality() >= MinRecognizedWordQuality && word.GetSecondQuality() <= MaxRecognizedWordSecondQuality;
}

bool PassesLineFragmentRecognitionCheck(const CLineFragment& line) {
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line.GetWordFragments();
    // A line without words passes too, and First is reached only when there is exactly one word.
    return words.Size() != 1 || PassesWordFragmentRecognitionCheck(*words.First());
}

bool IsLineFragmentOfCompatibleHeight(const CLineFragment& line, int lineHeight) {
    const int kernelHeight = line.GetKernelHeight();
    const int height = line.GetRect().Height();
    // The height of the rectangle serves only where the kernel height is -1, and with other
    // limits. For a lineHeight of 30 a kernel height from 10 to 300 passes, or else a rectangle
    // height from 15 to 480.
    const bool isCompatible = kernelHeight != -1 ? 3 * kernelHeight >= lineHeight && kernelHeight <= 10 * lineHeight
                                                 : 2 * height >= lineHeight && height <= 16 * lineHeight;
    return isCompatible && PassesLineFragmentRecognitionCheck(line);
}

Kst::CPtr<CLineFragments> SelectTableLinesInRect(CLineFragments& lines, const CSRect& rect) {
    const Kst::CPtr<CLineFragments> selected = new CLineFragments;
    for (CLineFragment* line : lines) {
        if (line->GetRect().Intersects(rect))
            selected->AddObject(line);
    }
    return selected->Size() == lines.Size() ? &lines : selected;
}

bool IsConfidentTextWord(const CWordFragment& word, bool isStrict, int lineHeight) {
    if (isStrict && word.GetSecondQuality() > MaxConfidentSecondQuality)
        return false;
    const CQuality quality = word.GetQuality();
    if (quality > SureTextQuality)
        return true;
    // Below the sure quality the limit of three line heights shrinks with the quality, so a worse
    // word must be lower to pass. With an unknown line height the limit is 0 and no word passes
    // here.
    return quality >= MinConfidentWordQuality && word.GetRect().Height() < quality.Scale(3 * std::max(lineHeight, 0));
}

bool IsConfidentTextLine(const CLineFragment& line, int lineHeight) {
    if (line.GetTextQuality() > SureTextQuality)
        return true;
    const int textHeight = std::max(lineHeight, 0);
    const int height = line.GetRect().Height();
    if (height < textHeight / 2 || height >= 3 * textHeight)
        return false;
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line.GetWordFragments();
    // The only word of a line must also pass the test of the second quality; among several words
    // one good one is enough.
    const bool isStrict = words.Size() == 1;
    return std::ranges::any_of(
        words, [&](const Kst::CPtr<CWordFragment>& word) { return IsConfidentTextWord(*word, isStrict, textHeight); });
}

bool IsSquareMarkWord(const CWordFragment& word, int lineHeight) {
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    const int width = word.GetRect().Width();
    const int height = word.GetRect().Height();
    // The sides may differ by a quarter of the shorter one: a word 20 high may be 16 to 25 wide.
    // At least two thirds must be black, which is 267 pixels of a 20 by 20 word. The null check
    // has to stay first, because the later terms read the raster.
    return info != nullptr && (lineHeight == -1 || height >= lineHeight / 3) && 4 * width <= 5 * height &&
        4 * height <= 5 * width && info->GetComponents().Size() == 1 && 3 * info->BlackPixels >= 2 * width * height;
}

bool HasLineOfTextQuality(const CTableCell& cell, CQuality quality) {
    const Kst::CArray<CLineFragment*>& lines = cell.GetLines();
    return std::ranges::any_of(
        lines, [quality](const CLineFragment* line) { return line->GetTextQuality() >= quality; });
}

CSRect GetConfidentTextLinesRect(const CTableCell& cell, int lineHeight) {
    CSRect result = {};
    for (const CLineFragment* line : cell.GetLines()) {
        if (IsConfidentTextLine(*line, lineHeight == -1 ? 1 : lineHeight))
            result.UnionRect(line->GetRect());
    }
    return result;
}

int CalculateMaxInterlineGap(const CTableCell& cell, int lineHeight) {
    const CSRect rect = GetConfidentTextLinesRect(cell, lineHeight);
    Kst::CFastArray<CShortInterval, 64> rows;
    for (const CLineFragment* line : cell.GetLines()) {
        const CSRect& lineRect = line->GetRect();
        if (rect.IncludesRect(lineRect) && lineRect.Top < lineRect.Bottom && IsConfidentTextLine(*line, lineHeight))
            rows.Add({lineRect.Top, lineRect.Bottom});
    }
    // Lines that overlap in height, such as those side by side, become one row, so only white
    // across the whole cell counts. Rows 0-10, 14-24 and 30-40 give gaps of 4 and 6, and the
    // answer is 6.
    MergeIntervals(rows, 0);
    int maxGap = rows.IsEmpty() ? 0 : rows.First().Begin - rect.Top;
    for (int i = 1; i < rows.Size(); i++)
        maxGap = std::max(maxGap, rows[i].Begin - rows[i - 1].End);
    return maxGap > 0 ? maxGap : -1;
}

void CollectGapsBetweenWords(const CLineFragment& line, Kst::CArray<CShortInterval>& gaps) {
    Kst::CFastArray<CShortInterval, 64> extents;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments())
        addExtent(word->GetRect(), extents);
    addGaps(extents, gaps);
}

void CollectGapsBetweenObjects(const Kst::CArray<CLineFragment*>& lines, Kst::CArray<CShortInterval>& gaps) {
    Kst::CFastArray<CShortInterval, 64> extents;
    for (const CLineFragment* line : lines)
        addExtent(line->GetRect(), extents);
    addGaps(extents, gaps);
}

void CollectHorzWhiteIntervals(
    const Kst::CArray<CLineFragment*>& lines, bool withGapsBetweenLines, Kst::CArray<CShortInterval>& gaps) {
    Kst::CFastArray<CSRect, 64> rects;
    for (const CLineFragment* line : lines) {
        CollectGapsBetweenWords(*line, gaps);
        if (!line->GetRect().IsEmpty())
            rects.Add(line->GetRect());
    }
    Kst::CFastArray<CIndexedWhiteRect, 64> whiteRects;
    // These rectangles lie between whole lines, so they add white that the gaps inside single
    // lines cannot show. Only their left and right sides are kept.
    FindWhiteRects(rects, whiteRects);
    for (const CIndexedWhiteRect& whiteRect : whiteRects)
        gaps.Add({whiteRect.Rect.Left, whiteRect.Rect.Right});
    if (withGapsBetweenLines)
        CollectGapsBetweenObjects(lines, gaps);
}

}

/*
 * Gives the criteria of table quality the measures they share: a word height, a test for
 * rectangles on drawn cuts and a test for words read as text. The base class is set up first, so
 * the constructor can derive `TextHeight` from its line height. Whether the language has intricate
 * letters decides how strictly words are judged.
 */
#include "Finders/Tables/Quality/TableMeasures.h"

#include "Finders/Tables/TableAnalyzer.h"
#include <LanguageKind.h>

namespace Folian {

CTableMeasures::CTableMeasures(
    const CTableStructure& structure, const CTableQualityCalculatorParams& params, int wordHeight)
    : CTableStructureMeasures(structure, params, wordHeight),
      Objects(*params.GetExtractedObjects()),
      Rect(structure.GetRect()),
      TextHeight(GetKnownLineHeight(0)),
      HasPlainLetters(!HasIntricateLetters(static_cast<TLanguageKind>(params.LanguageKind))) {
}

int CTableMeasures::GetWordHeight() const {
    return WordHeight == UnmeasuredWordHeight ? CTableAnalyzer::CalculateMedianWordHeight(Structure.GetLines(), Rect)
                                              : WordHeight;
}

bool CTableMeasures::IsNearExplicitSplit(const CSplitPoint& splitPoint, const CSRect& rect, int tolerance) {
    const CSRect& splitRect = splitPoint.GetRect();
    // The middle of the rectangle must also lie near the cut: for a cut 1024 high and a tolerance
    // of 3, less than 2 + 6 = 8 pixels away.
    if (splitPoint.IsVertical())
        return splitRect.Left - tolerance <= rect.Left && rect.Right <= splitRect.Right + tolerance &&
            std::abs(splitPoint.GetPosition() - (rect.Left + rect.Right) / 2) <
            splitRect.Height() / 512 + 2 * tolerance;
    return splitRect.Top - tolerance <= rect.Top && rect.Bottom <= splitRect.Bottom + tolerance &&
        std::abs(splitPoint.GetPosition() - (rect.Top + rect.Bottom) / 2) < splitRect.Width() / 1024 + 2 * tolerance;
}

bool CTableMeasures::IsOnExplicitSplit(const CSRect& rect, int tolerance) const {
    return AnySplit([&](const CTableSplitPoint& split) {
        return split.IsDrawn() && IsNearExplicitSplit(split.GetSplitPoint(), rect, tolerance);
    });
}

bool CTableMeasures::IsConfidentWord(const CWordFragment& word, bool isStrict) const {
    if (isStrict && word.GetSecondQuality() >= 512)
        return false;
    const CQuality quality = word.GetQuality();
    // A middling word must also be low enough for its quality. With `TextHeight` 0 this way is
    // closed, and the first limit alone decides.
    return quality > (HasPlainLetters ? 411 : 896) ||
        (quality >= (HasPlainLetters ? 246 : 512) && word.GetRect().Height() < quality.Scale(3 * TextHeight));
}

}

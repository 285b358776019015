#include "Models/Comparison/DoublePageComparator.h"

#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Wrappers/TwoPagesDocumentModelInstance.h"
#include "Objects/Tables/SplitPoint.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <PageServices.h>
#include <TextOrientation.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MinWordQuality = 307;
constexpr int MaxVotesOfLines = 8;

// The space between the two pages.
struct CGutter {
    int Left;
    int Right;

    bool IsCrossedBy(const CSRect& rect) const { return rect.Left < Right && Left < rect.Right; }
};

// Whether the line goes on from one page to the other. A wide gap between its words there parts it.
bool doesLineCross(const CLineDocumentModelObject& line, const CGutter& gutter) {
    if (!gutter.IsCrossedBy(line.GetRect()))
        return false;
    int left = line.GetLeft();
    int right = line.GetRight();
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments()) {
        if (word->GetQuality() < MinWordQuality)
            continue;
        if (word->GetRight() < gutter.Left)
            left = std::max(left, word->GetRight());
        else if (word->GetLeft() <= gutter.Right)
            return true;
        else
            right = word->GetLeft();
    }
    return right - left < line.GetTypicalGap() + 4 * line.GetRect().Height();
}

// Rates a block of text by the height of its lines that cross from one page to the other.
int rateText(const CInstancesComparisonContext& context, const CFoundTextBlock& text, const CGutter& gutter) {
    if (text.GetTextOrientation() != nullptr && text.GetTextOrientation()->GetTextDirection() == Scrivo::WM_Vertical)
        return 0;
    CLinesExtractor extractor(text.GetRegion(), context.Context.GetPageObjects(), nullptr, text.GetInverted() == 1,
        context.Context.HasAnalysisFlag(AF_RotatedImage), context.Context.HasAnalysisFlag(AF_VerticallyMirroredImage));
    extractor.SetSkipLinesMerging(true);
    CExtractedLines lines;
    extractor.Extract(lines);

    long long height = 0;
    long long crossingHeight = 0;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines.Lines) {
        height += line->GetRect().Height();
        if (doesLineCross(*line, gutter))
            crossingHeight += line->GetRect().Height();
    }
    if (height == 0)
        return 0;
    const CSRect& rect = text.GetRect();
    return static_cast<int>(
        std::min<long long>((rect.Height() * crossingHeight + 1) / height, std::min(rect.Height(), rect.Width()) / 2));
}

// Whether the table has drawn column borders on both pages.
bool doesTableCross(const CFoundTableBlock& table, const CGutter& gutter) {
    bool isLeft = false;
    bool isRight = false;
    for (int i = 0; i < table.GetVertSplitsCount(); i++) {
        const CSplitPoint& split = *table.GetVertSplit(i);
        const bool isDrawn = split.IsDrawn();
        isLeft = isLeft || (isDrawn && split.GetPosition() < gutter.Left);
        isRight = isRight || (isDrawn && split.GetPosition() > gutter.Right);
    }
    return isLeft && isRight;
}

int ratePageWithoutGutter(
    const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const auto* const twoPages = Kst::TryCast<const CTwoPagesDocumentModelInstance>(&other);
    if (twoPages == nullptr || Kst::TryCast<const CTwoPagesDocumentModelInstance>(&instance) != nullptr)
        return 0;
    const CGutter gutter = {twoPages->GetSplit().GetLeft(), twoPages->GetSplit().GetRight()};
    int textHeight = 0;
    int tablesHeight = 0;
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(instance)) {
        if (!gutter.IsCrossedBy(block->GetRect()))
            continue;
        if (block->GetType() == FBT_Text)
            textHeight += rateText(context, Kst::ClassCast<const CFoundTextBlock>(block), gutter);
        else if (block->GetType() == FBT_Table && doesTableCross(Kst::ClassCast<const CFoundTableBlock>(block), gutter))
            tablesHeight += block->GetRect().Height();
    }
    if (textHeight == 0 && tablesHeight == 0)
        return 0;
    const int lineHeight = instance.GetKernelHeight();
    const int lineVotes = lineHeight < 1 ? 0 : std::min(2 * textHeight / lineHeight, MaxVotesOfLines);
    const int height = instance.GetRegion().GetBoundingRect().Height();
    return lineVotes + (height == 0 ? 0 : (16 * (textHeight + 2 * tablesHeight) + 1 + height / 2) / height);
}

}

int CompareByDoublePage(const CInstancesComparison& comparison) {
    return CompareRates<ratePageWithoutGutter>(comparison);
}

}

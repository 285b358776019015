// A column whose lines run across a vertical cut of the page contradicts the cut, unless the blocks beside it are too
// narrow for columns.

#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/PageCuts/GarbageRxycBlocksRemover.h"
#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Objects/Tables/SplitPoint.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

// Child blocks rated below this are passed over, so a cut beside them is not held against the
// column.
const CQuality MinTextBlockQuality = 64;
// From this many crossings on, a cut is contradicted as strongly as it can be.
constexpr int MaxCrossingsCount = 8;

// Collects the lines of paragraphs that reach from one side of the rectangle to the other.
void collectCrossingLines(const CSRect& rect, const CTextColumnDocumentModelObject& column,
    Kst::CArray<const CLineDocumentModelObject*>& lines) {
    // Both breaks rely on objects and lines being sorted from top to bottom; in another order,
    // crossing lines would be missed.
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        if (object->GetTop() >= rect.Bottom)
            break;
        if (object->GetType() != MOT_Paragraph || object->GetBottom() <= rect.Top || object->GetRight() < rect.Right)
            continue;
        // The right edge was tested on the whole paragraph, but the left one goes by the median of
        // its lines, so a few outdented lines do not make a paragraph reach across.
        const auto& paragraph = Kst::ClassCast<const CParagraphDocumentModelObject>(object);
        if (paragraph.GetMedianLeft() > rect.Left)
            continue;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph.GetLines()) {
            if (line->GetUpperLine() >= rect.Bottom)
                break;
            if (line->GetBaseLine() > rect.Top)
                lines.Add(line.Ptr());
        }
    }
}

// Goes down the tree of blocks and weighs the column against the vertical cuts at each level. It
// holds the column and the remover by reference, so both must outlive it.
class CPageCutsRater {
public:
    CPageCutsRater(const CTextColumnDocumentModelObject& column, const CGarbageRxycBlocksRemover& remover)
        : column(column), remover(remover) {}

    // Rates the cuts between the children of the block, then the children themselves by recursion.
    // A block without children that pass for text has no cuts to contradict and gets the best
    // quality, which ends the recursion.
    CQuality CalculateBlockQuality(const CRxycBlock& block) const {
        Kst::CFastArray<const CRxycBlock*, 16> children;
        for (const CRxycBlock* child = block.GetFirstChild(); child != nullptr; child = child->GetNextSibling()) {
            if (remover.CalculateBlockQuality(*child) >= MinTextBlockQuality)
                children.Add(child);
        }
        if (children.IsEmpty())
            return CQuality::BestQuality;
        const CQuality outsideQuality = calculateOutsideQuality(block);
        const CQuality cutsQuality = calculateCutsQuality(children);
        // The product below would be the worst quality whatever the children give, so the descent
        // is spared.
        if (cutsQuality <= CQuality::WorstQuality)
            return outsideQuality;
        CQuality childrenQuality = CQuality::BestQuality;
        for (const CRxycBlock* const child : children)
            childrenQuality = childrenQuality * CalculateBlockQuality(*child);
        // The children matter as far as the inner cuts are good: poor cuts lift the children's
        // quality, as a conflict deeper down then proves little. For a block that shares at least
        // half of the column's height, with perfect inner cuts, children at 1/2 and cuts at 3/4
        // give 3/8.
        return outsideQuality | (childrenQuality | GetOppositeQuality(block.GetInnerCutsQuality())) * cutsQuality;
    }

private:
    const CTextColumnDocumentModelObject& column;
    const CGarbageRxycBlocksRemover& remover;

    // A block says nothing of a column that lies beside it.
    CQuality calculateOutsideQuality(const CRxycBlock& block) const {
        // At least 1, because the height is a divisor below.
        const int columnHeight = std::max(column.GetRect().Height(), 1);
        const int commonHeight =
            std::max(0, std::min(block.GetBottom(), column.GetBottom()) - std::max(block.GetTop(), column.GetTop()));
        // Falls to nothing once the block shares half of the column's height. For a column 1000
        // high and 300 in common it is (1000 - 600) / 1000 = 0.4.
        return CQuality(std::max(0, columnHeight - 2 * commonHeight), columnHeight);
    }

    CQuality calculateCutsQuality(const Kst::CArray<const CRxycBlock*>& blocks) const {
        CQuality quality = CQuality::BestQuality;
        for (int i = 0; i < blocks.Size(); i++) {
            for (int k = i + 1; k < blocks.Size(); k++) {
                const CSplitPoint* const leftCut = blocks[i]->GetBoundary(RBS_Left);
                const CSplitPoint* const rightCut = blocks[i]->GetBoundary(RBS_Right);
                // Two blocks are neighbours across a cut when they point to the same cut object.
                // The test for null matters: two blocks without a boundary would otherwise match
                // each other, and the null cut would be dereferenced. The branches differ in which
                // block is passed as the left one.
                if (leftCut != nullptr && leftCut == blocks[k]->GetBoundary(RBS_Right))
                    quality = quality * calculateCutQuality(*leftCut, *blocks[k], *blocks[i]);
                else if (rightCut != nullptr && rightCut == blocks[k]->GetBoundary(RBS_Left))
                    quality = quality * calculateCutQuality(*rightCut, *blocks[i], *blocks[k]);
            }
        }
        return quality;
    }

    CQuality calculateCutQuality(const CSplitPoint& cut, const CRxycBlock& left, const CRxycBlock& right) const {
        Kst::Check(cut.IsVertical());
        CQuality widthsQuality = CQuality::BestQuality;
        const int kernelHeight = column.GetKernelHeight();
        // Without a kernel height the widths are not judged. With one of 20, a block up to 80
        // pixels wide takes all force from the crossings, and both blocks need 160 for the full
        // force.
        if (kernelHeight != -1) {
            const CQualityRange<long long> widths = {4 * kernelHeight, 8 * kernelHeight};
            widthsQuality =
                RisingQuality(left.GetRect().Width(), widths) * RisingQuality(right.GetRect().Width(), widths);
        }
        const int crossingsCount = std::min(countCrossings(cut, left.GetRect(), right.GetRect()), MaxCrossingsCount);
        // Two crossings of a perfect cut between wide blocks give 2/8, and so a quality of 3/4.
        return GetOppositeQuality(cut.GetQuality() * (widthsQuality * CQuality(crossingsCount, MaxCrossingsCount)));
    }

    // Lines that reach into both blocks, each as often as the cut has parts.
    int countCrossings(const CSplitPoint& cut, const CSRect& left, const CSRect& right) const {
        const CSRect& cutRect = cut.GetRect();
        // The cut is trimmed to the height that it shares with both blocks. If they share none,
        // the top comes to lie below the bottom and no line fits in.
        const CSRect rect(cutRect.Left, std::max({cutRect.Top, left.Top, right.Top}), cutRect.Right,
            std::min({cutRect.Bottom, left.Bottom, right.Bottom}));
        Kst::CArray<const CLineDocumentModelObject*> lines;
        collectCrossingLines(rect, column, lines);
        const auto count = std::ranges::count_if(lines, [&](const CLineDocumentModelObject* line) {
            // Stricter than the collecting: the line must lie within the trimmed height entirely,
            // and must itself overlap both blocks, not just belong to a paragraph that does.
            return rect.Top <= line->GetTop() && line->GetBottom() <= rect.Bottom &&
                DoRectsOverlap(line->GetRect(), left) && DoRectsOverlap(line->GetRect(), right);
        });
        return static_cast<int>(count) * cut.GetParts().Size();
    }
};

}

CQuality CTextColumnQualityCalculator::CalculateRxycPageQuality(
    const CRxycCoverage& coverage, const CTextColumnDocumentModelObject& column) const {
    const CGarbageRxycBlocksRemover remover(
        CreateRegion(column.GetRect()).Ptr(), extractedObjects.Ptr(), pageInfo.Ptr(), isRotatedImage);
    // Declared after the remover that it refers to. One rater serves all blocks, since it keeps no
    // state between them.
    const CPageCutsRater rater(column, remover);
    CQuality quality = CQuality::BestQuality;
    for (const CRxycBlock* const block : coverage.GetBlocks())
        quality = quality * rater.CalculateBlockQuality(*block);
    return quality;
}

}

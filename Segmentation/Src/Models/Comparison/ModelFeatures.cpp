// What the ranking knows of the columns and margins of an instance.

#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Comparison/InstanceFeatures.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/ModelInstances.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <Separators.h>

namespace Folian {

namespace {

// Calculates how much of the column's height its lines and other objects take.
double calculateFilling(const CTextColumnDocumentModelObject& column) {
    int filledHeight = 0;
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        // Anything but a paragraph counts with its whole height, a paragraph with its lines alone,
        // so the space between lines stays unfilled. A column 1000 high with a picture of 300 and
        // ten lines of 30 gives (300 + 300) / 1000 = 0.6.
        if (object->GetType() != MOT_Paragraph) {
            filledHeight += object->GetRect().Height();
            continue;
        }
        for (const Kst::CPtr<CLineDocumentModelObject>& line :
            Kst::ClassCast<const CParagraphDocumentModelObject>(object).GetLines())
            filledHeight += line->GetRect().Height();
    }
    // A column without height answers 0 instead of dividing by zero.
    const int height = column.GetRect().Height();
    return height > 0 ? static_cast<double>(filledHeight) / height : 0;
}

int calculateWidthsDifference(const CMultyColumnDocumentModelInstance& instance) {
    // There must be at least one column: for an empty array both iterators would be the end, which
    // cannot be dereferenced. Widths of 400, 420 and 500 give 100.
    const auto [narrowest, widest] = std::minmax_element(instance.GetColumns().begin(), instance.GetColumns().end(),
        [](const auto& a, const auto& b) { return a->GetRect().Width() < b->GetRect().Width(); });
    return (*widest)->GetRect().Width() - (*narrowest)->GetRect().Width();
}

// An instance can hold several multi-column instances. Their columns are counted together and the
// least filled one is sought among them all, but widths are compared only inside one instance, so
// two layouts of different column widths do not look uneven.
void addColumnsFeatures(
    const CDocumentModelContext& context, const CDocumentModelInstance& instance, CTempObjectFeatures& features) {
    Kst::CArray<const CMultyColumnDocumentModelInstance*> instances;
    CollectModelInstances(instance, instances);
    int columnsCount = 0;
    int widthsDifference = 0;
    // No filling is negative, so -1 means that no column was seen yet. It is also the value of the
    // feature when there are no columns.
    double minFilling = -1;
    for (const CMultyColumnDocumentModelInstance* columns : instances) {
        columnsCount += columns->GetColumns().Size();
        widthsDifference = std::max(widthsDifference, calculateWidthsDifference(*columns));
        for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns->GetColumns()) {
            const double filling = calculateFilling(*column);
            minFilling = minFilling < 0 ? filling : std::min(minFilling, filling);
        }
    }
    const int resolution = context.GetPageObjects()->GetExtractedObjects()->GetResolution();
    features.AddFeatureValue(u"MultyColumns.ColumnsCount", columnsCount);
    // Points make pages of different resolutions comparable: 50 pixels at 300 dpi are 12 points.
    // Columns of equal width give 0, hence -1 for an instance without columns.
    features.AddFeatureValue(u"MultyColumns.ColumnsWidthDiff",
        instances.IsEmpty() ? -1 : ConvertPixelsToPoints(widthsDifference, resolution).ToDouble());
    features.AddFeatureValue(u"MultyColumns.MinColumnYFilling", minFilling);
}

// What lies between a margin and the main text. The values of a side without a margin are those of an empty gap.
struct CMarginGap {
    bool HasMargin = false;
    double SeparatedShare = 0; // of its height, by vertical rules
    int CrossingSeparatorsCount = 0;
};

CMarginGap examineMarginGap(const CDocumentModelContext& context, const CTextColumnDocumentModelObject* margin,
    const Kst::CRect& mainRect, bool isLeft) {
    CMarginGap result;
    if (margin == nullptr)
        return result;
    result.HasMargin = true;
    const CSRect& marginRect = margin->GetRect();
    // The gap runs from the facing edge of one to that of the other and is as high as both
    // together. With a left margin ending at 200 in rows 100 to 900 and main text starting at 240
    // in rows 50 to 1000, it is 200 to 240 by 50 to 1000.
    const CSRect gap(isLeft ? marginRect.Right : mainRect.Right, std::min<int>(marginRect.Top, mainRect.Top),
        isLeft ? mainRect.Left : marginRect.Left, std::max<int>(marginRect.Bottom, mainRect.Bottom));
    // A margin that touches or overlaps the main text leaves no gap. It still counts as a margin,
    // with zeros for the rules, and the division by the gap's height below is not reached.
    if (gap.IsEmpty())
        return result;

    const IExtractedObjects& extractedObjects = *context.GetPageObjects()->GetExtractedObjects();
    auto separators = extractedObjects.GetVertBlackSeparators().FindInRect(gap);
    Kst::CArray<CShortInterval> rows;
    for (const CBlackSeparator* separator : separators) {
        const CSRect& rect = separator->GetRect();
        // A rule must fit into the gap by its width, but may stick out above or below; the rows
        // outside are cut off so that the share stays within the gap's height.
        if (rect.Left >= gap.Left && rect.Right <= gap.Right)
            rows.Add({std::max(rect.Top, gap.Top), std::min(rect.Bottom, gap.Bottom)});
    }
    // Rules side by side would count the same rows twice without merging.
    MergeIntervals(rows, 0);
    result.SeparatedShare = static_cast<double>(CalculateIntervalsLength(rows)) / gap.Height();

    // Both arrays are used again for the horizontal rules, so the vertical ones and their rows
    // must go first.
    separators.DeleteAll();
    rows.DeleteAll();
    extractedObjects.GetHorzBlackSeparators().GetObjectsIntersectingRect(gap, separators);
    for (const CBlackSeparator* separator : separators) {
        const CSRect& rect = separator->GetRect();
        // The reverse of the test above: the rule has to span the whole width of the gap, as one
        // running from the margin into the main text does, and lie within its rows.
        if (rect.Top >= gap.Top && rect.Bottom <= gap.Bottom && rect.Left <= gap.Left && rect.Right >= gap.Right)
            rows.Add({rect.Top, rect.Bottom});
    }
    MergeIntervals(rows, 0);
    // Rules whose rows overlap, such as the pieces of a slanting line, are one interval by now and
    // count once.
    result.CrossingSeparatorsCount = rows.Size();
    return result;
}

void addMarginFeatures(
    const CDocumentModelContext& context, const CDocumentModelInstance& instance, CTempObjectFeatures& features) {
    const auto* const marginText = FindModelInstance<CMarginTextDocumentModelInstance>(&instance);
    // Without a margin instance the numbers are -1, which differs from the 0 of a margin instance
    // that has no column on that side or no rules there.
    CMarginGap left{false, -1, -1};
    CMarginGap right = left;
    if (marginText != nullptr) {
        const Kst::CRect mainRect = marginText->GetMainInstance().GetRegion().GetBoundingRect();
        left = examineMarginGap(context, marginText->GetLeftColumn(), mainRect, true);
        right = examineMarginGap(context, marginText->GetRightColumn(), mainRect, false);
    }
    features.AddFeatureValue(u"Margin.HasLeftMargin", left.HasMargin);
    features.AddFeatureValue(u"Margin.HasRightMargin", right.HasMargin);
    features.AddFeatureValue(u"Margin.LeftMarginIsSeparatedFromMainTextBySeparator", left.SeparatedShare);
    features.AddFeatureValue(u"Margin.RightMarginIsSeparatedFromMainTextBySeparator", right.SeparatedShare);
    features.AddFeatureValue(u"Margin.LeftMarginCrossingSeparatorsCount", left.CrossingSeparatorsCount);
    features.AddFeatureValue(u"Margin.RightMarginCrossingSeparatorsCount", right.CrossingSeparatorsCount);
}

}

// The column and margin features are added even when the instance has neither, with values that
// say so, so the set of their names is the same for each instance.
void AddModelFeatures(
    const CDocumentModelContext& context, const CDocumentModelInstance& instance, CTempObjectFeatures& features) {
    addColumnsFeatures(context, instance, features);
    addMarginFeatures(context, instance, features);
    AddKeyValueFeatures(context, instance, features);
    AddLetterFeatures(context, instance, features);
}

}

/*
 * Writes a ranking of the competing instances of an area to the trace as one text. Indices are
 * sorted by score, and each line then joins the values read from the instance, a count of its leaf
 * blocks by type and the penalties that the calculator describes. Instances and scores are matched
 * by index alone, so both arrays need the same length and order.
 */
#include "Models/Comparison/ReadingsTrace.h"

#include "FoundLayout/FoundLayout.h"
#include <algorithm>
#include <Errors.h>
#include <UnicodeStr.h>

namespace Folian {

namespace {

Kst::CUnicodeString describeBlocks(const CFoundLayout& layout) {
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout.GetLeafBlocks(blocks);
    Kst::CUnicodeString text;
    // Types without a block are skipped, so an empty layout adds nothing to the line. Each entry
    // brings its own leading comma, because it follows the quality.
    for (int i = FBT_Text; i < FoundBlockTypesCount; i++) {
        const TFoundBlockType type = static_cast<TFoundBlockType>(i);
        const auto count = std::ranges::count_if(
            blocks, [type](const Kst::CPtr<const CFoundBlock>& block) { return block->GetType() == type; });
        if (count > 0)
            text +=
                Kst::CUnicodeString(u", ") + Kst::UnicodeStr(static_cast<int>(count)) + u" " + Kst::UnicodeStr(type);
    }
    return text;
}

}

void TraceReadings(const CDocumentModelContext& context,
    const Kst::CArray<Kst::CPtr<CDocumentModelInstance>>& instances, const Kst::CArray<double>& scores,
    const CDocumentModelInstancesScoringFunctionFeaturesCalculator& calculator) {
    // The arrays are const and must stay matched, so their indices are sorted instead.
    Kst::CArray<int> order;
    for (int i = 0; i < instances.Size(); i++)
        order.Add(i);
    order.QuickSort([&scores](int a, int b) { return scores[a] < scores[b]; });

    Kst::CUnicodeString text = Kst::CUnicodeString(u"Readings of ") +
        Kst::UnicodeStr(Kst::CRect(context.GetAnalysedAreaRect())) + u", the lowest score is the best:";
    for (const int i : order) {
        const CDocumentModelInstance& instance = *instances[i];
        text += Kst::CUnicodeString(u"\n  ") + Kst::UnicodeStr(scores[i]) + u"  " +
            Kst::UnicodeStr(instance.GetModel()) + u", quality " + Kst::UnicodeStr(instance.GetQuality().ToInt()) +
            describeBlocks(instance.GetFoundLayout());
        const Kst::CUnicodeString penalties = calculator.DescribePenalties(instance);
        if (!penalties.IsEmpty())
            text += Kst::CUnicodeString(u"; against it: ") + penalties;
    }
    Kst::Trace(text);
}

}

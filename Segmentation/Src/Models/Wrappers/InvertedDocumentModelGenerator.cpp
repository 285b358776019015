/*
 * Runs an inner generator on the inverted part of the page and brings its results back.
 * Preparation derives a context for that part from the outer one; later an inner instance is
 * wrapped, which converts its layout to the outer page and flips the inversion of its text blocks.
 * A layout that cannot be converted gives null instead of an instance.
 */
#include "Models/Wrappers/InvertedDocumentModelGenerator.h"
#include "Finders/Pictures/InvertedParts.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTextBlock.h"
#include <cmath>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <Region.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

constexpr int BestPriority = 360;

void exchangeTextInversion(CFoundLayout& layout) {
    Kst::CArray<Kst::CPtr<CFoundBlock>> blocks;
    layout.GetLeafBlocksForChange(blocks);
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Text)
            continue;
        auto& textBlock = Kst::ClassCast<CFoundTextBlock>(block);
        const int inversion = textBlock.GetInverted();
        // The subtraction below swaps 0 and 1 only; another value would turn into a number that is
        // no flag.
        Kst::Check(inversion == 0 || inversion == 1);
        textBlock.SetInverted(1 - inversion);
    }
}

}

Kst::CPtr<CDocumentModelInstance> CInvertedDocumentModelInstance::Create(
    const CDocumentModelContext& context, const Kst::CPtr<CDocumentModelInstance>& wrapped) {
    const Kst::CPtr<CFoundLayout> layout = ConvertLayoutToPage(*wrapped, context.GetPageObjects(), false);
    if (layout == nullptr)
        return nullptr;
    exchangeTextInversion(*layout);
    return new CInvertedDocumentModelInstance(context, wrapped, layout);
}

int CInvertedDocumentModelGenerator::GetPriority() const {
    // A bound of 1024 gives 360 and one of 512 gives 180, so the priority falls with the quality
    // still to be expected.
    return static_cast<int>(std::round(GetNextQualityBound().ToInt() * BestPriority / 1024.0));
}

void CInvertedDocumentModelGenerator::DoPrepare() {
    const CDocumentModelContext& context = GetContext();
    const Kst::CPtr<Scrivo::IPageObjects> invertedPage = GetInvertedPart(
        *context.GetPageObjects(), *ConvertRegionToImage(*context.GetAnalysedArea(), *context.GetPageObjects()));

    CDocumentModelContext innerContext = context;
    innerContext.SetRxycPage(nullptr);
    innerContext.SetPageObjects(invertedPage.Ptr());
    innerContext.SetAnalysedArea(ConvertRegionFromImage(*invertedPage->GetRegion(), *invertedPage).Ptr());
    innerContext.SetRecognizer(CreateCopyRecognizer(*invertedPage, context.GetRecognizer()).Ptr());
    // Otherwise the inner generator could invert the inverted page again, and so on without end.
    innerContext.RemoveRequestedModels(GetModelsMask(DM_InvertedModel));
    innerContext.RemoveAnalysisFlags(AF_NeedHandwrittenTexts);
    PrepareInnerGenerator(innerContext);
}

Kst::CPtr<CDocumentModelInstance> CInvertedDocumentModelGenerator::WrapInstance(
    const Kst::CPtr<CDocumentModelInstance>& instance) const {
    return CInvertedDocumentModelInstance::Create(GetContext(), instance);
}

}

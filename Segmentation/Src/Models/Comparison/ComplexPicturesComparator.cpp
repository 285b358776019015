#include "Models/Comparison/ComplexPicturesComparator.h"

#include "Models/Comparison/ComparisonTools.h"
#include "Models/ComplexPictures/ComplexPicturesDocumentModelInstance.h"
#include "Models/Framework/ModelInstances.h"
#include <algorithm>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

constexpr int VotesOfTable = 32;
constexpr int MinTableArea = 128; // in squares of the text height

// Finds the place of a rectangle on another page that shows the same image.
Kst::CRect convertRect(Kst::CRect rect, const CInstance& source, const CInstance& target) {
    if (source.GetPageObjects() == target.GetPageObjects())
        return rect;
    source.GetPageObjects()->ConvertRectToImagePrepare(rect);
    source.GetPageObjects()->ConvertRectToImage(rect);
    target.GetPageObjects()->ConvertRectFromImage(rect);
    target.GetPageObjects()->ConvertRectFromImageFinish(rect);
    return rect;
}

int countLostTables(const CComplexPicturesDocumentModelInstance& page, const CInstance& other) {
    const Image::IRegion& area = *page.GetAnalysedArea();
    const int textHeight = other.GetKernelHeight();
    int votes = 0;
    for (const Kst::CPtr<const CFoundBlock>& table : GetLeafBlocks(other, FBT_Table)) {
        const Kst::CRect rect = convertRect(table->GetRect(), other, page);
        if (!area.IntersectsRect(rect))
            continue;
        Kst::CRect inner = rect;
        inner.DeflateRect(textHeight);
        if (std::ranges::any_of(page.GetPictures(), [&inner](const Kst::CPtr<CPictureDocumentModelObject>& picture) {
                return picture->GetPictureRect().Region->GetPixelCountInRect(inner) > 0;
            }))
            continue;
        long long lostArea = area.GetPixelCountInRect(rect);
        for (const Kst::CPtr<CFoundBlock>& block : page.GetBlocks()) {
            if (block->GetType() == FBT_Table)
                lostArea -= convertRect(IntersectRects(block->GetRect(), table->GetRect()), other, page).Area();
        }
        const long long fullArea =
            std::max<long long>(rect.Area(), static_cast<long long>(MinTableArea) * textHeight * textHeight);
        votes += std::max(DivideRounded(VotesOfTable * lostArea, fullArea), 1);
    }
    return votes;
}

int rateWithoutLostTables(
    const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    if (const auto* const page = FindModelInstance<CComplexPicturesDocumentModelInstance>(&instance))
        return -countLostTables(*page, other);
    const CInstance* inner = &instance;
    while (inner->GetInnerInstance() != nullptr)
        inner = inner->GetInnerInstance();
    int votes = 0;
    if (inner->GetModel() == DM_CompoundPageModel) {
        Kst::CArray<const CDocumentModelInstance*> areas;
        inner->CollectWrappedInstances(areas);
        for (const CDocumentModelInstance* area : areas)
            votes += rateWithoutLostTables(context, *area, other);
    }
    return votes;
}

}

int CompareComplexPicturesWithTables(const CInstancesComparison& comparison) {
    return CompareRates<rateWithoutLostTables>(comparison);
}

}

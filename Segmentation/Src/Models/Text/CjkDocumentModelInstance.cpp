/*
 * Joins what was found separately in the horizontal and vertical areas of a page into one result
 * for the whole page. Quality is a mean weighted by area, text measures are medians and the region
 * is a union. Vertical instances live in the coordinates of the turned page, so their layouts and
 * regions are converted before merging, while their measures and areas are used as they are. The
 * found layout merges the block lists of the instances in reading order. Whether vertical areas
 * prevail decides both the reported text direction and the side from which blocks standing side by
 * side are read.
 */
#include "Models/Text/CjkDocumentModelInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutConverter.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Models/Wrappers/TransformedPageModel.h"
#include "Objects/DocumentModelObject.h"
#include <algorithm>
#include <Histogram.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

using CInstances = CCjkDocumentModelInstance::CInstances;

class CConverterCallback : public CFoundLayoutConverterCallback {
public:
    bool CanConvertTable(const CFoundTableBlock&) override { return true; }
};

// The mean of all instances by the area that they cover.
CQuality combineQualities(const CInstances& horzInstances, const CInstances& vertInstances) {
    Kst::CArray<CQualityPerPiece> pieces;
    for (const CInstances* instances : {&horzInstances, &vertInstances}) {
        for (const Kst::CPtr<CDocumentModelInstance>& instance : *instances) {
            Kst::Check(instance != nullptr);
            // An empty page model gets the smallest weight that still counts, so it hardly moves
            // the mean beside areas of thousands of pixels, yet gives a quality when it stands
            // alone. Other instances without area are left out.
            const std::int64_t weight = instance->GetModel() == DM_EmptyPageModel ? 1 : instance->GetRegion().GetArea();
            if (weight >= 1)
                pieces.Add({instance->GetRawQuality(), weight});
        }
    }
    return CQuality::CombineQualities(pieces);
}

std::int64_t sumAreas(const CInstances& instances) {
    std::int64_t area = 0;
    for (const Kst::CPtr<CDocumentModelInstance>& instance : instances)
        area += instance->GetRegion().GetArea();
    return area;
}

using CBlocks = Kst::CArray<Kst::CPtr<CFoundBlock>>;

void addBlocks(const CFoundLayout& layout, Kst::CArray<CBlocks>& parts) {
    // Layouts without blocks are skipped because findNextPart takes the first block of each part.
    if (layout.GetRoot() != nullptr && !layout.GetRoot()->GetBlocks().IsEmpty())
        parts.Add(layout.GetRoot()->GetBlocks());
}

// Whether a block is read before another one: what is above it, and of those side by side the one where lines begin.
bool isReadBefore(const CSRect& a, const CSRect& b, bool isRightToLeft) {
    // Negative when the blocks share no rows, and then the tops decide. Example: rows 0 to 100 and
    // 60 to 200 share 40, and 80 < 100, so the tops decide as well; rows 0 to 100 and 50 to 200
    // share 50, 100 < 100 fails, and the two count as side by side.
    const int commonHeight = std::min(a.Bottom, b.Bottom) - std::max(a.Top, b.Top);
    if (2 * commonHeight < std::min(a.Height(), b.Height()))
        return a.Top < b.Top;
    // Each sum is twice the centre, so the centres are compared without the rounding of a
    // division.
    return isRightToLeft ? a.Left + a.Right > b.Left + b.Right : a.Left + a.Right < b.Left + b.Right;
}

// Finds the part of the page that is read next. Each keeps its order, so only their first blocks are compared.
int findNextPart(const Kst::CArray<CBlocks>& parts, bool isRightToLeft) {
    // Needs at least one part, and none of them empty. On a tie the earlier part stays. The
    // relation need not be transitive, so it would not do as a predicate for sorting.
    int next = 0;
    for (int i = 1; i < parts.Size(); i++) {
        if (isReadBefore(parts[i].First()->GetRect(), parts[next].First()->GetRect(), isRightToLeft))
            next = i;
    }
    return next;
}

// Corrects how the text is written after its page was turned back. Ideographs are written in columns; other letters
// were turned with their line.
void turnText(CFoundTextBlock& block, bool isCjkPage) {
    // The change is made on a clone that is set at the end, so other holders of the old
    // orientation do not see it.
    const Kst::CPtr<Scrivo::ITextOrientation> orientation = block.GetTextOrientation()->Clone();
    if (isCjkPage) {
        const int direction = orientation->GetTextDirection();
        Kst::Check(direction == Scrivo::WM_Horizontal || direction == Scrivo::WM_Vertical);
        orientation->SetTextDirection(direction == Scrivo::WM_Vertical ? Scrivo::WM_Horizontal : Scrivo::WM_Vertical);
    } else {
        orientation->GetOrientation()->SetRotation(Scrivo::RT_Undefined);
        block.SetVertical(!block.IsVertical());
    }
    block.SetTextOrientation(orientation.Ptr());
}

}

// The base is built before the fields, so the quality is combined from the arguments and not from
// the fields of the same names.
CCjkDocumentModelInstance::CCjkDocumentModelInstance(const CDocumentModelContext& context,
    const CInstances& horzInstances, const CInstances& vertInstances, Scrivo::IPageObjects* turnedPage)
    : CDocumentModelInstance(context, combineQualities(horzInstances, vertInstances)),
      turnedPage(turnedPage),
      horzInstances(horzInstances),
      vertInstances(vertInstances) {
    Kst::Check(!horzInstances.IsEmpty() || !vertInstances.IsEmpty());
    // convertVerticalLayout uses the turned page without testing it.
    Kst::Check(vertInstances.IsEmpty() || turnedPage != nullptr);
}

CCjkDocumentModelInstance::~CCjkDocumentModelInstance() = default;

template <class TGet> int CCjkDocumentModelInstance::calculateMedianProperty(const TGet& get) const {
    Kst::CArray<int> values;
    for (const CInstances* instances : {&horzInstances, &vertInstances}) {
        for (const Kst::CPtr<CDocumentModelInstance>& instance : *instances) {
            // An instance answers -1 when it has no value. Such answers would pull the median
            // down, so they are left out, and -1 is returned only when nothing else remains.
            if (get(*instance) != -1)
                values.Add(get(*instance));
        }
    }
    return values.IsEmpty() ? -1 : CalculateMedian(values);
}

int CCjkDocumentModelInstance::GetKernelHeight() const {
    return calculateMedianProperty([](const CDocumentModelInstance& instance) { return instance.GetKernelHeight(); });
}

int CCjkDocumentModelInstance::GetInterlineDistance() const {
    return calculateMedianProperty(
        [](const CDocumentModelInstance& instance) { return instance.GetInterlineDistance(); });
}

Kst::CPtr<Scrivo::ITextOrientation> CCjkDocumentModelInstance::GetTextOrientation() const {
    const Kst::CPtr<Scrivo::ITextOrientation> orientation = CDocumentModelInstance::GetTextOrientation();
    if (isMostlyVertical())
        orientation->SetTextDirection(Scrivo::WM_Vertical);
    return orientation;
}

bool CCjkDocumentModelInstance::isMostlyVertical() const {
    // The areas of the two pages can be compared because a quarter turn does not change them. A
    // tie counts as horizontal.
    return sumAreas(horzInstances) < sumAreas(vertInstances);
}

void CCjkDocumentModelInstance::CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const {
    // The pointers are borrowed and hold only while this instance keeps its own references.
    for (const Kst::CPtr<CDocumentModelInstance>& instance : horzInstances)
        instances.Add(instance.Ptr());
    for (const Kst::CPtr<CDocumentModelInstance>& instance : vertInstances)
        instances.Add(instance.Ptr());
}

void CCjkDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    for (const Kst::CPtr<CDocumentModelInstance>& instance : horzInstances)
        instance->GetObjects(objects);
    for (const Kst::CPtr<CDocumentModelInstance>& instance : vertInstances)
        instance->GetObjects(objects);
}

Kst::CPtr<CFoundLayout> CCjkDocumentModelInstance::CreateFoundLayout() const {
    Kst::CArray<CBlocks> parts;
    for (const Kst::CPtr<CDocumentModelInstance>& instance : horzInstances)
        addBlocks(instance->GetFoundLayout(), parts);
    for (const Kst::CPtr<CDocumentModelInstance>& instance : vertInstances) {
        // An instance whose layout cannot be converted adds no blocks, but still counts in the
        // quality and the region.
        if (const Kst::CPtr<CFoundLayout> layout = convertVerticalLayout(*instance))
            addBlocks(*layout, parts);
    }
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    // Takes one block at a time from the part that is read next. Example: parts with tops 0, 300
    // and 100, 400 in one column come out as 0, 100, 300, 400.
    while (!parts.IsEmpty()) {
        const int next = findNextPart(parts, isMostlyVertical());
        creator.AddBlock(parts[next].First().Ptr());
        parts[next].DeleteAt(0);
        // An emptied part must go at once, since findNextPart needs a first block in each, and the
        // loop ends when no part is left.
        if (parts[next].IsEmpty())
            parts.DeleteAt(next);
    }
    return creator.GetLayout();
}

// Brings the layout of a turned page back to this one. Null when it cannot be converted.
Kst::CPtr<CFoundLayout> CCjkDocumentModelInstance::convertVerticalLayout(const CDocumentModelInstance& instance) const {
    CFoundLayoutConverter converter(turnedPage.Ptr(), GetPageObjects());
    converter.SetRotation(Scrivo::RT_Clockwise);
    CConverterCallback callback;
    const Kst::CPtr<CFoundLayout> layout = converter.Convert(
        *ConvertRegionFromImage(*turnedPage->GetRegion(), *turnedPage), instance.GetFoundLayout(), callback);
    if (layout == nullptr)
        return nullptr;
    // The language kind is that of the whole page, so all text blocks of the layout are corrected
    // in the same way.
    const bool isCjkPage = IsCjkLanguageKind(GetPageObjects()->GetPageInfo()->GetLanguageKind());
    Kst::CArray<Kst::CPtr<CFoundBlock>> blocks;
    layout->GetLeafBlocksForChange(blocks);
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        if (block->GetType() == FBT_Text)
            turnText(Kst::ClassCast<CFoundTextBlock>(block.Ptr()), isCjkPage);
    }
    return layout;
}

Kst::CPtr<const Image::IRegion> CCjkDocumentModelInstance::CreateRegion() const {
    // The qualified name is needed because this method hides the free function of the same name.
    const Kst::CPtr<Image::IRegion> region = Folian::CreateRegion();
    for (const Kst::CPtr<CDocumentModelInstance>& instance : horzInstances)
        region->Unite(instance->GetRegion());
    for (const Kst::CPtr<CDocumentModelInstance>& instance : vertInstances)
        region->Unite(*ConvertRegionBetweenPages(instance->GetRegion(), turnedPage.Ptr(), GetPageObjects()));
    return region.Ptr();
}

}

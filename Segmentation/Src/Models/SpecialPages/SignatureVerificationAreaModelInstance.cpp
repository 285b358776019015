#include "Models/SpecialPages/SignatureVerificationAreaModelInstance.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundTextBlock.h"
#include <climits>
#include <Histogram.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian {

CSignatureVerificationAreaModelInstance::CSignatureVerificationAreaModelInstance(
    const CDocumentModelContext& context, const CSignedArea& content, CQuality quality)
    : CDocumentModelInstance(context, quality), content(content) {
    this->content.Paragraphs.QuickSort(
        [](const auto& a, const auto& b) { return a->GetLinesRect().Top < b->GetLinesRect().Top; });
    this->content.Marks.QuickSort([](const auto& a, const auto& b) { return a->GetTop() < b->GetTop(); });
}

CSignatureVerificationAreaModelInstance::~CSignatureVerificationAreaModelInstance() = default;

int CSignatureVerificationAreaModelInstance::calculateMedian(
    int (CParagraphDocumentModelObject::*getValue)() const) const {
    Kst::CArray<CWeightedValue> values;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : content.Paragraphs) {
        const int value = (paragraph.Ptr()->*getValue)();
        if (value != -1)
            values.Add({value, paragraph->GetLines().Size()});
    }
    return values.IsEmpty() ? -1 : CalculateWeightedMedian(values);
}

int CSignatureVerificationAreaModelInstance::GetKernelHeight() const {
    return calculateMedian(&CParagraphDocumentModelObject::GetKernelHeight);
}

int CSignatureVerificationAreaModelInstance::GetInterlineDistance() const {
    return calculateMedian(&CParagraphDocumentModelObject::GetInterlineDistance);
}

void CSignatureVerificationAreaModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    for (const auto& paragraph : content.Paragraphs)
        objects.Add(paragraph);
    for (const auto& seal : content.Seals)
        objects.Add(seal);
    for (const auto& mark : content.Marks)
        objects.Add(mark);
}

// Makes blocks of marks and text. Paragraphs between two marks are one text. One that begins beside the upper half of a
// mark stands before the mark, by itself.
Kst::CPtr<CFoundLayout> CSignatureVerificationAreaModelInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    Kst::CArray<Kst::CPtr<Image::IRegion>> sealRegions;
    for (const auto& seal : content.Seals)
        sealRegions.Add(seal->GetRegion()->Copy());
    Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> text;
    const auto addText = [&] {
        if (!text.IsEmpty())
            creator.AddParagraphs(text, GetAnalysedArea(), sealRegions, FTK_Text);
        text.DeleteAll();
    };

    int next = 0;
    const auto takeParagraphsUpTo = [&](int limit) {
        while (next < content.Paragraphs.Size() && content.Paragraphs[next]->GetLinesRect().Top <= limit)
            text.Add(content.Paragraphs[next++]);
    };
    for (const auto& mark : content.Marks) {
        takeParagraphsUpTo(mark->GetTop());
        addText();
        while (next < content.Paragraphs.Size() &&
            content.Paragraphs[next]->GetLinesRect().Top <= (mark->GetTop() + mark->GetBottom()) / 2) {
            text.Add(content.Paragraphs[next++]);
            addText();
        }
        creator.AddDocumentModelObject(mark.Ptr(), GetAnalysedArea());
    }
    takeParagraphsUpTo(SHRT_MAX);
    addText();
    for (const auto& seal : content.Seals)
        creator.AddDocumentModelObject(seal.Ptr(), GetAnalysedArea());
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> CSignatureVerificationAreaModelInstance::CreateRegion() const {
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    GetObjects(objects);
    Kst::CArray<CSRect> rects;
    for (const Kst::CPtr<CDocumentModelObject>& object : objects)
        rects.Add(object->GetRect());
    return CreateRegionFromRects(rects);
}

}

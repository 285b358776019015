/*
 * Holds what the passes of one extraction share: the region, facts of the page read once, the
 * fragments, and helpers that make and fill records. A record starts with a line that has only its
 * upper and base line, and its box grows with every fragment given to it. CreateLineObject makes a
 * finished line of it without using the record up, so passes can also call it to judge a line
 * halfway.
 */
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Objects/Text/FragmentTolerance.h"
#include <ExtractedObjects.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <Region.h>
#include <RleImages.h>

namespace Folian {

namespace {

// Used when the bands are null. It lives as long as the program because the context keeps a
// reference to the bands and not a copy.
const CLinesExtractionContext::CBands noBands;

template <class T> T& checked(T* object) {
    Kst::Check(object != nullptr);
    return *object;
}

}

// Members are initialised in the order of their declaration in the class, and later ones read
// earlier ones: Resolution needs ExtractedObjects, which needs PageObjects. Moving a declaration
// can make one of them read a member that is not set yet.
CLinesExtractionContext::CLinesExtractionContext(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects,
    const CBands* barrierBands, bool isInverted, const CLinesExtractionOptions& options)
    : Region(region),
      RegionRect(Region->GetBoundingRect()),
      PageObjects(pageObjects),
      ExtractedObjects(checked(PageObjects->GetExtractedObjects())),
      PageInfo(PageObjects->GetPageInfo()),
      LanguageKind(PageInfo->GetLanguageKind()),
      IsDigitalPage(Folian::IsDigitalPage(*PageInfo)),
      Resolution(ExtractedObjects.GetResolution()),
      Tolerance(GetFragmentTolerance(*PageObjects)),
      BarrierBands(barrierBands != nullptr ? *barrierBands : noBands),
      IsInverted(isInverted),
      Options(options),
      Fragments(new CWordFragments) {
    Kst::Check(!Region->IsEmpty());
    // Only the starts are compared, so bands may touch, overlap or start in the same row.
    for (int i = 1; i < BarrierBands.Size(); i++)
        Kst::Check(BarrierBands[i - 1].Begin <= BarrierBands[i].Begin);
}

CLinesExtractionContext::~CLinesExtractionContext() = default;

CSRect CLinesExtractionContext::ClipToPage(const Kst::CRect& rect) const {
    // Clips in the wide type and narrows only the result. The other way round, a coordinate beyond
    // the range of CSRect would be spoilt before the clipping.
    Kst::CRect result = ExtractedObjects.GetPageRect();
    result.IntersectRect(rect);
    return CSRect(result);
}

CExtendedRleImage& CLinesExtractionContext::GetImage() const {
    return checked(IsInverted ? ExtractedObjects.GetInvertedImage() : ExtractedObjects.GetImage());
}

Kst::CPtrOwner<CLineRecord> CLinesExtractionContext::CreateRecord(int upperLine, int baseLine) const {
    const Kst::CPtr<CLineDocumentModelObject> line = CLineDocumentModelObject::Create(PageObjects.Ptr());
    line->SetInverted(IsInverted);
    line->SetBaseLines(upperLine, baseLine);
    return Kst::CPtrOwner<CLineRecord>(new CLineRecord(line));
}

void CLinesExtractionContext::AddFragmentToLine(CWordFragment* fragment, CLineRecord& record) const {
    // A line never mixes normal and inverted text. New fragments must have their flag set before
    // they come here.
    Kst::Check(fragment->IsInverted() == IsInverted);
    record.Fragments.Add(fragment);
    // Keeps the box of the line in step with its fragments, as later passes such as JoinUnderlines
    // search around it.
    record.Line->SetRect(UniteRects(record.GetRect(), fragment->GetRect()));
}

void CLinesExtractionContext::CaptureFragment(CWordFragment* fragment, CLineRecord& record) const {
    AddFragmentToLine(fragment, record);
    SetFragmentUsed(*fragment, true);
}

Kst::CPtr<CLineDocumentModelObject> CLinesExtractionContext::CreateLineObject(
    const CLineRecord& record, bool useRecordQuality) const {
    // The flags, kernel lines and fragments go into a new object and the record stays as it is.
    // Calculate follows only when all fragments are in.
    const Kst::CPtr<CLineDocumentModelObject> line = CLineDocumentModelObject::Create(PageObjects.Ptr());
    line->SetInverted(record.Line->IsInverted());
    line->SetVertical(record.Line->IsVertical());
    line->SetSure(record.Line->IsSure());
    line->SetBaseLines(record.Line->GetUpperLine(), record.Line->GetBaseLine());
    for (const Kst::CPtr<CWordFragment>& fragment : record.Fragments)
        line->AddFragment(fragment.Ptr());
    line->Calculate(PageInfo.Ptr(), PageObjects->IsSourceImagePhoto(), record.IsCovered);
    if (useRecordQuality)
        line->SetExternalQuality(record.Quality);
    return line;
}

CQuality CLinesExtractionContext::GetProbabilityQuality(const CWordFragment& fragment) const {
    if (!Options.UseProbabilities)
        return CQuality::UndefinedQuality;
    // Results are kept by the address of the fragment for the life of the context, so a fragment
    // whose box changes after the first call is not measured again.
    if (const CQuality* const quality = probabilities.Find(&fragment))
        return *quality;
    return probabilities.Add(&fragment, calculateProbabilityQuality(fragment));
}

CQuality CLinesExtractionContext::calculateProbabilityQuality(const CWordFragment& fragment) const {
    const CProbabilityImage& image =
        checked(ExtractedObjects.GetProbabilityImage(Options.UseAccurateProbabilities ? PIT_AccurateSeal : PIT_Seal));
    Kst::CRect rect = fragment.GetRect();
    image.ConvertFromExtractedObjectsToProbImage(rect);
    // A box that is empty in the coordinates of the probability image has no pixels to take a mean
    // of and counts as 0.
    const double probability = rect.IsEmpty() ? 0 : image.CalculateMeanPixelValue(rect);
    Kst::Check(probability >= 0 && probability <= 1);
    return CQuality::FromRatio(probability);
}

}

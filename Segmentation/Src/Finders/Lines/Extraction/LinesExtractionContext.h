#pragma once

#include "Finders/Lines/Extraction/LineRecord.h"
#include <Map.h>
#include <PageInfo.h>
#include <Rational.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CExtendedRleImage;
class IExtractedObjects;

// See the setters of `CLinesExtractor`.
struct CLinesExtractionOptions {
    bool IsImageRotated = false;
    bool IsImageMirrored = false;
    bool SkipDropCaps = false;
    bool SkipUnderlines = false;
    bool UseProbabilities = false;
    bool UseAccurateProbabilities = false;
    bool CaptureDarkFragments = false;
    Kst::rational GapFactor = 3; // the widest gap between a fragment and its line, in kernel heights

    bool operator==(const CLinesExtractionOptions&) const = default;
};

// What the passes of one extraction of lines share. A pass is a function, or a class when it keeps something:
//
//     void JoinUnderlines(const CLinesExtractionContext& context, CLineRecords& records);
class CLinesExtractionContext {
public:
    using CBands = Kst::CArray<CShortInterval>;

    // The region must not be empty. The bands may be null; they must outlive the context and be sorted by begin.
    CLinesExtractionContext(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects, const CBands* barrierBands,
        bool isInverted, const CLinesExtractionOptions& options = {});
    CLinesExtractionContext(const CLinesExtractionContext&) = delete;
    ~CLinesExtractionContext();

    const Kst::CPtr<const Image::IRegion> Region;
    const CSRect RegionRect;
    const Kst::CPtr<Scrivo::IPageObjects> PageObjects;
    const IExtractedObjects& ExtractedObjects;
    const Kst::CPtr<Scrivo::IPageInfo> PageInfo;
    const TLanguageKind LanguageKind;
    const bool IsDigitalPage; // its words come from a text layer
    const int Resolution;
    const int Tolerance; // pixels by which objects may stick out of their place
    const CBands& BarrierBands; // rows that no line may enter
    const bool IsInverted; // all fragments and lines are
    CLinesExtractionOptions Options;

    // The words of the region, with their spatial map.
    const Kst::CPtr<CWordFragments> Fragments;

    // Keeps areas around objects within the page, and so within the range of its coordinates.
    CSRect ClipToPage(const Kst::CRect& rect) const;

    // The runs of the page and the components that own them, for normal or inverted text.
    CExtendedRleImage& GetImage() const;

    // A line without fragments.
    Kst::CPtrOwner<CLineRecord> CreateRecord(int upperLine, int baseLine) const;
    // These give a line the fragment. The first one does not mark it as used.
    void AddFragmentToLine(CWordFragment* fragment, CLineRecord& record) const;
    void CaptureFragment(CWordFragment* fragment, CLineRecord& record) const;
    // The finished line. `useRecordQuality` false leaves out the quality of the record.
    Kst::CPtr<CLineDocumentModelObject> CreateLineObject(const CLineRecord& record, bool useRecordQuality = true) const;

    // How sure it is that the fragment lies on a seal and not in text; undefined without `UseProbabilities`.
    CQuality GetProbabilityQuality(const CWordFragment& fragment) const;

private:
    mutable Kst::CMap<const CWordFragment*, CQuality, Kst::CObjectRectHash<const CWordFragment*>> probabilities;

    CQuality calculateProbabilityQuality(const CWordFragment& fragment) const;
};

}

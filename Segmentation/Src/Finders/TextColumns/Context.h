#pragma once

#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CRxycPage;
class IPageRecognizer;

namespace TextColumnAnalysis {

class CContextObjects;

// What a strip of a column may be. A set of kinds is a word with bit k for value k.
enum TArcAnalyzerType {
    AAT_Text,
    AAT_Table,
    AAT_KnownChart,
    AAT_UnknownChart,
    AAT_Picture,
    AAT_Screenshot,
    AAT_TableOfContents,
    AAT_IndependentCellsAgglomerate,
    AAT_CaptionedObject,
    AAT_Empty,
    AAT_Or // one of the others
};

constexpr unsigned AllArcKinds = 0x3FF; // all but the last

// What all parts of one analysis of text columns work on. Its options are set before the analysis starts.
class CContext {
public:
    // Tables cannot be compared without a recognizer; for all else it may be null: then nothing can be read.
    CContext(const Image::IRegion* region, CRxycPage* rxycPage, Scrivo::IPageObjects* pageObjects,
        IPageRecognizer* recognizer, bool isRotatedImage, bool isVerticallyMirroredImage, bool isAccurate);
    CContext(const CContext&) = delete;
    CContext& operator=(const CContext&) = delete;
    ~CContext();

    const Kst::CPtr<CRxycPage> RxycPage;
    const Kst::CPtr<Scrivo::IPageObjects> PageObjects;
    const Kst::CPtr<IPageRecognizer> Recognizer;
    const bool IsRotatedImage;
    const bool IsVerticallyMirroredImage;
    const bool IsAccurate;

    bool TableDetectionAllowed = false; // also tables without drawn lines
    bool HiddenTextAllowed = false; // text inside pictures and charts
    bool ArePlainClusters = false; // see `CParagraphsBuilder`
    bool AggressiveDetection = false; // of tables
    bool FindHandwriting = false;
    bool UseHandwritingNetwork = false;
    unsigned AllowedKinds = AllArcKinds; // of `TArcAnalyzerType`

    // The area under analysis, without its incuts.
    const Image::IRegion& GetRegion() const { return *region; }
    void SetRegion(const Image::IRegion* value);

    // The things in the area, each looked for when it is asked for.
    CContextObjects& GetObjects() const { return *objects; }

private:
    Kst::CPtr<const Image::IRegion> region;
    Kst::CPtrOwner<CContextObjects> objects;
};

}

}

/*
 * Runs a new layout analysis on a piece of an area, each time with a copy of the area's context
 * that has its own analysed area, models and flags. ReadPart reads a rectangle as a single column
 * and remembers the result, while ReadIncut reads an incut without the parts above and below and
 * remembers nothing.
 */
#include "Models/Columns/MultyColumn/NestedAnalysis.h"

#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Models/Wrappers/InvertedLayoutDocumentModelGenerator.h"
#include "Objects/Text/TextColumnIncut.h"
#include <RegionTools.h>

namespace Folian {

namespace {

constexpr CQuality MinPartQuality = 409;
constexpr unsigned PartFlags = AF_ProhibitIncuts | AF_ProhibitTablesOfContents | AF_ProhibitWhiteTables |
    AF_ProhibitPictures | AF_ProhibitCharts | AF_IsIncut;
// For incuts that span several columns.
constexpr unsigned WideIncutModels = GetModelsMask(DM_CompoundPageModel, DM_EmptyPageModel, DM_ComplexPicturesModel);

// The generator may give instances below the limit, so these are passed over until one is good
// enough or none is left.
Kst::CPtr<CDocumentModelInstance> getFirstInstance(CDocumentModelGenerator& generator, CQuality minQuality) {
    while (const Kst::CPtr<CDocumentModelInstance> instance = generator.GetNextInstance(minQuality)) {
        if (instance->GetQuality() >= minQuality)
            return instance;
    }
    return nullptr;
}

}

Kst::CPtr<CDocumentModelInstance> CNestedAnalysis::ReadPart(const CSRect& rect) {
    // Only an equal rectangle is found again. A failed reading is kept as nullptr and is not
    // repeated either.
    for (const CPart& part : parts) {
        if (part.Rect == rect)
            return part.Instance;
    }
    // A copy, since the cut below must not change the analysed area of the context.
    const Kst::CPtr<Image::IRegion> region = area.Context.GetAnalysedArea()->Copy();
    region->IntersectRect(rect);
    if (region->IsEmpty())
        return nullptr;
    CDocumentModelContext context = area.Context;
    context.SetAnalysedArea(region.Ptr());
    context.SetRequestedModels(GetModelsMask(DM_SingleColumnModel));
    context.AddAnalysisFlags(PartFlags);
    const Kst::CPtr<CDocumentModelGenerator> generator = new CLayoutDocumentModelGenerator(context.GetRxycPage());
    generator->EnsurePrepared(context);
    parts.Add({rect, getFirstInstance(*generator, MinPartQuality)});
    return parts.Last().Instance;
}

Kst::CPtr<CDocumentModelInstance> CNestedAnalysis::ReadIncut(const CTextColumnIncut& incut,
    const Image::IRegion& region, const Image::IRegion* upperArea, const Image::IRegion* lowerArea) const {
    const Image::IRegion& analysedArea = *area.Context.GetAnalysedArea();
    const Kst::CPtr<Image::IRegion> incutArea = IntersectRegions(analysedArea, region);
    for (const Image::IRegion* partArea : {upperArea, lowerArea}) {
        if (partArea != nullptr)
            incutArea->SubtractRegion(*partArea);
    }
    // What covers the whole area would be read as the same again.
    if (incutArea->IsEmpty() || incutArea->Equals(analysedArea))
        return nullptr;

    // In an area that is itself an incut, the models for wide incuts are withheld and further
    // incuts are prohibited, which keeps the nesting from going on.
    const bool isNested = area.Context.HasAnalysisFlag(AF_IsIncut);
    // An incut of a single object is tried as one picture and as nothing else.
    unsigned models = incut.IsSingleObject() ? GetModelsMask(DM_OnePictureModel) : NestedModelsMask;
    if (!incut.IsSingleObject() && incut.IsSpanningColumns() && !isNested)
        models |= WideIncutModels;
    CDocumentModelContext context = area.Context;
    context.SetAnalysedArea(incutArea.Ptr());
    context.SetRequestedModels(models);
    context.AddAnalysisFlags(isNested ? AF_IsIncut | AF_ProhibitIncuts : AF_IsIncut);
    const Kst::CPtr<COrDocumentModelGenerator> generator =
        MakeLayoutGenerator(incut.KeepsOwnEdge(), context.GetRxycPage());
    generator->EnsurePrepared(context);
    // With the worst quality as the limit, the first instance is taken however poor it is.
    return getFirstInstance(*generator, CQuality::WorstQuality);
}

// An incut's own region comes first, then on a digital page the rectangle of its object, and
// otherwise the rectangle of the incut. The result is a separate region that the caller may
// change.
Kst::CPtr<Image::IRegion> CreateIncutRegion(const CTextColumnIncut& incut, bool isDigitalPage) {
    if (incut.HasOwnRegion())
        return incut.GetRegion()->Copy();
    return CreateRegion(isDigitalPage && incut.HasObject() ? incut.GetObject()->GetRect() : incut.GetRect());
}

}

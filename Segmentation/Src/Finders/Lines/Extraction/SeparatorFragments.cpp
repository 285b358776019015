/*
 * Wraps separators and dots in new word fragments and gives them to a line. Raster components are
 * preferred as the content of a fragment, and the object info of the source document is used where
 * there are none. Both ways end in addToLine, so all these fragments get the same qualities and
 * the same mark.
 */
#include "Finders/Lines/Extraction/SeparatorFragments.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include <SeparatorVariant.h>

namespace Folian {

namespace {

void addToLine(const CLinesExtractionContext& context, const CSRect& rect, CRasterObjectInfo* rasterInfo,
    CXObjectInfo* xObjectInfo, CLineRecord& record) {
    const Kst::CPtr<CWordFragment> fragment = new CWordFragment(rect);
    // Must be set before the fragment is added, since AddFragmentToLine checks it against the
    // context.
    fragment->SetInverted(context.IsInverted);
    fragment->SetQuality(CQuality::WorstQuality);
    fragment->SetSecondQuality(CQuality::BestQuality);
    fragment->SetRasterInfo(rasterInfo);
    fragment->SetXObjectInfo(xObjectInfo);
    fragment->Marks = FM_Separator;
    context.AddFragmentToLine(fragment.Ptr(), record);
}

// Gives the line a separator of the source document.
void addXSeparator(const CLinesExtractionContext& context, const CPageSeparator& separator, CLineRecord& record) {
    // A separator with neither raster components nor this info adds nothing to the line.
    if (separator.GetXObjectInfo() != nullptr) {
        addToLine(context, separator.GetRect(), nullptr, CloneXObjectInfo(*separator.GetXObjectInfo()).Ptr(), record);
    }
}

}

void AddSeparatorToLine(
    const CLinesExtractionContext& context, const CSeparatorVariant& separator, CLineRecord& record) {
    if (separator.IsBlack()) {
        const CBlackSeparator& rule = *separator.GetBlackSeparator();
        if (rule.GetRasterInfo() != nullptr)
            addToLine(context, rule.GetRect(), new CRasterObjectInfo(*rule.GetRasterInfo()), nullptr, record);
        else
            addXSeparator(context, rule, record);
        return;
    }
    // Whatever is not black is taken for dotted here, so callers must pass no other kind.
    // JoinUnderlines collects just these two.
    const CDottedSeparator& dots = *separator.GetDottedSeparator();
    if (dots.GetDots() != nullptr) {
        for (CRasterComponent* dot : *dots.GetDots())
            AddDotToLine(context, dot, record);
    } else {
        addXSeparator(context, dots, record);
    }
}

void AddDotToLine(const CLinesExtractionContext& context, CRasterComponent* dot, CLineRecord& record) {
    // Each dot gets an info with itself as the only component, so the box of the fragment is that
    // of its component.
    const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
    info->AddComponent(dot);
    addToLine(context, dot->GetRect(), info.Ptr(), nullptr, record);
}

}

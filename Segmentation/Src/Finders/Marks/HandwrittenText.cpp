#include "Finders/Marks/HandwrittenText.h"

#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

CHandwrittenText::CHandwrittenText(const CWordFragment& word, bool isWordCandidate)
    : CRectangularArea(word.GetRect()), IsWordCandidate(isWordCandidate) {
    takeShape(word);
    WordFragments.Add(&word);
}

CHandwrittenText::CHandwrittenText(const CBlackSeparator& separator, bool isWordCandidate)
    : CRectangularArea(separator.GetRect()), IsWordCandidate(isWordCandidate) {
    takeShape(separator);
    BlackSeparators.Add(&separator);
}

void CHandwrittenText::Merge(const CHandwrittenText& other, bool isLinked) {
    if (isLinked)
        Region = ConnectRegions(*Region, *other.Region);
    else
        Region->Unite(*other.Region);
    SetRect(UniteRects(GetRect(), other.GetRect()));
    for (const Kst::CPtr<CRasterComponent>& component : other.RasterInfo->GetComponents())
        RasterInfo->AddComponent(component.Ptr());
    TextQuality = CQuality::UndefinedQuality;
    PictureQuality = CQuality::UndefinedQuality;
    Probability = -1.0;
    IsWordCandidate |= other.IsWordCandidate;
    for (const CWordFragment* word : other.WordFragments)
        WordFragments.Add(word);
    for (const CBlackSeparator* separator : other.BlackSeparators)
        BlackSeparators.Add(separator);
}

template <class T> void CHandwrittenText::takeShape(const T& object) {
    const CRasterObjectInfo* const info = object.GetRasterInfo();
    Kst::Check(info != nullptr);
    Region = object.GetRegion()->Copy();
    RasterInfo = new CRasterObjectInfo;
    for (const Kst::CPtr<CRasterComponent>& component : info->GetComponents())
        RasterInfo->AddComponent(component.Ptr());
}

}

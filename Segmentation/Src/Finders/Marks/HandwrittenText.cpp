#include "Finders/Marks/HandwrittenText.h"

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

template <class T> void CHandwrittenText::takeShape(const T& object) {
    const CRasterObjectInfo* const info = object.GetRasterInfo();
    Kst::Check(info != nullptr);
    Region = object.GetRegion()->Copy();
    RasterInfo = new CRasterObjectInfo;
    for (const Kst::CPtr<CRasterComponent>& component : info->GetComponents())
        RasterInfo->AddComponent(component.Ptr());
}

}

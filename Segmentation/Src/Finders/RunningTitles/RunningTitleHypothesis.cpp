/*
 * The header only forward-declares the document model object, so the constructor, the destructor
 * and the accessors that handle the smart pointer stand here, where its full type is known.
 */
#include "Finders/RunningTitles/RunningTitleHypothesis.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"

namespace Folian {

CRunningTitleHypothesis::CRunningTitleHypothesis(const CSRect& rect, bool isTop, bool isInverted, CQuality quality)
    : CRectangularObject(rect), isTop(isTop), isInverted(isInverted), quality(quality) {
}

CRunningTitleHypothesis::~CRunningTitleHypothesis() = default;

CRunningTitleDocumentModelObject* CRunningTitleHypothesis::GetObject() const {
    return object.Ptr();
}

void CRunningTitleHypothesis::SetObject(CRunningTitleDocumentModelObject* newObject) {
    object = newObject;
}

}

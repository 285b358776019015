/*
 * Builds the readings of a strip and appends their objects to a list that the caller owns. Each
 * constructor must hand a rectangle to the base class before its own members exist, so the helpers
 * check their input while that argument is computed.
 */
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <RectTools.h>

namespace Folian::TextColumnAnalysis {

namespace {

CSRect uniteParagraphs(const CParagraphsArcAnalysisResult::CParagraphs& paragraphs) {
    Kst::Check(!paragraphs.IsEmpty());
    return UniteRects(paragraphs);
}

const CSRect& getRect(const CDocumentModelObject* object) {
    Kst::Check(object != nullptr);
    return object->GetRect();
}

}

CParagraphsArcAnalysisResult::CParagraphsArcAnalysisResult(const CParagraphs& paragraphs, CQuality quality)
    : CArcAnalysisResult(uniteParagraphs(paragraphs), quality), paragraphs(paragraphs) {
}

// Defined here, where the paragraph class is complete; the header only declares it.
CParagraphsArcAnalysisResult::~CParagraphsArcAnalysisResult() = default;

void CParagraphsArcAnalysisResult::CollectObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs)
        objects.Add(paragraph);
}

CSingleObjectArcAnalysisResult::CSingleObjectArcAnalysisResult(CDocumentModelObject* object, CQuality quality)
    : CArcAnalysisResult(getRect(object), quality), object(object) {
}

CSingleObjectArcAnalysisResult::~CSingleObjectArcAnalysisResult() = default;

// Appends exactly one object, never null, since the constructor has checked it.
void CSingleObjectArcAnalysisResult::CollectObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    objects.Add(object);
}

}

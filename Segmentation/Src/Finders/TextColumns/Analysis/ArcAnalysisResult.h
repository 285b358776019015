/*
 * Describes what a strip can turn out to be: nothing, a run of paragraphs, or one object. Every
 * reading carries a rectangle and a quality fixed at construction, and callers gather the objects
 * through one virtual call without knowing which reading they hold.
 */
#pragma once

#include <Array.h>
#include <Quality.h>
#include <RectangularArea.h>

namespace Folian {

class CDocumentModelObject;
class CParagraphDocumentModelObject;

namespace TextColumnAnalysis {

// One reading of a strip of a column, with the objects that the strip becomes.
class CArcAnalysisResult : public CRectangularObject {
public:
    // Constant, so a captioned or otherwise rerated object needs a new result around it.
    const CQuality Quality;

    // Existing entries stay in place, which lets a caller collect several strips into one array.
    virtual void CollectObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const = 0; // appends

protected:
    CArcAnalysisResult(const CSRect& rect, CQuality quality) : CRectangularObject(rect), Quality(quality) {}
};

// Nothing stands in the strip.
class CEmptyArcAnalysisResult : public CArcAnalysisResult {
public:
    CEmptyArcAnalysisResult(const CSRect& rect, CQuality quality) : CArcAnalysisResult(rect, quality) {}

    void CollectObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>&) const override {}
};

class CParagraphsArcAnalysisResult : public CArcAnalysisResult {
public:
    using CParagraphs = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;

    CParagraphsArcAnalysisResult(const CParagraphs& paragraphs, CQuality quality); // at least one
    ~CParagraphsArcAnalysisResult() override;

    const CParagraphs& GetParagraphs() const { return paragraphs; }
    void CollectObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

private:
    const CParagraphs paragraphs;
};

// A table, a picture, a chart or the like.
class CSingleObjectArcAnalysisResult : public CArcAnalysisResult {
public:
    CSingleObjectArcAnalysisResult(CDocumentModelObject* object, CQuality quality);
    ~CSingleObjectArcAnalysisResult() override;

    // Gives a mutable object even from a constant result, so a change made here is seen by all who
    // hold the object.
    CDocumentModelObject& GetObject() const { return *object; }
    void CollectObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

private:
    const Kst::CPtr<CDocumentModelObject> object;
};

}

}

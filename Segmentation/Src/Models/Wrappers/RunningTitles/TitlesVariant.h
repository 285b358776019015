#pragma once

#include "Finders/RunningTitles/TitlesSearchData.h"
#include "Finders/RunningTitles/VerticalRunningTitleHypothesesFinder.h"

namespace Folian {

class COrDocumentModelGenerator;

// The sides of the page, as bits.
enum TTitlesSide : unsigned { TS_Top = 1, TS_Bottom = 2, TS_Left = 4, TS_Right = 8 };

struct CTitleHypotheses {
    CHorzRunningTitleHypotheses Top;
    CHorzRunningTitleHypotheses Bottom;
    CVertRunningTitleHypotheses Left;
    CVertRunningTitleHypotheses Right;
};

// A choice of titles, and the rest of the page, which another generator reads.
class CTitlesVariant : public Kst::CFastObject {
public:
    CTitlesVariant(const Image::IRegion* body, const CTitleHypotheses& titles, CQuality titlesQuality);
    ~CTitlesVariant() override;

    const Image::IRegion& GetBody() const { return *body; }
    CSRect GetBodyRect() const { return CSRect(body->GetBoundingRect()); }
    const CTitleHypotheses& GetTitles() const { return titles; }
    CQuality GetTitlesQuality() const { return titlesQuality; } // of all titles together

    COrDocumentModelGenerator* GetBodyGenerator() const; // null until the variant is tried
    void SetBodyGenerator(COrDocumentModelGenerator* generator);

    // Are all titles sure, and do none stand beside the body?
    bool IsSure() const;
    // The titles at the same places, and maybe more?
    bool ContainsTitles(const CTitlesVariant& other) const;
    bool ContainsSureTitles(const CTitlesVariant& other) const;

    // What the titles and a reading of the body are worth together. High titles weigh more, up to a quarter of the body.
    CQuality CombineQualities(CQuality titlesQuality, CQuality bodyQuality) const;
    CQuality CombineQualities(CQuality bodyQuality) const { return CombineQualities(titlesQuality, bodyQuality); }

private:
    const Kst::CPtr<const Image::IRegion> body;
    const CTitleHypotheses titles;
    const CQuality titlesQuality;
    Kst::CPtr<COrDocumentModelGenerator> bodyGenerator;
};

// Nothing is surer than no titles at all.
bool AreSureTitles(const CHorzRunningTitleHypotheses& titles, const CSRect& bodyRect);
bool AreSureTitles(const CVertRunningTitleHypotheses& titles);

}

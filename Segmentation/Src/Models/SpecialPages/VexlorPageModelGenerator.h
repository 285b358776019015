#pragma once

#include "Models/Framework/DocumentModelGenerator.h"
#include "Models/SpecialPages/VexlorPageModelInstance.h"
#include "Models/SpecialPages/VexlorSheet.h"

namespace Folian {

// Reads a drawn sheet, see `CVexlorSheetFinder`. Each attempt does one step, and the bound of the quality falls with what
// it finds, so that other models may be tried in between.
class CVexlorPageModelGenerator : public CDocumentModelGenerator {
public:
    CVexlorPageModelGenerator();
    ~CVexlorPageModelGenerator() override;

    int GetPriority() const override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;
    bool IsInstanceSure() const override;

private:
    enum TStep { S_Frames, S_Frame, S_Grids, S_Parts, S_Tables, S_ReadParts, S_Instance };

    struct CPart {
        Kst::CPtr<CDocumentModelGenerator> Generator;
        std::int64_t Area;
        Kst::CPtr<CDocumentModelInstance> Instance; // null: not read yet
    };

    Kst::CPtrOwner<CVexlorSheetFinder> finder;
    TStep step = S_Frames;
    CSRect contentRect;
    CVexlorSheetFinder::CFrames frames;
    CSeparatorsBox frame;
    CVexlorSheetFinder::CGrids grids;
    Kst::CArray<CPart> parts; // the inside of the frame comes first
    CVexlorPageDocumentModelInstance::CTables tables; // by grid

    bool doStep();
    bool selectFrame();
    bool createParts();
    Kst::CPtr<Image::IRegion> createBodyRegion() const;
    void createPart(const Image::IRegion& region, unsigned models, unsigned flags);
    bool analyseTables();
    bool readNextPart();

    const CSeparatorsConglomeratesSet* findTitleBlock() const;
    CQuality multiplyByGridsQuality(CQuality quality) const;
    CQuality rateTitleBlockHeight() const;
    CQuality rateTables() const;
    CQuality rateParts() const;
};

}

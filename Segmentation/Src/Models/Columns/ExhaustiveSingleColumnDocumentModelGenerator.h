#pragma once

#include "Models/Columns/SingleColumnDocumentModelGeneratorBase.h"

namespace Folian {

class CPictureDocumentModelObject;
class CTextColumnAnalyzer;

// Reads an area as one text column after trying whatever its strips may be: text, tables, pictures ... This takes long, so
// the generator gives way as soon as another model has read the area well.
class CExhaustiveSingleColumnDocumentModelGenerator : public CSingleColumnDocumentModelGeneratorBase {
public:
    CExhaustiveSingleColumnDocumentModelGenerator();
    ~CExhaustiveSingleColumnDocumentModelGenerator() override;

    int GetPriority() const override; // below that of other generators with an equal bound
    bool IsEqual(const CDocumentModelGenerator& other) const override;
    bool IsInstanceAcceptable(const CDocumentModelInstance& instance) const override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override; // the first call only analyses the area
    CQuality DoGetNextInstanceUpperQuality() const override;

private:
    Kst::CPtrOwner<CTextColumnAnalyzer> analyzer; // made by the first attempt

    bool findColumnArea();
    void analyseArea();

    bool isFramed(const CPictureDocumentModelObject& picture, int kernelHeight) const;
    bool isColumnReadWell(const CDocumentModelInstance& instance, int kernelHeight) const;
};

}

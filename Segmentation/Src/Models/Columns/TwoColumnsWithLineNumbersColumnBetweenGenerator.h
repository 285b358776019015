#pragma once

#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

class CLineDocumentModelObject;
class CTextColumnDocumentModelObject;

// Looks for line numbers around the middle of the area and reads a text column on each side of them. There is one
// instance at most.
class CTwoColumnsWithLineNumbersColumnBetweenGenerator : public CDocumentModelGenerator {
protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override { return numbersQuality; }
    bool IsInstanceSure() const override { return isSureInstance; }

private:
    CSRect contentRect;
    CSRect numbersRect;
    CQuality numbersQuality;
    bool isSureInstance = false;

    void findContentRect();
    bool findNumbers();
    Kst::CArray<int> buildWordsProfile(CSRect& strip) const;
    bool isNumbersColumnCrossed() const;

    Kst::CPtr<CDocumentModelInstance> createInstance();
    Kst::CPtr<CTextColumnDocumentModelObject> readColumn(int left, int right, CQuality& quality) const;
    CQuality calculateColumnQuality(
        const Image::IRegion& region, const Kst::CPtr<CTextColumnDocumentModelObject>& column) const;
    Kst::CArray<Kst::CPtr<CLineDocumentModelObject>> extractNumbersLines() const;
};

}

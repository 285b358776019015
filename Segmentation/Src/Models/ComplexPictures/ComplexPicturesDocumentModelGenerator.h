#pragma once

#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

class CComplexPicturesPage;
class CRxycBlock;

// Reads a page as pictures of any outline, with text around and on them. There is at most one instance.
//
// The pictures grow from seeds, that is from large components that are no text. What they leave of the area is read by the
// models of text columns, and what turns out to be no text goes back to the pictures.
class CComplexPicturesDocumentModelGenerator : public CDocumentModelGenerator {
public:
    CComplexPicturesDocumentModelGenerator();
    ~CComplexPicturesDocumentModelGenerator() override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override { return CQuality::BestQuality; }

private:
    bool mayHavePictures(const CComplexPicturesPage& page) const;
    Kst::CPtr<CDocumentModelInstance> generateInstance(CComplexPicturesPage& page) const;
    void readTextAroundPictures(CComplexPicturesPage& page) const;
    void readTextOnPictures(CComplexPicturesPage& page) const;
};

}

#pragma once

#include "Models/Framework/DocumentModelGenerator.h"
#include <Array.h>

namespace Folian {

class CLayoutDocumentModelGenerator;

// Reads Chinese, Japanese and Korean pages, whose text runs in two directions. The page is divided into areas of one
// direction. Each is analysed by itself, one of vertical text on a copy of the page that was turned so that its lines lie.
class CCjkDocumentModelGenerator : public CDocumentModelGenerator {
public:
    CCjkDocumentModelGenerator();
    ~CCjkDocumentModelGenerator() override;

    // All generators of this thread share the turned copies of pages while there is a cache. A second cache, or none to
    // destroy, is an internal error.
    static void CreateCache();
    static void DestroyCache();

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;
    bool IsInstanceSure() const override;

private:
    using CGenerators = Kst::CArray<Kst::CPtr<CLayoutDocumentModelGenerator>>;

    Kst::CPtr<Scrivo::IPageObjects> turnedPage;
    CGenerators horzGenerators;
    CGenerators vertGenerators; // they work on the turned page

    bool divideByDirection();
    void addHorzGenerator(const CDocumentModelContext& context);
    void addHorzAreaGenerator(const Image::IRegion& area);
    void addVertAreaGenerator(const Image::IRegion& area);
};

}

#pragma once

#include <Array.h>
#include <DebugInfoLogger.h>
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CSealSignatureDocumentModelObject;

class CSealsExtractor : private CDebugInfoLogger {
public:
    explicit CSealsExtractor(Scrivo::IPageObjects* pageObjects);
    ~CSealsExtractor() override;

    void Extract(const Image::IRegion* area, Kst::CArray<Kst::CPtr<CSealSignatureDocumentModelObject>>& seals);
};

}

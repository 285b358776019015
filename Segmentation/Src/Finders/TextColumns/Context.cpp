#include "Finders/TextColumns/Context.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <Region.h>

namespace Folian::TextColumnAnalysis {

CContext::CContext(const Image::IRegion* region, CRxycPage* rxycPage, Scrivo::IPageObjects* pageObjects,
    IPageRecognizer* recognizer, bool isRotatedImage, bool isVerticallyMirroredImage, bool isAccurate)
    : RxycPage(rxycPage),
      PageObjects(pageObjects),
      Recognizer(recognizer),
      IsRotatedImage(isRotatedImage),
      IsVerticallyMirroredImage(isVerticallyMirroredImage),
      IsAccurate(isAccurate) {
    Kst::Check(rxycPage != nullptr && pageObjects != nullptr);
    SetRegion(region);
    objects.Reset(new CContextObjects(*this));
}

CContext::~CContext() = default;

void CContext::SetRegion(const Image::IRegion* value) {
    Kst::Check(value != nullptr);
    region = value;
}

}

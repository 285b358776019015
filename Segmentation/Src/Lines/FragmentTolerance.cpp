#include "Lines/FragmentTolerance.h"
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>

namespace Folian {

int GetFragmentTolerance(const Scrivo::IPageObjects& pageObjects) {
    const auto* option = Kst::TryCast<IExtractedObjectsMixinOption>(pageObjects.GetExtractedObjects());
    return option != nullptr && (option->GetMixinOption() & 1) != 0 ? 5 : 1;
}

}

#include "Objects/Text/FragmentTolerance.h"
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>

namespace Folian {

bool AreWordsMixed(const Scrivo::IPageObjects& pageObjects) {
    const auto* const option = Kst::TryCast<IExtractedObjectsMixinOption>(pageObjects.GetExtractedObjects());
    return option != nullptr && (option->GetMixinOption() & 1) != 0;
}

int GetFragmentTolerance(const Scrivo::IPageObjects& pageObjects) {
    return AreWordsMixed(pageObjects) ? 5 : 1;
}

}

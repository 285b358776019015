#include "PageInfoValues.h"
#include "StoredValues.h"
#include <ObjectFactory.h>

namespace Folian {

namespace {

const Kst::CClassRegistrar<CPageInfo> pageInfoRegistrar(u"Scrivo.PageInfo");

}

void CPageInfo::Serialize(Kst::CArchive& archive) {
    SerializeValues(archive, LanguageKind, PageKind, HasTrustedSeparators, HasVerticalText, IsClean);
}

}

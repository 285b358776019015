/*
 * Registers the parameters class with the object factory under a name and holds those members that
 * do more than read or write a field.
 */
#include "Finders/Tables/TableHypothesesFinderParams.h"

#include <ObjectFactory.h>

namespace Folian {

namespace {

const Kst::CClassRegistrar<CTableHypothesesFinderParams> registrar(u"Folian.TableHypothesesFinderParamsClass");

}

Kst::CPtr<ITableHypothesesFinderParams> CTableHypothesesFinderParams::Clone() const {
    return new CTableHypothesesFinderParams(*this);
}

void CTableHypothesesFinderParams::SetMinGroupSeparators(int count) {
    Kst::Check(count == -1 || count >= 1);
    minGroupSeparators = count;
}

}

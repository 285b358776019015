/*
 * Registers the parameters class by name with the object factory and clones parameters by means of
 * the copy constructor.
 */
#include "Finders/Separators/SeparatorsBoxesBuildingParams.h"
#include <ObjectFactory.h>

namespace Folian {

namespace {

const Kst::CClassRegistrar<CSeparatorsBoxesBuildingParams> registrar(u"Folian.SeparatorsBoxesBuildingParamsClass");

}

Kst::CPtr<ISeparatorsBoxesBuildingParams> CSeparatorsBoxesBuildingParams::Clone() const {
    return new CSeparatorsBoxesBuildingParams(*this);
}

}

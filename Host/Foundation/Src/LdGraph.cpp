#include "LdGraph.h"

namespace Tovik {

void ThrowInternalError() {
    Kst::GenerateInternalError("Tovik", __LINE__);
}

}

#pragma once

#include "Models/KeyValue/KeyValueAreasFinder.h"

namespace Folian {

// Where the keys of a form end with colons, text with a colon in the gap is a key with its value as well, though it runs
// across the gap. Such blocks join the tables next to them or become tables. Their lines are cut behind the colon.
void AttachColonRows(const CKeyValuePage& page, CKeyValueAreas& areas);

}

#pragma once

namespace Kst {

// The number of the static part that is open in this thread, 0 without one. Each static part has its own number.
int GetOpenStaticPart();

// Removes the classes that were registered during this static part.
void WithdrawCreateFunctions(int staticPart);

}

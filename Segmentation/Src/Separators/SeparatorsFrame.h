#pragma once

namespace Folian {

// A small arrangement of separators that enclose or cut off a part of a block. A set of types is a word with bit k for
// the type k.
enum TSeparatorsFrameType { SFT_Simple, SFT_Extended, SFT_Zigzag, SFT_Shifted, SFT_Corner };

}

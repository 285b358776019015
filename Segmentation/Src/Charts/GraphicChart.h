#pragma once

namespace Folian {

class CWordFragment;

// Whether a word is line art rather than text: large, with little ink in its rectangle.
bool IsGraphicWordFragment(const CWordFragment& word, int minSize);

}

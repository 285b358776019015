#pragma once

#include <PageDescription.h>

#include <vector>

namespace Image {
class IImage;
}

namespace Folian {

// Recognizers that read light text on dark ground hardly ever say so. This marks those words by the image. Only words
// that were read with some confidence count: on the dark parts of photos and scans there is much that looks like text.
void FindInvertedWords(const Image::IImage& blackWhite, std::vector<Scrivo::CDescribedWord>& words);

}

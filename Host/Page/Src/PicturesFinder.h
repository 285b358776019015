#pragma once

#include "InvertedObjectsFinder.h"
#include "PageRuns.h"
#include <ObjectsExtraction.h>

#include <memory>
#include <vector>

namespace Folian {

struct CFoundPictures {
    CWords Marks; // what is no text: drawings, photos, shadows; they are among the words of the page
    Kst::CArray<CSRect> Signatures;
};

// Finds photos, drawings, seals and signatures in what belongs to no word and no separator. The page gets them, its
// images and its image areas. The dots of a photo become one component, also in `components`.
CFoundPictures FindPictures(const CPageContent& content, const CWords& textWords, std::unique_ptr<CPageRuns> runs,
    CInvertedObjectsFinder& inverted, std::vector<CRasterComponent*>& components, CFoundObjects& page);

}

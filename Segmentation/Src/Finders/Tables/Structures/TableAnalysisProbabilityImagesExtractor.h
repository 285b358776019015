#pragma once

#include <PageObjectsSource.h>
#include <ProbabilityImage.h>

namespace Folian {

// What a network tells about the cuts of a table. The binary maps say where they are, the others how sure that is.
enum TTableProbabilityImage {
    TPI_HorzSplitPoints,
    TPI_VertSplitPoints,
    TPI_BinaryHorzSplitPoints,
    TPI_BinaryVertSplitPoints
};

// Lets the network look at the image of a table when the first map is asked for.
class CTableAnalysisProbabilityImagesExtractor {
public:
    CTableAnalysisProbabilityImagesExtractor(const CSRect& tableRect, Scrivo::IPageObjects* pageObjects)
        : tableRect(tableRect), pageObjects(pageObjects) {}

    CProbabilityImage* GetProbabilityImage(TTableProbabilityImage type);

private:
    const CSRect tableRect;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    Kst::CPtr<CProbabilityImage> images[TPI_BinaryVertSplitPoints + 1];

    void extractImages();
};

}

#include "Finders/Marks/SealsExtractor.h"

#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <ProbabilityImage.h>
#include <RecognizerTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

// Of 255
constexpr int SureProbability = 200;
constexpr int PossibleProbability = 100;

constexpr int MinSealSize = 8; // points

// Leaves the parts that no other one contains. A larger part takes the place of the first one inside it.
void removeInnerParts(Kst::CArray<Kst::CPtr<Image::IRegion>>& parts) {
    for (bool isChanged = true; isChanged;) {
        isChanged = false;
        for (int i = 0; i < parts.Size(); i++) {
            for (int j = parts.Size() - 1; j > i; j--) {
                if (!parts[i]->ContainsRegion(*parts[j])) {
                    if (!parts[j]->ContainsRegion(*parts[i]))
                        continue;
                    parts[i] = parts[j];
                }
                parts.DeleteAt(j);
                isChanged = true;
            }
        }
    }
}

}

CSealsExtractor::CSealsExtractor(Scrivo::IPageObjects* pageObjects) : pageObjects(pageObjects) {
}

CSealsExtractor::~CSealsExtractor() = default;

void CSealsExtractor::Extract(
    const Image::IRegion* area, Kst::CArray<Kst::CPtr<CSealSignatureDocumentModelObject>>& seals) const {
    seals.DeleteAll();
    CProbabilityImage* const image = pageObjects->GetExtractedObjects()->GetProbabilityImage(PIT_AccurateSeal);
    CParts parts = findParts(*image, SureProbability, area);
    if (parts.IsEmpty())
        return;
    const CParts possibleParts = findParts(*image, PossibleProbability, area);
    for (Kst::CPtr<Image::IRegion>& part : parts) {
        const auto whole = std::ranges::find_if(
            possibleParts, [&part](const auto& possiblePart) { return possiblePart->ContainsRegion(*part); });
        if (whole != possibleParts.end())
            part = *whole;
    }
    removeInnerParts(parts);
    for (const Kst::CPtr<Image::IRegion>& part : parts) {
        const Kst::CPtr<Image::IRegion> region = CreateRegion(part->GetBoundingRect());
        if (area != nullptr)
            region->Intersect(*area);
        image->ConvertFromExtractedObjectsToProbImage(*region);
        seals.Add(CSealSignatureDocumentModelObject::Create(region.Ptr(), image, true, pageObjects.Ptr()));
    }
}

CSealsExtractor::CParts CSealsExtractor::findParts(
    const CProbabilityImage& image, int threshold, const Image::IRegion* area) const {
    CParts parts;
    image.Binarize(threshold, area)->GetComponents(parts, false);
    const int minSize = ConvertPointsToPixels(MinSealSize, pageObjects->GetExtractedObjects()->GetResolution());
    RemoveIf(parts, [minSize](const Kst::CPtr<Image::IRegion>& part) {
        const Kst::CRect rect = part->GetBoundingRect();
        return std::min(rect.Width(), rect.Height()) < minSize;
    });
    return parts;
}

}

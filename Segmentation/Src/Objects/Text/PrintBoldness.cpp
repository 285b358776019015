/*
 * Measures the stroke thickness of print made of dark and light components, and can remember the
 * results. The overloads for cells and words gather components and a rectangle and pass them to
 * the first one, which trims the rectangle, looks in the cache and renders an image only on a
 * miss. The cache belongs to a thread and exists between `CreateBoldnessCache` and
 * `DestroyBoldnessCache`; outside that span every call measures anew.
 */
#include "Objects/Text/PrintBoldness.h"

#include "Objects/Tables/TableCell.h"
#include <algorithm>
#include <Errors.h>
#include <LineFragment.h>
#include <Map.h>
#include <MemoryManagers.h>
#include <RectTools.h>
#include <RleImages.h>
#include <RleImageTools.h>
#include <utility>

namespace Folian {

namespace {

using CComponents = Kst::CArray<CRasterComponent*>;

// An entry holds its components by smart pointer, so the addresses compared in `isPrint`, and the
// map key, which is the first of them, stay valid as long as the entry.
struct CMeasuredPrint {
    CSRect Rect;
    Kst::CArray<Kst::CPtr<CRasterComponent>> Components; // the dark ones first
    int DarkCount;
    double Boldness;
};

// By the first component.
using CMeasuredPrints = Kst::CMap<const CRasterComponent*, Kst::CArray<CMeasuredPrint>>;

// One per thread, so creating, using and destroying it must happen on the same thread.
constinit thread_local CMeasuredPrints* measuredPrints = nullptr;

double measure(const IExtractedObjects& extractedObjects, const CSRect& rect, const CPrint& print) {
    const auto createImage = [&rect](CExtendedRleImage* image, const CComponents& wanted) {
        return wanted.IsEmpty() || image == nullptr ? Kst::CPtr<Image::IImage>() : image->CreateImage(rect, wanted);
    };
    const Kst::CPtr<Image::IImage> dark = createImage(extractedObjects.GetImage(), print.Dark);
    const Kst::CPtr<Image::IImage> light = createImage(extractedObjects.GetInvertedImage(), print.Light);
    // The two are equal here only when both are null, which means nothing to measure. Otherwise
    // the one that exists is measured alone, without merging.
    if (dark == nullptr || light == nullptr)
        return dark == light ? 0 : CalculateStrokeThickness(dark == nullptr ? *light : *dark);
    return CalculateStrokeThickness(*MergeRleImages(*dark, *light));
}

// Answers the part of the rectangle that holds the print, without the white around.
CSRect getPrintRect(const CSRect& rect, const CPrint& print) {
    // Trimming lets the same print in a larger white rectangle find the same cache entry, and
    // keeps the image small.
    CSRect printRect;
    for (const CComponents* components : {&print.Dark, &print.Light}) {
        for (const CRasterComponent* component : *components)
            printRect.UnionRect(component->GetRect());
    }
    return IntersectRects(printRect, rect);
}

void addPrint(const CWordFragment& word, CPrint& print) {
    if (word.GetRasterInfo() == nullptr)
        return;
    for (const Kst::CPtr<CRasterComponent>& component : word.GetRasterInfo()->GetComponents())
        (component->IsInverted() ? print.Light : print.Dark).Add(component.Ptr());
}

bool isPrint(const CMeasuredPrint& measured, const CSRect& rect, const CPrint& print) {
    const auto isSame = [](const Kst::CPtr<CRasterComponent>& a, const CRasterComponent* b) { return a.Ptr() == b; };
    // The sizes are compared first, because `std::equal` takes its length from the first range and
    // would otherwise read past the stored components. With 3 dark and 2 light ones, the light
    // ones are compared from index 3. Order counts: the same components gathered in another order
    // do not match.
    return measured.Rect == rect && measured.DarkCount == print.Dark.Size() &&
        measured.Components.Size() == print.Dark.Size() + print.Light.Size() &&
        std::equal(print.Dark.begin(), print.Dark.end(), measured.Components.begin(),
            [&](const CRasterComponent* a, const Kst::CPtr<CRasterComponent>& b) { return isSame(b, a); }) &&
        std::equal(print.Light.begin(), print.Light.end(), measured.Components.begin() + measured.DarkCount,
            [&](const CRasterComponent* a, const Kst::CPtr<CRasterComponent>& b) { return isSame(b, a); });
}

}

void CreateBoldnessCache() {
    Kst::Check(measuredPrints == nullptr);
    measuredPrints = new CMeasuredPrints;
}

void DestroyBoldnessCache() {
    Kst::Check(measuredPrints != nullptr);
    // The pointer is cleared as well, so that a new cache can be created later.
    delete std::exchange(measuredPrints, nullptr);
}

double MeasureBoldness(const IExtractedObjects& extractedObjects, const CSRect& rect, const CPrint& print) {
    const CSRect printRect = getPrintRect(rect, print);
    // Past this point there is at least one component, which the choice of the key below relies
    // on.
    if (printRect.IsEmpty())
        return 0;
    if (measuredPrints == nullptr)
        return measure(extractedObjects, printRect, print);

    const CRasterComponent* const first = print.Dark.IsEmpty() ? print.Light.First() : print.Dark.First();
    // Different prints can begin with the same component, as a row and its first cell do, so each
    // key has a list to search.
    if (const Kst::CArray<CMeasuredPrint>* const known = measuredPrints->Find(first)) {
        const auto same = std::ranges::find_if(
            *known, [&](const CMeasuredPrint& measured) { return isPrint(measured, printRect, print); });
        if (same != known->end())
            return same->Boldness;
    }
    const double boldness = measure(extractedObjects, printRect, print);
    // The entry outlives this call, so its memory comes from the default manager and not from
    // whichever one the caller has set. Measuring is already done, so its temporary images are not
    // affected.
    const Kst::CMemoryManagerSwitcher switcher(Kst::GetDefaultMemoryManager());
    CMeasuredPrint measured = {printRect, {}, print.Dark.Size(), boldness};
    // Dark before light, the layout that `isPrint` expects.
    for (const CComponents* components : {&print.Dark, &print.Light}) {
        for (CRasterComponent* component : *components)
            measured.Components.Add(component);
    }
    Kst::CArray<CMeasuredPrint>* known = measuredPrints->Find(first);
    if (known == nullptr)
        known = &measuredPrints->Add(first, {});
    known->Add(measured);
    return boldness;
}

double MeasureBoldness(const IExtractedObjects& extractedObjects, const Kst::CArray<const CTableCell*>& cells) {
    CSRect rect;
    CPrint print;
    for (const CTableCell* cell : cells) {
        // The cells bound the measured area: parts of words that stick out of their common
        // rectangle are cut off.
        rect.UnionRect(cell->GetRect());
        for (const CLineFragment* line : cell->GetLines()) {
            for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments())
                addPrint(*word, print);
        }
    }
    return MeasureBoldness(extractedObjects, rect, print);
}

double MeasureBoldness(const IExtractedObjects& extractedObjects, const Kst::CArray<const CWordFragment*>& words) {
    CSRect rect;
    CPrint print;
    for (const CWordFragment* word : words) {
        rect.UnionRect(word->GetRect());
        addPrint(*word, print);
    }
    return MeasureBoldness(extractedObjects, rect, print);
}

}

/*
 * Turns the words, separators and inverted zones of a finished search into two weight curves over
 * the columns or the rows, one for document content and one for noise. Build clears the output
 * arrays, lets one method per kind of object enter its clipped rectangles, and then accumulates
 * and sums the curves. Those methods look up the status that the search gave an object to decide
 * whether it adds to the text, to the noise or to neither. CTask carries the axes, the limit and
 * both unfinished curves through the calls.
 */
#include "Finders/Shadows/ShadowNoiseProfiles.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <LanguageKind.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const Kst::rational MinTextWordSize = Kst::rational::FromDouble(2.7864624442049073); // points
constexpr int MinDottedRuleLength = 72; // points

CQuality getMinTextWordQuality(TLanguageKind kind) {
    return IsCjkLanguageKind(kind) ? 402 : HasIntricateLetters(kind) ? 286 : 671;
}

CSRect clipShape(const CRegionObject& object, const CSRect& limit) {
    if (!object.HasFreeShape())
        return IntersectRects(object.GetRect(), limit);
    // IntersectRect changes the region in place, so it works on a copy. Clipping the shape itself
    // matters for an L-shaped object: where the limit meets just its notch, nothing is left.
    const Kst::CPtr<Image::IRegion> region = object.GetOwnRegion()->Copy();
    region->IntersectRect(limit);
    return CSRect(region->GetBoundingRect());
}

bool meetsRect(const CRegionObject& object, const CSRect& rect) {
    return object.GetRect().Intersects(rect) && (!object.HasFreeShape() || object.GetOwnRegion()->IntersectsRect(rect));
}

}

// The weight of everything over each column or row. While it is filled each weight stands at the two ends of its range.
class CShadowNoiseProfilesBuilder::CProfile {
public:
    // The extra element takes the closing weight of a rectangle that ends exactly at `length`. The
    // array belongs to the caller's profiles and loses its former contents here.
    CProfile(Kst::CArray<int>& values, int length, bool isByRows) : values(values), isByRows(isByRows) {
        values.DeleteAll();
        values.SetSize(length + 1);
    }

    // With weight 3 over the columns 2 to 5, +3 goes to element 2 and -3 to element 5, and Finish
    // turns this into 3 at 2, 3 and 4. The rectangle must be clipped before: an empty one or one
    // beyond the profile fails the check. A negative weight takes back part of an earlier one.
    void Add(const CSRect& rect, int weight) {
        const int begin = isByRows ? rect.Top : rect.Left;
        const int end = isByRows ? rect.Bottom : rect.Right;
        Kst::Check(!rect.IsEmpty() && begin >= 0 && end < values.Size());
        values[begin] += weight;
        values[end] -= weight;
    }
    // To be called once, after the last Add. The element that is dropped holds the total, which is
    // 0 because each weight is both added and subtracted.
    void Finish() {
        AccumulateInPlace(values.GetPtr(), 0, values.Size());
        values.DeleteLast();
    }

private:
    Kst::CArray<int>& values;
    const bool isByRows;
};

// IsByRows chooses what the profile is indexed by, IsTestedByRows the axis on which an object must
// reach out of the inner rectangle. They can differ: noise above a text can be profiled over its
// columns. Limit and InnerRect are references, so a task must not outlive the call of Build.
struct CShadowNoiseProfilesBuilder::CTask {
    const bool IsByRows;
    const bool IsTestedByRows;
    const CSRect& Limit;
    const CSRect& InnerRect;
    CProfile Text;
    CProfile Noise;

    // Measures a rectangle across the profile.
    int GetExtent(const CSRect& rect) const { return IsByRows ? rect.Width() : rect.Height(); }
    // Touching an edge is enough. With inner rows 100 to 500, an object at 100 to 120 counts as
    // outside and one at 101 to 499 does not.
    bool IsOutsideInnerRect(const CSRect& rect) const {
        return IsTestedByRows ? rect.Top <= InnerRect.Top || InnerRect.Bottom <= rect.Bottom
                              : rect.Left <= InnerRect.Left || InnerRect.Right <= rect.Right;
    }
    // The inner rectangle, stretched over the page.
    CSRect GetBand(bool isAlongRows) const {
        return isAlongRows ? CSRect(0, InnerRect.Top, SHRT_MAX, InnerRect.Bottom)
                           : CSRect(InnerRect.Left, 0, InnerRect.Right, SHRT_MAX);
    }
    CSRect GetTestBand() const { return GetBand(!IsTestedByRows); }
    CSRect GetCrossBand() const { return GetBand(IsTestedByRows); }
};

// The result is kept by reference, so a later Build sees a rectangle that was moved in between,
// while the inner rectangle is fixed here.
CShadowNoiseProfilesBuilder::CShadowNoiseProfilesBuilder(
    const Scrivo::IPageObjects& pageObjects, const CShadowSearchContext& context, const CShadowFinderResult& result)
    : context(context),
      result(result),
      pageRect(pageObjects.GetExtractedObjects()->GetPageRect()),
      resolution(pageObjects.GetExtractedObjects()->GetResolution()),
      languageKind(pageObjects.GetPageInfo()->GetLanguageKind()) {
    for (const CSRect& area : context.InnerAreas)
        innerRect.UnionRect(area);
}

void CShadowNoiseProfilesBuilder::Build(
    bool isByRows, bool isTestedByRows, const CSRect& limit, CShadowNoiseProfiles& profiles) const {
    // Together with the length below, which covers the end of the result rectangle, this keeps the
    // clipped objects inside the profile.
    Kst::Check(limit.IsEmpty() || result.Rect.IncludesRect(limit));
    // Inner areas may reach beyond the page.
    const int length =
        isByRows ? std::max(pageRect.Height(), +result.Rect.Bottom) : std::max(pageRect.Width(), +result.Rect.Right);
    CTask task{isByRows, isTestedByRows, limit, innerRect, CProfile(profiles.Text, length, isByRows),
        CProfile(profiles.Noise, length, isByRows)};
    addWords(task);
    addBlackSeparators(task);
    addDottedSeparators(task);
    addInvertedZones(task);
    task.Text.Finish();
    task.Noise.Finish();

    profiles.Sum = profiles.Text;
    for (int i = 0; i < profiles.Sum.Size(); i++)
        profiles.Sum[i] += profiles.Noise[i];
}

bool CShadowNoiseProfilesBuilder::isTextWord(const CWordFragment& word) const {
    const TShadowObjectStatus* const status = result.Statuses.Find(&word);
    if (status != nullptr && *status != SOS_Undecided)
        return *status == SOS_Inside;
    // The longer side is measured, so a thin upright letter can still pass.
    return word.GetQuality() >= getMinTextWordQuality(languageKind) &&
        std::max(word.GetRect().Width(), word.GetRect().Height()) >= ConvertPointsToPixels(MinTextWordSize, resolution);
}

CSRect CShadowNoiseProfilesBuilder::clipWord(const CWordFragment& word, const CSRect& limit) const {
    if (!word.HasFreeShape())
        return IntersectRects(word.GetRect(), limit);
    CSRect clipped;
    for (const CSRect& rect : context.WordRegionRects->GetRects(word))
        clipped.UnionRect(IntersectRects(rect, limit));
    return clipped;
}

void CShadowNoiseProfilesBuilder::addWords(CTask& task) const {
    Kst::CFastArray<const CWordFragment*, 64> textWords[2]; // horizontal, vertical
    Kst::CFastArray<const CWordFragment*, 64> noiseWords;
    for (const CWordFragment* const word : *context.WordFragments) {
        if (!meetsRect(*word, task.Limit))
            continue;
        if (isTextWord(*word))
            textWords[word->IsVertical()].Add(word);
        else if (task.IsOutsideInnerRect(word->GetRect()))
            noiseWords.Add(word);
    }

    for (const auto& words : textWords) {
        for (const CWordFragment* const word : words) {
            // The extra 1 keeps a text word of the lowest quality visible, as the noise remover
            // looks for text that is not 0.
            const int weight = static_cast<int>(word->GetQuality().Scale(word->GetRect().Width())) + 1;
            task.Text.Add(clipWord(*word, task.Limit), weight);
        }
    }
    // Parts of a vertical word may also be read as horizontal ones, and the other way round.
    for (const CWordFragment* const word : noiseWords) {
        const auto& crossingWords = textWords[!word->IsVertical()];
        const bool isPartOfText = std::ranges::any_of(
            crossingWords, [&](const CWordFragment* text) { return text->GetRect().IncludesRect(word->GetRect()); });
        if (!isPartOfText)
            addNoiseWord(*word, task);
    }
}

void CShadowNoiseProfilesBuilder::addNoiseWord(const CWordFragment& word, CTask& task) const {
    const CSRect limit = IntersectRects(task.Limit, task.GetTestBand());
    const auto addPiece = [&](const CSRect& piece) {
        const CSRect clipped = IntersectRects(piece, limit);
        if (clipped.IsEmpty())
            return;
        task.Noise.Add(clipped, task.GetExtent(clipped));
        // The part level with the inner rectangle is taken back. With inner columns 100 to 500,
        // tested and profiled by columns, a piece 20 high at 60 to 140 adds 20 there and subtracts
        // 20 from 100 to 140, leaving 20 over 60 to 100.
        const CSRect innerPart = IntersectRects(clipped, task.GetCrossBand());
        if (!innerPart.IsEmpty())
            task.Noise.Add(innerPart, -task.GetExtent(innerPart));
    };
    if (!word.HasFreeShape()) {
        addPiece(word.GetRect());
        return;
    }
    for (const CSRect& rect : context.WordRegionRects->GetRects(word))
        addPiece(rect);
}

void CShadowNoiseProfilesBuilder::addBlackSeparators(CTask& task) const {
    const CSRect testBand = task.GetTestBand();
    for (const CBlackSeparator* const separator : *context.BlackSeparators) {
        const CSRect clipped = clipShape(*separator, task.Limit);
        if (clipped.IsEmpty())
            continue;
        const CSRect& rect = separator->GetRect();
        const int weight = separator->IsVertical() ? task.GetExtent(rect) : rect.Height();
        const TShadowObjectStatus* const status = result.Statuses.Find(separator);
        // An undecided separator is treated like one outside: its shape is not judged as that of a
        // dotted one is.
        if (status != nullptr && *status == SOS_Inside)
            task.Text.Add(clipped, weight);
        else if (task.IsOutsideInnerRect(rect) && rect.Intersects(testBand))
            task.Noise.Add(clipped, weight);
    }
}

void CShadowNoiseProfilesBuilder::addDottedSeparators(CTask& task) const {
    for (const CDottedSeparator* const separator : *context.DottedSeparators) {
        const CSRect& rect = separator->GetRect();
        if (!rect.Intersects(task.Limit))
            continue;
        const TShadowObjectStatus* const status = result.Statuses.Find(separator);
        const int length = separator->IsVertical() ? rect.Height() : rect.Width();
        const int thickness = separator->IsVertical() ? rect.Width() : rect.Height();
        // Undecided rules are judged by shape. At 300 dpi and a text height of 30, one has to be
        // longer than 300 pixels and thinner than 15.
        const bool isDocument = status != nullptr && *status != SOS_Undecided
            ? *status == SOS_Inside
            : length > ConvertPointsToPixels(MinDottedRuleLength, resolution) && thickness < context.TextHeight / 2;
        if (isDocument)
            task.Text.Add(IntersectRects(rect, task.Limit), task.GetExtent(rect));
        else if (task.IsOutsideInnerRect(rect))
            task.Noise.Add(IntersectRects(rect, task.Limit), task.GetExtent(rect));
    }
}

void CShadowNoiseProfilesBuilder::addInvertedZones(CTask& task) const {
    for (const CInvertedZone* const zone : *context.InvertedZones) {
        const TShadowObjectStatus* const status = result.Statuses.Find(zone);
        // Zones add noise but no text: one that the search kept inside or left open leaves no
        // trace in the profiles.
        if (status == nullptr || *status != SOS_Outside || !task.IsOutsideInnerRect(zone->GetRect()))
            continue;
        const CSRect clipped = clipShape(*zone, task.Limit);
        if (!clipped.IsEmpty())
            task.Noise.Add(clipped, task.GetExtent(zone->GetRect()));
    }
}

}

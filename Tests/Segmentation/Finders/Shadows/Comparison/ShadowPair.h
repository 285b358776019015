/*
 * Builds the setting in which the comparators of shadow hypotheses are tested: two documents on
 * one page, with the context and common data they need. The constructor fills in both hypotheses
 * and the shared data; the Add methods then put objects on the page, into both searches or into
 * the context. Compare runs a comparator in both directions and checks that the results are
 * opposite. Documents have to be set before objects are added, because an object is sorted as
 * inside or outside at the moment it is added.
 */
#pragma once

#include "Finders/Shadows/Comparison/ShadowComparators.h"
#include "Support/PageMaker.h"
#include <array>
#include <cmath>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageAreas.h>
#include <RasterInfo.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Support {

// Two answers to where the document ends, on a white page of 1000 x 1400 pixels and 72 dots per inch whose text is 20
// pixels high, or on another page. Objects are put down by hand:
//
//     CShadowPair pair({0, 0, 1000, 1400}, {200, 0, 1000, 1400}); // the second one cuts the left side off
//     pair.AddLine({20, 100, 180, 120});
//     EXPECT_EQ(pair.Compare(CompareByLostText, LTK_Recognized), 62);
class CShadowPair {
public:
    CShadowPair(const CSRect& first, const CSRect& second,
        const Kst::CPtr<Scrivo::IPageObjects>& page = CPageMaker(1000, 1400, 72).Build())
        : Page(page), Objects(*page->GetExtractedObjects()) {
        SetDocument(First, first);
        SetDocument(Second, second);
        ContextObjects.TextKernel.Reset(new Folian::CShadowTextKernel);
        ContextObjects.AnotherPageTextKernel.Reset(new Folian::CAnotherPageTextKernel);
        ContextObjects.HorizontalLines = new Folian::CLineFragments;
        ContextObjects.VerticalLines = new Folian::CLineFragments;
        ContextObjects.TextHeight = 20;
        // The images come from the page as it was handed over. The Add methods place objects but
        // draw no ink, so ink has to be drawn with the page maker beforehand.
        ContextObjects.NonTextImage = Objects.GetRunLengthImage();
        ContextObjects.TransposedNonTextImage = Objects.GetTransposedImage();
        Data.PageObjects = Page;
        // Data points into this very object, so a pair has to stay where it was built. It also
        // means that changes to ContextObjects are seen by the next comparison.
        Data.ContextObjects = &ContextObjects;
        Data.DisputedLines = new Folian::CLineFragments;
        Data.PageRect = Objects.GetPageRect();
        Data.AnalyzedArea = Folian::CreateRegion(Data.PageRect);
        Data.Resolution = Objects.GetResolution();
    }

    const Kst::CPtr<Scrivo::IPageObjects> Page;
    const Folian::IExtractedObjects& Objects; // of the page
    Folian::CShadowHypothesis First;
    Folian::CShadowHypothesis Second;
    Folian::CShadowContextObjects ContextObjects;
    Folian::CComparatorsCommonData Data;

    // The result of a comparison; the pair turned round must give the opposite one.
    template <class TResult, class... TMode>
    TResult Compare(
        TResult (*compare)(const Folian::CShadowHypothesesPair&, const Folian::CComparatorsCommonData&, TMode...),
        std::type_identity_t<TMode>... mode) const {
        // The types of the modes are taken from the comparator alone, so an argument only has to
        // be convertible to them.
        const TResult result = compare({First, Second}, Data, mode...);
        const TResult opposite = compare({Second, First}, Data, mode...);
        // A plain score is compared as a whole, an array value by value. The checks don't stop the
        // test, so the result is returned even if the two directions disagree.
        if constexpr (std::is_same_v<TResult, int>) {
            EXPECT_EQ(opposite, -result);
        } else {
            for (std::size_t i = 0; i < result.size(); i++)
                EXPECT_DOUBLE_EQ(opposite[i], -result[i]) << i;
        }
        return result;
    }

    // The sums of one object whose size is known, as its qualities.
    std::array<int, 8> GetQualitiesPerUnit(
        std::array<double, 8> (*compare)(const Folian::CShadowHypothesesPair&, const Folian::CComparatorsCommonData&),
        double size) const {
        // A sum equal to the size becomes 1024: with a size of 10, a sum of 5 gives 512. Rounding
        // keeps small errors of the doubles from costing a whole step. The size must not be zero.
        std::array<int, 8> qualities;
        const std::array<double, 8> sums = Compare(compare);
        for (std::size_t i = 0; i < sums.size(); i++)
            qualities[i] = static_cast<int>(std::lround(sums[i] / size * 1024));
        return qualities;
    }

    // Starts the hypothesis afresh, with empty lists and no statuses. Objects added earlier stay
    // on the page but are gone from this search, so add them again after moving a document.
    static void SetDocument(Folian::CShadowHypothesis& hypothesis, const CSRect& rect) {
        hypothesis.FinderResult.Reset(new Folian::CShadowFinderResult);
        hypothesis.FinderResult->Rect = rect;
        hypothesis.FinderResult->Region = Folian::CreateRegion(rect);
        hypothesis.SearchContext.Reset(new Folian::CShadowSearchContext);
        hypothesis.SearchContext->WordFragments = new Folian::CWordFragments;
        hypothesis.SearchContext->BlackSeparators = new Folian::CBlackSeparators;
    }

    // On the page and in both searches, which keep what lies inside their documents.
    Folian::CWordFragment* AddWord(const CSRect& rect, int quality = 1024, int secondQuality = 0) {
        const Kst::CPtr<Folian::CWordFragment> word = new Folian::CWordFragment(rect);
        // A word is vertical only if it is more than twice as high as wide: 50 by 1300 is, 20 by
        // 40 is not. This decides which list of the page it joins.
        word->SetVertical(rect.Height() > 2 * rect.Width());
        word->SetQuality(quality);
        word->SetSecondQuality(secondQuality);
        addToPage(word->IsVertical() ? Objects.GetVertWordFragments() : Objects.GetWordFragments(), word);
        // Both searches get the word even if it lies outside their document; the status tells the
        // two cases apart.
        for (Folian::CShadowHypothesis* const hypothesis : {&First, &Second}) {
            hypothesis->SearchContext->WordFragments->AddObject(word.Ptr());
            settle(*word, *hypothesis->FinderResult);
        }
        return word.Ptr();
    }
    Folian::CBlackSeparator* AddSeparator(const CSRect& rect) {
        // A square counts as horizontal, here and for gradient separators.
        const bool isVertical = rect.Height() > rect.Width();
        const Kst::CPtr<Folian::CBlackSeparator> separator = new Folian::CBlackSeparator(rect, isVertical, 1024);
        addToPage(isVertical ? Objects.GetVertBlackSeparators() : Objects.GetHorzBlackSeparators(), separator);
        for (Folian::CShadowHypothesis* const hypothesis : {&First, &Second}) {
            hypothesis->SearchContext->BlackSeparators->AddObject(separator.Ptr());
            settle(*separator, *hypothesis->FinderResult);
        }
        return separator.Ptr();
    }

    // On the page.
    void AddGradientSeparator(const CSRect& rect) {
        // Neither search hears of this separator, so a comparator can find it only through the
        // page.
        const bool isVertical = rect.Height() > rect.Width();
        addToPage(isVertical ? Objects.GetVertGradientSeparators() : Objects.GetHorzGradientSeparators(),
            Kst::CPtr(new Folian::CGradientSeparator(rect, isVertical, 1024)));
    }
    Folian::CInvertedZone* AddInvertedZone(const CSRect& rect, int quality = 1024) {
        const Kst::CPtr<Folian::CInvertedZone> zone = new Folian::CInvertedZone(rect);
        zone->SetQuality(quality);
        addToPage(Objects.GetInvertedZones(), zone);
        return zone.Ptr();
    }
    void AddTextureArea(const CSRect& rect) {
        addToPage(Objects.GetTextureAreas(), Kst::CPtr(new Folian::CTextureArea(rect)));
    }
    Folian::CRasterComponent* AddRasterComponent(const CSRect& rect, int blackPixels) {
        const Kst::CPtr<Folian::CRasterComponent> component = new Folian::CRasterComponent(rect);
        // The ink is stated by the caller and not derived from the rectangle, so the two may
        // disagree.
        component->BlackPixels = blackPixels;
        addToPage(Objects.GetRasterComponents(), component);
        return component.Ptr();
    }

    // A text line of one word, which is on the page as well, among the lines of the context.
    Folian::CLineFragment* AddLine(const CSRect& rect, int quality = 1024) {
        // The line takes over the direction of its word, and that picks the list of the context.
        const Kst::CPtr<Folian::CLineFragment> line = new Folian::CLineFragment(AddWord(rect, quality));
        (line->IsVertical() ? ContextObjects.VerticalLines : ContextObjects.HorizontalLines)->AddObject(line.Ptr());
        return line.Ptr();
    }

    // Among the frames of the context.
    void AddBox(const CSRect& rect) {
        // Only the frame is recorded; no separators are put on the page for its sides.
        Folian::CSeparatorsBox box;
        box.Rect = rect;
        ContextObjects.SeparatorsBoxes.Add(box);
    }
    void AddCrossingLines(const CSRect& rect) {
        Folian::CSeparatorsConglomeratesSet* const set = new Folian::CSeparatorsConglomeratesSet;
        ContextObjects.SeparatorsConglomerates.Add(set);
        // Two strokes of 2 pixels, along the top and the left side, share the top left corner,
        // which is enough for a crossing. The right and bottom sides stay open.
        for (const CSRect& line : {CSRect(rect.Left, rect.Top, rect.Right, rect.Top + 2),
                 CSRect(rect.Left, rect.Top, rect.Left + 2, rect.Bottom)}) {
            const Kst::CPtr<Folian::CBlackSeparator> separator =
                new Folian::CBlackSeparator(line, line.Height() > line.Width());
            // The local pointer ends with each turn of the loop; this reference keeps the
            // separator alive as long as the pair.
            frames.Add(separator);
            set->AddBlackSeparator(separator.Ptr(), 5, 5);
        }
        // Crossings can be looked for only once both strokes are in the set.
        set->FindCrossings();
    }

private:
    Kst::CArray<Kst::CPtr<Folian::CBlackSeparator>> frames;

    // An object that is only partly in the document counts as outside: one from 100 to 300 is
    // outside a document that begins at 200. The status is stored under the object's address, so
    // it belongs to that object and not to its rectangle.
    static void settle(const Folian::CRectangularArea& object, Folian::CShadowFinderResult& result) {
        result.Statuses.Set(
            &object, result.Rect.IncludesRect(object.GetRect()) ? Folian::SOS_Inside : Folian::SOS_Outside);
    }
    // The lists are reached through a constant reference to the page's objects, so the constness
    // has to be cast away before anything can be added.
    template <class TObjects, class T> static void addToPage(const TObjects& objects, const Kst::CPtr<T>& object) {
        const_cast<TObjects&>(objects).AddObject(object.Ptr());
    }
};

}

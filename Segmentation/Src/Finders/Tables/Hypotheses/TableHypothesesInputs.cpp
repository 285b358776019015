/*
 * Gathers the separators and text lines from which table hypotheses are made. Separators come
 * first, from the extracted objects, from borders of inverted zones and from rules joined out of
 * pieces, because ExtractLines passes them on as obstacles between words. The Remove methods then
 * thin out the separators with the help of the lines and leave the lines as they are. An optional
 * cache for each thread returns the lines again when page, words and obstacles are the same.
 */
#include "Finders/Tables/Hypotheses/TableHypothesesInputs.h"

#include "Finders/Lines/UnderlineExpert.h"
#include <algorithm>
#include <ArrayTools.h>
#include <LanguageKind.h>
#include <MemoryManagers.h>
#include <MergedSeparator.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageAreas.h>
#include <PageKind.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <utility>
#include <XTools.h>

namespace Folian {

namespace {

constexpr Kst::rational MaxDashThickness = {3, 2}; // in points, as the next two
constexpr int MaxGapInRule = 8;
constexpr int MaxRuleThickness = 2;
const CQuality MinSecondQuality = 512;

// What the lines follow from, and the lines.
struct CFoundLines {
    // Holding the page and the words keeps their addresses from being reused while the entry
    // lives, so comparing pointers is enough.
    Kst::CPtr<Scrivo::IPageObjects> PageObjects;
    Kst::CArray<Kst::CPtr<CWordFragment>> Words;
    // Kept as rectangles, because rules made by addMadeSeparators are new objects for each set of
    // inputs and would never match by address.
    Kst::CArray<CSRect> Obstacles;
    Kst::CPtr<CLineFragments> Lines;

    // The order counts as well: the same words or obstacles in another sequence are treated as
    // different, which costs another extraction but never gives wrong lines.
    bool IsEqual(const Scrivo::IPageObjects& otherPage, const CWords& words, const CAreas& obstacles) const {
        return PageObjects == &otherPage && std::equal(Words.begin(), Words.end(), words.begin(), words.end()) &&
            std::equal(Obstacles.begin(), Obstacles.end(), obstacles.begin(), obstacles.end(),
                [](const CSRect& rect, const CRectangularArea* area) { return rect == area->GetRect(); });
    }
};

// Null means that no cache is wanted, and ExtractLines then builds the lines each time. Threads do
// not see each other's entries, so no lock is needed.
constinit thread_local Kst::CPointerArray<CFoundLines>* foundLines = nullptr;

// Gives the cache and the caller a container each, so that lines added to or removed from one do
// not show in the other.
Kst::CPtr<CLineFragments> copyLines(const CLineFragments& lines) {
    const Kst::CPtr<CLineFragments> copy = new CLineFragments(lines.Size());
    for (CLineFragment* line : lines)
        copy->AddObject(line);
    return copy;
}

// The settings follow from the page alone, so page, words and obstacles are all that CFoundLines
// has to compare. A new setting from another source would have to become part of that comparison.
Kst::CPtr<CLineFragments> buildLines(Scrivo::IPageObjects& pageObjects, const CWords& words, const CAreas& obstacles) {
    const Kst::CPtr<Scrivo::IPageInfo> pageInfo = pageObjects.GetPageInfo();
    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo->GetLanguageKind());
    const bool isDigitalPage = IsDigitalPage(*pageInfo);
    // The smaller ratio is for digital pages whose text layer has no letter rectangles; all other
    // pages get 3/2.
    params->SetRatioA(
        isDigitalPage && !HasLetterRects(pageObjects.GetTextLayer()) ? Kst::rational(3, 4) : Kst::rational(3, 2));
    if (isDigitalPage) {
        params->SetFlagA(true);
        params->SetFlagB(true);
    }
    const Kst::CPtr<IObjectsExtractionOptions> options = extraction->CreateOptions();
    options->SetFlagA(false);
    options->SetFlagB(true);
    options->SetFlagC(true);
    options->SetFlagD(true);
    return extraction->CreateSession(pageInfo.Ptr())
        ->BuildLines(words, obstacles, pageObjects.GetExtractedObjects(), params.Ptr(), options.Ptr());
}

}

CTableHypothesesInputs::CTableHypothesesInputs(const Image::IRegion& area, Scrivo::IPageObjects& pageObjects)
    : area(area),
      areaRect(area.GetBoundingRect()),
      pageObjects(pageObjects),
      extractedObjects(*pageObjects.GetExtractedObjects()) {
}

// Calls cannot be nested: a second one on the same thread, without DestroyCache between them,
// fails the check.
void CTableHypothesesInputs::CreateCache() {
    Kst::Check(foundLines == nullptr);
    foundLines = new Kst::CPointerArray<CFoundLines>;
}

void CTableHypothesesInputs::DestroyCache() {
    Kst::Check(foundLines != nullptr);
    // The pointer is already null while the entries are being destroyed.
    delete std::exchange(foundLines, nullptr);
}

void CTableHypothesesInputs::CollectSeparators(bool withGradient) {
    addDrawnSeparators(extractedObjects.GetHorzBlackSeparators());
    addDrawnSeparators(extractedObjects.GetVertBlackSeparators());
    addDrawnSeparators(extractedObjects.GetHorzDottedSeparators());
    addDrawnSeparators(extractedObjects.GetVertDottedSeparators());
    if (withGradient) {
        addDrawnSeparators(extractedObjects.GetHorzGradientSeparators());
        addDrawnSeparators(extractedObjects.GetVertGradientSeparators());
    }
    // A white separator must stay between the left and right edges of the area but may reach
    // beyond its top and bottom. That is looser than isInArea, which drawn separators have to
    // pass.
    for (const CWhiteSeparator* separator : extractedObjects.GetVertWhiteSeparators()) {
        const CSRect& rect = separator->GetRect();
        if (area.IntersectsRect(rect) && areaRect.Left <= rect.Left && rect.Right <= areaRect.Right)
            WhiteSeparators.Add(separator);
    }
}

// Whether at least nine tenths of the rectangle lie in the area.
bool CTableHypothesesInputs::isInArea(const CSRect& rect) const {
    // The area need not be a rectangle, so its pixels are counted. A rule of 100 x 10 pixels needs
    // 900 of its 1000 inside.
    return area.IntersectsRect(rect) && 10 * area.GetPixelCountInRect(rect) >= 9 * rect.Area();
}

template <class T> void CTableHypothesesInputs::addDrawnSeparators(const CRectangularObjectsContainer<T>& separators) {
    for (const T* separator : separators) {
        if (isInArea(separator->GetRect()))
            DrawnSeparators.Add(separator);
    }
}

// The new rules belong to no container of the page, so madeSeparators holds them besides their
// entry in DrawnSeparators.
void CTableHypothesesInputs::addMadeSeparators(const Kst::CArray<CSRect>& rects, bool areVertical) {
    for (const CSRect& rect : rects) {
        if (!isInArea(rect))
            continue;
        const Kst::CPtr<CBlackSeparator> separator = new CBlackSeparator(rect, areVertical, CQuality::BestQuality);
        madeSeparators.AppendObject(separator.Ptr());
        DrawnSeparators.Add(separator.Ptr());
    }
}

void CTableHypothesesInputs::AddBordersOfInvertedZones() {
    Kst::CArray<CSRect> horizontal;
    Kst::CArray<CSRect> vertical;
    // Zones of the whole page are asked; borders outside the area are dropped in
    // addMadeSeparators.
    for (const CInvertedZone* zone : extractedObjects.GetInvertedZones())
        zone->GetBorderRects(horizontal, vertical);
    addMadeSeparators(horizontal, false);
    addMadeSeparators(vertical, true);
}

// Adds rules that are joined from pieces. Dots, and dashes that were taken for words, close the gaps.
void CTableHypothesesInputs::AddJoinedSeparators() {
    const int resolution = extractedObjects.GetResolution();
    // One rectangle around all textures that meet the area, so a dash between two textures is
    // refused as well.
    CSRect texturesRect;
    auto textures = extractedObjects.GetTextureAreas().FindInRect(areaRect);
    for (const CTextureArea* texture : textures)
        texturesRect.UnionRect(texture->GetRect());
    const int maxDashThickness = ConvertPointsToPixels(MaxDashThickness, resolution);
    // A dash is a thin, flat word of the worst quality. At 300 dpi the limit of 1.5 points is
    // about 6 pixels.
    const auto isDash = [&](const CWordFragment& word) {
        const CSRect& rect = word.GetRect();
        return rect.Width() >= rect.Height() && !word.IsInverted() && word.GetQuality() == CQuality::WorstQuality &&
            rect.Height() <= maxDashThickness && !DoRectsOverlap(rect, texturesRect) && areaRect.IncludesRect(rect) &&
            !word.HasFreeShape();
    };

    Kst::CList<CMergedSeparator> pieces;
    const CBlackSeparators& rules = extractedObjects.GetHorzBlackSeparators();
    auto rulesInArea = rules.FindInRect(areaRect);
    for (const CBlackSeparator* rule : rulesInArea) {
        const CSRect& rect = rule->GetRect();
        pieces.Append(new CMergedSeparator(rect, false, true));
        Kst::CFastArray<const CDottedSeparator*, 8> dots;
        // The strip is bounded only by top and bottom, so dots from beyond the area may be found.
        // The joined rule is measured against the area at the end, while dashes are already held
        // inside it by isDash.
        extractedObjects.GetHorzDottedSeparators().GetObjectsInHorzStrip(rect.Top, rect.Bottom, dots);
        for (const CDottedSeparator* dottedRule : dots)
            pieces.Append(new CMergedSeparator(dottedRule->GetRect(), false, false, true));
        Kst::CFastArray<const CWordFragment*, 64> words;
        extractedObjects.GetWordFragments().GetObjectsInHorzStrip(rect.Top, rect.Bottom, words);
        for (const CWordFragment* word : words) {
            if (isDash(*word))
                pieces.Append(new CMergedSeparator(word->GetRect(), false, false, true));
        }
    }
    // At 300 dpi, gaps of up to about 33 pixels are closed.
    CMergedSeparatorBuilder(ConvertPointsToPixels(MaxGapInRule, resolution), 0, false).Build(pieces);

    const int maxRuleThickness = ConvertPointsToPixels(MaxRuleThickness, resolution);
    Kst::CArray<CSRect> joined;
    for (const CMergedSeparator* piece = pieces.GetFirst(); piece != nullptr; piece = pieces.GetNext(piece)) {
        const CSRect& rect = piece->GetRect();
        if (!piece->IsSeed || !piece->IsJoined || std::min(rect.Width(), rect.Height()) > maxRuleThickness)
            continue;
        Kst::CFastArray<const CBlackSeparator*, 8> sources;
        rules.GetObjectsInHorzStrip(rect.Top, rect.Bottom, sources);
        // Asks for two real rules in the strip. A single rule that was merely lengthened by dots
        // or dashes is left out.
        if (sources.Size() >= 2)
            joined.Add(rect);
    }
    // One joined rule alone is ignored. The pieces stay in DrawnSeparators beside the rules made
    // from them.
    if (joined.Size() >= 2)
        addMadeSeparators(joined, false);
}

void CTableHypothesesInputs::collectWords(CWords& words) const {
    const CQuality minQuality = HasIntricateLetters(pageObjects.GetPageInfo()->GetLanguageKind()) ? 256 : 248;
    auto found = extractedObjects.GetWordFragments().FindInRect<CWordFragment>(areaRect);
    for (CWordFragment* word : found) {
        // A word below the first limit still gets in if its second quality reaches 512. The search
        // above goes by the bounding rectangle, so words in parts that the region leaves out must
        // be rejected here.
        if ((word->GetQuality() >= minQuality || word->GetSecondQuality() >= MinSecondQuality) &&
            DoesObjectIntersectRegion(*word, area))
            words.Add(word);
    }
}

// Call this after all separators have been collected, since those added later no longer keep words
// apart. Drawn ones go before white ones, and cached entries are compared in that same order.
void CTableHypothesesInputs::ExtractLines() {
    CWords words;
    collectWords(words);
    CAreas obstacles;
    for (const Kst::CArray<CSeparatorVariant>* separators : {&DrawnSeparators, &WhiteSeparators}) {
        for (const CSeparatorVariant& separator : *separators)
            obstacles.Add(separator.GetRectangularArea());
    }
    if (foundLines == nullptr) {
        Lines = buildLines(pageObjects, words, obstacles);
        return;
    }
    for (const CFoundLines* found : *foundLines) {
        if (found->IsEqual(pageObjects, words, obstacles)) {
            Lines = copyLines(*found->Lines);
            return;
        }
    }
    Lines = buildLines(pageObjects, words, obstacles);
    const Kst::CMemoryManagerSwitcher switcher(Kst::GetDefaultMemoryManager()); // the cache may outlive the analysis
    // The owner frees the entry if filling it fails; Detach then hands it over to the cache.
    Kst::CPtrOwner<CFoundLines> found(new CFoundLines{&pageObjects, {}, {}, copyLines(*Lines)});
    for (CWordFragment* word : words)
        found->Words.Add(word);
    for (const CRectangularArea* obstacle : obstacles)
        found->Obstacles.Add(obstacle->GetRect());
    // The array may have to grow here, so the switched memory manager must still be in force.
    foundLines->Add(found.Detach());
}

// Goes by the longer side, so the direction does not matter. With a line height of 20, a rule of
// 39 pixels is removed and one of 40 stays.
void CTableHypothesesInputs::RemoveShortSeparators(int lineHeight) {
    RemoveIf(DrawnSeparators, [lineHeight](const CSeparatorVariant& separator) {
        return std::max(separator.GetWidth(), separator.GetHeight()) < 2 * lineHeight;
    });
}

// Removes rules that have one line close above them.
void CTableHypothesesInputs::RemoveUnderlines(int lineHeight) {
    const CUnderlineExpert expert(&extractedObjects);
    RemoveIf(DrawnSeparators, [&](const CSeparatorVariant& separator) {
        if (separator.IsVertical())
            return false;
        const CSRect& rect = separator.GetRect();
        // Looks at a strip half a line high just above the rule. A rule below several cells of a
        // row meets several lines there and stays, as does one with nothing above it.
        auto linesAbove = Lines->FindInRect(CSRect(rect.Left, rect.Top - lineHeight / 2, rect.Right, rect.Top));
        return linesAbove.Size() == 1 &&
            expert.IsTextUnderline(separator, CUnderlineExpert::CLineInfo(*linesAbove.First()));
    });
}

// Removes white separators beside lines to be filled in, which stand in columns too.
void CTableHypothesesInputs::RemoveWhiteSeparatorsBesideUnderlines(int lineHeight) {
    Kst::CArray<CUnderlineExpert::CLineInfo> lineInfos;
    auto linesInArea = Lines->FindInRect(areaRect);
    for (const CLineFragment* line : linesInArea)
        lineInfos.Add({line->GetRect(), line->GetWordFragments()});

    const CUnderlineExpert expert(&extractedObjects);
    Kst::CArray<CSeparatorVariant> rules;
    // Collected anew instead of taken from DrawnSeparators, so that underlines which
    // RemoveUnderlines has already dropped still count here.
    CollectSeparatorVariantsOfFirstSet(extractedObjects, areaRect, {SK_Black, SK_Dotted}, rules);
    // Leaves just the rules that do underline a line; -1 means that none was found.
    RemoveIf(rules, [&](const CSeparatorVariant& rule) { return expert.FindUnderlinedLine(rule, lineInfos) == -1; });

    RemoveIf(WhiteSeparators, [&](const CSeparatorVariant& separator) {
        const CSRect& rect = separator.GetRect();
        // Counts the underlines that touch a strip one line height wide beside the separator. For
        // a separator at 100..140 and a line height of 20, the strips are 80..100 and 140..160.
        const auto countUnderlines = [&](int left, int right) {
            const CSRect side(left, rect.Top, right, rect.Bottom);
            return std::ranges::count_if(
                rules, [&](const CSeparatorVariant& rule) { return DoRectsOverlap(rule.GetRect(), side); });
        };
        // Two underlines must be on the same side; one on each side is not enough to remove the
        // separator.
        return countUnderlines(rect.Left - lineHeight, rect.Left) >= 2 ||
            countUnderlines(rect.Right, rect.Right + lineHeight) >= 2;
    });
}

}

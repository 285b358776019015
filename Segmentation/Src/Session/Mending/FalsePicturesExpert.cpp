#include "Session/Mending/FalsePicturesExpert.h"

#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Objects/Charts/Chart.h"
#include "Session/Mending/LostPicturesAdder.h"
#include "Session/Mending/TextMeasures.h"
#include "Session/Mending/UnreadLines.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RleImageTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Points.
constexpr int MaxBlackBoxSize = 60;
constexpr int MaxFieldHeight = 20;
constexpr int MaxMenuHeight = 26;
constexpr int MaxHeightOnDarkGround = 42;
constexpr int MaxPageBarHeight = 36;
constexpr int FrameMargin = 2;

const Kst::rational MinFieldWidth(3, 2); // heights
constexpr int MinBlackStripWidth = 5;
constexpr int MinMenuWidth = 8;
constexpr int MenuSignBars = 3;
constexpr int MinMenuSignBarWidth = 5;
constexpr int MinPageBarWidth = 14;
constexpr int MinPageHeadWidth = 6;

constexpr int MinDarkSideHeight = 3; // widths

const Kst::rational MinBoxInk(97, 100);
const Kst::rational MinDarkSideInk(9, 10); // its edge may be light
const Kst::rational MinFrameLine(4, 5); // of a side
const Kst::rational MaxFieldInk(1, 3);

constexpr int MaxBarHeight = 6; // text heights
constexpr int MinWordsOfPageHead = 6;
constexpr int MinTextInPageHead = 4; // one part in so many of its width
constexpr int MinTextShare = 12; // one part in so many
constexpr int MaxInkBeside = 20;
constexpr int MaxLightShare = 200;
constexpr int MaxFrameInk = 200; // beside its lines
constexpr int MinEmptyFieldPart = 20; // one part in so many may be ink
constexpr int MinLightFieldPart = 8;

template <class TObjects> bool hasAny(const TObjects& objects, const CSRect& rect) {
    return objects.GetMap().HasAreaInRect(rect, [](const CRectangularArea&) { return true; });
}

bool hasCentreIn(const CSRect& object, const CSRect& rect) {
    const int x = (object.Left + object.Right) / 2;
    const int y = (object.Top + object.Bottom) / 2;
    return rect.Left <= x && x < rect.Right && rect.Top <= y && y < rect.Bottom;
}

}

CFalsePicturesExpert::CFalsePicturesExpert(Scrivo::IPageObjects* pageObjects)
    : pageObjects(pageObjects), textHeight(MeasureTextHeight(*pageObjects)) {
}

CFalsePicturesExpert::~CFalsePicturesExpert() = default;

bool CFalsePicturesExpert::IsFalsePicture(const CFoundBlock& block) const {
    const CSRect& rect = block.GetRect();
    if (block.GetType() == FBT_Chart) {
        const CChart* const chart = Kst::ClassCast<const CFoundChartBlock>(&block).GetChart();
        return chart != nullptr && chart->GetType() == CT_Graphic && (isText(rect) || isBare(rect) || isPageHead(rect));
    }
    if (block.GetType() != FBT_Picture)
        return false;
    const CFoundPictureBlock& picture = Kst::ClassCast<const CFoundPictureBlock>(&block);
    return picture.GetKind() == CFoundPictureBlock::PictureKind && picture.GetDocumentImages().IsEmpty() &&
        (isBlackBox(rect) || isMenuSign(rect) || isField(rect) || isPairOfFields(rect) || isMenu(rect) ||
            isPageHead(rect) || isGroundOfText(rect) || isBare(rect) || isText(rect) ||
            AreLinesOfList(rect, *pageObjects->GetExtractedObjects()) ||
            AreRestsOfLines(rect, *pageObjects->GetExtractedObjects()));
}

// A large one may be a dark photo, unless it is a strip or the side of a page.
bool CFalsePicturesExpert::isBlackBox(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    if (rect.Height() >= MinDarkSideHeight * rect.Width() && !HasLightDrawing(rect, objects) &&
        CountBlackPixelsInRect(*objects.GetRunLengthImage(), rect) >= MinDarkSideInk * rect.Area())
        return true;
    const bool isSmall =
        std::max(rect.Width(), rect.Height()) <= ConvertPointsToPixels(MaxBlackBoxSize, objects.GetResolution());
    if ((!isSmall && rect.Width() < MinBlackStripWidth * rect.Height()) ||
        HasLightDrawing(rect, objects)) // the box is the ground of a logo
        return false;
    auto components = objects.GetExtraRasterComponents().FindInRect(rect);
    return std::ranges::any_of(components, [&rect](const CRasterComponent* component) {
        return component->BlackPixels >= MinBoxInk * std::max(component->GetRect().Area(), rect.Area());
    });
}

// Bars below each other.
bool CFalsePicturesExpert::isMenuSign(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    Kst::CArray<const CRasterComponent*> bars = CollectComponents(rect, objects);
    RemoveIf(bars, [&rect](const CRasterComponent* bar) { return bar->GetRect().IncludesRect(rect); });
    return bars.Size() == MenuSignBars && std::ranges::all_of(bars, [&](const CRasterComponent* bar) {
        const CSRect& first = bars.First()->GetRect();
        const CSRect& other = bar->GetRect();
        return bar->BlackPixels >= MinDarkSideInk * other.Area() &&
            other.Width() >= MinMenuSignBarWidth * other.Height() &&
            2 * GetCommonLength({first.Left, first.Right}, {other.Left, other.Right}) >= first.Width();
    });
}

// As high as a line of text with a margin, and framed. The buttons of a row may be open above. On dark ground a field is
// light.
bool CFalsePicturesExpert::isField(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int resolution = objects.GetResolution();
    const int maxHeight = isOnDarkGround(rect) ? MaxHeightOnDarkGround : MaxMenuHeight;
    if (rect.Height() > ConvertPointsToPixels(maxHeight, resolution) || rect.Width() < MinFieldWidth * rect.Height())
        return false;
    if (rect.Height() > ConvertPointsToPixels(MaxFieldHeight, resolution))
        return isEmptyField(rect);
    if (HasLightDrawing(rect, objects))
        return CountBlackPixelsInRect(*objects.GetRunLengthImage(), rect) <= MaxFieldInk * rect.Area();
    const int margin = ConvertPointsToPixels(FrameMargin, resolution);
    const auto hasLineIn = [&](int y) { return hasLineAt({rect.Left, y - margin, rect.Right, y + margin}, false); };
    const auto hasSideAt = [&](int x) { return hasLineAt({x - margin, rect.Top, x + margin, rect.Bottom}, true); };
    return hasLineIn(rect.Bottom) && (hasLineIn(rect.Top) || hasSideAt(rect.Left) || hasSideAt(rect.Right));
}

bool CFalsePicturesExpert::isOnDarkGround(const CSRect& rect) const {
    return pageObjects->GetExtractedObjects()->GetInvertedZones().GetMap().HasAreaInRect(
        rect, [&rect](const CRectangularArea& zone) { return zone.GetRect().IncludesRect(rect); });
}

// With a frame all around and room for more than the word in it. On dark ground nothing else is so light.
bool CFalsePicturesExpert::isEmptyField(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int margin = ConvertPointsToPixels(FrameMargin, objects.GetResolution());
    const CSRect inside = InflatedRect(rect, -margin);
    return hasLineAt({rect.Left, rect.Top - margin, rect.Right, rect.Top + margin}, false) &&
        hasLineAt({rect.Left, rect.Bottom - margin, rect.Right, rect.Bottom + margin}, false) &&
        hasLineAt({rect.Left - margin, rect.Top, rect.Left + margin, rect.Bottom}, true) &&
        hasLineAt({rect.Right - margin, rect.Top, rect.Right + margin, rect.Bottom}, true) &&
        (isOnDarkGround(rect) ? MinLightFieldPart : MinEmptyFieldPart) *
            CountBlackPixelsInRect(*objects.GetRunLengthImage(), inside) <=
        inside.Area();
}

// One below the other, and mostly white. The lower one may be a button, which ends before.
bool CFalsePicturesExpert::isPairOfFields(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int margin = ConvertPointsToPixels(FrameMargin, objects.GetResolution());
    const int middle = (rect.Top + rect.Bottom) / 2;
    int right = rect.Left;
    Kst::CArray<const CBlackSeparator*> lines;
    objects.GetHorzBlackSeparators().GetObjectsIntersectingRect(
        {rect.Left, rect.Bottom - margin, rect.Right, rect.Bottom + margin}, lines);
    for (const CBlackSeparator* line : lines)
        right = std::max<int>(right, line->GetRect().Right);
    return isField({rect.Left, rect.Top, rect.Right, middle}) &&
        isField({rect.Left, middle, std::min<int>(right, rect.Right), rect.Bottom}) &&
        MaxFieldInk * rect.Area() >= CountBlackPixelsInRect(*objects.GetRunLengthImage(), rect);
}

// Whether a row or column of pixels in the stripe is nearly black.
bool CFalsePicturesExpert::hasLineAt(const CSRect& stripe, bool isVertical) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const CSRect band = IntersectRects(stripe, objects.GetPageRect());
    const auto isBlack = [&objects](const CSRect& line) {
        return CountBlackPixelsInRect(*objects.GetRunLengthImage(), line) >= MinFrameLine * line.Area();
    };
    for (int i = isVertical ? band.Left : band.Top; i < (isVertical ? band.Right : band.Bottom); i++) {
        if (isBlack(isVertical ? CSRect(i, band.Top, i + 1, band.Bottom) : CSRect(band.Left, i, band.Right, i + 1)))
            return true;
    }
    return false;
}

// A little higher than a field, and a bar or mostly empty, as no line of text would be.
bool CFalsePicturesExpert::isMenu(const CSRect& rect) const {
    const int resolution = pageObjects->GetExtractedObjects()->GetResolution();
    const int middle = (rect.Top + rect.Bottom) / 2;
    const bool isDarkInTheMiddle = hasLineAt({rect.Left, middle, rect.Right, middle + 1}, false);
    const auto isLowerThan = [&rect, resolution](int maxHeight, int minWidth) {
        return rect.Height() <= ConvertPointsToPixels(maxHeight, resolution) &&
            rect.Width() >= minWidth * rect.Height();
    };
    if (isLowerThan(MaxMenuHeight, MinMenuWidth) && (2 * findWidestGap(rect) >= rect.Width() || isDarkInTheMiddle))
        return true;
    return isLowerThan(MaxPageBarHeight, MinPageBarWidth) &&
        (2 * findWidestGap(rect) >= rect.Width() || isDarkInTheMiddle ||
            CountBlackPixelsInRect(*pageObjects->GetExtractedObjects()->GetRunLengthImage(), rect) >=
                MinFrameLine * rect.Area());
}

// A low strip with many words along it.
bool CFalsePicturesExpert::isPageHead(const CSRect& rect) const {
    if (rect.Width() < MinPageHeadWidth * rect.Height())
        return false;
    auto words = pageObjects->GetExtractedObjects()->GetWordFragments().FindInRect(rect);
    int count = 0;
    int width = 0;
    for (const CWordFragment* word : words) {
        if (IsReadText(*word) && rect.IncludesRect(word->GetRect())) {
            count++;
            width += word->GetRect().Width();
        }
    }
    return count >= MinWordsOfPageHead && MinTextInPageHead * width >= rect.Width();
}

int CFalsePicturesExpert::findWidestGap(const CSRect& rect) const {
    Kst::CArray<CShortInterval> extents = {{rect.Left, rect.Left}, {rect.Right, rect.Right}};
    for (const CRasterComponent* component : CollectComponents(rect, *pageObjects->GetExtractedObjects()))
        extents.Add({component->GetRect().Left, component->GetRect().Right});
    extents.QuickSort([](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });
    int widest = 0;
    int end = rect.Left;
    for (const CShortInterval& extent : extents) {
        widest = std::max(widest, extent.Begin - end);
        end = std::max<int>(end, extent.End);
    }
    return widest;
}

// All ink belongs to dark bars, or to larger surfaces that hold text.
bool CFalsePicturesExpert::isGroundOfText(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    auto zones = objects.GetInvertedZones().FindInRect(rect);
    if (zones.IsEmpty())
        return false;
    long long groundArea = 0;
    bool areBars = true;
    for (const CInvertedZone* zone : zones) {
        groundArea += IntersectRects(zone->GetRect(), rect).Area();
        areBars = areBars && zone->GetRect().Height() <= MaxBarHeight * textHeight;
    }
    if (!areBars && MinTextShare * GetTextArea(rect, objects) < rect.Area() &&
        !std::ranges::all_of(
            zones, [&](const CInvertedZone* zone) { return isPlainGround(IntersectRects(zone->GetRect(), rect)); }))
        return false;
    long long otherInk = 0;
    for (const CRasterComponent* component : CollectComponents(rect, objects)) {
        const bool isOnGround = std::ranges::any_of(zones,
            [component](const CInvertedZone* zone) { return hasCentreIn(component->GetRect(), zone->GetRect()); });
        if (!isOnGround)
            otherInk += component->BlackPixels;
    }
    return MaxInkBeside * otherInk <= groundArea;
}

// Nothing light is on it but text.
bool CFalsePicturesExpert::isPlainGround(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    if (HasLightDrawing(rect, objects))
        return false;
    const auto countLight = [&objects](const CSRect& part) {
        return part.Area() - CountBlackPixelsInRect(*objects.GetRunLengthImage(), part);
    };
    long long light = countLight(rect);
    auto words = objects.GetWordFragments().FindInRect(rect);
    for (const CWordFragment* word : words) {
        if (IsReadText(*word))
            light -= countLight(IntersectRects(word->GetRect(), rect));
    }
    return MaxLightShare * light <= rect.Area();
}

// Nothing is drawn there, though it may be too light to be seen, or nothing beside rules, frames and the words that were
// read.
bool CFalsePicturesExpert::isBare(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    auto imageAreas = objects.GetImageAreas().FindInRect(rect);
    auto marks = objects.GetWordFragments().FindInRect(rect);
    RemoveIf(marks, [](const CWordFragment* word) { return IsReadText(*word); });
    const auto areFrames = [this](const auto& drawn) {
        return std::ranges::all_of(drawn, [this](const auto* thing) { return isFrame(thing->GetRect()); });
    };
    if (!areFrames(imageAreas) || !areFrames(marks))
        return false;
    const auto isGround = [&](const CRasterComponent& component) {
        return component.GetRect().IncludesRect(rect) || std::ranges::any_of(marks, [&component](const auto* frame) {
            return frame->GetRect().IncludesRect(component.GetRect());
        });
    };
    const long long textArea = GetTextArea(rect, objects);
    long long ink = 0;
    for (const CRasterComponent* component : CollectComponents(rect, objects)) {
        if (!isGround(*component))
            ink += component->BlackPixels;
    }
    return MaxInkBeside * ink <= textArea && (textArea != 0 || !hasAny(objects.GetVertBlackSeparators(), rect));
}

// Its dots or dashes are no rules.
bool CFalsePicturesExpert::isFrame(const CSRect& mark) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int margin = ConvertPointsToPixels(FrameMargin, objects.GetResolution());
    const CSRect inside = InflatedRect(mark, -margin);
    if (inside.IsEmpty())
        return false;
    long long ink = CountBlackPixelsInRect(*objects.GetRunLengthImage(), inside);
    const auto subtract = [&](const auto& found) {
        for (const CRectangularArea* area : found)
            ink -= CountBlackPixelsInRect(*objects.GetRunLengthImage(), IntersectRects(area->GetRect(), inside));
    };
    auto words = objects.GetWordFragments().FindInRect(inside);
    RemoveIf(words, [](const CWordFragment* word) { return !IsReadText(*word); });
    subtract(words);
    for (const CBlackSeparators* separators : {&objects.GetHorzBlackSeparators(), &objects.GetVertBlackSeparators()}) {
        auto rules = separators->FindInRect(inside);
        subtract(rules);
    }
    return MaxFrameInk * ink <= inside.Area();
}

// Nothing is larger than a letter, and much of it was read.
bool CFalsePicturesExpert::isText(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    return !hasAny(objects.GetHorzBlackSeparators(), rect) && !hasAny(objects.GetVertBlackSeparators(), rect) &&
        !hasAny(objects.GetExtraRasterComponents(), rect) && MinTextShare * GetTextArea(rect, objects) >= rect.Area();
}

}

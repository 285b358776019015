#include "Finders/Pictures/Screenshots/CalloutsFinder.h"

#include "Finders/Paragraphs/TextBlockBuilder.h"
#include "Finders/Pictures/Screenshots/ScreenshotsArea.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <LineFragment.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <TextExtents.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MinQuality = 614;

// Text heights
constexpr int TextSearchHeight = 9; // above and below a screenshot and its strokes
constexpr int MaxOtherTextWidth = 7;

template <class T, class TIsUnwanted> void deleteIf(Kst::CPointerArray<T>& objects, const TIsUnwanted& isUnwanted) {
    for (int i = objects.Size() - 1; i >= 0; i--) {
        if (isUnwanted(*objects[i]))
            objects.DeleteAt(i);
    }
}

CQuality calculateTextQuality(const CAdditionalTextBlock& text) {
    Kst::CArray<CQualityPerPiece> pieces;
    for (const Kst::CPtr<CLineFragment>& line : text.GetLines())
        pieces.Add({line->GetTextQuality(), line->GetRect().Area()});
    return CQuality::CombineQualities(pieces);
}

// Calculates the text height across the lines, which count by their length and quality.
int calculateTextHeight(const CAdditionalTextBlock& text) {
    long long sum = 0;
    long long weights = 0;
    for (const Kst::CPtr<CLineFragment>& line : text.GetLines()) {
        const long long weight = line->GetTextQuality().Scale(GetSizeAlong(line->GetRect(), text.IsVertical()));
        sum += weight * GetSizeAcross(line->GetRect(), text.IsVertical());
        weights += weight;
    }
    return weights > 0 ? static_cast<int>(sum / weights) : text.GetMedianLineHeight();
}

// Answers where a stroke that leads from the text to the screenshot must pass.
Kst::CArray<CSRect> getContactZones(const CAdditionalTextBlock& text, const CSRect& screenshot) {
    const CSRect& rect = text.GetRect();
    if (rect.Intersects(screenshot))
        return {rect};
    const int horzGap = CalculateHorzGap(rect, screenshot);
    const int textHeight = calculateTextHeight(text);
    if (textHeight == -1)
        return {};
    const int distance = std::min(textHeight, std::max(std::max(horzGap, CalculateVertGap(rect, screenshot)) - 1, 0));
    const auto grow = [&rect](int dx, int dy) { return InflatedRect(rect, dx, dy); };
    if (OverlapHorizontally(rect, screenshot))
        return {grow(textHeight, distance)};
    if (OverlapVertically(rect, screenshot))
        return {grow(7 * horzGap / 10, 5 * distance)};
    return {grow(textHeight, distance), grow(distance, textHeight)};
}

bool isReached(const CAdditionalTextBlock& text, const CScreenshotCallouts& hypothesis) {
    const Kst::CArray<CSRect> zones = getContactZones(text, hypothesis.Screenshot->GetRect());
    return std::ranges::any_of(hypothesis.Connectors, [&](const CRectangularArea* connector) {
        const CSRect& rect = connector->GetRect();
        return !text.GetRect().IncludesRect(rect) &&
            std::ranges::any_of(zones, [&rect](const CSRect& zone) { return zone.Intersects(rect); });
    });
}

}

CCalloutsFinder::CCalloutsFinder(
    const CScreenshotsArea& area, const Kst::CArray<CSeparatorsBox>& boxes, const CScreenshots& screenshots)
    : area(area), screenshots(screenshots), connectors(area, boxes, screenshots) {
}

void CCalloutsFinder::Find(Kst::CPointerArray<CScreenshotCallouts>& callouts) const {
    if (screenshots.IsEmpty() || connectors.HasLargeObjectLeavingScreenshot())
        return;
    CHypotheses hypotheses;
    createHypotheses(hypotheses);
    if (hypotheses.IsEmpty())
        return;
    CTexts texts;
    buildTexts(hypotheses, texts);
    deleteIf(texts, [](const auto& text) { return calculateTextQuality(text) <= CQuality::WorstQuality; });
    if (texts.IsEmpty())
        return;
    assignTexts(texts, hypotheses);
    for (CScreenshotCallouts* hypothesis : hypotheses)
        addLabels(*hypothesis);
    deleteIf(hypotheses, [&](const CScreenshotCallouts& hypothesis) {
        return hypothesis.Texts.IsEmpty() || isAmongOtherText(hypothesis, texts) ||
            calculateSeparationQuality(hypothesis) * calculateDistanceQuality(hypothesis) < MinQuality;
    });
    callouts.AppendAllFrom(hypotheses);
}

void CCalloutsFinder::createHypotheses(CHypotheses& hypotheses) const {
    for (const Kst::CPtr<CScreenshotDocumentModelObject>& screenshot : screenshots) {
        const CSRect& rect = screenshot->GetRect();
        CCalloutConnectors::CAreas group;
        connectors.CollectConnected(rect, group);
        CSRect reach = rect;
        for (const CRectangularArea* connector : group)
            reach.UnionRect(connector->GetRect());
        if (group.IsEmpty() || !SticksOut(rect, reach, area.TextHeight / 2))
            continue;
        hypotheses.Add(new CScreenshotCallouts);
        hypotheses.Last()->Screenshot = screenshot.Ptr();
        hypotheses.Last()->Connectors = std::move(group);
    }
}

void CCalloutsFinder::buildTexts(const CHypotheses& hypotheses, CTexts& texts) const {
    CCalloutConnectors::CAreas barriers;
    for (const CScreenshotCallouts* hypothesis : hypotheses)
        barriers.Append(hypothesis->Connectors);
    auto lines = area.GetLines().FindInRect<CLineFragment>(calculateTextSearchRect(hypotheses));
    RemoveIf(lines, [this](const CLineFragment* line) {
        return line->IsVertical() || !area.Region->ContainsRect(line->GetRect()) ||
            std::ranges::any_of(screenshots,
                [line](const auto& screenshot) { return screenshot->GetRect().Intersects(line->GetRect()); });
    });
    Kst::CArray<CSRect> rects;
    for (const Kst::CPtr<CScreenshotDocumentModelObject>& screenshot : screenshots)
        rects.Add(screenshot->GetRect());
    const CTextBlockBuilder::CRegions foreignRegions{CreateRegionFromRects(rects)};
    CTextBlockBuilder(area.PageObjects.Ptr(), lines, barriers, foreignRegions).Build(texts);
}

// Answers where to look for texts: in the full width of the area, some lines above and below the screenshots and their
// strokes.
CSRect CCalloutsFinder::calculateTextSearchRect(const CHypotheses& hypotheses) const {
    CSRect result;
    for (const CScreenshotCallouts* hypothesis : hypotheses) {
        CSRect reach = hypothesis->Screenshot->GetRect();
        for (const CRectangularArea* connector : hypothesis->Connectors)
            reach.UnionRect(connector->GetRect());
        const int margin = TextSearchHeight * area.TextHeight;
        result.UnionRect(ToPageRect({area.Rect.Left, reach.Top - margin, area.Rect.Right, reach.Bottom + margin}));
    }
    result.IntersectRect(area.Rect);
    return result;
}

// Gives each text to the first screenshot whose strokes reach it.
void CCalloutsFinder::assignTexts(CTexts& texts, CHypotheses& hypotheses) const {
    CTexts otherTexts;
    while (!texts.IsEmpty()) {
        CAdditionalTextBlock* const text = texts.DetachAt(0);
        const auto owner = std::ranges::find_if(
            hypotheses, [text](const CScreenshotCallouts* hypothesis) { return isReached(*text, *hypothesis); });
        (owner != hypotheses.end() ? (*owner)->Texts : otherTexts).Add(text);
    }
    texts = std::move(otherTexts);
}

// Adds the labels that stand in balloons. They are no lines of the page, so each makes a text of its own.
void CCalloutsFinder::addLabels(CScreenshotCallouts& hypothesis) const {
    const CSRect& screenshot = hypothesis.Screenshot->GetRect();
    const CSRect contactRect = InflatedRect(screenshot, area.ToPixels(1));
    Kst::CArray<Kst::CPtr<CWordFragment>> labels;
    for (const CRectangularArea* connector : hypothesis.Connectors) {
        const CSRect& rect = connector->GetRect();
        if (!rect.Intersects(contactRect) || !SticksOut(screenshot, rect, area.TextHeight) ||
            std::ranges::any_of(hypothesis.Texts,
                [&rect](const CAdditionalTextBlock* text) { return text->GetRect().Intersects(rect); }))
            continue;
        const Kst::CPtr<CWordFragment> label = connectors.FindLabel(rect, screenshot);
        if (label == nullptr)
            continue;
        hypothesis.LabelConnectors.Add(connector);
        if (std::ranges::none_of(
                labels, [&label](const auto& other) { return other->GetRect().Intersects(label->GetRect()); }))
            labels.Add(label);
    }
    for (const Kst::CPtr<CWordFragment>& label : labels) {
        hypothesis.Texts.Add(new CAdditionalTextBlock(label->GetRect(), true, false, false));
        hypothesis.Texts.Last()->AddLine(new CLineFragment(label.Ptr()));
    }
}

// Whether the screenshot stands in running text of the page: wide text that no stroke reaches.
bool CCalloutsFinder::isAmongOtherText(const CScreenshotCallouts& hypothesis, const CTexts& otherTexts) const {
    CSRect rect = hypothesis.Screenshot->GetRect();
    for (const CAdditionalTextBlock* text : hypothesis.Texts)
        rect.UnionRect(text->GetRect());
    return std::ranges::any_of(otherTexts, [&](const CAdditionalTextBlock* text) {
        return text->GetRect().Width() > MaxOtherTextWidth * area.TextHeight && text->GetRect().Intersects(rect);
    });
}

CQuality CCalloutsFinder::calculateDistanceQuality(const CScreenshotCallouts& hypothesis) const {
    const CSRect& screenshot = hypothesis.Screenshot->GetRect();
    CQuality quality = CQuality::BestQuality;
    for (const CAdditionalTextBlock* text : hypothesis.Texts) {
        const int distance =
            std::max(CalculateHorzGap(text->GetRect(), screenshot), CalculateVertGap(text->GetRect(), screenshot));
        quality = quality * RisingQuality(distance, {area.TextHeight / 3, area.TextHeight});
    }
    return quality;
}

// Rates how far the texts stand apart, as those that are close together are one text.
CQuality CCalloutsFinder::calculateSeparationQuality(const CScreenshotCallouts& hypothesis) const {
    CQuality quality = CQuality::BestQuality;
    for (const CAdditionalTextBlock* text : hypothesis.Texts) {
        int horzGap = INT_MAX;
        int vertGap = INT_MAX;
        for (const CAdditionalTextBlock* other : hypothesis.Texts) {
            if (other == text)
                continue;
            if (OverlapVertically(text->GetRect(), other->GetRect()))
                horzGap = std::min(horzGap, CalculateHorzGap(text->GetRect(), other->GetRect()));
            if (OverlapHorizontally(text->GetRect(), other->GetRect()))
                vertGap = std::min(vertGap, CalculateVertGap(text->GetRect(), other->GetRect()));
        }
        quality = quality * RisingQuality(horzGap, {area.TextHeight, 3 * area.TextHeight});
        quality = quality * RisingQuality(vertGap, {area.TextHeight / 2, area.TextHeight});
    }
    return quality;
}

}

#include "Finders/Pictures/Screenshots/ScreenshotCandidatesFinder.h"

#include "Finders/Pictures/Screenshots/ScreenshotMeasures.h"
#include "Finders/Pictures/Screenshots/ScreenshotOutlines.h"
#include "Finders/Pictures/Screenshots/ScreenshotsArea.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <TextLayer.h>
#include <XObjectInfo.h>

namespace Folian {

namespace {

const CQuality MaxWeakQuality = 256; // of header and text together
constexpr int MinLooseBoxLength = 70; // text heights covered by separators

long long calculateSquaredDistance(const CSRect& a, const CSRect& b) {
    const auto square = [](long long value) { return value * value; };
    return square(a.Left - b.Left) + square(a.Top - b.Top) + square(a.Right - b.Right) + square(a.Bottom - b.Bottom);
}

}

CScreenshotCandidatesFinder::CScreenshotCandidatesFinder(
    const CScreenshotsArea& area, const CScreenshotOutlines& outlines, CScreenshotBoxes& boxes)
    : area(area),
      outlines(outlines),
      boxes(boxes),
      headerFinder(area),
      hasTextLayer(area.PageObjects->GetTextLayer() != nullptr),
      areBoxesSearched(!hasTextLayer && !area.PageObjects->IsSourceImagePhoto()) {
}

void CScreenshotCandidatesFinder::Find(CScreenshots& screenshots) {
    if (hasTextLayer)
        buildFromPictureWords(screenshots);
    if (!areBoxesSearched)
        return;
    RemoveIf(boxes.Closed, [&](const CSeparatorsBox& box) {
        return (hasTextLayer && !hasCoveringWord(box.Rect)) ||
            std::ranges::any_of(screenshots, [&](const CScreenshotRef& screenshot) {
                return isSameRect(box.Rect, screenshot->GetScreenshotRect());
            });
    });
    for (const CSeparatorsBox& box : boxes.Closed) {
        const CScreenshotRef screenshot = buildFromBox(box);
        if (screenshot != nullptr)
            screenshots.Add(screenshot);
    }
    for (const CSeparatorsBox& box : boxes.Open) {
        const CScreenshotRef screenshot = buildFromBox(box);
        if (screenshot == nullptr)
            continue;
        screenshot->SetBoxQuality(CQuality::BestQuality);
        screenshot->UpdateProperties();
        screenshots.Add(screenshot);
    }
}

CScreenshotCandidatesFinder::CScreenshotRef CScreenshotCandidatesFinder::buildFromBox(const CSeparatorsBox& box) const {
    const CSRect& boxRect = box.Rect;
    CSRect frame = boxRect;
    CHeader header;
    int headerTop = boxRect.Top;
    int headerBottom = -1;
    int bodyHeight = -1;
    const auto [zoneInBox, zoneQuality] = headerFinder.FindZoneInBox(boxRect);
    if (zoneInBox != nullptr) {
        header = {{}, zoneQuality, true, true};
        headerTop = zoneInBox->GetTop();
        headerBottom = zoneInBox->GetBottom();
    } else if (const CInvertedZone* const zone = headerFinder.FindZoneAboveBox(boxRect); zone != nullptr &&
               boxRect.IncludesRect({zone->GetLeft(), boxRect.Top, zone->GetRight(), zone->GetBottom()}) &&
               area.Region->ContainsRect({boxRect.Left, zone->GetTop(), boxRect.Right, boxRect.Bottom})) {
        frame.Top = static_cast<short>(zone->GetTop());
        header = {{}, headerFinder.RateHeight(zone->GetRect().Height()), true, true};
        headerTop = zone->GetTop();
        headerBottom = zone->GetBottom();
        bodyHeight = boxRect.Height();
    } else {
        const auto separatorHeader = headerFinder.FindBySeparators(frame);
        if (!separatorHeader)
            return nullptr;
        header = {{}, separatorHeader->Quality, separatorHeader->IsFilled, false};
        headerBottom = separatorHeader->Bottom;
    }
    header.Rect = {boxRect.Left, headerTop, boxRect.Right, headerBottom};
    const int headerHeight = header.Rect.Height();
    if (!header.IsFound)
        header.Quality = header.Quality * headerFinder.RateHeight(headerHeight);
    header.Quality = header.Quality | headerFinder.RateTextCoverage(header.Rect);
    header.Quality =
        header.Quality * rateBody(bodyHeight != -1 ? bodyHeight : boxRect.Bottom - headerBottom, headerHeight);
    return build(frame, box, header, nullptr, nullptr);
}

// Answers null when header and text are too weak together.
CScreenshotCandidatesFinder::CScreenshotRef CScreenshotCandidatesFinder::build(const CSRect& frame,
    const CSeparatorsBox& box, const CHeader& header, CWordFragment* pictureWord, Sidelo::IDocumentImage* image) const {
    const int headerBottom = header.Rect.Bottom;
    const CScreenshotText text = MeasureScreenshotText(area, frame, headerBottom, box, image != nullptr);
    if (text.Quality * header.Quality <= MaxWeakQuality)
        return nullptr;
    const CScreenshotRef screenshot = CScreenshotDocumentModelObject::Create(frame, area.PageObjects.Ptr());
    screenshot->SetBoxQuality(CalculateBoxSidesQuality(box));
    if (image != nullptr)
        screenshot->SetDocumentImage(pictureWord, image, getImageRect(*image));
    screenshot->SetHeader(header.Rect.Height(), header.IsFound, header.Quality,
        headerFinder.RateControls(header.Rect, header.IsFound && !header.HasZone));
    screenshot->SetTextHeight(text.Height, text.Quality);
    screenshot->SetLevels(MeasureScreenshotLevel(area, frame, headerBottom),
        static_cast<unsigned char>(area.PageObjects->GetPageLevel()));
    screenshot->SetHeaderRect(header.Rect);
    screenshot->UpdateProperties();
    return screenshot;
}

// Rates whether the window goes on far enough below its header.
CQuality CScreenshotCandidatesFinder::rateBody(int height, int headerHeight) const {
    return RisingQuality(
        height, {std::min(area.TallLimit, headerHeight), std::max(area.TallLimit, headerHeight * 3 / 2 + 1)});
}

void CScreenshotCandidatesFinder::buildFromPictureWords(CScreenshots& screenshots) {
    const auto getPictures = [this](const CWordFragments& container) {
        auto words = container.FindInRect<CWordFragment>(area.Rect);
        RemoveIf(words, [this](const CWordFragment* word) {
            return word->GetRect().Height() < area.TallLimit || word->GetRect().Width() < area.WideLimit ||
                !word->IsXPicture();
        });
        return words;
    };
    const Kst::CArray<CWordFragment*> words = getPictures(area.ExtractedObjects.GetWordFragments());
    for (int i = words.Size() - 1; i >= 0; i--) {
        const CScreenshotRef screenshot = buildFromPictureWord(*words[i]);
        if (screenshot != nullptr)
            screenshots.Add(screenshot);
    }
    // A picture that goes on beyond the area may show a window inside it.
    for (CWordFragment* word : getPictures(area.ExtractedObjects.GetTextLayerWords())) {
        const CScreenshotRef screenshot = buildFromPictureWord(*word);
        if (screenshot != nullptr)
            screenshots.Add(screenshot);
        else if (!IsObjectInsideRegion(*word, *area.Region))
            areBoxesSearched = !area.PageObjects->IsSourceImagePhoto();
    }
}

CScreenshotCandidatesFinder::CScreenshotRef CScreenshotCandidatesFinder::buildFromPictureWord(CWordFragment& word) {
    const CMatch match = matchImageToBox(word);
    if (match.BoxIndex == -1)
        return nullptr;
    const CSeparatorsBox& box = boxes.Closed[match.BoxIndex];
    CSRect frame = box.Rect;
    CHeader header;
    int headerTop = box.Rect.Top;
    int headerBottom = -1;
    if (match.HeaderZone != nullptr) {
        const CSRect& zone = match.HeaderZone->GetRect();
        frame.UnionRect(zone);
        header = {{}, headerFinder.RateHeight(zone.Height()), true, true};
        headerTop = zone.Top;
        headerBottom = zone.Bottom;
    } else if (const auto [zone, quality] = headerFinder.FindZoneInBox(box.Rect); zone != nullptr) {
        header = {{}, quality, true, true};
        headerTop = zone->GetTop();
        headerBottom = zone->GetBottom();
    } else {
        const auto separatorHeader = headerFinder.FindBySeparators(box.Rect);
        if (!separatorHeader)
            return nullptr;
        header = {{}, separatorHeader->Quality, separatorHeader->IsFilled, false};
        headerBottom = separatorHeader->Bottom;
    }
    header.Rect = {frame.Left, headerTop, frame.Right, headerBottom};
    header.Quality = header.Quality * rateBody(frame.Bottom - headerBottom, header.Rect.Height());
    return build(frame, box, header, &word, match.Image);
}

// Finds the box that comes nearest to an image that the word refers to. One that is missing is made of the separators
// around the image.
CScreenshotCandidatesFinder::CMatch CScreenshotCandidatesFinder::matchImageToBox(const CWordFragment& word) {
    const int tolerance = area.ToPixels(3) + 1 + area.TextHeight / 2;
    CMatch match;
    long long best = LLONG_MAX;
    const CXObjectInfo& info = *word.GetXObjectInfo();
    for (int i = 0; i < info.Size(); i++) {
        const auto* const imageInfo = Kst::TryCast<CXRasterImageObjectInfo>(info[i]);
        if (imageInfo == nullptr || imageInfo->GetImage() == nullptr)
            continue;
        Sidelo::IDocumentImage* const image = imageInfo->GetImage();
        const CSRect imageRect = getImageRect(*image);
        if (imageRect.IsEmpty() || !area.Region->ContainsRect(imageRect))
            continue;
        bool isFound = false;
        for (int boxIndex = 0; boxIndex < boxes.Closed.Size(); boxIndex++) {
            const CSRect& box = boxes.Closed[boxIndex].Rect;
            const long long distance = calculateSquaredDistance(box, imageRect);
            if (box.Height() < area.TallLimit || box.Width() < area.WideLimit || distance > best ||
                std::abs(box.Left - imageRect.Left) >= tolerance ||
                std::abs(box.Right - imageRect.Right) >= tolerance ||
                std::abs(box.Bottom - imageRect.Bottom) >= tolerance)
                continue;
            if (isSameRect(box, imageRect)) {
                match = {boxIndex, image, nullptr};
                best = distance;
                isFound = true;
                continue;
            }
            const CInvertedZone* const zone = isFound ? nullptr : headerFinder.FindZoneAboveBox(box);
            if (zone == nullptr)
                continue;
            const long long zoneDistance =
                calculateSquaredDistance({box.Left, zone->GetTop(), box.Right, box.Bottom}, imageRect);
            if (zoneDistance < best) {
                match = {boxIndex, image, zone};
                best = zoneDistance;
                isFound = true;
            }
        }
        CSeparatorsBox newBox;
        if (isFound || (!buildBoxAroundRect(imageRect, newBox) && !buildLooseBox(imageRect, newBox)))
            continue;
        const long long distance = calculateSquaredDistance(newBox.Rect, imageRect);
        if (distance < best) {
            boxes.Closed.Add(newBox);
            match = {boxes.Closed.Size() - 1, image, nullptr};
            best = distance;
        }
    }
    return match;
}

bool CScreenshotCandidatesFinder::buildBoxAroundRect(const CSRect& rect, CSeparatorsBox& box) const {
    const int margin = area.TextHeight * 3 / 2 + 1 + area.ToPixels(4);
    const int columns = std::min(rect.Width() / 6, margin);
    const int rows = std::min(rect.Height() / 4, margin);
    box = {};
    CSeparatorsBoxSide& left = box.GetLeftSide();
    CSeparatorsBoxSide& right = box.GetRightSide();
    CSeparatorsBoxSide& top = box.GetTopSide();
    CSeparatorsBoxSide& bottom = box.GetBottomSide();
    const auto isFound = [](const CSeparatorsBoxSide& side) { return !side.Separators.IsEmpty(); };
    findVerticalSide({rect.Left, rect.Top, rect.Left + columns, rect.Bottom}, left);
    findVerticalSide({rect.Right - columns, rect.Top, rect.Right, rect.Bottom}, right);
    const int from = isFound(left) ? left.Rect.Left : rect.Left;
    const int to = isFound(right) ? right.Rect.Right : rect.Right;
    findHorizontalSide({from, rect.Top, to, rect.Top + rows}, true, top);
    findHorizontalSide({from, rect.Bottom - rows, to, rect.Bottom}, false, bottom);
    if (box.GetSidesCount() < 2)
        return false;

    // A side that is missing ends where its neighbours do.
    const CSRect horizontal = UniteRects(top.Rect, bottom.Rect);
    const CSRect vertical = UniteRects(left.Rect, right.Rect);
    box.Rect = {isFound(left) ? left.Rect.Left : horizontal.Left, isFound(top) ? top.Rect.Top : vertical.Top,
        isFound(right) ? right.Rect.Right : horizontal.Right, isFound(bottom) ? bottom.Rect.Bottom : vertical.Bottom};
    return !box.Rect.IsEmpty();
}

void CScreenshotCandidatesFinder::findVerticalSide(const CSRect& strip, CSeparatorsBoxSide& side) const {
    const int tolerance = std::min(area.TextHeight + 1 + area.ToPixels(6), strip.Height() / 6);
    auto rules = area.ExtractedObjects.GetVertBlackSeparators().FindInRect(strip);
    for (const CBlackSeparator* rule : rules) {
        if (rule->GetTop() > strip.Top - tolerance && std::abs(rule->GetBottom() - strip.Bottom) <= tolerance) {
            side.Separators.Add(rule);
            side.Rect = IntersectRects(rule->GetRect(), strip);
            return;
        }
    }
    auto edges = area.ExtractedObjects.GetVertGradientSeparators().FindInRect(strip);
    for (const CGradientSeparator* edge : edges) {
        if (area.IsSharpEdge(*edge) && edge->GetTop() < strip.Top + tolerance &&
            edge->GetBottom() > strip.Bottom - tolerance) {
            side.Separators.Add(edge);
            side.Rect = IntersectRects(edge->GetRect(), strip);
            return;
        }
    }
}

void CScreenshotCandidatesFinder::findHorizontalSide(
    const CSRect& strip, bool isAtTop, CSeparatorsBoxSide& side) const {
    const int tolerance = std::min(area.TextHeight + 1 + area.ToPixels(7), strip.Width() / 6);
    const int reference = isAtTop ? strip.Top : strip.Bottom;
    const auto getDistance = [reference](
                                 const CSRect& rect) { return std::abs((rect.Top + rect.Bottom) / 2 - reference); };
    // Whether one separator is the whole side; shorter ones are gathered.
    const auto addSeparators = [&](const auto& separators) {
        for (const auto* separator : separators) {
            const CSRect& rect = separator->GetRect();
            const int distance = getDistance(rect);
            if (distance > 2 * strip.Height())
                continue;
            const bool isWhole =
                (std::abs(rect.Left - strip.Left) <= tolerance && std::abs(rect.Right - strip.Right) <= tolerance) ||
                (rect.Left < strip.Left + tolerance && rect.Right > strip.Right - tolerance);
            if (isWhole) {
                side.Separators.DeleteAll();
                side.Separators.Add(separator);
                side.Rect = IntersectRects(rect, strip);
                return true;
            }
            if (rect.Left >= strip.Left && rect.Right <= strip.Right && rect.Width() > strip.Width() / 2 &&
                distance < strip.Height())
                side.Separators.Add(separator);
        }
        return false;
    };
    auto rules = area.ExtractedObjects.GetHorzBlackSeparators().FindInRect(strip);
    if (addSeparators(rules))
        return;
    for (const Kst::CPtr<CGradientSeparator>& edge : outlines.GetZoneEdges()) {
        const CSRect& rect = edge->GetRect();
        if (!edge->IsVertical() && strip.Intersects(rect) && 3 * rect.Width() >= strip.Width() &&
            getDistance(rect) < 2 * strip.Height())
            side.Separators.Add(edge.Ptr());
    }
    if (side.Separators.IsEmpty()) {
        auto edges = area.ExtractedObjects.GetHorzGradientSeparators().FindInRect(strip);
        RemoveIf(edges, [this](const CGradientSeparator* edge) { return !area.IsSharpEdge(*edge); });
        if (addSeparators(edges))
            return;
    }
    side.RecalculateRect();
}

bool CScreenshotCandidatesFinder::buildLooseBox(const CSRect& rect, CSeparatorsBox& box) const {
    return outlines.BuildLooseBox(rect, box) && box.GetSidesCount() >= 3 &&
        box.CalculateCoveredLength() > MinLooseBoxLength * area.TextHeight;
}

CSRect CScreenshotCandidatesFinder::getImageRect(const Sidelo::IDocumentImage& image) const {
    Kst::CRect rect;
    image.GetRect(rect);
    area.PageObjects->ConvertRectFromImage(rect);
    area.PageObjects->ConvertRectFromImageFinish(rect);
    return ToPageRect(rect);
}

bool CScreenshotCandidatesFinder::hasCoveringWord(const CSRect& box) const {
    CSRect rect = box;
    const int margin = area.TextHeight / 4 + 1 + area.ToPixels(1);
    rect.InflateRect(margin, margin);
    return HasObjectContainingRect(area.ExtractedObjects.GetTextLayerWords().GetMap(), rect) ||
        HasObjectContainingRect(area.ExtractedObjects.GetWordFragments().GetMap(), rect);
}

bool CScreenshotCandidatesFinder::isSameRect(const CSRect& a, const CSRect& b) const {
    const int tolerance = area.TextHeight / 2 + 1 + area.ToPixels(3);
    return std::abs(a.Left - b.Left) < tolerance && std::abs(a.Top - b.Top) < tolerance &&
        std::abs(a.Right - b.Right) < tolerance && std::abs(a.Bottom - b.Bottom) < tolerance;
}

}

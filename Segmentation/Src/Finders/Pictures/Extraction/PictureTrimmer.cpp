#include "Finders/Pictures/Extraction/PictureTrimmer.h"

#include <algorithm>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MaxNonTextLineQuality = 512;
const CQuality MaxBesideCoreQuality = 819;
const CQuality MinSureLineQuality = 715;
const CQuality MaxMarkLineQuality = 256;
const CQuality PenaltyQuality = 682;
const CQuality MinSourceWordQuality = 768;
constexpr int MaxSureLines = 2;
constexpr int MaxLowHeight = 10; // text heights

bool sticksOutByAtMost(const CSRect& line, const CSRect& rect, int distance) {
    return rect.Left <= line.Left + distance && line.Right - distance <= rect.Right &&
        rect.Top <= line.Top + distance && line.Bottom - distance <= rect.Bottom;
}

}

CPictureTrimmer::CPictureTrimmer(const CPicturesArea& area, const CPicturesEvidence& evidence)
    : area(area), evidence(evidence), drawnRects(evidence.GetDrawnRects()) {
}

CPictureTrimmer::CLines CPictureTrimmer::collectLines(const CSRect& rect) const {
    CLines lines;
    evidence.CollectLines(rect, lines);
    return lines;
}

bool CPictureTrimmer::isBigLine(const CSRect& line, const CSRect& rect) const {
    return rect.IncludesRect(line) && line.Area() >= area.TextHeight * area.TextHeight / 4;
}

CQuality CPictureTrimmer::calculateLineQuality(const CLineFragment& line) const {
    return area.QualityCalculator.CalculateLineQuality(line, area.TextHeight);
}

CSRect CPictureTrimmer::findCore(const CSRect& rect, const CLines& lines) const {
    CSRect core;
    for (const CLineFragment* line : lines) {
        if (isBigLine(line->GetRect(), rect) && calculateLineQuality(*line) < MaxNonTextLineQuality)
            core.UnionRect(line->GetRect());
    }
    return core;
}

// Grows the core over the lines on it, and short or doubtful ones beside it.
CSRect CPictureTrimmer::expandCore(const CSRect& rect, const CLines& lines, const CSRect& core) const {
    CSRect expanded = core;
    const int distance = 2 * area.TextHeight;
    for (const CLineFragment* line : lines) {
        const CSRect& lineRect = line->GetRect();
        if (!isBigLine(lineRect, rect))
            continue;
        const bool isBeside = OverlapVertically(lineRect, core) && lineRect.Left - distance < core.Right &&
            core.Left < lineRect.Right + distance;
        if (DoRectsOverlap(lineRect, core) ||
            (isBeside &&
                (lineRect.Width() < 3 * lineRect.Height() || calculateLineQuality(*line) < MaxBesideCoreQuality)))
            expanded.UnionRect(lineRect);
    }
    return expanded;
}

void CPictureTrimmer::TrimToCore(CPictureCandidate& candidate, bool isRatedOnly) const {
    if (candidate.HasFrame())
        return;
    const CSRect& rect = candidate.Rect;
    const CLines lines = collectLines(rect);
    CSRect core = findCore(rect, lines);
    if (core.IsEmpty())
        return;
    core = expandCore(rect, lines, core);
    for (const CSRect& drawn : drawnRects) {
        if (rect.IncludesRect(drawn))
            core.UnionRect(drawn);
    }
    const bool hasTextOutside = std::ranges::any_of(lines, [&](const CLineFragment* line) {
        return isBigLine(line->GetRect(), rect) && !core.IncludesRect(line->GetRect());
    });
    if (!hasTextOutside)
        return;
    if (!isRatedOnly) {
        candidate.Rect = core;
        return;
    }
    // A low one may hold a line of text beside what was drawn.
    const bool isText = rect.Height() <= MaxLowHeight * area.TextHeight && !isDominatedByNonText(rect, lines);
    const CQuality share(core.Area(), rect.Area());
    candidate.Quality = candidate.Quality * (isText ? std::min(share, PenaltyQuality) : PenaltyQuality);
}

bool CPictureTrimmer::isDominatedByNonText(const CSRect& rect, const CLines& lines) const {
    CSRect nonText;
    for (const CSRect& drawn : drawnRects) {
        if (DoRectsOverlap(drawn, rect))
            nonText.UnionRect(drawn);
    }
    CLines sureLines;
    for (const CLineFragment* line : lines) {
        const CQuality quality = calculateLineQuality(*line);
        if (quality > MinSureLineQuality)
            sureLines.Add(line);
        if (quality <= MaxMarkLineQuality)
            nonText.UnionRect(line->GetRect());
    }
    if (sureLines.Size() > MaxSureLines)
        return false;
    const int margin = area.TextHeight / 5;
    long long textArea = 0;
    for (const CLineFragment* line : sureLines) {
        const CSRect& lineRect = line->GetRect();
        const bool isCut = lineRect.Left + margin < nonText.Right && nonText.Left < lineRect.Right - margin &&
            lineRect.Top + margin < nonText.Bottom && nonText.Top < lineRect.Bottom - margin;
        if (isCut && !nonText.IncludesRect(lineRect))
            return false;
        textArea += lineRect.Area();
    }
    return textArea < nonText.Area();
}

// Grows the rectangle over lines that stick out a little, but not beyond the limit, if there is one.
CSRect CPictureTrimmer::uniteWithLines(const CSRect& rect, const CSRect* limit) const {
    CSRect wrapped = rect;
    for (const CLineFragment* line : collectLines(rect)) {
        if (!sticksOutByAtMost(line->GetRect(), rect, area.TextHeight))
            continue;
        const CSRect united = UniteRects(wrapped, line->GetRect());
        if (limit == nullptr || limit->IncludesRect(united))
            wrapped = united;
    }
    return wrapped;
}

void CPictureTrimmer::WrapLines(CPictureCandidate& candidate, bool isRatedOnly) const {
    if (candidate.HasFrame())
        return;
    const CSRect wrapped = uniteWithLines(candidate.Rect, nullptr);
    if (!isRatedOnly)
        candidate.Rect = wrapped;
    else if (wrapped != candidate.Rect)
        candidate.Quality = candidate.Quality * PenaltyQuality;
}

// Gives the candidate the pictures of the source document that are nearly the same as it.
void CPictureTrimmer::AttachXPictures(CPictureCandidate& candidate) const {
    const CSRect& rect = candidate.Rect;
    CAreasList found;
    area.GetXPictures().FindAreasInRect(rect, found);
    for (const CRectangularArea* picture : found) {
        const CSRect& pictureRect = picture->GetRect();
        const bool isShown = 6 * IntersectRects(pictureRect, rect).Area() > 5 * rect.Area() ||
            (area.IsDigital && rect.IncludesRect(pictureRect));
        if (isShown && 6 * rect.Area() > 5 * UniteRects(pictureRect, rect).Area())
            candidate.XPictureWords.Add(static_cast<const CWordFragment*>(picture));
    }
}

void CPictureTrimmer::FitToXPictures(CPictureCandidate& candidate) const {
    for (const CWordFragment* picture : candidate.XPictureWords) {
        const CSRect& pictureRect = picture->GetRect();
        if (!candidate.HasFrame())
            candidate.Rect = uniteWithLines(candidate.Rect, &pictureRect);
        if (candidate.Rect.IncludesRect(pictureRect))
            continue;
        const CLines lines = collectLines(pictureRect);
        const bool hasText = std::ranges::any_of(lines, [&pictureRect](const CLineFragment* line) {
            const auto& words = line->GetWordFragments();
            return pictureRect.IncludesRect(line->GetRect()) &&
                (line->GetTextQuality() > PenaltyQuality ||
                    std::ranges::any_of(words, [](const Kst::CPtr<CWordFragment>& word) {
                        return word->GetXObjectInfo() != nullptr && word->GetQuality() > MinSourceWordQuality;
                    }));
        });
        if (!hasText)
            candidate.Rect = pictureRect;
    }
}

bool CPictureTrimmer::IsCoveredByXPictures(const CPictureCandidate& candidate) const {
    const CSRect& rect = candidate.Rect;
    CAreasList found;
    area.GetXPictures().FindAreasInRect(rect, found);
    const int margin = area.ToPixels(2) + 1;
    Kst::CArray<CSRect> rects;
    for (const CRectangularArea* picture : found) {
        const CSRect& pictureRect = picture->GetRect();
        const CSRect common = IntersectRects(pictureRect, rect);
        if (sticksOutByAtMost(pictureRect, rect, -margin) || 8 * common.Area() > 7 * pictureRect.Area())
            rects.Add(common);
    }
    return !rects.IsEmpty() && CreateRegionFromRects(rects)->GetArea() > 3 * rect.Area() / 4;
}

}

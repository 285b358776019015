/*
 * Picks the lines that may belong to headers or footers and groups them into title hypotheses.
 * Lines from the outer quarter are sorted from the edge inwards and cut off behind the outermost
 * reliable text; those with a free way to the edge start a title each, which then takes in lines
 * from its search rectangle. Lines go into the shared UsedLines as titles take them, and only the
 * bottom pass checks that set before it starts a title, so the top titles are to be collected
 * first.
 */
#include "Finders/RunningTitles/TitleCandidates.h"
#include <algorithm>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <RecognizerTools.h>

namespace Folian {

namespace {

using CLines = Kst::CArray<CLineFragment*>;

constexpr int StripShare = 4; // the titles stand in this part of the page's height
constexpr CQuality MinSureTextQuality = 897;
// An unread word blocks the way to the edge only if its longer side exceeds this.
constexpr int UnreadWordPoints = 4;

// How far behind the outermost line of text a title may begin, in text heights.
constexpr int TopReach = 3;
constexpr int BottomReach = 4;

int measureTextHeight(const CTitlesSearchData& data, const CLines& lines) {
    CWords words;
    for (const CLineFragment* line : lines) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments())
            words.Add(word.Ptr());
    }
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const int height = extraction->CreateSession(data.PageInfo.Ptr())
                           ->MeasureTextHeight(words, true, data.ExtractedObjects->GetResolution());
    // A height of 0 would leave no reach in removeFarLines, and a line one pixel further in than
    // the sure one would go.
    return std::max(height, 1);
}

void sortFromEdge(CLines& lines, bool isTop) {
    lines.QuickSort([isTop](const CLineFragment* a, const CLineFragment* b) {
        return isTop ? a->GetTop() < b->GetTop() : a->GetBottom() > b->GetBottom();
    });
}

bool hasLargeUnreadWord(const CTitlesSearchData& data, const CSRect& rect) {
    const int maxSize = ConvertPointsToPixels(UnreadWordPoints, data.ExtractedObjects->GetResolution());
    auto words = data.ExtractedObjects->GetWordFragments().FindInRect(rect);
    return std::ranges::any_of(words, [maxSize](const CWordFragment* word) {
        return word->GetQuality() == CQuality::WorstQuality && word->GetSecondQuality() == CQuality::WorstQuality &&
            std::max(word->GetRect().Width(), word->GetRect().Height()) > maxSize;
    });
}

// Only the strip over the line's own columns must be free, so what stands beside the line does not
// matter.
bool isFreeToEdge(const CTitlesSearchData& data, const CSRect& line, bool isTop) {
    const CSRect rect = isTop ? CSRect(line.Left, data.AreaRect.Top, line.Right, line.Top)
                              : CSRect(line.Left, line.Bottom, line.Right, data.AreaRect.Bottom);
    auto lines = data.Lines->FindInRect(rect);
    return lines.IsEmpty() && !(data.IsDigitalPage && hasLargeUnreadWord(data, rect));
}

// Leaves the lines around the outermost one that surely is text. What stands before that one stays as well.
void removeFarLines(CLines& lines, int textHeight, bool isTop) {
    const auto isSureText = [](const CLineFragment* line) { return line->GetTextQuality() >= MinSureTextQuality; };
    CLineFragment* const* sureLine = std::ranges::find_if(lines, isSureText);
    // Without a sure line the outermost one sets the limit, so the list must not be empty. At the
    // top, with text 10 high and the sure line at 50, the limit is 80: a line that begins at 81
    // goes.
    const int first = sureLine == lines.end() ? 0 : static_cast<int>(sureLine - lines.begin());
    const int limit =
        isTop ? lines[first]->GetTop() + TopReach * textHeight : lines[first]->GetBottom() - BottomReach * textHeight;
    for (int i = lines.Size() - 1; i > first; i--) {
        if (isTop ? lines[i]->GetTop() > limit : lines[i]->GetBottom() < limit)
            lines.DeleteAt(i);
    }
}

void createTitles(CTitlesSearchData& data, CLines& lines, bool isTop, CHorzRunningTitleHypotheses& titles) {
    if (lines.IsEmpty())
        return;
    const int textHeight = measureTextHeight(data, lines);
    sortFromEdge(lines, isTop);
    removeFarLines(lines, textHeight, isTop);
    // Titles are added from the inside out, and collectTitles extends them in that order, so the
    // inner one has first claim to a line that two could take.
    for (int i = lines.Size() - 1; i >= 0; i--) {
        if ((!isTop && data.UsedLines.Has(lines[i])) || !isFreeToEdge(data, lines[i]->GetRect(), isTop))
            continue;
        titles.Add(new CHorzRunningTitleHypothesis(*data.ExtractedObjects, *data.PageInfo, isTop, lines[i]));
        data.UsedLines.Add(lines[i]);
    }
}

void extendTitle(CTitlesSearchData& data, CHorzRunningTitleHypothesis& title) {
    CLines lines;
    data.Lines->GetObjectsIntersectingRect(title.GetSearchRect(), lines);
    sortFromEdge(lines, title.IsTop());
    for (int i = 0; i < lines.Size(); i++) {
        if (data.UsedLines.Has(lines[i]))
            continue;
        // The following line is handed over even if another title has it already. One refusal ends
        // the title, so no line further in can join past a refused one.
        if (!title.TryAddLine(lines[i], i + 1 < lines.Size() ? lines[i + 1] : nullptr))
            break;
        data.UsedLines.Add(lines[i]);
    }
}

void collectTitles(CTitlesSearchData& data, int from, int to, bool isTop, CHorzRunningTitleHypotheses& titles) {
    CLines lines;
    data.Lines->GetObjectsInHorzStrip(from, to, lines);
    createTitles(data, lines, isTop, titles);
    // Extending waits until each title's first line is in UsedLines; otherwise one title could
    // swallow the line that starts another.
    for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles)
        extendTitle(data, *title);
}

// Finds the bottom of the lowest mark or word in the lower half; without any, the end of the area.
int findContentBottom(const CTitlesSearchData& data) {
    Kst::CFastArray<const CRectangularArea*, 256> objects;
    const auto collect = [&](const auto& container) {
        container.GetObjectsInHorzStrip(data.AreaRect.Height() / 2, data.AreaRect.Bottom, objects);
    };
    collect(data.ExtractedObjects->GetRasterComponents());
    collect(data.ExtractedObjects->GetWordFragments()); // their components stand in no other list
    collect(data.ExtractedObjects->GetVertWordFragments());
    if (objects.IsEmpty())
        return data.AreaRect.Bottom;
    int bottom = 0;
    for (const CRectangularArea* object : objects) {
        if (object->GetBottom() > bottom && data.Area->ContainsRect(object->GetRect()))
            bottom = object->GetBottom();
    }
    return bottom + 1;
}

}

void CollectTopTitles(CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles) {
    const CSRect& rect = data.AreaRect;
    collectTitles(data, rect.Top, rect.Top + rect.Height() / StripShare, true, titles);
}

void CollectBottomTitles(CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles) {
    const int bottom = findContentBottom(data);
    // The bottom comes back as 1 when objects were found but none lies fully inside the area. With
    // an area that begins at 100 the height would then be -24, so it is held at 0.
    const int height = std::max((bottom - data.AreaRect.Top) / StripShare, 0);
    collectTitles(data, bottom - height, bottom, false, titles);
}

}

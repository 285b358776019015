/*
 * Builds a two-column requisites object in one of three ways: from a split point, from a split
 * point with a title and seals, or from a drawn frame. Create and CreateFramed need text lines in
 * both columns, whereas CreateCompact lets a seal stand in for them. The columns are read through
 * extractLines, which also gathers the leftover fragments in freeWords. AttachCaptionAbove is a
 * later step for an object that has no caption yet.
 */
#include "Models/BusinessDocuments/Requisites/RequisitesBuilder.h"

#include "Models/BusinessDocuments/Requisites/RequisitesColumnsQuality.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CLineRefs = CRequisitesArea::CLineRefs;

// Captions are set and looked up at this one position, so a title set by CreateCompact makes
// AttachCaptionAbove return at once.
constexpr int CaptionPosition = 0;

bool hasInverted(const CLineRefs& lines) {
    return std::ranges::any_of(lines, [](const CLineFragment* line) { return line->IsInverted(); });
}

}

// Besides its result, this adds the region's loose fragments to freeWords. They stay there even if
// the caller then gives up and returns null.
CLineObjects CRequisitesBuilder::extractLines(const Image::IRegion& region) {
    if (region.IsEmpty())
        return {};
    CExtractedLines lines = area.ExtractLines(region, seals);
    freeWords.Append(lines.Fragments);
    // The move is written out because a member of a local object is not moved on return by itself.
    return std::move(lines.Lines);
}

CRequisitesBuilder::CRequisites CRequisitesBuilder::Create(const CSplitPoint& split) {
    CLineObjects left = extractLines(*CreateColumnRegion(area, split, true));
    CLineObjects right = extractLines(*CreateColumnRegion(area, split, false));
    if (left.IsEmpty() || right.IsEmpty())
        return nullptr;
    // The rectangles are taken before the line arrays are moved away in the call below.
    const CSRect leftRect = UniteRects(left);
    const CSRect rightRect = UniteRects(right);
    return create(leftRect, rightRect, split, std::move(left), std::move(right));
}

// Creates the object; null when the columns end above the split point, so that nothing is left of it.
CRequisitesBuilder::CRequisites CRequisitesBuilder::create(const CSRect& leftRect, const CSRect& rightRect,
    const CSplitPoint& split, CLineObjects&& left, CLineObjects&& right) const {
    const CSRect rect = UniteRects(leftRect, rightRect);
    const CColumnSplit ownSplit = ClipColumnSplit(rect, split);
    if (ownSplit->GetRect().IsEmpty())
        return nullptr;
    return CRequisitesDocumentModelObject::Create(
        rect, ownSplit.Ptr(), area.Context.GetPageObjects(), std::move(left), std::move(right));
}

CRequisitesBuilder::CRequisites CRequisitesBuilder::CreateCompact(
    const CSRect& textRect, const CSplitPoint& split, CRequisitesContent& content) {
    CSeals leftSeals;
    CSeals rightSeals;
    SplitByColumns(seals, split, leftSeals, rightSeals);
    // The title must be taken before the split is made and the rows are counted, or it would count
    // as a row of its column. Its lines are gone from the content even when this method returns
    // null later.
    const CSRect title = takeTitle(textRect, content);
    // The columns begin below the title, but not above the given split. With a split from 400, a
    // title that ends at 430 gives 430 and one that ends at 380 gives 400.
    const int top = std::max<int>(split.GetTop(), title.IsEmpty() ? split.GetTop() : title.Bottom);
    const CColumnSplit ownSplit =
        CreateSplitBetweenColumns(area, top, split.GetBottom(), content, leftSeals, rightSeals);
    // The null test must come first, as the split is dereferenced right after it. The rows of each
    // side are counted together with the seals of that side.
    if (ownSplit == nullptr ||
        !AreColumnsSealed(*ownSplit, seals, CountRequisitesRows(area, content.LeftLines, {}, leftSeals),
            CountRequisitesRows(area, content.RightLines, {}, rightSeals)))
        return nullptr;

    CLineObjects left = extractLines(*CreateColumnRegion(area, *ownSplit, true));
    CLineObjects right = extractLines(*CreateColumnRegion(area, *ownSplit, false));
    // Seals count towards the extent of a column, so a side with a seal and no lines is not empty.
    // The top is cut to that of the split: for a split from 430, a seal that begins at 410 does
    // not pull the column up into the title.
    const auto getSideRect = [&ownSplit](const CLineObjects& lines, const CSeals& sideSeals) {
        CSRect rect = UniteRects(UniteRects(lines), UniteRects(sideSeals));
        rect.Top = std::max(rect.Top, ownSplit->GetRect().Top);
        return rect;
    };
    const CSRect leftRect = getSideRect(left, leftSeals);
    const CSRect rightRect = getSideRect(right, rightSeals);
    if (leftRect.IsEmpty() || rightRect.IsEmpty())
        return nullptr;
    const CRequisites requisites = create(leftRect, rightRect, *ownSplit, std::move(left), std::move(right));
    if (requisites != nullptr && !title.IsEmpty())
        setCaption(title, *requisites);
    return requisites;
}

// Takes away the first row of one column, when it stands above the whole other one and in the middle of the text.
// Answers its rectangle, empty when there is no such row.
CSRect CRequisitesBuilder::takeTitle(const CSRect& textRect, CRequisitesContent& content) const {
    // The first line of a column must be its topmost for this test. An empty other column counts
    // as standing lower.
    const auto beginsAbove = [](const CLineRefs& column, const CLineRefs& other) {
        return !column.IsEmpty() && (other.IsEmpty() || column.First()->GetBottom() < other.First()->GetTop());
    };
    const bool isLeft = beginsAbove(content.LeftLines, content.RightLines);
    if (!isLeft && !beginsAbove(content.RightLines, content.LeftLines))
        return {};
    CLineRefs& column = isLeft ? content.LeftLines : content.RightLines;
    const CLineRefs& other = isLeft ? content.RightLines : content.LeftLines;
    CLineRefs row;
    // The row is the run of lines at the start of the column that share rows with its first line.
    // The loop stops at the first line that does not.
    for (const CLineFragment* line : column) {
        if (!row.IsEmpty() && !OverlapVertically(line->GetRect(), row.First()->GetRect()))
            break;
        row.Add(line);
    }
    const CSRect title = UniteRects(row);
    // The other column is tested again with the whole row, which can reach lower than its first
    // line alone.
    if (hasInverted(row) || (!other.IsEmpty() && OverlapVertically(title, other.First()->GetRect())) ||
        !isCentredOver(title, textRect))
        return {};
    // The row is an unbroken run from the start of the column, so deleting as many lines from the
    // front removes just these.
    column.DeleteAt(0, row.Size());
    return title;
}

// Whether the row lies well inside the text above or, where there is no text, the area.
bool CRequisitesBuilder::isCentredOver(const CSRect& title, const CSRect& textRect) const {
    const CSRect& rect = textRect.IsEmpty() ? area.Rect : textRect;
    const int height = title.Height();
    // An empty title fails, so callers can pass one on untested. For a title 20 high over text
    // from 100 to 1100, the left edge must be beyond 161, the right one before 1039, and the
    // centre less than 40 away from 600.
    return !title.IsEmpty() && title.Left - rect.Left > 3 * height + 1 && rect.Right - title.Right > 3 * height + 1 &&
        std::abs((title.Left + title.Right) / 2 - (rect.Left + rect.Right) / 2) < 2 * height;
}

CRequisitesBuilder::CRequisites CRequisitesBuilder::CreateFramed(
    const CSRect& frame, const CSRect& innerRect, const CSRect& columnRule) {
    const int textHeight = area.GetTextHeight();
    // With a text height of 20 the inside of the frame must be at least 21 high and 160 wide.
    if (innerRect.Height() < textHeight + 1 || innerRect.Width() < 8 * textHeight)
        return nullptr;
    // The columns end at the two edges of the rule, so the rule itself falls into neither.
    CLineObjects left =
        extractLines(*CreateRegion(Kst::CRect(innerRect.Left, innerRect.Top, columnRule.Left, innerRect.Bottom)));
    CLineObjects right =
        extractLines(*CreateRegion(Kst::CRect(columnRule.Right, innerRect.Top, innerRect.Right, innerRect.Bottom)));
    if (left.IsEmpty() || right.IsEmpty())
        return nullptr;
    // The split runs over the full height of the frame, not just its inside, and the object takes
    // the frame as its rectangle instead of the extent of its text.
    const CColumnSplit split =
        new CSplitPoint(true, {{columnRule.Left, frame.Top, columnRule.Right, frame.Bottom}, ExplicitKinds});
    return CRequisitesDocumentModelObject::Create(
        frame, split.Ptr(), area.Context.GetPageObjects(), std::move(left), std::move(right));
}

void CRequisitesBuilder::AttachCaptionAbove(
    const CRequisitesContent& content, const CSRect& textRect, CRequisitesDocumentModelObject& requisites) const {
    if (requisites.HasCaption(CaptionPosition))
        return;
    const CSRect& rect = requisites.GetRect();
    const CSRect title = findLastRowAbove(content.Lines, rect);
    if (!isCentredOver(title, textRect))
        return;
    // A rule that lies between the row and the requisites and overlaps both in width parts them,
    // so the row is no caption.
    const auto isBetween = [&](const CBlackSeparator* rule) {
        return OverlapHorizontally(rule->GetRect(), title) && OverlapHorizontally(rule->GetRect(), rect) &&
            title.Bottom < rule->GetTop() && rule->GetBottom() < rect.Top;
    };
    if (std::ranges::any_of(content.Rules, isBetween))
        return;
    const CSRect textAbove = findLastRowAbove(content.Lines, title);
    // The row belongs to the text above when it stands much closer to it than to the requisites.
    // With 60 pixels below the row and a text height of 25 the limit is 20: a gap of 15 above
    // makes it text, one of 20 leaves it a caption.
    const bool belongsToText = !textAbove.IsEmpty() &&
        title.Top - textAbove.Bottom < std::min((rect.Top - title.Bottom) / 3, area.GetTextHeight());
    if (!belongsToText)
        setCaption(title, requisites);
}

// Finds the last row of text above; empty when there is none, or when it is white on black.
CSRect CRequisitesBuilder::findLastRowAbove(const CLineRefs& lines, const CSRect& rect) const {
    // The lines must be sorted by bottom, since the count stops at the first one that does not end
    // above the rectangle.
    int last = 0;
    while (last < lines.Size() && lines[last]->GetBottom() < rect.Top)
        last++;
    if (last == 0)
        return {};
    const CLineFragment* const lowest = lines[last - 1];
    CLineRefs row;
    for (int i = 0; i < last; i++) {
        // The lowest line is matched by its pointer as well, so the row has at least one line
        // whatever the overlap test says.
        if (lines[i] == lowest || OverlapVertically(lines[i]->GetRect(), lowest->GetRect()))
            row.Add(lines[i]);
    }
    return hasInverted(row) ? CSRect() : UniteRects(row);
}

void CRequisitesBuilder::setCaption(const CSRect& rect, CRequisitesDocumentModelObject& requisites) const {
    // This asks the area directly and not extractLines, so the fragments of a caption do not get
    // into freeWords.
    const CExtractedLines lines = area.ExtractLines(*CreateRegion(Kst::CRect(rect)), seals);
    Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> paragraphs;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines.Lines)
        paragraphs.Add(CParagraphDocumentModelObject::CreateFromLine(line.Ptr(), PA_None));
    // Each line has become a paragraph of its own. If no line could be extracted, the object is
    // left without a caption.
    if (!paragraphs.IsEmpty())
        requisites.SetCaption(new CCaption(paragraphs), CaptionPosition);
}

}

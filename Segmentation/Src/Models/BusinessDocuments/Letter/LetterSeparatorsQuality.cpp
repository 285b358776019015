/*
 * Lowers the quality of a letter for separators that look like those of a table or that reach out
 * beyond their text. The separators inside the analysed area are gathered by direction; both
 * directions are checked for groups, but horizontal ones alone for overhang. The judge keeps
 * references to the context and the letter, so both must outlive it. All findings are multiplied,
 * so several slight ones add up.
 */
#include "Models/BusinessDocuments/Letter/LetterQuality.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Region.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

using CSeparators = Kst::CArray<CSeparatorVariant>;

// Three separators give 768, and each further one multiplies by 896: five give 768 times 896 times
// 896.
constexpr int MinGroupSize = 3;
const CQuality SmallestGroupQuality = 768;
const CQuality FurtherSeparatorQuality = 896;
const CQuality OverhangFloor = 896;

// Takes separators that lie wholly inside the rectangle; one that crosses its edge is left out of
// both ratings.
template <class TContainer>
void addSeparators(const TContainer& container, const CSRect& rect, CSeparators& separators) {
    for (const auto* separator : container) {
        if (rect.IncludesRect(separator->GetRect()))
            separators.Add(separator);
    }
}

class CSeparatorsJudge {
public:
    CSeparatorsJudge(const CDocumentModelContext& context, const CBusinessLetter& letter)
        : context(context), letter(letter), textHeight(letter.TextHeight), nearness(letter.TextHeight / 3 + 1) {}

    CQuality RateGroups(const CSeparators& separators, bool areVertical) const;
    CQuality RateOverhang(const CSeparatorVariant& separator) const;

private:
    const CDocumentModelContext& context;
    const CBusinessLetter& letter;
    const int textHeight;
    // Rows by which a rule may lie off a text and still belong to it: 11 at a text height of 30,
    // and at least 1 for tiny text.
    const int nearness;

    CQuality rateGroup(const Kst::CArray<CSRect>& group) const;
    bool isPartOf(const CSRect& separator, const CSRect& text) const;
    bool isNear(const CSRect& separator, const CSRect& text) const;
};

// Lowers the quality for parallel separators of one length with space between them, which are those of a table or form.
CQuality CSeparatorsJudge::RateGroups(const CSeparators& separators, bool areVertical) const {
    Kst::CArray<bool> isGrouped;
    isGrouped.SetSize(separators.Size());
    CQuality quality = CQuality::BestQuality;
    // Each separator not yet grouped starts a group, and later ones are compared with this first
    // one, not with each other.
    for (int i = 0; i < separators.Size(); i++) {
        if (isGrouped[i])
            continue;
        Kst::CArray<CSRect> group{separators[i].GetRect()};
        for (int j = i + 1; j < separators.Size(); j++) {
            if (isGrouped[j] ||
                !AreRectsParallelAndApart(
                    separators[i].GetRect(), separators[j].GetRect(), areVertical, textHeight / 2, 3 * textHeight))
                continue;
            group.Add(separators[j].GetRect());
            // Keeps a separator from starting or joining a second group, which would lower the
            // quality twice for it.
            isGrouped[j] = true;
        }
        quality = quality * rateGroup(group);
    }
    return quality;
}

// Counts the members that could belong to a table; those inside a column are taken as part of the
// body.
CQuality CSeparatorsJudge::rateGroup(const Kst::CArray<CSRect>& group) const {
    const auto count = std::ranges::count_if(group, [this](const CSRect& rect) {
        // The area may be smaller than its bounding rectangle, which is all that was checked when
        // the separators were gathered.
        return context.GetAnalysedArea()->ContainsRect(rect) &&
            std::ranges::none_of(
                letter.Columns, [&rect](const auto& column) { return column->GetRect().IncludesRect(rect); });
    });
    // Judged after the filter: of four parallel rules with two inside a column, two are left and
    // cost nothing.
    if (count < MinGroupSize)
        return CQuality::BestQuality;
    CQuality quality = SmallestGroupQuality;
    for (int i = MinGroupSize; i < count; i++)
        quality = quality * FurtherSeparatorQuality;
    return quality;
}

// Rates how far the rule reaches out of the text above or below it; it should be as long as the text.
CQuality CSeparatorsJudge::RateOverhang(const CSeparatorVariant& separator) const {
    const CSRect& rect = separator.GetRect();
    // Gradient separators count in groups but are not measured against text.
    if (!separator.IsBlack() && !separator.IsDotted())
        return CQuality::BestQuality;
    Kst::CArray<const CParagraphDocumentModelObject*> paragraphs;
    const auto addNear = [&](const CParagraphDocumentModelObject& paragraph) {
        if (isNear(rect, paragraph.GetRect()))
            paragraphs.Add(&paragraph);
    };
    for (const auto& column : letter.Columns) {
        // A rule within the width of a column and near its rows, such as an underline, ends the
        // check with the best quality.
        if (isPartOf(rect, column->GetRect()))
            return CQuality::BestQuality;
        // Columns that share no rows with the rule hand over no paragraphs.
        if (!OverlapVertically(column->GetRect(), rect))
            continue;
        for (const Kst::CPtr<CDocumentModelObject>& object : column->GetObjects()) {
            // Columns may hold other objects too, and the check below needs lines.
            if (object->GetType() == MOT_Paragraph)
                addNear(Kst::ClassCast<const CParagraphDocumentModelObject>(object));
        }
    }
    for (const auto& paragraph : letter.Paragraphs) {
        if (isPartOf(rect, paragraph->GetRect()))
            return CQuality::BestQuality;
        addNear(*paragraph);
    }

    bool hasText = false;
    int covered = 0;
    for (const CParagraphDocumentModelObject* paragraph : paragraphs) {
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines()) {
            const CSRect& lineRect = line->GetRect();
            // The paragraph as a whole was near; now a single line must be, both in rows and
            // sideways, with a gap smaller than its own height and than three text heights.
            if (lineRect.Top - nearness >= rect.Bottom || rect.Top >= lineRect.Bottom + nearness ||
                CalculateHorzGap(lineRect, rect) >= std::min(lineRect.Height(), 3 * textHeight))
                continue;
            hasText = true;
            // The width is that of the paragraph, not of the line, so a short last line does not
            // make the rule look too long.
            covered += GetCommonLength(
                {paragraph->GetLeft(), paragraph->GetRight()}, {rect.Left, rect.Right}); // once for each line
        }
    }
    // A rule from 400 to 1000 under one line of a paragraph from 300 to 900 is covered for 500.
    // The 100 left over exceed the ramp's end of 91 at a text height of 30, so the floor remains.
    // Several near lines may cover more than the rule's width, hence the limit at 0. A rule
    // without text nearby is not judged.
    return hasText ? OverhangFloor | FallingQuality(std::max(0, rect.Width() - covered), {0, 3 * textHeight + 1})
                   : CQuality::BestQuality;
}

// Sideways there is no tolerance: a rule one pixel longer than the text is no part of it.
bool CSeparatorsJudge::isPartOf(const CSRect& separator, const CSRect& text) const {
    return text.Left <= separator.Left && separator.Right <= text.Right && text.Top - nearness <= separator.Top &&
        separator.Bottom <= text.Bottom + nearness;
}
// A coarse choice of paragraphs, whose lines RateOverhang then tests more strictly.
bool CSeparatorsJudge::isNear(const CSRect& separator, const CSRect& text) const {
    return text.Top - nearness < separator.Bottom && separator.Top < text.Bottom + nearness &&
        CalculateHorzGap(text, separator) < 3 * textHeight;
}

}

CQuality CalculateLetterSeparatorsQuality(const CDocumentModelContext& context, const CBusinessLetter& letter) {
    const IExtractedObjects& objects = *context.GetPageObjects()->GetExtractedObjects();
    const CSRect& area = context.GetAnalysedAreaRect();
    CSeparators horizontal;
    addSeparators(objects.GetHorzBlackSeparators(), area, horizontal);
    addSeparators(objects.GetHorzDottedSeparators(), area, horizontal);
    addSeparators(objects.GetHorzGradientSeparators(), area, horizontal);
    CSeparators vertical;
    addSeparators(objects.GetVertBlackSeparators(), area, vertical);
    addSeparators(objects.GetVertDottedSeparators(), area, vertical);
    addSeparators(objects.GetVertGradientSeparators(), area, vertical);

    const CSeparatorsJudge judge(context, letter);
    // The directions are grouped apart, so a grid is lowered for its rows and again for its
    // columns.
    CQuality quality = judge.RateGroups(horizontal, false) * judge.RateGroups(vertical, true);
    for (const CSeparatorVariant& separator : horizontal)
        quality = quality * judge.RateOverhang(separator);
    return quality;
}

}

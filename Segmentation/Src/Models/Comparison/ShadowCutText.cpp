// What the edge of a shadow cuts of text is read once more: whole lines and long pieces of them by their quality, the few
// characters that a line loses one by one.

#include "Models/Comparison/ShadowLosses.h"

#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Text/CjkDocumentModelInstance.h"
#include "Models/Wrappers/TransformedPageModel.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <DetectedObjects.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <Polygon.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Rounding.h>
#include <SeparatorVariant.h>
#include <TextExtents.h>
#include <TextOrientation.h>
#include <vector>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MaxVotes = 31;
// Below zero, so a region of vertical text that cannot be read counts as content. RateLostLines
// returns it for each strip it is asked about.
constexpr int VotesOfUnreadVerticalText = -4;
// rateHalves returns this negated and rateCutText subtracts the result, so halves that cannot be
// read end as 2 votes for the loss, unlike strips above and below, which give 4 votes against it.
constexpr int VotesOfUnreadHalves = 2;
constexpr int VotesOfRuleOnSplit = 31;

// Of a line as high as it is wide, in 128ths; one of quality 512 counts nothing.
constexpr int WeightOfBestLine = 512;
// Subtracted from the weight of a line, so it sets where good turns into bad: half the best
// quality gives a quarter of 512, which is 128, and leaves 0.
constexpr int WeightOfDoubt = 128;
constexpr int MaxNoise = 10;
constexpr int NoiseUnit = 4; // points; areas count in squares of it

// The votes for cut noise and for cut characters and marks count for the text, the reverse of what
// the exported functions return. rateCutText turns the sign when it subtracts rateHalves.
constexpr int VotesOfCutNoise = 7; // for each square of the text height

constexpr int VotesOfCutCharacter = 32;
constexpr int VotesOfCutMark = -3;
constexpr int VotesOfMarkOnEdge = 1;

using CSeparators = Kst::CArray<CSeparatorVariant>;
using CWords = std::vector<const CWordFragment*>;

// The page on which the lines of a text lie, and the text there.
struct CReadText {
    // Check it before any line is read: rateHalves and RateLostLines both return fixed votes when
    // it is null.
    Scrivo::IPageObjects* Page = nullptr; // null when the other reading has none for vertical text
    bool IsInverted = false;
    bool IsTurned = false;
    bool IsTableOfContents = false;
};

// Level text is read on the page of the context. Vertical text needs the rotated page, which only
// a CJK instance supplies, so Page stays null for another kind of instance. The flag for tables of
// contents is left false here and set by rateCutText.
CReadText getReadText(const CShadowLosses& losses, bool isInverted, bool isVertical) {
    CReadText text;
    text.IsInverted = isInverted;
    text.IsTurned = isVertical;
    if (!isVertical)
        text.Page = losses.Context.GetPageObjects();
    else if (const auto* const page = Kst::TryCast<const CCjkDocumentModelInstance>(&losses.Other))
        text.Page = page->GetRotatedPage();
    return text;
}

// Takes a region of the context's page to the page that is read, by way of image coordinates when
// the text is turned. Page must not be null then. For level text the result is the very region
// passed in, not a copy.
Kst::CPtr<const Image::IRegion> convertToReadPage(
    const CShadowLosses& losses, const CReadText& text, const Image::IRegion& region) {
    return text.IsTurned
        ? ConvertRegionFromImage(*ConvertRegionToImage(region, *losses.Context.GetPageObjects()), *text.Page)
        : Kst::CPtr<const Image::IRegion>(&region);
}

CExtractedLines extractLines(
    const CShadowLosses& losses, const CReadText& text, const Image::IRegion& region, bool isRotated) {
    CLinesExtractor extractor(&region, text.Page, nullptr, text.IsInverted, isRotated,
        losses.Context.HasAnalysisFlag(AF_VerticallyMirroredImage));
    // Has to be set before Extract runs, as it changes how the lines are built.
    extractor.SetSkipLinesMerging(true);
    CExtractedLines lines;
    extractor.Extract(lines);
    return lines;
}

// Rates the lines in the region, which lies on the page that is read. Inside something that a detector has found, only
// the lines count.
int rateLines(
    const CShadowLosses& losses, const CReadText& text, const Image::IRegion& region, bool withFreeFragments = true) {
    const CExtractedLines lines = extractLines(losses, text, region, losses.Context.HasAnalysisFlag(AF_RotatedImage));
    int good = 0;
    int bad = 0;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines.Lines) {
        const CSRect& rect = line->GetRect();
        // Also keeps the divisions by the height below from dividing by zero.
        if (rect.IsEmpty())
            continue;
        // Squaring makes weak lines fall off fast. A line ten times as wide as high adds 30 to the
        // good at best quality, nothing at half of it, and 20 to the bad at quality 0, since doubt
        // counts twice.
        const long long weight = ToVotes(line->GetQuality() * line->GetQuality(), WeightOfBestLine) - WeightOfDoubt;
        if (weight < 0)
            bad += DivideRounded(-2 * weight * rect.Width(), WeightOfDoubt * rect.Height());
        else
            good += DivideRounded(weight * rect.Width(), WeightOfDoubt * rect.Height());
    }
    if (withFreeFragments) {
        const int unit = losses.ConvertPoints(NoiseUnit);
        // Each fragment is rounded down by itself, so specks smaller than one square of the unit
        // add nothing, however many there are. What does count is added to the bad of the lines,
        // and above MaxNoise the region is debris whatever good lines it holds.
        for (const Kst::CPtr<CWordFragment>& fragment : lines.Fragments)
            bad += static_cast<int>(fragment->GetRect().Area() / unit / unit);
        if (bad > MaxNoise)
            return MaxVotes;
    }
    // Too little text to speak either way. It also keeps the divisor of the quality below from
    // being 0.
    if (good < 2)
        return 0;
    // With good 9, bad 3 and two lines, votes is 10 * 2 = 20, and a third of 40 less 20 gives
    // about -7, against the loss. No bad at all gives -20, and bad equal to good or above gives
    // +20. Three lines or more reach at most 93.
    const int votes = std::min(good + 1, MaxVotes) * std::min(lines.Lines.Size(), 3);
    return ToVotes(CQuality(std::min(bad, good), good), 2 * votes) - votes;
}

// Whether the word is no letter and hardly fills the line.
bool isDoubtful(const CWordFragment& word, int kernelHeight) {
    return word.GetSecondQuality() > 512 && (word.GetQuality() < 384 || word.GetRect().Height() < kernelHeight / 2);
}

// Rates what a line loses that mostly stays.
int rateLostCharacters(
    const CLineDocumentModelObject& line, const CWords& lost, const CWords& kept, int edge, bool isTableOfContents) {
    // Votes speak for the text here. One doubtful word is judged by its place, several words by
    // how each sits between the upper line and the base line.
    if (lost.empty())
        return 0;
    const int height = line.GetKernelHeight();
    const int upper = line.GetUpperLine();
    const int base = line.GetBaseLine();
    const CSRect lostRect = UniteRects(lost);
    const CSRect keptRect = UniteRects(kept);
    const int gap = CalculateHorzGap(lostRect, keptRect);
    // Something more than three line heights away from the rest is taken for a stray mark. In a
    // table of contents such a gap is normal between an entry and its page number, so the test is
    // left out there.
    if (!isTableOfContents && gap >= 1 && gap > 3 * height)
        return VotesOfCutMark;

    if (lost.size() == 1 && isDoubtful(*lost.front(), height)) {
        const CSRect& rect = lost.front()->GetRect();
        // Comes before the test of the height in the line, so a doubtful mark close to the cut
        // gets 1 vote even if it lies where a dash would.
        if (std::abs((rect.Left + rect.Right) / 2 - edge) <= height)
            return VotesOfMarkOnEdge;
        const int middle = (rect.Top + rect.Bottom) / 2;
        // The middle third of the line. With the upper line at 100 and the base at 130, a mark
        // whose middle is at 115 lies between 110 and 120 and counts as much as a whole character.
        const bool isDash = middle > (base + 2 * upper) / 3 && middle < (2 * base + upper) / 3;
        return isDash ? VotesOfCutCharacter : VotesOfCutMark;
    }

    const int tolerance = height / 6;
    int votes = 0;
    bool areDoubtful = true;
    for (const CWordFragment* const word : lost) {
        if (isDoubtful(*word, height))
            continue;
        areDoubtful = false;
        const CSRect& rect = word->GetRect();
        const bool fillsLine = rect.Top < upper + 2 * tolerance &&
            rect.Bottom > base - (isTableOfContents ? 2 : 1) * tolerance && rect.Top > upper - height - 1 &&
            rect.Bottom < base + height;
        // Small signs at the foot of the line, such as a comma, reach below the base and count
        // nothing, neither as a character nor as a mark.
        const bool isBelowLine = rect.Top > base - height / 4 && rect.Bottom > base + 1;
        if (fillsLine)
            votes += VotesOfCutCharacter;
        else if (!isBelowLine)
            votes += VotesOfCutMark;
    }
    // When all words are doubtful, they count as one mark together, not as one each.
    return areDoubtful ? VotesOfCutMark : votes;
}

// Picks the way to rate by how much of the line goes. A line lost whole, or at least half of its
// word width, is read again and rated by quality; a smaller loss is rated character by character.
// The results of rateLines are negated because votes speak for the text here.
int rateCutLine(const CShadowLosses& losses, const CReadText& text, const CLineDocumentModelObject& line,
    const Image::IRegion& lostPart, int edge) {
    const Kst::CPtr<Image::IRegion> lineRegion = CreateRegion(line.GetRect());
    if (lostPart.ContainsRect(line.GetRect()))
        return -rateLines(losses, text, *lineRegion);
    CWords lost;
    CWords kept;
    int lostWidth = 0;
    int keptWidth = 0;
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments()) {
        // A word that the lost part only touches counts as lost with its full width.
        const bool isLost = lostPart.IntersectsRect(word->GetRect());
        (isLost ? lost : kept).push_back(word.Ptr());
        (isLost ? lostWidth : keptWidth) += word->GetRect().Width();
    }
    if (lostWidth < keptWidth)
        return rateLostCharacters(line, lost, kept, edge, text.IsTableOfContents);
    lineRegion->Intersect(lostPart);
    return -rateLines(losses, text, *lineRegion);
}

// Rates one half of what is lost. All places are on the page that is read.
int rateHalf(const CShadowLosses& losses, const CReadText& text, const CExtractedLines& lines,
    const Image::IRegion& lostPart, int edge) {
    // Summed in 64 bits, since the areas in pixels are multiplied before they are divided.
    long long noise = 0;
    for (const Kst::CPtr<CWordFragment>& fragment : lines.Fragments) {
        if (lostPart.IntersectsRect(fragment->GetRect()))
            noise += fragment->GetRect().Area();
    }
    // With a text height of 20 pixels, 1000 pixels of noise give -7000 / 400 = -17 votes.
    int votes = static_cast<int>(-VotesOfCutNoise * noise / (losses.TextHeight * losses.TextHeight));
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines.Lines) {
        if (lostPart.IntersectsRect(line->GetRect()))
            votes += rateCutLine(losses, text, *line, lostPart, edge);
    }
    // Only the lower end is bounded: noise in one half cannot take more than 31 votes, while lost
    // characters add up freely.
    return std::max(votes, -MaxVotes);
}

// Rates what the text loses before the beginnings and behind the ends of its lines. Votes speak for the text.
int rateHalves(
    const CShadowLosses& losses, const CReadText& text, const CFoundTextBlock& block, const Image::IRegion& lostPart) {
    if (text.Page == nullptr)
        return -VotesOfUnreadHalves;
    // For level text the halves span only the rows that are kept. The rows above and below belong
    // to the strips in rateCutText, so that no loss counts twice.
    const CSRect content = losses.ContentRect;
    const CSRect kept = losses.GetKeptRect();
    const int middle = text.IsTurned ? (content.Top + content.Bottom) / 2 : (content.Left + content.Right) / 2;
    const CSRect halves[] = {text.IsTurned ? CSRect(kept.Left, content.Top, kept.Right, middle)
                                           : CSRect(content.Left, kept.Top, middle, kept.Bottom),
        text.IsTurned ? CSRect(kept.Left, middle, kept.Right, content.Bottom)
                      : CSRect(middle, kept.Top, content.Right, kept.Bottom)};
    int votes = 0;
    for (const CSRect& half : halves) {
        if (!lostPart.IntersectsRect(half))
            continue;
        // Lines are extracted from the whole block, not from the lost half, so that rateCutLine
        // can compare what a line loses with what it keeps.
        const CExtractedLines lines =
            extractLines(losses, text, *convertToReadPage(losses, text, *block.GetRegion()), text.IsTurned);
        const Kst::CPtr<const Image::IRegion> lostHalf =
            convertToReadPage(losses, text, *IntersectRegions(lostPart, *CreateRegion(half)));
        const Kst::CRect rect = lostHalf->GetBoundingRect();
        // Gives the side of the lost half that faces the cut: the right one for the first half,
        // the left one for the second. The test compares addresses, so the loop variable has to
        // stay a reference.
        votes += rateHalf(losses, text, lines, *lostHalf, &half == halves ? rect.Right : rect.Left);
    }
    return votes;
}

// Rates the rules in the lost part. Those that run through the cut are rather the edge of a sheet than part of the
// text.
int rateRules(const CShadowLosses& losses, const CSeparators& rules, const Image::IRegion& block) {
    int votes = 0;
    for (const CSeparatorVariant& rule : rules) {
        const CSRect& rect = rule.GetRect();
        if (block.ContainsRect(rect)) {
            // Gives at most 1 vote, and only from about 64 points of length on. A rule that leaves
            // the block gets 1 for each 12 points or so inside it, up to 7.
            votes += std::min(GetSizeAlong(rect, rule.IsVertical()) / losses.ConvertPoints(4), MaxVotes) / 16;
        } else {
            const CSRect common(IntersectRegions(*CreateRegion(rect), block)->GetBoundingRect());
            votes += std::min(GetSizeAlong(common, rule.IsVertical()) / losses.ConvertPoints(3), MaxVotes) / 4;
        }
    }
    return votes;
}

// Adds up votes for the loss: rules and lost strips as they come, the halves with their sign
// turned.
int rateCutText(const CShadowLosses& losses, const CFoundTextBlock& block, const Image::IRegion& lostPart,
    const CSeparators& rules) {
    CReadText text = getReadText(losses, block.GetInverted() == 1, IsVerticalText(block));
    text.IsTableOfContents = block.GetKind() == FTK_TableOfContents;
    int votes = rateRules(losses, rules, *block.GetRegion()) - rateHalves(losses, text, block, lostPart);
    const CSRect& content = losses.ContentRect;
    const CSRect kept = losses.GetKeptRect();
    for (const CSRect& strip : {CSRect(content.Left, content.Top, content.Right, kept.Top),
             CSRect(content.Left, kept.Bottom, content.Right, content.Bottom)}) {
        if (lostPart.IntersectsRect(strip))
            votes += RateLostLines(
                losses, *IntersectRegions(lostPart, *CreateRegion(strip)), text.IsInverted, text.IsTurned);
    }
    return votes;
}

// Whether the thickness of the rule lies within a split of its direction, give or take 2 pixels on
// each side, and the split covers more than three quarters of the rule. The share is of the rule,
// so a short rule on a long split qualifies.
bool runsAlongSplit(const CSeparatorVariant& rule, const CFoundTableBlock& table) {
    const bool isVertical = rule.IsVertical();
    const CShortInterval thickness = GetExtentAcross(rule.GetRect(), isVertical);
    const CShortInterval length = GetExtentAlong(rule.GetRect(), isVertical);
    const int count = isVertical ? table.GetVertSplitsCount() : table.GetHorzSplitsCount();
    for (int i = 0; i < count; i++) {
        const CSRect& split = (isVertical ? table.GetVertSplit(i) : table.GetHorzSplit(i))->GetRect();
        const CShortInterval band = GetExtentAcross(split, isVertical);
        if (band.Begin <= thickness.Begin + 2 && thickness.End - 2 <= band.End &&
            GetCommonLength(GetExtentAlong(split, isVertical), length) > 3 * length.Length() / 4)
            return true;
    }
    return false;
}

// The outlines are united before the test, so a table that several objects cover only together
// counts as detected. Without any detection result the answer is false.
bool isDetectedObject(const CSRect& rect, const Scrivo::IPageObjects& page) {
    const Image::IDetectedObjects* const objects = page.GetDetectedObjects();
    if (objects == nullptr)
        return false;
    const Kst::CPtr<Image::IRegion> region = CreateRegion();
    for (const Kst::CPtr<Image::IDetectedObject>& object : objects->GetObjects()) {
        const Kst::CPtr<Image::IRegion> outline = CreateRegion();
        outline->SetPolygon(object->GetOutline().GetPoints());
        region->Unite(*outline);
    }
    page.ConvertRegionFromImage(*region);
    page.ConvertRegionFromImageFinish(*region);
    return region->ContainsRect(rect);
}

int rateCutTable(const CShadowLosses& losses, const CFoundTableBlock& table, const Image::IRegion& lostPart,
    const CSeparators& rules) {
    Scrivo::IPageObjects* const page = losses.Context.GetPageObjects();
    const auto splitRulesCount =
        std::ranges::count_if(rules, [&table](const CSeparatorVariant& rule) { return runsAlongSplit(rule, table); });
    // In a detected table free fragments are not held against it. Each black or dotted rule on a
    // split then gives 31 votes against the loss.
    return rateLines(losses, {page}, lostPart, !isDetectedObject(table.GetRect(), *page)) -
        VotesOfRuleOnSplit * static_cast<int>(splitRulesCount);
}

// Collects the black rules and then the dotted ones.
CSeparators collectRules(const IExtractedObjects& objects, const Image::IRegion& region, bool areBlack) {
    // The bounding rectangle also takes in places outside a region that is not rectangular, so
    // what is found there is filtered against the region itself. Black rules are tested by their
    // own shape, dotted ones by their rectangle.
    const CSRect rect(region.GetBoundingRect());
    CSeparators found;
    for (const bool areVertical : {false, true})
        CollectSeparatorVariants(objects, rect, areVertical, {areBlack ? SK_Black : SK_Dotted}, found);
    CSeparators rules;
    for (const CSeparatorVariant& rule : found) {
        if (areBlack ? DoesObjectIntersectRegion(*rule.GetBlackSeparator(), region)
                     : region.IntersectsRect(rule.GetRect()))
            rules.Add(rule);
    }
    return rules;
}

}

bool IsVerticalText(const CFoundTextBlock& block) {
    return block.IsVertical() ||
        (block.GetTextOrientation() != nullptr &&
            block.GetTextOrientation()->GetTextDirection() == Scrivo::WM_Vertical);
}

// Works on a region of the context's page and converts it only after it is certain that there is a
// page to read.
int RateLostLines(const CShadowLosses& losses, const Image::IRegion& region, bool isInverted, bool isVertical) {
    const CReadText text = getReadText(losses, isInverted, isVertical);
    return text.Page == nullptr ? VotesOfUnreadVerticalText
                                : rateLines(losses, text, *convertToReadPage(losses, text, region));
}

// Pictures are handled before the test of the page border, so they are rated even if they touch
// it, while other blocks there get 0. Whatever is no picture, chart or table is cast to a text
// block, so a new block type needs its own branch above that.
int RateCutBlock(const CShadowLosses& losses, const CFoundBlock& block, const Image::IRegion& lostPart) {
    if (block.GetType() == FBT_HandwrittenMark || block.GetType() == FBT_Checkmark)
        return 0;
    if (block.GetType() == FBT_Picture)
        return RateLostPicture(losses, Kst::ClassCast<const CFoundPictureBlock>(&block), lostPart);
    if (losses.TouchesPageBorder(block.GetRect()))
        return 0;

    const IExtractedObjects& objects = *losses.Context.GetPageObjects()->GetExtractedObjects();
    CSeparators rules = collectRules(objects, lostPart, true);
    if (block.GetType() == FBT_Chart) {
        const int vertical =
            static_cast<int>(std::ranges::count_if(rules, [](const auto& rule) { return rule.IsVertical(); }));
        // Axes and grids have rules in both directions. Three vertical and five horizontal ones
        // give -3; with one direction only there is 1 vote for the loss. Dotted rules are added
        // later and do not count here.
        const int crossings = std::min(vertical, rules.Size() - vertical);
        return crossings == 0 ? 1 : -crossings;
    }
    rules.Append(collectRules(objects, lostPart, false));
    return block.GetType() == FBT_Table
        ? rateCutTable(losses, Kst::ClassCast<const CFoundTableBlock>(&block), lostPart, rules)
        : rateCutText(losses, Kst::ClassCast<const CFoundTextBlock>(&block), lostPart, rules);
}

}

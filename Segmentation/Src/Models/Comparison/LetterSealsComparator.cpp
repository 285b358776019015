/*
 * Votes for or against a business letter with seals when the other instance has no such letter.
 * CFindings first collects from the other instance whatever could explain a seal: pictures,
 * handwriting, drop caps, good lines and tables. rateLetter then passes over the seals that a
 * picture or a handwritten mark holds, and rateSeal weighs the others by how free their place is.
 * If each seal is explained, the incuts of the other instance count against the letter instead.
 * Pictures that hold seals together with other content are subtracted last.
 */
#include "Models/Comparison/LetterSealsComparator.h"

#include "FoundLayout/FoundPictureBlock.h"
#include "Models/BusinessDocuments/BusinessLetterDocumentModelInstance.h"
#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Framework/ModelInstances.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CLetter = CBusinessLetterDocumentModelInstance;
using CTextColumn = CTextColumnDocumentModelObject;

const CQuality MaxDoubtfulLineQuality = 682;
constexpr int MaxVotesOfSeals = 32;
constexpr int MaxVotesOfIncuts = 22;

// What costs a letter its seal.
constexpr int VotesOfLine = 20;
constexpr int VotesOfDropCap = 10;
constexpr int VotesOfTable = 16;

// What a seal is worth where the other instance has nothing, less the last.
constexpr int VotesOfFreePlace = 52;
constexpr int VotesOfPlaceAtPicture = 36;
constexpr int VotesOfFreeArea = 32;
constexpr int VotesOfDoubt = 20;

// What the other instance has found, as far as it could explain a seal.
struct CFindings {
    // United into one region, so overlapping pictures are counted once and a seal may be held by
    // several pictures together.
    Kst::CPtr<Image::IRegion> Pictures = CreateRegion(); // and charts
    Kst::CArray<Kst::CPtr<const Image::IRegion>> Handwriting;
    Kst::CArray<CSRect> DropCaps;
    // Plain pointers into the other instance, which must outlive the findings.
    Kst::CArray<const CLineDocumentModelObject*> Lines;
    Kst::CArray<CSRect> Tables;

    explicit CFindings(const CInstance& instance);

    long long CalculateOccupiedArea(const CSRect& rect) const;

private:
    void addColumn(const CTextColumn& column);
    void addColumns(const CInstance& instance);
    void addIncuts(const Kst::CArray<CIncutEntry>& incuts);
};

// Looks at the instance itself and then down the chain of inner instances, so a form inside a
// wrapper is found too.
bool isKeyValuePage(const CInstance* instance) {
    for (; instance != nullptr; instance = instance->GetInnerInstance()) {
        if (instance->GetModel() == DM_KeyValueModel)
            return true;
    }
    return false;
}

CFindings::CFindings(const CInstance& instance) {
    // On a page of keys and values the tables are left out: they neither cost a seal votes nor
    // take up area.
    const bool hasTables = !isKeyValuePage(&instance);
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(instance)) {
        if (block->GetType() == FBT_Picture || block->GetType() == FBT_Chart)
            Pictures->Unite(*block->GetRegion());
        else if (block->GetType() == FBT_HandwrittenMark)
            Handwriting.Add(block->GetRegion());
        else if (block->GetType() == FBT_Table && hasTables)
            Tables.Add(block->GetRect());
    }
    addColumns(instance);
}

// Descends until it meets columns. The first matching case wins, so a wrapper of none of these
// kinds is passed through to its inner instance, and a compound page is split into its areas.
// Incuts and the main part beside margins are searched in the same way, however deep they are
// nested.
void CFindings::addColumns(const CInstance& instance) {
    if (const auto* const column = Kst::TryCast<const CSingleColumnDocumentModelInstance>(&instance)) {
        addColumn(column->GetTextColumn());
        addIncuts(column->GetIncuts());
    } else if (const auto* const columns = Kst::TryCast<const CMultyColumnDocumentModelInstance>(&instance)) {
        for (const Kst::CPtr<CTextColumn>& textColumn : columns->GetColumns())
            addColumn(*textColumn);
        addIncuts(columns->GetIncuts());
    } else if (const auto* const marginText = Kst::TryCast<const CMarginTextDocumentModelInstance>(&instance)) {
        for (const CTextColumn* margin : {marginText->GetLeftColumn(), marginText->GetRightColumn()}) {
            if (margin != nullptr)
                addColumn(*margin);
        }
        addColumns(marginText->GetMainInstance());
    } else if (instance.GetModel() == DM_CompoundPageModel) {
        Kst::CArray<const CInstance*> areas;
        instance.CollectWrappedInstances(areas);
        for (const CInstance* area : areas)
            addColumns(*area);
    } else if (instance.GetInnerInstance() != nullptr) {
        addColumns(*instance.GetInnerInstance());
    }
}

void CFindings::addIncuts(const Kst::CArray<CIncutEntry>& incuts) {
    for (const CIncutEntry& incut : incuts) {
        if (incut.Instance != nullptr)
            addColumns(*incut.Instance);
    }
}

void CFindings::addColumn(const CTextColumn& column) {
    // Lines must be wider than four tenths of the column, 400 of 1000 pixels, so short scraps such
    // as the words within a seal don't count as lines. Drop caps are taken whatever the width of
    // their lines.
    const int minWidth = 4 * column.GetRect().Width() / 10;
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        if (object->GetType() != MOT_Paragraph)
            continue;
        const auto& paragraph = Kst::ClassCast<const CParagraphDocumentModelObject>(object);
        if (paragraph.GetDropCap() != nullptr)
            DropCaps.Add(paragraph.GetDropCap()->GetRect());
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph.GetLines()) {
            if (line->GetRect().Width() > minWidth && line->GetQuality() > MaxDoubtfulLineQuality)
                Lines.Add(line.Ptr());
        }
    }
}

// Findings of different kinds may overlap and are then added twice, so the sum can exceed the
// rectangle; the caller limits the free area at zero.
long long CFindings::CalculateOccupiedArea(const CSRect& rect) const {
    long long area = Pictures->GetPixelCountInRect(rect);
    for (const CSRect& dropCap : DropCaps)
        area += IntersectRects(dropCap, rect).Area();
    for (const CLineDocumentModelObject* line : Lines)
        area += IntersectRects(line->GetRect(), rect).Area();
    for (const CSRect& table : Tables)
        area += IntersectRects(table, rect).Area();
    for (const Kst::CPtr<const Image::IRegion>& mark : Handwriting)
        area += mark->GetPixelCountInRect(rect);
    return area;
}

// Whether the rectangle lies in the band of one line. If not, `coveredArea` is what the bands cover of it.
bool isInLine(const CFindings& findings, const CSRect& rect, long long& coveredArea) {
    coveredArea = 0;
    for (const CLineDocumentModelObject* line : findings.Lines) {
        // The band reaches half a text height above and below the line: for a height of 20, a line
        // from 100 to 120 covers 90 to 130. Bands of close lines overlap, and `coveredArea` then
        // counts the common part twice.
        const CSRect band = InflatedRect(line->GetRect(), 1, line->GetKernelHeight() / 2);
        if (band.IncludesRect(rect))
            return true;
        coveredArea += IntersectRects(band, rect).Area();
    }
    return false;
}

// The first match decides: a seal within a line, around a drop cap or within a table gets a fixed
// loss, and its free area isn't looked at.
int rateSeal(const CFindings& findings, const CSRect& rect) {
    long long coveredArea = 0;
    if (isInLine(findings, rect, coveredArea))
        return -VotesOfLine;
    // The reverse of the other two tests: here the seal encloses the finding.
    if (std::ranges::any_of(findings.DropCaps, [&rect](const CSRect& dropCap) { return rect.IncludesRect(dropCap); }))
        return -VotesOfDropCap;
    // The table is taken by value because it is widened by a pixel, which lets a seal on its very
    // border still count as inside.
    if (std::ranges::any_of(findings.Tables, [&rect](CSRect table) {
            table.InflateRect(1, 1);
            return table.IncludesRect(rect);
        }))
        return -VotesOfTable;
    // Guards the divisions below, as a tiny seal may have no area left after its margin is cut
    // off.
    const long long area = std::max(rect.Area(), 1LL);
    const CQuality freeQuality(std::max(area - coveredArea, 0LL), area);
    const long long freeArea = std::max(rect.Area() - findings.CalculateOccupiedArea(rect), 0LL);
    // Lines count in both terms, first with their bands and then with their own rectangles. With
    // 250 of 1000 pixels occupied, the second term gives 32 * 750 / 1000 = 24. The doubt comes off
    // at the end, so a seal in a crowded place can cost votes.
    return ToVotes(freeQuality, findings.Pictures->IntersectsRect(rect) ? VotesOfPlaceAtPicture : VotesOfFreePlace) +
        static_cast<int>(VotesOfFreeArea * freeArea / area) - VotesOfDoubt;
}

// Rates the incuts of a column that could hold lines of text.
int rateIncuts(const CInstance& instance) {
    const auto* const column = FindModelInstance<CSingleColumnDocumentModelInstance>(&instance);
    // Without a known height and distance of lines, the incuts can't be measured in lines.
    if (column == nullptr || column->GetKernelHeight() == -1 || column->GetInterlineDistance() == -1)
        return 0;
    const int lineStep = column->GetKernelHeight() + column->GetInterlineDistance();
    int votes = 0;
    // Both divisions round down. At a step of 32, an incut 200 high holds 6 lines and gives 4
    // votes, while one of a single line gives none.
    for (const CIncutEntry& incut : column->GetIncuts())
        votes += lineStep == 0 ? 0 : 2 * (incut.Incut.GetRect().Height() / lineStep) / 3;
    return std::min(votes, MaxVotesOfIncuts);
}

// Rates the pictures that hold seals and something else besides.
int ratePicturesAroundSeals(const CLetter& letter, const CInstance& other) {
    int votes = 0;
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(other, FBT_Picture)) {
        if (!Kst::ClassCast<const CFoundPictureBlock>(block).HasSecondFlag())
            continue;
        const Image::IRegion& picture = *block->GetRegion();
        const long long area = picture.GetArea();
        long long rest = area;
        bool isCut = false;
        for (const Kst::CPtr<CSealSignatureDocumentModelObject>& seal : letter.GetLetter().Seals) {
            // Only seals that lie wholly in the picture are taken off its area. One that the
            // picture cuts through rules the picture out.
            if (picture.ContainsRegion(*seal->GetRegion()))
                rest -= seal->GetRegion()->GetArea();
            else
                isCut = isCut || picture.Intersects(*seal->GetRegion());
        }
        // The rest is smaller than the area only if some seal was taken off, so the area can't be
        // zero here. Seals of 2500 in a picture of 10000 give 32 * 7500 / 10000 = 24 votes.
        if (!isCut && rest < area)
            votes += static_cast<int>(VotesOfFreeArea * std::max(rest, 0LL) / area);
    }
    return votes;
}

int rateLetter(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const auto* const letter = FindModelInstance<CLetter>(&instance);
    // A letter on both sides gives 0 for each, so this rate speaks only where one side alone has a
    // letter.
    if (letter == nullptr || letter->GetLetter().Seals.IsEmpty() || FindModelInstance<CLetter>(&other) != nullptr)
        return 0;
    const CFindings findings(other);
    const int margin = ToPixels(context, 1);
    int votes = 0;
    bool isAnyUnexplained = false;
    for (const Kst::CPtr<CSealSignatureDocumentModelObject>& seal : letter->GetLetter().Seals) {
        CSRect rect = seal->GetRect();
        // The margin lets a picture or mark hold a seal that sticks out of it slightly.
        rect.DeflateRect(margin);
        const auto holds = [&rect](const auto& region) { return region->ContainsRect(rect); };
        if (holds(findings.Pictures) || std::ranges::any_of(findings.Handwriting, holds))
            continue;
        isAnyUnexplained = true;
        votes += rateSeal(findings, rect);
    }
    // The limit applies to the sum over all seals: losses of 20 and 16 end at -32, not -36. The
    // pictures are subtracted after it, so the result may still fall below -32.
    votes = isAnyUnexplained ? std::clamp(votes, -MaxVotesOfSeals, MaxVotesOfSeals) : -rateIncuts(other);
    return votes - ratePicturesAroundSeals(*letter, other);
}

}

int CompareBusinessLetterWithIncut(const CInstancesComparison& comparison) {
    return CompareRates<rateLetter>(comparison);
}

}

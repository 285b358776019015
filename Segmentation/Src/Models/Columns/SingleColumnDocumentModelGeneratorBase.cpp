/*
 * Turns a text column and its candidate incuts into one rated instance. Each incut is analysed as
 * an area of its own, and those without a good reading are dropped. The column is then rated by
 * the size and quality of the incuts that remain, by its content and alignment, and by how well it
 * covers the text around it. Apart from the alignment bonus the ratings are multiplied, so one bad
 * factor is enough to spoil the column. A separate check tells whether what touches an irregular
 * area also fits into it.
 */
#include "Models/Columns/SingleColumnDocumentModelGeneratorBase.h"

#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Wrappers/InvertedLayoutDocumentModelGenerator.h"
#include <algorithm>
#include <AnalysisCallback.h>
#include <AnalysisParams.h>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <MixinOptionGuard.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <Region.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

// A single-column reading is among the models, so an incut can itself be a column with incuts.
constexpr unsigned IncutModels = GetModelsMask(DM_InvertedModel, DM_SingleColumnModel, DM_ExhaustiveSingleColumnModel,
    DM_MultyColumnModel, DM_OnePictureModel, DM_EmptyPageModel, DM_EmergencyModel);
// Given to the incut's generator as a threshold and tested again on each instance it returns.
const CQuality MinIncutQuality = 256;
// A column at or below this gets no alignment bonus, however regular its text is.
const CQuality MinQualityForBonus = 256;

// By how much a column is surer when its text is aligned so.
const CQuality LeftOrRightBonus = 128;
const CQuality JustifiedBonus = 256;
const CQuality CentreBonus = 85;

// What a column without a predominant alignment is worth.
const CQuality NoRegularTextQuality = 896;
const CQuality SingleLineQuality = 805;
const CQuality MixedTextQuality = 672;

// Sides of a good incut: about this many kernel heights of the column, and at most this share of the column.
constexpr int MinSideToKernel = -16;
constexpr int GoodSideToKernel = 4;

// Has the bit of each alignment set except that of PA_Justified; selects text lines by the
// alignment of their paragraph.
constexpr unsigned NotJustified = ~(1u << PA_Justified);

bool isRegularParagraph(const Kst::CPtr<CDocumentModelObject>& object) {
    return object->GetType() == MOT_Paragraph &&
        static_cast<const CParagraphDocumentModelObject*>(object.Ptr())->GetKind() == PK_Regular;
}

bool hasRegularParagraph(const CTextColumnDocumentModelObject& column) {
    return std::ranges::any_of(column.GetObjects(), isRegularParagraph);
}

// Gives WorstQuality, which stands for no bonus, when the column has no regular paragraph or no
// predominant alignment. The paragraph is tested first, so an alignment that comes from other
// objects alone earns nothing.
CQuality getAlignmentBonus(const CTextColumnDocumentModelObject& column) {
    if (!hasRegularParagraph(column))
        return CQuality::WorstQuality;
    switch (column.GetPredominantAlignment()) {
    case PA_None:
        return CQuality::WorstQuality;
    case PA_Left:
    case PA_Right:
        return LeftOrRightBonus;
    case PA_Justified:
        return JustifiedBonus;
    case PA_Centre:
        return CentreBonus;
    }
    Kst::GenerateInternalError(std::source_location::current());
}

// Multiplies the ratings of both sides of each incut, so several doubtful incuts lower the result
// more than one does. Without incuts it stays at BestQuality.
CQuality calculateIncutsSizeQuality(
    const CTextColumnDocumentModelObject& column, const Kst::CArray<CIncutEntry>& entries) {
    const int kernelHeight = column.GetKernelHeight();
    CQuality quality = CQuality::BestQuality;
    // A height of -1 means that the column has no kernel height, which leaves no measure for the
    // sides.
    if (kernelHeight == -1)
        return quality;
    // With a kernel height of 10 and a column 500 wide, the width of an incut is rated on a rising
    // ramp from -160 to 40 and a falling one from 400 to 1000. As the rising ramp starts far below
    // zero, a very thin incut is marked down but not ruled out.
    const auto lowerForSide = [&](int side, int columnSide) {
        quality = quality * RisingQuality(side, {MinSideToKernel * kernelHeight, GoodSideToKernel * kernelHeight}) *
            FallingQuality(side, {4 * columnSide / 5, 2 * columnSide});
    };
    for (const CIncutEntry& entry : entries) {
        // Measures the region that the incut's reading takes up, which can differ from the
        // rectangle of the candidate.
        const Kst::CRect rect = entry.Instance->GetRegion().GetBoundingRect();
        lowerForSide(rect.Width(), column.GetRect().Width());
        lowerForSide(rect.Height(), column.GetRect().Height());
    }
    return quality;
}

// Weighs the column and its incuts by area: a column of 90000 pixels counts nine times as much as
// an incut of 10000. The column enters with its bounding rectangle, an incut with the area it was
// analysed in.
CQuality calculateIncutsAreaQuality(
    const CTextColumnDocumentModelObject& column, const Kst::CArray<CIncutEntry>& entries) {
    Kst::CArray<CQualityPerPiece> pieces{{column.GetQuality(), column.GetRect().Area()}};
    for (const CIncutEntry& entry : entries)
        pieces.Add({entry.Instance->GetRawQuality(), entry.Instance->GetAnalysedArea()->GetArea()});
    return CQuality::CombineQualities(pieces);
}

// The cases go from the surest to the least sure: a predominant alignment or nothing but pictorial
// objects, then no regular paragraph, then one regular line alone, then everything else.
CQuality calculateContentQuality(const CTextColumnDocumentModelObject& column) {
    const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects = column.GetObjects();
    const auto isPictorial = [](const Kst::CPtr<CDocumentModelObject>& object) {
        return object->GetType() == MOT_Picture || object->GetType() == MOT_Screenshot ||
            object->GetType() == MOT_Chart;
    };
    if (column.GetPredominantAlignment() != PA_None || std::ranges::all_of(objects, isPictorial))
        return CQuality::BestQuality;
    if (!hasRegularParagraph(column))
        return NoRegularTextQuality;
    // Both counts are needed: one line beside a picture makes two objects and is rated as mixed
    // text.
    const bool isSingleLine = objects.Size() == 1 && column.GetRegularLinesCount() == 1;
    return isSingleLine ? SingleLineQuality : MixedTextQuality;
}

}

Kst::CPtr<CDocumentModelInstance> CSingleColumnDocumentModelGeneratorBase::CreateInstance(
    CTextColumnDocumentModelObject* column, const CIncuts& incuts, bool isAlignmentBonusUsed) const {
    Kst::Check(column != nullptr);
    // Keeps the candidates whose reading succeeded. It grows in step with the entries, so a
    // dropped incut neither counts in the column's rating nor has its place taken out of the area
    // to be covered.
    CIncuts acceptedIncuts;
    CIncutEntries entries;
    for (const CTextColumnIncut& incut : incuts) {
        if (const Kst::CPtr<CDocumentModelInstance> instance = createIncutInstance(incut)) {
            acceptedIncuts.Add(incut);
            entries.Add({incut, instance});
        }
    }

    // Both factors equal BestQuality or the column's own quality when no incut was accepted.
    CQuality quality = calculateIncutsSizeQuality(*column, entries) * calculateIncutsAreaQuality(*column, entries);
    // The bonus comes before the column's rating is multiplied in, so a clear alignment cannot
    // make up for lost text or crossing separators.
    if (isAlignmentBonusUsed && quality > MinQualityForBonus)
        quality = quality | getAlignmentBonus(*column);
    quality = calculateColumnQuality(*column, acceptedIncuts) * quality;
    const CDocumentModelContext& context = GetContext();
    return new CSingleColumnDocumentModelInstance(context, column, entries, quality);
}

// Reads the incut. Incuts inside of it are found, but not those inside these.
Kst::CPtr<CDocumentModelInstance> CSingleColumnDocumentModelGeneratorBase::createIncutInstance(
    const CTextColumnIncut& incut) const {
    // A copy, so the area, models and flags set below hold for this incut alone.
    CDocumentModelContext context = GetContext();
    const CMixinOptionGuard guard(context.GetPageObjects()->GetExtractedObjects(), 0);
    const Kst::CPtr<Image::IRegion> region = createIncutRegion(incut);
    if (region->IsEmpty())
        return nullptr;
    // An incut must be a real part of the area. One equal to the whole area would have the same
    // area analysed again inside itself.
    Kst::Check(!region->Equals(*context.GetAnalysedArea()) && context.GetAnalysedArea()->ContainsRegion(*region));

    context.SetAnalysedArea(region.Ptr());
    // A single object is read as a picture and nothing else.
    context.SetRequestedModels(incut.IsSingleObject() ? GetModelsMask(DM_OnePictureModel) : IncutModels);
    // This test must come before the flag is added below. An incut of the page gets AF_IsIncut
    // alone; an incut inside that one finds the flag already set and gets AF_ProhibitIncuts too,
    // which ends the nesting.
    if (context.HasAnalysisFlag(AF_IsIncut))
        context.AddAnalysisFlags(AF_ProhibitIncuts);
    context.AddAnalysisFlags(AF_IsIncut);

    const Kst::CPtr<COrDocumentModelGenerator> generator =
        MakeLayoutGenerator(incut.KeepsOwnEdge(), context.GetRxycPage());
    generator->EnsurePrepared(context);
    // Takes the first instance that is good enough and does not compare it with later ones. When
    // the generator runs out, the null result makes CreateInstance drop the incut.
    while (const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(MinIncutQuality)) {
        if (instance->GetQuality() >= MinIncutQuality)
            return instance;
    }
    return nullptr;
}

// Creates the region of the incut. One at an edge of the column reaches to the edge of the area.
Kst::CPtr<Image::IRegion> CSingleColumnDocumentModelGeneratorBase::createIncutRegion(
    const CTextColumnIncut& incut) const {
    const CSRect& areaRect = GetContext().GetAnalysedAreaRect();
    CSRect rect = incut.GetRect();
    // On a digital page the object's own rectangle is used as it is and is not stretched to the
    // edge of the area.
    if (GetContext().IsDigitalPage() && incut.HasObject()) {
        Kst::Check(incut.IsSingleObject());
        rect = incut.GetObject()->GetRect();
    } else if (!incut.KeepsOwnEdge()) {
        // An incut that is both left and right is widened on both sides.
        if (incut.IsLeft())
            rect.Left = areaRect.Left;
        if (incut.IsRight())
            rect.Right = areaRect.Right;
    }
    // Works on a copy, as intersecting changes the region. The result keeps the outline of an
    // irregular area and may be empty, which the caller tests for.
    Kst::CPtr<Image::IRegion> region = GetContext().GetAnalysedArea()->Copy();
    region->IntersectRect(rect);
    if (incut.HasOwnRegion())
        region->Intersect(*incut.GetRegion());
    return region;
}

// Adds up the heights for each side and returns the larger sum: incuts of 100 and 50 on the left
// and one of 120 on the right give 150. An incut on both sides counts as left.
int CSingleColumnDocumentModelGeneratorBase::CalculateSideIncutsHeight(const CIncuts& incuts) {
    int leftHeight = 0;
    int rightHeight = 0;
    for (const CTextColumnIncut& incut : incuts) {
        // Incuts from separator boxes may stand at neither side, so they are skipped before the
        // check.
        if (incut.IsFromSeparatorBox())
            continue;
        Kst::Check(incut.IsLeft() || incut.IsRight());
        (incut.IsLeft() ? leftHeight : rightHeight) += incut.GetRect().Height();
    }
    return std::max(leftHeight, rightHeight);
}

CQuality CSingleColumnDocumentModelGeneratorBase::calculateColumnQuality(
    CTextColumnDocumentModelObject& column, const CIncuts& incuts) const {
    const int height = column.GetRect().Height();
    // Side incuts cost nothing up to half the column's height. In a column 1000 high, 500 is still
    // free, and the rating falls to its worst at 1000.
    CQuality quality =
        calculateContentQuality(column) * FallingQuality(CalculateSideIncutsHeight(incuts), {height / 2, height});

    const CDocumentModelContext& context = GetContext();
    const CTextColumnQualityCalculator calculator(context.GetPageObjects(), context.HasAnalysisFlag(AF_RotatedImage));
    const CLineObjects lines = column.GetTextLines();
    // The later ones take long: a hopeless column is not looked at any further.
    const auto lower = [&quality](const auto& calculate) {
        if (quality > CQuality::WorstQuality)
            quality = quality * calculate();
    };
    lower([&] { return calculator.CalculateColumnSeparatorsQuality(lines, column); });
    lower([&] { return calculateTextCoverageQuality(calculator, column, incuts); });
    lower([&] { return calculator.CalculateInterlineGapsQuality(column); });
    lower([&] {
        const TLanguageKind languageKind = context.GetPageObjects()->GetPageInfo()->GetLanguageKind();
        const bool isSpread = HasPhraseSpaces(languageKind);
        return calculator.CalculateLinesGapsQuality(isSpread ? column.GetTextLines(NotJustified) : lines, column);
    });
    lower([&] { return calculator.CalculatePicturesAdjacencyQuality(column); });
    return quality;
}

CQuality CSingleColumnDocumentModelGeneratorBase::calculateTextCoverageQuality(
    const CTextColumnQualityCalculator& calculator, CTextColumnDocumentModelObject& column,
    const CIncuts& incuts) const {
    const CDocumentModelContext& context = GetContext();
    // Takes the incuts out of the area first; otherwise their text would count as lost by the
    // column.
    const Kst::CPtr<Image::IRegion> area = context.GetAnalysedArea()->Copy();
    for (const CTextColumnIncut& incut : incuts)
        area->SubtractRect(incut.GetRect());

    IExtractedObjects* const extractedObjects = context.GetPageObjects()->GetExtractedObjects();
    const Kst::CPtr<Image::IRegion> columnsRegion = calculator.CreateColumnsRegion(column.GetTextLines(), {&column});
    int kernelHeight = column.GetKernelHeight();
    // The calculations below need a usable height, so a column without one gets a default that
    // depends on the resolution.
    if (kernelHeight == -1)
        kernelHeight = CTextColumnQualityCalculator::GetDefaultKernelHeight(extractedObjects->GetResolution());

    // Holds from here to the return, so it covers both the search for boxes and the rating of
    // them.
    const CMixinOptionGuard guard(extractedObjects, 0);
    Kst::CArray<CSeparatorsBox> boxes;
    context.GetRxycPage()->GetSeparatorsBoxes(*area, SBK_Loose, false, boxes);
    return calculator.CalculateLostTextQuality(*area, *columnsRegion, kernelHeight, true) *
        calculator.CalculateSeparatorsBoxesQuality(*area, *columnsRegion, kernelHeight, boxes);
}

bool CSingleColumnDocumentModelGeneratorBase::IsContentInsideAnalysedArea() const {
    const Image::IRegion& area = *GetContext().GetAnalysedArea();
    // What follows is for areas of irregular outline; a rectangular one is accepted without
    // looking at its content.
    if (area.IsRectangular())
        return true;
    const CSRect& areaRect = GetContext().GetAnalysedAreaRect();
    const IExtractedObjects& extractedObjects = *GetContext().GetPageObjects()->GetExtractedObjects();
    // Half a point, but at least one pixel: about 2 pixels at 300 dpi. Components smaller than
    // this in both directions are ignored as specks.
    const int minSize = std::max(1, ConvertPointsToPixels(1, extractedObjects.GetResolution()) / 2);

    CSRect content;
    auto components = extractedObjects.GetExtraRasterComponents().FindInRect(areaRect);
    for (const CRasterComponent* component : components) {
        // Anything that touches the area counts with its whole rectangle, so a part that sticks
        // out makes the final test fail.
        const CSRect& rect = component->GetRect();
        if (std::max(rect.Width(), rect.Height()) >= minSize && area.IntersectsRect(rect))
            content.UnionRect(rect);
    }
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(extractedObjects, areaRect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    CollectSeparatorVariantsOfSecondSet(extractedObjects, areaRect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    for (const CSeparatorVariant& separator : separators) {
        if (area.IntersectsRect(separator.GetRect()))
            content.UnionRect(separator.GetRect());
    }
    // Tests the common bounding rectangle, not each piece. In an L-shaped area, content in both
    // arms fails even if each piece lies inside, because the rectangle spans the missing corner.
    return area.ContainsRect(content);
}

}

/*
 * Decides whether an area is light text on dark ground, and lets an analysis of the inverted page
 * compete with that of the page as it is. The decision rests on how much of the area and of its
 * border the inverted zones cover, and on whether dark or light words take up more space. The
 * generator first adds a child for the inverted page, then one for the page itself unless the
 * first is enough. Instances that do not belong to this page are converted before they are handed
 * out.
 */
#include "Models/Wrappers/InvertedLayoutDocumentModelGenerator.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Models/Wrappers/InvertedDocumentModelGenerator.h"
#include <ExtractedObjects.h>
#include <ImageWrapper.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <RleRows.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality SureQuality = 768; // an instance of this quality ends the competition

// Models that make no sense on an inverted page.
constexpr unsigned NotInvertedModels = GetModelsMask(DM_InvertedModel, DM_TwoPagesModel, DM_BusinessLetterModel,
    DM_RequisitesModel, DM_LegalPreprintedModel, DM_TwoColumnsWithLineNumbersColumnBetweenModel, DM_KeyValueModel,
    DM_TwinTablesModel, DM_VexlorPageModel, DM_SignatureVerificationModel);

// How much of each side of a rectangle is covered by zones that reach it, in pixels.
struct CBorderCover {
    std::int64_t Left = 0;
    std::int64_t Top = 0;
    std::int64_t Right = 0;
    std::int64_t Bottom = 0;

    // Expects a margin in pixels. With a left side at 100 and a margin of 8, a zone that begins at
    // 107 counts for that side and one at 108 does not. A zone may count for several sides, and
    // zones that overlap count twice, so a sum can exceed the length of the side.
    void Add(const Kst::CRect& zone, const CSRect& rect, int margin) {
        if (zone.Left < rect.Left + margin)
            Left += zone.Height();
        if (zone.Top < rect.Top + margin)
            Top += zone.Width();
        if (zone.Right > rect.Right - margin)
            Right += zone.Height();
        if (zone.Bottom > rect.Bottom - margin)
            Bottom += zone.Width();
    }
};

bool isBlankRow(Image::IRLEImageReader& reader, int y, int from, int to) {
    const bool isBlank = SumBlackInRange(reader.GetRow(y), 1, from, to) == 0;
    reader.ReleaseRow(y);
    return isBlank;
}

// Moves the ends of [from, to) inward over blank rows, each by a quarter of the length at most.
bool trimBlankRows(const Image::IImage& image, short& from, short& to, int rowBegin, int rowEnd) {
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(image);
    const int quarter = (to - from) / 4;
    // For the range from 0 to 400 the start stops at 100 and the end at 300, so at least half of
    // the length is left even if all rows are blank.
    const int lastFrom = from + quarter;
    const int firstTo = to - quarter;
    const short oldFrom = from;
    const short oldTo = to;
    while (from < lastFrom && isBlankRow(*reader, from, rowBegin, rowEnd))
        from++;
    while (to > firstTo && isBlankRow(*reader, to - 1, rowBegin, rowEnd))
        to--;
    return from != oldFrom || to != oldTo;
}

bool trimBlankMargins(const IExtractedObjects& extractedObjects, CSRect& rect) {
    // Both results are stored first, as a direct || would skip the columns once rows were trimmed.
    // The columns are rows of the transposed image, and are tested only between the new top and
    // bottom.
    const bool areRowsTrimmed =
        trimBlankRows(*extractedObjects.GetRunLengthImage(), rect.Top, rect.Bottom, rect.Left, rect.Right);
    const bool areColumnsTrimmed =
        trimBlankRows(*extractedObjects.GetTransposedImage(), rect.Left, rect.Right, rect.Top, rect.Bottom);
    return areRowsTrimmed || areColumnsTrimmed;
}

bool isOnDarkGround(const Scrivo::IPageObjects& page, const Image::IRegion& area) {
    return IsSurroundedByInvertedZones(*page.GetExtractedObjects(), area, page.IsSourceImageSynthetic());
}

bool hasMostlyDarkText(const IExtractedObjects& extractedObjects, const Image::IRegion& area) {
    auto words = extractedObjects.GetWordFragments().FindInRect(CSRect(area.GetBoundingRect()));
    std::int64_t darkText = 0;
    std::int64_t lightText = 0;
    for (const CWordFragment* word : words) {
        if (word->GetQuality() > CQuality::WorstQuality)
            (word->IsInverted() ? lightText : darkText) += word->GetRect().Area();
    }
    // Words count by area, so a headline outweighs many small ones. A tie, or no rated word at
    // all, does not count as dark text.
    return darkText > lightText;
}

}

Kst::CPtr<COrDocumentModelGenerator> MakeLayoutGenerator(bool isLightOnDark, CRxycPage* rxycPage) {
    if (isLightOnDark)
        return new CInvertedLayoutDocumentModelGenerator;
    return new CLayoutDocumentModelGenerator(rxycPage);
}

CInvertedLayoutDocumentModelGenerator::CInvertedLayoutDocumentModelGenerator() : CCompetingPagesGenerator(SureQuality) {
}

void CInvertedLayoutDocumentModelGenerator::DoPrepare() {
    // The children must be in place before the base class prepares.
    if (!createInvertedChild())
        AddLayoutChild(GetModelsMask(DM_InvertedModel));
    COrDocumentModelGenerator::DoPrepare();
}

// Answers whether the inverted page is all that has to be analysed.
bool CInvertedLayoutDocumentModelGenerator::createInvertedChild() {
    if (!GetContext().IsModelRequested(DM_InvertedModel))
        return false;
    CDocumentModelContext context = GetContext();
    context.RemoveRequestedModels(NotInvertedModels);
    const Kst::CPtr<CInvertedDocumentModelGenerator> generator = new CInvertedDocumentModelGenerator;
    AddChild(generator.Ptr());
    // Prepared at once, as the inner page and area that are read below exist only after that.
    generator->EnsurePrepared(context);

    const CDocumentModelContext& innerContext = generator->GetInnerContext();
    return IsSurroundedByInvertedZones(*innerContext.GetPageObjects()->GetExtractedObjects(),
        *innerContext.GetAnalysedArea(), context.GetPageObjects()->IsSourceImageSynthetic());
}

Kst::CPtr<CDocumentModelInstance> CInvertedLayoutDocumentModelGenerator::DoGenerateNextInstance() {
    const Kst::CPtr<CDocumentModelInstance> instance = COrDocumentModelGenerator::DoGenerateNextInstance();
    // Null from the base class is passed on before the instance is dereferenced.
    if (instance == nullptr || IsFromThisPage(*instance))
        return instance;
    return CInvertedDocumentModelInstance::Create(GetContext(), instance);
}

bool IsSurroundedByInvertedZones(
    const IExtractedObjects& extractedObjects, const Image::IRegion& area, bool skipTrimming) {
    CSRect rect(area.GetBoundingRect());
    const int margin = ConvertPointsToPixels(3, extractedObjects.GetResolution()) + 2;
    auto zones = extractedObjects.GetInvertedZones().FindInRect<CInvertedZone>(rect);

    std::int64_t covered = 0;
    CBorderCover cover;
    for (const CInvertedZone* zone : zones) {
        covered += GetObjectAreaInRegion(*zone, area);
        cover.Add(IntersectRects(zone->GetRect(), rect), rect, margin);
    }
    const std::int64_t size = rect.Area();
    // For a rectangle of 1000 by 1000 pixels, less than 400000 covered settles the answer as no,
    // whatever the border looks like.
    if (covered < 2 * size / 5)
        return false;
    // From 600000 on, 875 pixels for left and right together are enough, and the same for top and
    // bottom. This spares reading image rows.
    if (covered >= 3 * size / 5 && cover.Left + cover.Right >= 7 * rect.Height() / 8 &&
        cover.Top + cover.Bottom >= 7 * rect.Width() / 8)
        return true;

    if (!skipTrimming && trimBlankMargins(extractedObjects, rect)) {
        // The border has moved, so what was counted for the old one no longer applies.
        cover = {};
        for (const CInvertedZone* zone : zones)
            cover.Add(zone->GetRect(), rect, margin);
    }
    // Seven eighths of both opposite sides together: 1750 of 2000 pixels where the sides are 1000
    // long.
    return cover.Left + cover.Right >= 7 * rect.Height() / 4 && cover.Top + cover.Bottom >= 7 * rect.Width() / 4;
}

bool IsReadInverted(const Scrivo::IPageObjects& page, const Image::IRegion& area) {
    // On dark ground either this or IsSheetInDarkFrame holds, elsewhere neither. An area without
    // rated words is read as inverted.
    return isOnDarkGround(page, area) && !hasMostlyDarkText(*page.GetExtractedObjects(), area);
}

bool IsSheetInDarkFrame(const Scrivo::IPageObjects& page, const Image::IRegion& area) {
    return isOnDarkGround(page, area) && hasMostlyDarkText(*page.GetExtractedObjects(), area);
}

}

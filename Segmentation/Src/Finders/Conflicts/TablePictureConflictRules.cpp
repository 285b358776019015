/*
 * Settles how a table and a picture get on that share a part of the page. One rule tells whether
 * both can stay, because the picture lies above or below the table and goes no deeper than its
 * outer border. The other chooses between them, first by size and position, then by quality, and
 * last by drawn separators. Searching the word fragments and running the picture classifier come
 * after the geometric tests, which often make them unnecessary.
 */
#include "Finders/Conflicts/ConflictMeasures.h"
#include "Finders/Conflicts/ConflictRules.h"
#include "Finders/Pictures/PictureClassifier.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <PageGrayImage.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int UnknownImageKind = -1;
constexpr int MaxEdgeDifference = 4; // points

// Whether the picture is one of the source document, which is a word fragment of just its size.
bool isPictureWordFragment(const CConflictContext& context, const CSRect& picture) {
    // A tiny rectangle around the centre is enough to find the candidates, as a fragment of the
    // same size and place covers it.
    const int centreX = (picture.Left + picture.Right) / 2;
    const int centreY = (picture.Top + picture.Bottom) / 2;
    const CSRect centre(Kst::CRect{centreX - 1, centreY - 1, centreX + 1, centreY + 1});
    // A picture of 160 by 320 pixels allows 10, unless four points are less. The comparison is
    // strict, so a picture under 16 pixels in width or height, with a tolerance of 0, matches
    // nothing.
    const int tolerance = std::min(
        std::min(picture.Width(), picture.Height()) / 16, ConvertPointsToPixels(MaxEdgeDifference, context.Resolution));
    const auto isNear = [tolerance](int a, int b) { return std::abs(a - b) < tolerance; };
    auto words = context.PageObjects->GetExtractedObjects()->GetWordFragments().FindInRect(centre);
    return std::ranges::any_of(words, [&](const CWordFragment* word) {
        const CSRect& rect = word->GetRect();
        return isNear(rect.Top, picture.Top) && isNear(rect.Left, picture.Left) && isNear(rect.Right, picture.Right) &&
            isNear(rect.Bottom, picture.Bottom);
    });
}

CQuality getClassifierQuality(const CConflictContext& context, const CPictureDocumentModelObject& picture) {
    const IPageGrayImage* image = context.PageObjects->GetDocumentImage();
    if (image == nullptr || image->GetImageKind() == UnknownImageKind)
        return CQuality::WorstQuality;
    CPictureClassifier classifier(context.PageObjects);
    return classifier.GetPictureQuality(*picture.GetPictureRect().Region, u"Pictures.PictureDescriptive");
}

}

bool CanTableAndPictureCoexist(const CConflictContext& context, const CTableDocumentModelObject& table,
    const CPictureDocumentModelObject& picture) {
    const CSRect& tableRect = table.GetRect();
    const CSRect& pictureRect = picture.GetRect();
    // The rule is meant for objects that overlap vertically; the caller has to see to that.
    Kst::Check(tableRect.Top < pictureRect.Bottom && pictureRect.Top < tableRect.Bottom);
    const int tolerance = std::min(std::min(tableRect.Height(), pictureRect.Height()) / 32, context.Distance / 4 + 1);
    const CTableStructure& structure = GetTableStructure(table);
    const bool isPictureAbove = (pictureRect.Top + pictureRect.Bottom) / 2 < (tableRect.Top + tableRect.Bottom) / 2;
    if (isPictureAbove) {
        const CTableSplitPoint* border = structure.GetGrid().GetTopBorder();
        // The table must not reach above its grid, and it needs a border cut there. With a picture
        // ending at 100 and a tolerance of 3, the border has to reach down to 97 or further.
        return tableRect.Top == structure.GetTop() && border != nullptr &&
            border->GetSplitPoint().GetBottom() >= pictureRect.Bottom - tolerance;
    }
    const CTableSplitPoint* border = structure.GetGrid().GetBottomBorder();
    return tableRect.Bottom == structure.GetBottom() && border != nullptr &&
        border->GetSplitPoint().GetTop() <= pictureRect.Top + tolerance;
}

bool PreferTableToPicture(const CConflictContext& context, const CTableDocumentModelObject& table,
    const CPictureDocumentModelObject& picture) {
    const CTableStructure& structure = GetTableStructure(table);
    const CSRect& structureRect = structure.GetRect();
    const CSRect& pictureRect = picture.GetPictureRect().Rect;
    if (IsInsideMuchLarger(structureRect, pictureRect))
        return false;
    const CSRect& tableRect = table.GetRect();
    // A slightly larger picture counts as covered too: a table 640 wide gets 20 pixels more on the
    // left and right, as far as the page allows.
    if (InflateWithinPage(structureRect, tableRect.Width() / 32, tableRect.Height() / 32).IncludesRect(pictureRect))
        return true;
    if (IsQualityClearlyLower(picture.GetQuality(), table.GetQuality()) &&
        picture.GetRect().Area() > 4 * tableRect.Area() && isPictureWordFragment(context, picture.GetRect()))
        return false;
    if (IsQualityClearlyLower(picture.GetQuality() | getClassifierQuality(context, picture), table.GetQuality()))
        return false;
    // Drawn rows speak for the table only together with the comparison of areas, whereas drawn
    // columns are enough by themselves in the last test.
    if (IsAreaMuchLarger(structureRect.Area(), pictureRect.Area()) &&
        AreSplitsDrawn(structure.GetGrid().GetHorzSplits(), SPK_BlackSeparator))
        return true;
    return AreSplitsDrawn(structure.GetGrid().GetVertSplits(), SPK_BlackSeparator) ||
        table.GetQuality() >= picture.GetQuality();
}

}

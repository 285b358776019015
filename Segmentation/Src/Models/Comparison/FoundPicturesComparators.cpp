/*
 * Compares two readings of a page by their pictures. Each rate function returns votes for one
 * instance against the other, or zero where its question does not arise, and the comparators at
 * the end pass these functions to CompareRates. Most evidence comes from the leaf blocks of both
 * instances: how far the regions of one cover those of the other, and what is lost where they do
 * not. Kept and false pictures are two sides of one measurement, in which findLostPictures divides
 * the pixels that an empty page drops by how much they look like a picture.
 */
#include "Models/Comparison/FoundPicturesComparators.h"

#include "Finders/Pictures/PictureClassifier.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/ComplexPictures/ComplexPicturesDocumentModelInstance.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/SpecialPages/EmptyPageDocumentModelGenerator.h"
#include "Models/SpecialPages/OnePictureDocumentModelGenerator.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include <algorithm>
#include <cmath>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <RleImageTools.h>

namespace Folian {

namespace {

constexpr int VotesOfPictureInIncut = 12;
constexpr int VotesOfTextOutsideFrame = 3;
constexpr int MaxVotesOfLostPicture = 8;
constexpr int MaxVotesOfElongation = 10;

constexpr int MaxWhiteToBlack = 12; // of what surely is a picture
// Applied under a square root, so votes grow with the side of a picture rather than its area. 6400
// lost pixels give 20 votes, and four times as many give only 40.
constexpr double VotesOfPixel = 0.0625;

constexpr int VotesOfFramedPicture = 6;
constexpr int VotesOfFreeShape = 2;
constexpr int VotesOfText = 5;
constexpr int VotesOfWholeFrame = 13;
constexpr int VotesOfAllLost = 20;

constexpr int FrameMargin = 5; // points
const Kst::rational MinFramedShare(2, 3); // of a picture's area

// Longer side to shorter one
const CQualityRange<Kst::rational> PictureElongation = {5, 20};

// True if a picture of the column holds the rectangle and an incut over the same place has a
// picture there too, so that the instance has it twice. A rectangle that sticks out of the column
// sideways is not considered.
bool isPictureInIncut(
    const CSRect& rect, const CTextColumnDocumentModelObject& column, const Kst::CArray<CIncutEntry>& incuts) {
    if (rect.Left < column.GetRect().Left || rect.Right > column.GetRect().Right)
        return false;
    const auto& objects = column.GetObjects();
    const bool isInColumn = std::ranges::any_of(objects, [&rect](const Kst::CPtr<CDocumentModelObject>& object) {
        return object->GetType() == MOT_Picture &&
            Kst::ClassCast<const CPictureDocumentModelObject>(object).GetPictureRect().Rect.IncludesRect(rect);
    });
    return isInColumn && std::ranges::any_of(incuts, [&rect](const CIncutEntry& incut) {
        if (!incut.Incut.GetRect().Intersects(rect))
            return false;
        // An incut that meets the rectangle must have an instance, which is read right after this.
        Kst::Check(incut.Instance != nullptr);
        const CLeafBlocks pictures = GetLeafBlocks(*incut.Instance, FBT_Picture);
        return std::ranges::any_of(pictures, [&rect](const Kst::CPtr<const CFoundBlock>& picture) {
            // A picture with an empty rectangle has no extent to compare, so it counts as a match.
            return picture->GetRect().IsEmpty() || picture->GetRect().IncludesRect(rect);
        });
    });
}

// Takes 12 votes from an instance with columns for each picture of the other one that it holds
// both in a column and in an incut. Two such pictures give -24.
int ratePicturesInIncuts(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    const auto* const columns = Kst::TryCast<const CMultyColumnDocumentModelInstance>(&instance);
    const auto* const single = Kst::TryCast<const CSingleColumnDocumentModelInstance>(&instance);
    if (columns == nullptr && single == nullptr)
        return 0;
    int votes = 0;
    for (const Kst::CPtr<const CFoundBlock>& picture : GetLeafBlocks(other, FBT_Picture)) {
        const CSRect& rect = picture->GetRect();
        // The incuts belong to the page and not to a column, so each column is tried with the same
        // list.
        const bool isInIncut = columns == nullptr ? isPictureInIncut(rect, single->GetTextColumn(), single->GetIncuts())
                                                  : std::ranges::any_of(columns->GetColumns(), [&](const auto& column) {
                                                        return isPictureInIncut(rect, *column, columns->GetIncuts());
                                                    });
        if (isInIncut)
            votes -= VotesOfPictureInIncut;
    }
    return votes;
}

// Compares the exact regions. Blocks whose rectangles overlap may still lie apart.
bool intersectsAny(const CFoundBlock& block, const CLeafBlocks& others) {
    return std::ranges::any_of(others, [&block](const Kst::CPtr<const CFoundBlock>& other) {
        return other->GetRegion()->Intersects(*block.GetRegion());
    });
}

// Finds the box of separators around most of the picture; empty when there is none or more than one.
CSRect findFrame(const CDocumentModelContext& context, const Image::IRegion& picture) {
    const IExtractedObjects& objects = *context.GetPageObjects()->GetExtractedObjects();
    const int margin = ConvertPointsToPixels(FrameMargin, objects.GetResolution());
    // Separators of a frame lie around the picture and not in it, so the search goes a little
    // beyond its bounds, but not outside the analysed area.
    const Kst::CRect rect = InflatedRect(picture.GetBoundingRect(), margin);
    const Kst::CPtr<Image::IRegion> area = CreateRegion(rect);
    area->Intersect(*context.GetAnalysedArea());

    CSeparatorsBoxesBuilder builder(area.Ptr(), objects.GetResolution(), {}, {});
    builder.AddBlackSeparators(false, objects);
    builder.AddGradientSeparators(false, objects);
    Kst::CArray<CSeparatorsBox> boxes;
    builder.BuildBoxes(boxes, nullptr);

    CSRect frame;
    for (const CSeparatorsBox& box : boxes) {
        // A box that holds less than two thirds of the picture's pixels surrounds only a part of
        // it.
        if (picture.GetPixelCountInRect(box.Rect) < MinFramedShare * picture.GetArea())
            continue;
        // With two fitting boxes, such as one inside the other, it is open which is the frame, so
        // the caller gets none.
        if (!frame.IsEmpty())
            return CSRect();
        frame = box.Rect;
    }
    return frame;
}

// Rates text that this instance keeps apart from its pictures, while a picture of the other one
// swallows it although a frame shows where the picture ends. Each such text gives 3 votes.
int rateTextOutsideFrames(
    const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const CLeafBlocks pictures = GetLeafBlocks(instance, FBT_Picture);
    if (pictures.IsEmpty())
        return 0;
    CLeafBlocks texts;
    for (const Kst::CPtr<const CFoundBlock>& text : GetLeafBlocks(instance, FBT_Text)) {
        // Text that touches a picture of its own instance is no evidence that the two are
        // separate.
        if (!intersectsAny(*text, pictures))
            texts.Add(text);
    }
    int count = 0;
    for (const Kst::CPtr<const CFoundBlock>& picture : GetLeafBlocks(other, FBT_Picture)) {
        // The other picture must reach over both a picture and a separate text of this instance.
        // Only then is it worth building boxes to find its frame.
        if (!intersectsAny(*picture, pictures) || !intersectsAny(*picture, texts))
            continue;
        const CSRect frame = findFrame(context.Context, *picture->GetRegion());
        if (frame.IsEmpty())
            continue;
        count += static_cast<int>(std::ranges::count_if(texts, [&](const auto& text) {
            // At least half of the text must lie in the picture, so 500 of 1000 pixels are enough,
            // and none of its rectangle may reach into the frame.
            return 2 * text->GetRegion()->GetCommonArea(*picture->GetRegion()) >= text->GetRegion()->GetArea() &&
                !text->GetRect().Intersects(frame);
        }));
    }
    return VotesOfTextOutsideFrame * count;
}

// Rates pictures of a digital page that the other instance has not found as pictures, or only in
// part.
int rateLostPictures(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    if (!context.Context.IsDigitalPage())
        return 0;
    const CLeafBlocks otherPictures = GetLeafBlocks(other, FBT_Picture);
    int votes = 0;
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(instance, FBT_Picture)) {
        const CFoundPictureBlock& picture = Kst::ClassCast<const CFoundPictureBlock>(block);
        if (!picture.HasFirstFlag())
            continue;
        long long covered = 0;
        for (const Kst::CPtr<const CFoundBlock>& otherPicture : otherPictures)
            covered += otherPicture->GetRegion()->GetCommonArea(*picture.GetRegion());
        const long long area = picture.GetRegion()->GetArea();
        // For a picture of 1000 pixels, 250 covered ones or fewer give all 8 votes, and 750 or
        // more give none.
        const int lost = ToVotes(FallingQuality(covered, {area / 4, 3 * area / 4}), MaxVotesOfLostPicture);
        // A picture with no document image behind it is weak evidence, so its loss gives one vote
        // at most.
        votes += picture.GetDocumentImages().IsEmpty() ? std::min(lost, 1) : lost;
    }
    return votes;
}

// Votes for an empty page when the pictures of the other instance are very long and thin, as stray
// lines are.
int rateEmptyPage(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    if (FindModelInstance<CEmptyPageDocumentModelInstance>(&instance) == nullptr)
        return 0;
    CQuality quality = CQuality::BestQuality;
    for (const Kst::CPtr<const CFoundBlock>& picture : GetLeafBlocks(other, FBT_Picture)) {
        const CSRect& rect = picture->GetRect();
        // An empty rectangle would lead to a division by zero below. A picture with document
        // images is real whatever its shape.
        if (rect.IsEmpty() || !Kst::ClassCast<const CFoundPictureBlock>(picture).GetDocumentImages().IsEmpty())
            continue;
        const auto [shorter, longer] = std::minmax({rect.Width(), rect.Height()});
        // A picture of 1000 by 200 has a ratio of 5 and loses nothing, one of 1000 by 50 has 20
        // and gets the worst quality.
        quality = quality * FallingQuality(Kst::rational(longer, shorter), PictureElongation);
    }
    // Long shapes lower the quality, so its opposite gives the votes. Without a picture to judge,
    // the quality stays at its best and the result is zero.
    return ToVotes(GetOppositeQuality(quality), MaxVotesOfElongation);
}

// What an empty page loses: pixels that look like a picture, and others.
struct CLostPictures {
    double Positive = 0;
    double Negative = 0;
};

// Both results stay zero unless the other instance is an empty page.
CLostPictures findLostPictures(
    const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    CLostPictures lost;
    if (FindModelInstance<CEmptyPageDocumentModelInstance>(&other) == nullptr)
        return lost;
    // Gathers the pictures that the empty page still has, since what they cover is not lost.
    const Kst::CPtr<Image::IRegion> kept = CreateRegion();
    for (const Kst::CPtr<const CFoundBlock>& picture : GetLeafBlocks(other, FBT_Picture))
        kept->Unite(*picture->GetRegion());
    Scrivo::IPageObjects* const page = context.Context.GetPageObjects();
    CPictureClassifier classifier(page);
    for (const Kst::CPtr<const CFoundBlock>& picture : GetLeafBlocks(instance, FBT_Picture)) {
        const Image::IRegion& region = *picture->GetRegion();
        // Only the lost part gives weight, while the look of the picture is judged below on its
        // whole region.
        const auto area = static_cast<double>(region.GetArea() - region.GetCommonArea(*kept));
        if (area == 0)
            continue;
        const long long blackPixels =
            CountBlackPixelsInRegion(*page->GetExtractedObjects()->GetRunLengthImage(), region);
        // In a region of 1200 pixels, 101 black ones settle that it is a picture, and 100 do not.
        // Only in the second case is the classifier asked, and the area is then divided by its
        // quality.
        const double share = MaxWhiteToBlack * blackPixels > region.GetArea()
            ? 1
            : classifier.GetPictureQuality(region, u"Pictures.PictureDescriptive").ToDouble();
        lost.Positive += share * area;
        lost.Negative += (1 - share) * area;
    }
    return lost;
}

int rateKeptPictures(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    return static_cast<int>(std::round(std::sqrt(VotesOfPixel * findLostPictures(context, instance, other).Positive)));
}

// The counterpart of rateKeptPictures: the pixels that do not look like a picture count against
// the instance that shows them.
int rateFalsePictures(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    return -static_cast<int>(std::round(std::sqrt(VotesOfPixel * findLostPictures(context, instance, other).Negative)));
}

// Rates several pictures with text around them against a single one.
int rateComplexPictures(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    const auto* const complex = FindModelInstance<CComplexPicturesDocumentModelInstance>(&instance);
    const auto* const single = FindModelInstance<COnePictureDocumentModelInstance>(&other);
    // An instance that contains both models would be on both sides of the question, so nothing is
    // rated then.
    if (complex == nullptr || single == nullptr ||
        FindModelInstance<CComplexPicturesDocumentModelInstance>(&other) != nullptr ||
        FindModelInstance<COnePictureDocumentModelInstance>(&instance) != nullptr)
        return 0;
    const Kst::CRect rect = single->GetPicture().GetPictureRect().Rect;
    const long long area = rect.Area();
    // Becomes what is left of the single picture after all pictures and blocks of the complex page
    // are taken away.
    long long rest = area;
    int votes = VotesOfText * complex->GetBlocks().Size();
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : complex->GetPictures()) {
        const Image::IRegion& region = *picture->GetPictureRect().Region;
        // Done before the test for inclusion, so a picture that juts out of the single one still
        // covers its part, though it gets no votes for its shape.
        rest -= region.GetPixelCountInRect(rect);
        if (!rect.IncludesRect(region.GetBoundingRect()))
            continue;
        // A free shape costs 2 votes, while a rectangle with a box of separators gains 6. A plain
        // rectangle changes nothing.
        if (!region.IsRectangular())
            votes -= VotesOfFreeShape;
        else if (picture->HasSeparatorsBox())
            votes += VotesOfFramedPicture;
    }
    for (const Kst::CPtr<CFoundBlock>& block : complex->GetBlocks())
        rest -= block->GetRegion()->GetPixelCountInRect(rect);
    // Overlapping blocks can bring the rest below zero. Leaving here also keeps an area of zero
    // away from the division, but it skips the deduction for a framed single picture.
    if (rest < 1)
        return votes;
    // Takes 1 vote plus 20 times the lost share, rounded. With an area of 1000 and a rest of 250
    // that is 6500 / 1000 = 6 votes, and with everything lost it is 21.
    votes -= static_cast<int>((area + VotesOfAllLost * rest + area / 2) / area);
    // A box around the single picture suggests that all of it belongs together, so the complex
    // reading loses 13 more votes.
    return single->GetPicture().HasSeparatorsBox() ? votes - VotesOfWholeFrame : votes;
}

}

int CompareByPictures(const CInstancesComparison& comparison) {
    return CompareRates<ratePicturesInIncuts>(comparison) + CompareRates<rateTextOutsideFrames>(comparison) +
        CompareRates<rateLostPictures>(comparison);
}

int CompareByStrangePictureElongation(const CInstancesComparison& comparison) {
    return CompareRates<rateEmptyPage>(comparison);
}

int CompareByPictureModels(const CInstancesComparison& comparison) {
    return CompareRates<rateComplexPictures>(comparison);
}

int CompareByKeptPictures(const CInstancesComparison& comparison) {
    return CompareRates<rateKeptPictures>(comparison);
}

int CompareByFalsePictures(const CInstancesComparison& comparison) {
    return CompareRates<rateFalsePictures>(comparison);
}

}

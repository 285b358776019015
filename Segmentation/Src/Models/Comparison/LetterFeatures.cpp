// What the ranking knows of requisites and letters.

#include "Models/BusinessDocuments/BusinessLetterDocumentModelInstance.h"
#include "Models/BusinessDocuments/RequisitesDocumentModelInstance.h"
#include "Models/Comparison/InstanceFeatures.h"
#include "Models/Framework/ModelInstances.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int DefaultTextHeight = 9; // points

// The defaults are also what gets reported when the instance has no requisites.
struct CRequisitesFeatures {
    bool HasHead = false;
    CQuality BestQuality = CQuality::WorstQuality;
    bool HasSeal = false;
    bool HasSignature = false;
    bool IsSigned[2] = {}; // left and right
    bool IsSealed[2] = {};
    bool IsFramed = false;
    int SealsOnTextCount = 0;
    int LinesCount = 0;
    double BlackSquare = 0;
};

// Rates how much the word looks like a stamp or a code: a large square that is much darker than text.
CQuality rateBlackSquare(const CWordFragment& word, int textHeight) {
    constexpr int MaxQuality = 512;
    const CSRect& rect = word.GetRect();
    const int size = std::min(rect.Width(), rect.Height());
    // The size test also keeps slivers out: a long thin rule has a small shorter side, however
    // dark it is. Words recognized with confidence are text, and without raster data the filling
    // can't be computed.
    if (size < 3 * textHeight || word.GetQuality() >= MaxQuality || word.GetRasterInfo() == nullptr)
        return CQuality::WorstQuality;
    const Kst::rational filling(word.GetRasterInfo()->BlackPixels, rect.Area());
    // The three ratings are multiplied, so one weak sign pulls down the whole result. With a text
    // height of 20, a square counts from a side of 60 and gains nothing more beyond 120; it must
    // also be more than half black.
    return RisingQuality(size, {3 * textHeight, 6 * textHeight}) *
        FallingQuality(word.GetQuality().GetValue(), {0, MaxQuality}) *
        RisingQuality(filling, {Kst::rational(1, 2), Kst::rational(3, 4)});
}

double findBlackSquare(const CRequisitesDocumentModelInstance& instance, const IExtractedObjects& objects) {
    int textHeight = instance.GetKernelHeight();
    // An unknown height would make the limits of size zero or negative and let any word pass, so a
    // usual text size takes its place: about 37 pixels at 300 dpi.
    if (textHeight < 1)
        textHeight = ConvertPointsToPixels(DefaultTextHeight, objects.GetResolution());
    auto words = objects.GetWordFragments().FindInRect(instance.GetRequisites().GetRect());
    CQuality best = CQuality::WorstQuality;
    // The darkest square alone decides; further ones add nothing, and a place without words keeps
    // the worst quality.
    for (const CWordFragment* word : words)
        best = std::max(best, rateBlackSquare(*word, textHeight));
    return best.ToDouble();
}

CRequisitesFeatures measureRequisites(
    const CRequisitesDocumentModelInstance& instance, const IExtractedObjects& objects) {
    const CRequisitesDocumentModelObject& requisites = instance.GetRequisites();
    CRequisitesFeatures features;
    features.HasHead = instance.HasHead();
    // A single border on any side is enough.
    features.IsFramed = requisites.GetLeftBorder() != nullptr || requisites.GetTopBorder() != nullptr ||
        requisites.GetRightBorder() != nullptr || requisites.GetBottomBorder() != nullptr;
    // The shorter side decides, so four lines on the left and one on the right give 1, and an
    // empty side gives 0.
    features.LinesCount = std::min(requisites.GetLeftLines().Size(), requisites.GetRightLines().Size());
    features.BlackSquare = findBlackSquare(instance, objects);
    // The order must match the indexes of IsSigned and IsSealed: left first, then right.
    const CSRect parts[] = {requisites.GetLeftPartRect(), requisites.GetRightPartRect()};
    for (const Kst::CPtr<CSealSignatureDocumentModelObject>& seal : instance.GetSeals()) {
        const CSRect& rect = seal->GetRect();
        for (int i = 0; i < 2; i++) {
            // More than a third of the object must lie in the part. An object astride both parts,
            // half in each, therefore marks both, while one that barely touches a part marks
            // neither.
            const bool isInPart = IntersectRects(rect, parts[i]).Area() > rect.Area() / 3;
            features.IsSealed[i] |= isInPart && seal->IsSeal();
            features.IsSigned[i] |= isInPart && seal->IsSignature();
        }
        if (seal->IsSeal()) {
            features.HasSeal = true;
            // Seals and signatures compete for the same BestQuality, so it doesn't tell which of
            // them was found.
            features.BestQuality = std::max(features.BestQuality, seal->GetSealQuality());
            // Here any overlap with the whole requisites counts, even one too small to mark a part
            // as sealed.
            features.SealsOnTextCount += rect.Intersects(requisites.GetRect());
        }
        if (seal->IsSignature()) {
            features.HasSignature = true;
            features.BestQuality = std::max(features.BestQuality, seal->GetSignatureQuality());
        }
    }
    return features;
}

// How many things stand in the rows of a letter's body, how much of its height they take, and the area of all things.
struct CBesideBody {
    int Count = 0;
    double Length = 0;
    double Area = 0;
};

// Lengths are added per object, so two objects side by side count their common rows twice. For a
// body from 100 to 500, an object from 450 to 600 adds 50 to the length, but its full area.
template <class T> CBesideBody measureBesideBody(const Kst::CArray<Kst::CPtr<T>>& objects, const CSRect& body) {
    CBesideBody result;
    for (const Kst::CPtr<T>& object : objects) {
        const int length = GetCommonLength({object->GetTop(), object->GetBottom()}, {body.Top, body.Bottom});
        result.Count += length > 0;
        result.Length += length;
        result.Area += static_cast<double>(object->GetRect().Area());
    }
    return result;
}

// Takes null for an instance without a letter: the counts and lengths are then 0, and the shares
// are -1.
void addLetterFeatures(const CBusinessLetterDocumentModelInstance* instance, CTempObjectFeatures& features) {
    // Has to be a named object that lives to the end of the function, as `letter` may refer to it.
    const CBusinessLetter none;
    const CBusinessLetter& letter = instance != nullptr ? instance->GetLetter() : none;
    features.AddFeatureValue(u"BusinessLetter.AdditionalParagraphsCount", letter.Paragraphs.Size());
    features.AddFeatureValue(u"BusinessLetter.MainColumnsCount", letter.Columns.Size());
    features.AddFeatureValue(u"BusinessLetter.SealSignaturesCount", letter.Seals.Size());

    CSRect body;
    double bodyArea = 0;
    for (const auto& column : letter.Columns) {
        body.UnionRect(column->GetRect());
        // The sum of the columns leaves out the gaps between them, unlike the area of `body`,
        // which serves only for its top and bottom.
        bodyArea += static_cast<double>(column->GetRect().Area());
    }
    // A letter without a known text height has no lengths.
    const int textHeight = instance != nullptr ? instance->GetKernelHeight() : -1;
    // Dividing by the text height makes pages of different resolution comparable: 60 pixels at a
    // height of 20 are 3 lines.
    const auto toLines = [textHeight](double length) { return textHeight > 0 ? length / textHeight : 0; };
    // The value -1 sets a missing letter apart from a letter with nothing beside its columns,
    // which gives 0. The lower limit of 1 avoids a division by zero when there are no columns.
    const auto toShare = [&](double area) { return instance != nullptr ? area / std::max(bodyArea, 1.0) : -1; };
    const CBesideBody texts = measureBesideBody(letter.Paragraphs, body);
    const CBesideBody seals = measureBesideBody(letter.Seals, body);
    features.AddFeatureValue(u"BusinessLetter.AdditionalTextsVertOverlapCount", texts.Count);
    features.AddFeatureValue(u"BusinessLetter.AdditionalTextsVertOverlapLength", toLines(texts.Length));
    features.AddFeatureValue(u"BusinessLetter.SealSignaturesVertOverlapCount", seals.Count);
    features.AddFeatureValue(u"BusinessLetter.SealSignaturesVertOverlapLength", toLines(seals.Length));
    features.AddFeatureValue(u"BusinessLetter.AdditionalTextsToMainColumnArea", toShare(texts.Area));
    features.AddFeatureValue(u"BusinessLetter.SealSignaturesToMainColumnArea", toShare(seals.Area));
}

}

// Adds the same set of features whether or not the models are found, so the ranking gets a value
// for each name.
void AddLetterFeatures(
    const CDocumentModelContext& context, const CDocumentModelInstance& instance, CTempObjectFeatures& features) {
    const auto* const requisites = FindModelInstance<CRequisitesDocumentModelInstance>(&instance);
    const CRequisitesFeatures values = requisites == nullptr
        ? CRequisitesFeatures()
        : measureRequisites(*requisites, *context.GetPageObjects()->GetExtractedObjects());
    features.AddFeatureValue(u"Requisites.HaveMainModel", values.HasHead);
    features.AddFeatureValue(u"Requisites.BestLocatedObject", values.BestQuality.ToDouble());
    features.AddFeatureValue(u"Requisites.HaveSeal", values.HasSeal);
    features.AddFeatureValue(u"Requisites.HaveSignature", values.HasSignature);
    // Counts the signed parts, from 0 to 2, not the signatures: two on the left give 1.
    features.AddFeatureValue(u"Requisites.RequisitesWithSignatures", values.IsSigned[0] + values.IsSigned[1]);
    features.AddFeatureValue(u"Requisites.RequisitesWithSeals", values.IsSealed[0] + values.IsSealed[1]);
    features.AddFeatureValue(u"Requisites.HasFramedRequisites", values.IsFramed);
    features.AddFeatureValue(u"Requisites.SealOverlapsRequisites", values.SealsOnTextCount);
    features.AddFeatureValue(u"Requisites.LinesInRequisites", values.LinesCount);
    features.AddFeatureValue(u"Requisites.HasBlackSquare", values.BlackSquare);
    addLetterFeatures(FindModelInstance<CBusinessLetterDocumentModelInstance>(&instance), features);
}

}

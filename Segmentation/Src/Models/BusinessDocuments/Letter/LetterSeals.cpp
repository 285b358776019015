/*
 * Collects the seals and signatures of a letter and later cleans them up. FindLetterSeals puts the
 * seals into letter.Seals first, then gets signatures either from the same locator or, where
 * handwriting is searched, from extracted marks that are compared with those seals.
 * TidyLetterSeals merges pieces, drops paragraphs read on seals, and drops nested and small seals.
 * Both need letter.TextHeight, and the tidying also needs the paragraphs, as they keep seals
 * apart.
 */
#include "Models/BusinessDocuments/Letter/LetterSeals.h"

#include "Finders/Marks/DnnBasedHandwrittenMarkExtractor.h"
#include "Finders/Marks/SealsLocation.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Classification.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CObjectsLocationParams SealsLocation{0.25, 12, true};
const CObjectsLocationParams SignaturesLocation{0.5, 10, true};
const CQuality MinSealQuality = 512;
// A signature must be surer than a seal to be taken.
const CQuality MinSignatureQuality = 768;
const CQuality MinPoorWordQuality = 128;
const CQuality SureTextQuality = 897;

// Text heights
constexpr int MinAreaHeight = 4;
constexpr int MaxWordHeight = 3;
constexpr int MaxHandwrittenTextHeight = 8;

// Squares of a text height
constexpr int MinSeparatingArea = 10;
constexpr int MinSealArea = 16;

// Widened before the multiplication, so that large text heights do not overflow.
long long getSquares(int count, int textHeight) {
    return static_cast<long long>(count) * textHeight * textHeight;
}

// Whether the area holds a tall word that was read badly. Without any there is nothing that could be a seal.
bool hasTallPoorWord(const CDocumentModelContext& context, int textHeight) {
    auto words =
        context.GetPageObjects()->GetExtractedObjects()->GetWordFragments().FindInRect(context.GetAnalysedAreaRect());
    return std::ranges::any_of(words, [textHeight](const CWordFragment* word) {
        return word->GetQuality() < MinPoorWordQuality && word->GetRect().Height() > MaxWordHeight * textHeight;
    });
}

// The type chooses the image, the location parameters and the threshold together. Results are
// appended, so calls for seals and for signatures add up.
void findSeals(const CDocumentModelContext& context, TProbabilityImageType type, CBusinessLetter& letter) {
    const bool areSignatures = type == PIT_Handwriting;
    // At a text height of 30, an area up to 120 high is skipped, as is one without a poor word
    // higher than 90. Thorough mode searches regardless.
    if (!context.HasAnalysisFlag(AF_ThoroughMode) &&
        (context.GetAnalysedAreaRect().Height() <= MinAreaHeight * letter.TextHeight ||
            !hasTallPoorWord(context, letter.TextHeight)))
        return;
    CSealObjects seals;
    LocateSeals(context.GetPageObjects(), *context.GetAnalysedArea(), type,
        areSignatures ? SignaturesLocation : SealsLocation, seals);
    for (const Kst::CPtr<CSealSignatureDocumentModelObject>& seal : seals) {
        if (areSignatures ? seal->GetSignatureQuality() >= MinSignatureQuality
                          : seal->GetSealQuality() >= MinSealQuality)
            letter.Seals.Add(seal);
    }
}

// Whether the mark is known for a signature, too large for text, or half of it lies on seals.
bool isSignature(const CHandwrittenMarkDocumentModelObject& mark, const CBusinessLetter& letter) {
    if (mark.GetKind() == HMK_Signature || mark.GetRect().Height() > MaxHandwrittenTextHeight * letter.TextHeight)
        return true;
    // Summed seal by seal, so a part of the mark under two overlapping seals counts twice.
    long long sealedArea = 0;
    bool hasSeal = false;
    for (const Kst::CPtr<CSealSignatureDocumentModelObject>& seal : letter.Seals) {
        if (seal->IsSeal()) {
            hasSeal = true;
            sealedArea += mark.GetRegion()->GetCommonArea(*seal->GetRegion());
        }
    }
    // Without the check for a seal, a mark with an area of 0 or 1 would pass, since half of it
    // rounds down to 0.
    return hasSeal && sealedArea >= mark.GetRegion()->GetArea() / 2;
}

// A paragraph separates two seals when it reaches into their common bounding box and touches
// neither. Small ones, up to 10 squares of a text height, are ignored.
bool areSeparated(const CBusinessLetter& letter, const CSRect& a, const CSRect& b) {
    const CSRect both = UniteRects(a, b);
    return std::ranges::any_of(letter.Paragraphs, [&](const auto& paragraph) {
        const CSRect& rect = paragraph->GetRect();
        return rect.Area() > getSquares(MinSeparatingArea, letter.TextHeight) && DoRectsOverlap(rect, both) &&
            !DoRectsOverlap(rect, a) && !DoRectsOverlap(rect, b);
    });
}

// Three ways to be near: one above the other or side by side within a text height, or farther
// apart sideways when more than half the rows of the lower one are shared.
bool areNeighbours(const CSRect& a, const CSRect& b, int textHeight) {
    const auto overlap = [&b](CSRect rect, int dx, int dy) {
        return rect.Left - dx < b.Right && b.Left < rect.Right + dx && rect.Top - dy < b.Bottom &&
            b.Top < rect.Bottom + dy;
    };
    // Heights of 100 and 60 at a text height of 30 give dx = 80 and dy = 30: less than 80 apart,
    // with more than 30 common rows.
    const int dx = std::min(3 * textHeight, (a.Height() + b.Height()) / 2);
    const int dy = std::min(a.Height(), b.Height()) / 2;
    return overlap(a, 0, textHeight) || overlap(a, textHeight, 0) || overlap(a, dx, -dy);
}

// An overlap of more than 40 percent of the smaller one is enough, whatever text lies between.
// Otherwise they must be neighbours that are not separated.
bool isOneSeal(const CBusinessLetter& letter, const CSRect& a, const CSRect& b) {
    const long long commonArea = IntersectRects(a, b).Area();
    if (commonArea > 40 * std::min(a.Area(), b.Area()) / 100)
        return true;
    return areNeighbours(a, b, letter.TextHeight) && !areSeparated(letter, a, b);
}

// Merges the pieces of one seal. A signature stays apart from the seal that it touches: each is a picture of its own.
void mergeSeals(CBusinessLetter& letter) {
    CSealObjects& seals = letter.Seals;
    // A merged seal is larger and may now reach pieces that were too far away before, so passes go
    // on until one merges nothing.
    for (bool isMerged = true; isMerged;) {
        isMerged = false;
        for (int i = 0; i < seals.Size(); i++) {
            // Runs backwards, so that a deletion does not shift the pieces still to be compared.
            for (int j = seals.Size() - 1; j > i; j--) {
                if (seals[i]->IsSeal() != seals[j]->IsSeal() ||
                    !isOneSeal(letter, seals[i]->GetRect(), seals[j]->GetRect()))
                    continue;
                seals[i] = CSealSignatureDocumentModelObject::Merge(*seals[i], *seals[j]);
                seals.DeleteAt(j);
                isMerged = true;
            }
        }
    }
}

// Weighs words by area with the height cut to a text height. A misread word of 300 by 120 counts
// 9000 instead of 36000 at a height of 30, so it cannot drown the others.
CQuality calculateTextQuality(const CParagraphDocumentModelObject& paragraph, int textHeight) {
    Kst::CArray<CQualityPerPiece> pieces;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph.GetLines()) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetFragments()) {
            const CSRect& rect = word->GetRect();
            pieces.Add(
                {word->GetQuality(), static_cast<long long>(rect.Width()) * std::min(rect.Height(), textHeight)});
        }
    }
    return CQuality::CombineQualities(pieces);
}

// A paragraph goes when a seal covers over three quarters of it, or when it shares over two thirds
// of its rows with a seal that lies mostly inside it. Text that was read well stays in both cases.
void removeParagraphsOnSeals(CBusinessLetter& letter) {
    RemoveIf(letter.Paragraphs, [&letter](const Kst::CPtr<CParagraphDocumentModelObject>& paragraph) {
        const CSRect& rect = paragraph->GetRect();
        const auto covers = [&rect](const Kst::CPtr<CSealSignatureDocumentModelObject>& seal) {
            const long long commonArea = IntersectRects(rect, seal->GetRect()).Area();
            const int rows = GetCommonLength({rect.Top, rect.Bottom}, {seal->GetRect().Top, seal->GetRect().Bottom});
            return 4 * commonArea > 3 * rect.Area() ||
                (3 * rows > 2 * rect.Height() && 4 * commonArea > 3 * seal->GetRect().Area());
        };
        return std::ranges::any_of(letter.Seals, covers) &&
            calculateTextQuality(*paragraph, letter.TextHeight) < SureTextQuality;
    });
}

// Removes seals that lie within others. Of equal ones the last stays.
void removeNestedSeals(CSealObjects& seals) {
    // With the largest first, no later seal is larger than the current one.
    seals.QuickSort([](const auto& a, const auto& b) { return a->GetRect().Area() > b->GetRect().Area(); });
    for (int i = 0; i < seals.Size();) {
        const CSRect& rect = seals[i]->GetRect();
        bool isInner = false;
        for (int j = seals.Size() - 1; j > i && !isInner; j--) {
            const CSRect& other = seals[j]->GetRect();
            if (!rect.IncludesRect(other) && !other.IncludesRect(rect))
                continue;
            // After the sorting this holds for equal areas alone, and there the earlier one gives
            // way. The kinds are not compared, so a signature inside a seal goes too.
            if (rect.Area() <= other.Area())
                isInner = true;
            else
                seals.DeleteAt(j);
        }
        if (isInner)
            seals.DeleteAt(i);
        else
            i++;
    }
}

}

void FindLetterSeals(const CDocumentModelContext& context, CBusinessLetter& letter, CHandwrittenMarkObjects& marks) {
    const bool isHandwritingSearched =
        context.HasAnalysisFlag(AF_ThoroughMode) && context.HasAnalysisFlag(AF_NeedHandwrittenTexts);
    // Must come before the signatures, because isSignature measures how much of a mark lies on
    // these seals.
    findSeals(context, isHandwritingSearched ? PIT_AccurateSeal : PIT_Seal, letter);
    if (!isHandwritingSearched) {
        findSeals(context, PIT_Handwriting, letter);
        return;
    }
    Scrivo::IPageObjects* const page = context.GetPageObjects();
    CDnnBasedHandwrittenMarkExtractor(page).Extract(context.GetAnalysedArea(), marks);
    CSealObjects signatures;
    // Backwards because marks are deleted on the way; those that are no signatures stay for the
    // caller.
    for (int i = marks.Size() - 1; i >= 0; i--) {
        if (!isSignature(*marks[i], letter))
            continue;
        signatures.Add(CSealSignatureDocumentModelObject::CreateSignature(
            marks[i]->GetRegion(), page->GetExtractedObjects()->GetProbabilityImage(PIT_Handwriting), page));
        marks.DeleteAt(i);
    }
    letter.Seals.Append(signatures);
}

void TidyLetterSeals(CBusinessLetter& letter) {
    // Merging comes first: the paragraphs must still be there to separate seals, and small pieces
    // must join before they could be dropped for their size.
    mergeSeals(letter);
    removeParagraphsOnSeals(letter);
    removeNestedSeals(letter.Seals);
    RemoveIf(letter.Seals, [&letter](const Kst::CPtr<CSealSignatureDocumentModelObject>& seal) {
        const CSRect& rect = seal->GetRect();
        // Both limits must be missed. At a text height of 30, a strip of 40 by 300 goes, while one
        // of 40 by 400 stays for its area.
        return rect.Area() < getSquares(MinSealArea, letter.TextHeight) &&
            std::min(rect.Width(), rect.Height()) < 2 * letter.TextHeight;
    });
}

}

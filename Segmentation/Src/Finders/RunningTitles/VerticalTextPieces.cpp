/*
 * Finds the words in a rectangle that are likely to belong to text running up or down. Small words
 * are taken as single pieces and stacked into possible vertical words; the stacks that pass a last
 * test are inflated and joined into a region. The result is read off that region, not off the
 * stacks, so a word that was no piece itself is collected too when it lies wholly inside. Weak
 * pieces may join a stack that has a strong one, but they form none by themselves.
 */
#include "Finders/RunningTitles/VerticalTextPieces.h"
#include <AbstractObjectBuilder.h>
#include <algorithm>
#include <cstdlib>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

constexpr int MaxElongation = 4; // height to width
constexpr int MaxComponentsCount = 3;
constexpr int MaxLinePoints = 1; // by which a word may be narrower than its line

// Parts of an inch.
constexpr int SmallestPiece = 30;
constexpr int TinyHeight = 60;
constexpr int TinyWidth = 25;

const Kst::rational MinCommonColumns(2, 3); // of the narrower one
const Kst::rational MaxGap(21, 20); // to the width of the narrower one
constexpr int MaxWidthRatio = 2;
const Kst::rational MaxPairElongation(3, 2);

// Pieces one above the other.
class CPossibleVerticalWord : public CRectangularArea, public Kst::CListNode<CPossibleVerticalWord> {
public:
    CPossibleVerticalWord(const CWordFragment* word, bool isStrong)
        : CRectangularArea(word->GetRect()), Words({word}), IsStrong(isStrong) {}

    Kst::CFastArray<const CWordFragment*, 1> Words;
    bool IsStrong; // has a piece that is no ordinary horizontal word
};

class CPossibleVerticalWordBuilder
    : public CAbstractObjectBuilder<CPossibleVerticalWord, Kst::CList<CPossibleVerticalWord>> {
protected:
    void SortObjects(Kst::CList<CPossibleVerticalWord>& list) override {
        SortList(list, [](const auto& a, const auto& b) { return a.GetRect() < b.GetRect(); });
    }

    // With widths 30 and 50 the two need at least 20 common columns and a gap of at most 31
    // pixels, and the wider one might reach 60. One of them must be strong, or short horizontal
    // words in successive lines would pile up into a stack.
    bool TryMerge(CPossibleVerticalWord& word, CPossibleVerticalWord* other) override {
        const CSRect& a = word.GetRect();
        const CSRect& b = other->GetRect();
        const auto [narrower, wider] = std::minmax({a.Width(), b.Width()});
        const int commonColumns = GetCommonLength({a.Left, a.Right}, {b.Left, b.Right});
        if (commonColumns < 1 || commonColumns < MinCommonColumns * narrower || (!word.IsStrong && !other->IsStrong) ||
            CalculateVertGap(a, b) > MaxGap * narrower || wider > MaxWidthRatio * narrower)
            return false;
        word.SetRect(UniteRects(a, b));
        // The words are taken over before the other stack is destroyed; after true the caller must
        // not touch it.
        word.Words.Append(other->Words);
        word.IsStrong |= other->IsStrong;
        delete other;
        return true;
    }

    // Goes by the width of the first word, which is never less than the narrower width in
    // TryMerge, so no gap that TryMerge would accept is cut off here. A width of 40 allows 42
    // pixels.
    bool CanFollow(const CPossibleVerticalWord& word, const CPossibleVerticalWord& next) const override {
        return next.GetTop() <= word.GetBottom() + (MaxGap * word.GetRect().Width()).Floor();
    }
};

class CPiecesFinder {
public:
    CPiecesFinder(const CVertTitlesSearchData& data, const CLineFragments* lines)
        : data(data),
          lines(lines),
          resolution(data.ExtractedObjects->GetResolution()),
          isRichInDiacritics(IsRichDiacriticsLanguageKind(data.PageInfo->GetLanguageKind())) {}

    // Where vertical text may stand.
    Kst::CPtr<Image::IRegion> CreateRegion(const CSRect& rect) const {
        Kst::CList<CPossibleVerticalWord> words;
        collectWords(rect, words);
        CPossibleVerticalWordBuilder().Build(words);
        Kst::CArray<CSRect> rects;
        for (const CPossibleVerticalWord* word = words.GetFirst(); word != nullptr; word = words.GetNext(word)) {
            if (!isProbableWord(*word))
                continue;
            CSRect wordRect = word->GetRect();
            // Brings neighbours that failed the piece test, such as a word of more than three
            // components, into the region. A stack 20 wide is inflated by 10 sideways and by 20 up
            // and down, then cut back to the rectangle searched.
            wordRect.InflateRect(wordRect.Width() / 2, wordRect.Width());
            wordRect.IntersectRect(rect);
            rects.Add(wordRect);
        }
        addKnownVerticalWords(rect, rects);
        const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(rects);
        region->Intersect(*data.Area);
        return region;
    }

private:
    const CVertTitlesSearchData& data;
    const CLineFragments* const lines;
    const int resolution;
    const bool isRichInDiacritics;

    void collectWords(const CSRect& rect, Kst::CList<CPossibleVerticalWord>& words) const {
        auto fragments = data.ExtractedObjects->GetWordFragments().FindInRect(rect);
        for (const CWordFragment* fragment : fragments) {
            bool isStrong = true;
            if (rect.IncludesRect(fragment->GetRect()) && isPossiblePiece(*fragment, isStrong) &&
                data.Area->ContainsRect(fragment->GetRect()) && !data.IsInRuledBand(fragment->GetRect()))
                words.Append(new CPossibleVerticalWord(fragment, isStrong));
        }
    }

    // Words that are known to be vertical need no further proof.
    void addKnownVerticalWords(const CSRect& rect, Kst::CArray<CSRect>& rects) const {
        // On CJK pages the region rests on the stacks alone.
        if (IsCjkLanguageKind(data.PageInfo->GetLanguageKind()))
            return;
        auto words = data.ExtractedObjects->GetVertWordFragments().FindInRect(rect);
        for (const CWordFragment* word : words)
            rects.Add(word->GetRect());
    }

    // Expects isStrong to come in as true and lowers it only for words that could as well be
    // horizontal. At 300 pixels per inch the longer side must have 10 to 300 pixels, and the
    // height may be at most four times the width.
    bool isPossiblePiece(const CWordFragment& word, bool& isStrong) const {
        const int width = word.GetRect().Width();
        const int height = word.GetRect().Height();
        const int size = std::max(width, height);
        if (MaxElongation * width < height || size < resolution / SmallestPiece || size > resolution)
            return false;
        const CRasterObjectInfo* const info = word.GetRasterInfo();
        if (info == nullptr || info->GetComponents().Size() < 2)
            return true;
        if (info->GetComponents().Size() > MaxComponentsCount)
            return false;
        if (const CLineFragment* const line = findOnlyLine(word)) {
            // A word alone in its line is accepted in any case, but counts as strong only if it is
            // not wider than tall.
            if (line->GetWordFragments().Size() == 1 && line->GetWordFragments().First() == &word) {
                isStrong = width <= height;
                return true;
            }
            if (height > width)
                return true;
            // A wide word that fills its line among other fragments may be plain horizontal text,
            // so it needs a strong neighbour.
            if (std::abs(width - line->GetRect().Width()) < ConvertPointsToPixels(MaxLinePoints, resolution)) {
                isStrong = false;
                return true;
            }
        }
        return !hasSeveralWideComponents(*info);
    }

    const CLineFragment* findOnlyLine(const CWordFragment& word) const {
        Kst::CFastArray<const CLineFragment*, 4> wordLines;
        if (lines != nullptr)
            lines->GetObjectsIntersectingRect(word.GetRect(), wordLines);
        return wordLines.Size() == 1 ? wordLines.First() : nullptr;
    }

    // Tells letters side by side from a letter with small parts. Widths 12, 10 and 3 give two
    // components of at least 6, so true; widths 12 and 4 give only the widest itself, so false.
    static bool hasSeveralWideComponents(const CRasterObjectInfo& info) {
        int maxWidth = 0;
        for (const Kst::CPtr<CRasterComponent>& component : info.GetComponents())
            maxWidth = std::max(maxWidth, component->GetRect().Width());
        return std::ranges::count_if(info.GetComponents(),
                   [maxWidth](const auto& component) { return component->GetRect().Width() >= maxWidth / 2; }) > 1;
    }

    bool isProbableWord(const CPossibleVerticalWord& word) const {
        if (!word.IsStrong || word.Words.Size() < 2)
            return false;
        if (word.Words.Size() > 2)
            return true;
        // Three pieces are proof enough, but two may meet by chance, so a pair has to pass
        // stricter tests of shape and size.
        const CSRect& a = word.Words[0]->GetRect();
        const CSRect& b = word.Words[1]->GetRect();
        const auto isUpright = [](const CSRect& rect) { return rect.Height() > MaxPairElongation * rect.Width(); };
        // At 300 pixels per inch this means at most 5 pixels high and 12 wide, as dots and dashes
        // are.
        const auto isTiny = [this](const CSRect& rect) {
            return rect.Height() <= resolution / TinyHeight && rect.Width() <= resolution / TinyWidth;
        };
        return !isUpright(a) && !isUpright(b) && !isTiny(a) && !isTiny(b) && !isMuchLarger(a, b) && !isMuchLarger(b, a);
    }

    // A letter and its mark, say.
    bool isMuchLarger(const CSRect& a, const CSRect& b) const {
        // Where diacritics are common a pair is refused sooner: heights 20 and 14 are enough if
        // the taller is no narrower. Elsewhere the larger one must be twice as high and more than
        // one and a half times as wide.
        if (isRichInDiacritics)
            return a.Width() >= b.Width() && 7 * a.Height() >= 10 * b.Height();
        return 2 * a.Width() > 3 * b.Width() && a.Height() >= 2 * b.Height();
    }
};

}

// Only columns count, and the word must lie in them entirely: a band from 100 to 400 holds a word
// from 120 to 180, but not one from 380 to 420.
bool CVertTitlesSearchData::IsInRuledBand(const CSRect& rect) const {
    return std::ranges::any_of(
        RuledBands, [&rect](const CShortInterval& band) { return band.Begin <= rect.Left && rect.Right <= band.End; });
}

void CollectVerticalTextPieces(const CVertTitlesSearchData& data, const CLineFragments* lines, const CSRect& rect,
    Kst::CArray<CWordFragment*>& pieces) {
    const Kst::CPtr<Image::IRegion> region = CPiecesFinder(data, lines).CreateRegion(rect);
    if (region->IsEmpty())
        return;
    Kst::CArray<CWordFragment*> words;
    data.ExtractedObjects->GetObjectsInRegion(*region, words);
    // The region can also return words that merely reach into it, and known vertical words were
    // not yet tested against the bands, so everything is checked again here.
    for (CWordFragment* word : words) {
        const CSRect& wordRect = word->GetRect();
        if (rect.IncludesRect(wordRect) && region->ContainsRect(wordRect) && !data.IsInRuledBand(wordRect))
            pieces.Add(word);
    }
}

}

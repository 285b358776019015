#include "SingleColumnModels/TextExtractionTools.h"

#include <algorithm>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality RecognizedWordQuality = 512;
const Kst::rational MaxCoveredWidth(2, 10);
constexpr int CutMargin = 5; // pixels

using CWordRefs = Kst::CArray<Kst::CPtr<CWordFragment>>;

void addPart(const CWordFragment& word, const CSRect& part, CWordRefs& parts) {
    if (part.IsEmpty())
        return;
    if (const Kst::CPtr<CWordFragment> fragment = CutWordFragment(word, part))
        parts.Add(fragment);
}

// What of the piece lies before and after the rectangle; of a vertical word first what lies below it.
void addPartsBeside(const CWordFragment& word, const CSRect& piece, const CSRect& rect, CWordRefs& parts) {
    if (word.IsVertical()) {
        const int start = std::min(rect.Bottom + CutMargin, static_cast<int>(piece.Bottom));
        const int end = std::max(rect.Top - CutMargin, static_cast<int>(piece.Top));
        addPart(word, {piece.Left, start, piece.Right, piece.Bottom}, parts);
        addPart(word, {piece.Left, piece.Top, piece.Right, end}, parts);
    } else {
        const int end = std::max(rect.Left - CutMargin, static_cast<int>(piece.Left));
        const int start = std::min(rect.Right + CutMargin, static_cast<int>(piece.Right));
        addPart(word, {piece.Left, piece.Top, end, piece.Bottom}, parts);
        addPart(word, {start, piece.Top, piece.Right, piece.Bottom}, parts);
    }
}

}

bool IsCoveredByRecognizedWords(const CWhiteSeparator& separator, const CWordRefs& words) {
    Kst::Check(separator.IsVertical());
    const CSRect& rect = separator.GetRect();
    if (rect.IsEmpty())
        return false;
    return std::any_of(words.begin(), words.end(), [&rect](const Kst::CPtr<CWordFragment>& word) {
        if (!rect.Intersects(word->GetRect()) || word->GetQuality() < RecognizedWordQuality)
            return false;
        const int overlap = std::min(rect.Right, word->GetRect().Right) - std::max(rect.Left, word->GetRect().Left);
        return Kst::rational(overlap, rect.Width()) > MaxCoveredWidth;
    });
}

Kst::CPtr<CWordFragment> CutWordFragment(const CWordFragment& word, const CSRect& part) {
    Kst::Check(!part.IsEmpty());
    const Kst::CPtr<CWordFragment> fragment = new CWordFragment(part);
    fragment->SetInverted(word.IsInverted());
    fragment->SetVertical(word.IsVertical());
    fragment->SetQuality(word.GetQuality());
    fragment->SetSecondQuality(word.GetSecondQuality());
    if (word.GetRasterInfo() == nullptr)
        return fragment;

    const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
    for (const Kst::CPtr<CRasterComponent>& component : word.GetRasterInfo()->GetComponents()) {
        if (component->GetRect().Intersects(part))
            info->AddComponent(component.Ptr());
    }
    if (info->BlackPixels == 0)
        return nullptr;
    fragment->SetRasterInfo(info.Ptr());
    return fragment;
}

void CutWordAtRects(CWordFragment& word, const Kst::CArray<CSRect>& rects, CWordRefs& parts) {
    CWordRefs pieces = {&word};
    for (const CSRect& rect : rects) {
        if (!rect.Intersects(word.GetRect()))
            continue;
        CWordRefs newPieces;
        for (const Kst::CPtr<CWordFragment>& piece : pieces) {
            if (rect.Intersects(piece->GetRect()))
                addPartsBeside(word, piece->GetRect(), rect, newPieces);
            else
                newPieces.Add(piece);
        }
        pieces = std::move(newPieces);
    }
    parts.Append(pieces);
}

}

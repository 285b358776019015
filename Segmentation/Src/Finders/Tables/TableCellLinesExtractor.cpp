#include "Finders/Tables/TableCellLinesExtractor.h"

#include "Finders/Lines/SharedLines.h"
#include <algorithm>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <TextExtents.h>

namespace Folian {

namespace {

const CQuality MinLineQuality = 341;
const Kst::rational CjkWordGap(3, 2); // text heights

// Whether at least half of the word lies in the cell, along its text as well as across it.
bool isMostlyInside(const CWordFragment& word, const CSRect& rect) {
    const CSRect& wordRect = word.GetRect();
    const int width = std::min(wordRect.Right, rect.Right) - std::max(wordRect.Left, rect.Left);
    const int height = std::min(wordRect.Bottom, rect.Bottom) - std::max(wordRect.Top, rect.Top);
    return 2 * width >= wordRect.Width() && 2 * height >= wordRect.Height();
}

}

CTableCellLinesExtractor::CTableCellLinesExtractor(
    IExtractedObjects* extractedObjects, Scrivo::IPageInfo* pageInfo, int textHeight, bool allowVerticalText)
    : extractedObjects(extractedObjects),
      pageInfo(pageInfo),
      textHeight(textHeight),
      allowVerticalText(allowVerticalText) {
    Kst::Check(extractedObjects != nullptr && pageInfo != nullptr);
}

const CLineFragments& CTableCellLinesExtractor::GetCellLines(const CSRect& rect) {
    Kst::Check(textHeight > 0);
    if (const Kst::CPtr<CLineFragments>* const known = cache.Find(rect))
        return **known;
    const Kst::CPtr<CLineFragments> lines = buildLines(rect);
    cache.Add(rect, lines);
    return *lines;
}

void CTableCellLinesExtractor::collectWords(const CSRect& rect, Kst::CArray<CWordFragment*>& words) const {
    auto candidates = extractedObjects->GetWordFragments().FindInRect<CWordFragment>(rect);
    if (allowVerticalText && rect.Height() > rect.Width()) {
        const Kst::CPtr<CWordFragments> regionWords = extractedObjects->GetRegionWordFragments(*CreateRegion(rect));
        regionWords->GetObjectsIntersectingRect(rect, candidates);
    }
    for (CWordFragment* word : candidates) {
        if (isMostlyInside(*word, rect) && !isRulePiece(*word))
            words.Add(word);
    }
}

// Whether the word is a flat filled mark beside a dotted rule.
bool CTableCellLinesExtractor::isRulePiece(const CWordFragment& word) const {
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    const int width = word.GetRect().Width();
    const int height = word.GetRect().Height();
    if (info == nullptr || 3 * height > 2 * width || width * height > 2 * info->BlackPixels ||
        info->RowRuns >= 4 * height || 9 * width > 10 * info->ColumnRuns || 10 * info->ColumnRuns > 11 * width)
        return false;
    Kst::CFastArray<CDottedSeparator*, 8> separators;
    extractedObjects->GetHorzDottedSeparators().GetObjectsInHorzStrip(word.GetTop(), word.GetBottom(), separators);
    return !separators.IsEmpty();
}

Kst::CPtr<CLineFragments> CTableCellLinesExtractor::buildLines(const CSRect& rect) const {
    Kst::CFastArray<CWordFragment*, 64> words;
    collectWords(rect, words);
    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const TLanguageKind languageKind = pageInfo->GetLanguageKind();
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(languageKind);
    params->SetFlagC(true);
    if (IsCjkLanguageKind(languageKind))
        params->SetRatioA(CjkWordGap);
    const Kst::CPtr<CLineFragments> allLines =
        BuildSharedLines(*extraction, pageInfo.Ptr(), words, {}, extractedObjects.Ptr(), params.Ptr());

    CSRect innerRect = rect;
    innerRect.DeflateRect(std::min(textHeight / 2, rect.Width() / 4), std::min(textHeight / 2, rect.Height() / 4));
    Kst::CFastArray<CLineFragment*, 64> lines;
    for (CLineFragment* line : *allLines) {
        if (line->GetTextQuality() >= MinLineQuality && DoRectsOverlap(line->GetRect(), innerRect))
            lines.Add(line);
    }
    const bool isVertical = isMainDirectionVertical(lines);
    const Kst::CPtr<CLineFragments> result = new CLineFragments;
    for (CLineFragment* line : lines) {
        if (line->IsVertical() == isVertical)
            result->AddObject(line);
    }
    return result;
}

// Whether most text is vertical, by the lengths of the lines, weighted with their qualities. Low lines count less.
bool CTableCellLinesExtractor::isMainDirectionVertical(const Kst::CArray<CLineFragment*>& lines) const {
    std::int64_t horzLength = 0;
    std::int64_t vertLength = 0;
    for (const CLineFragment* line : lines) {
        const CSRect& rect = line->GetRect();
        const int length = GetSizeAlong(rect, line->IsVertical());
        const int thickness = GetSizeAcross(rect, line->IsVertical());
        const CQuality heightQuality(std::clamp(thickness, 0, textHeight), textHeight);
        const CQuality quality = line->GetTextQuality() * heightQuality * line->GetWordFragmentsPositionQuality();
        (line->IsVertical() ? vertLength : horzLength) += quality.Scale(length);
    }
    return vertLength >= 2 * textHeight && vertLength >= 2 * horzLength;
}

}

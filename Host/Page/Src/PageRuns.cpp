#include "PageRuns.h"
#include "RunRows.h"
#include <ObjectFactory.h>
#include <Region.h>

#include <algorithm>
#include <numeric>
#include <tuple>

namespace Folian {

CPageRuns::CPageRuns(Image::IImage& image, const std::vector<CBlackSeparator*>& separators, const CWordFragments& words)
    : image(&image),
      separators(separators),
      runCount(CountRuns(*GetRunsReader(image), image.GetImageInfo()->GetHeight())),
      finder(image.GetImageInfo()->GetWidth(), runCount) {
    const int height = image.GetImageInfo()->GetHeight();
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(image);
    measureSeparators(*reader, height);
    const Kst::CPtr<Image::IRegion> widenedRegion = separatorsRegion->Copy();
    widenedRegion->Inflate(1, 1);
    Kst::CArray<Kst::CRect> strokes = findCrossingStrokes(*reader, words);
    const Kst::CPtr<Image::IRegion> strokesRegion = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    strokesRegion->SetRects(strokes);
    widenedRegion->SubtractRegion(*strokesRegion);
    for (Kst::CRect& stroke : strokes)
        stroke.InflateRect(1, 0); // runs of different owners do not touch
    strokesRegion->SetRects(strokes);
    separatorsRegion->SubtractRegion(*strokesRegion);

    rowEnds.reserve(height);
    const long long cutsCount = std::accumulate(separatorParts.begin(), separatorParts.end(), 0LL,
        [](long long count, const CSeparatorPart& part) { return count + 2 * part.Rect.Height(); });
    runs.reserve(runCount + std::min<long long>(cutsCount, runCount / 4));
    CRunRow freeRuns;
    CRunRow ownedRuns;
    for (int y = 0; y < height; y++) {
        const Image::CRleRun* const black = reader->GetRow(y);
        const Image::CRleRun* const removed = widenedRegion->GetRowRuns(y);
        if (IsRowEnd(*removed)) {
            addRow(y, black, &Image::RleRowEnd);
        } else {
            SubtractRuns(black, removed, freeRuns);
            IntersectRuns(black, separatorsRegion->GetRowRuns(y), ownedRuns);
            addRow(y, freeRuns.data(), ownedRuns.data());
        }
        reader->ReleaseRow(y);
    }
    components = finder.Finish();
}

void CPageRuns::measureSeparators(Image::IRLEImageReader& reader, int height) {
    // By their regions: of a separator that was cut out of another page its rectangle may be larger.
    std::vector<Kst::CPtr<Image::IRegion>> regions;
    for (const CBlackSeparator* separator : separators)
        regions.push_back(separator->GetRegion());
    std::vector<int> fromLeft(separators.size());
    std::iota(fromLeft.begin(), fromLeft.end(), 0);
    std::sort(fromLeft.begin(), fromLeft.end(),
        [&regions](int a, int b) { return regions[a]->GetBoundingRect().Left < regions[b]->GetBoundingRect().Left; });
    std::vector<int> passedRuns(height);
    Kst::CArray<Kst::CRect> allRects;
    Kst::CArray<Kst::CRect> rects;
    for (const int i : fromLeft) {
        CBlackSeparator* const separator = separators[i];
        const Image::IRegion& region = *regions[i];
        region.GetRects(rects);
        allRects.Append(rects);
        for (const Kst::CRect& rect : rects)
            separatorParts.push_back({rect, i});
        const Kst::CPtr<CRasterComponent> component = MeasureBlackPixels(reader, region, &passedRuns);
        if (!component)
            continue;
        const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
        info->AddComponent(component.Ptr());
        separator->SetRasterInfo(info.Ptr());
    }
    separatorsRegion = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    separatorsRegion->SetRects(allRects);
    std::sort(separatorParts.begin(), separatorParts.end(),
        [](const CSeparatorPart& a, const CSeparatorPart& b) { return a.Rect.Top < b.Rect.Top; });
}

// Finds the places where letters of one word touch a rule from above and below, as in struck-out text.
Kst::CArray<Kst::CRect> CPageRuns::findCrossingStrokes(
    Image::IRLEImageReader& reader, const CWordFragments& words) const {
    Kst::CArray<Kst::CRect> strokes;
    Kst::CArray<const CWordFragment*> crossedWords;
    CRunRow runsAbove;
    CRunRow touchingRuns;
    for (const CBlackSeparator* separator : separators) {
        if (separator->IsVertical())
            continue;
        crossedWords.DeleteAll();
        words.GetObjectsIntersectingRect(separator->GetRect(), crossedWords);
        for (const CWordFragment* word : crossedWords) {
            const Kst::CPtr<Image::IRegion> region = separator->GetRegion()->Copy();
            region->IntersectRect({word->GetLeft(), separator->GetTop(), word->GetRight(), separator->GetBottom()});
            Kst::CRect rule = region->GetBoundingRect();
            rule.InflateRect(0, 1);
            if (word->IsInverted() || rule.IsEmpty() || word->GetTop() >= rule.Top || word->GetBottom() <= rule.Bottom)
                continue;
            const Image::CRleRun part[] = {
                {static_cast<short>(rule.Left), static_cast<short>(rule.Right)}, Image::RleRowEnd};
            IntersectRuns(reader.GetRow(rule.Top - 1), part, runsAbove);
            reader.ReleaseRow(rule.Top - 1);
            IntersectRuns(reader.GetRow(rule.Bottom), runsAbove.data(), touchingRuns);
            reader.ReleaseRow(rule.Bottom);
            for (const Image::CRleRun& run : touchingRuns) {
                if (!IsRowEnd(run))
                    strokes.Add({run.Start, rule.Top, run.End, rule.Bottom});
            }
        }
    }
    return strokes;
}

void CPageRuns::addRow(int y, const Image::CRleRun* freeRuns, const Image::CRleRun* ownedRuns) {
    finder.AddRow(y, freeRuns);
    findRowParts(y);
    std::size_t firstPart = 0;
    while (!IsRowEnd(*freeRuns) || !IsRowEnd(*ownedRuns)) {
        // The terminator starts behind all runs.
        if (freeRuns->Start < ownedRuns->Start) {
            runs.push_back(*freeRuns++);
        } else {
            separatorRuns.push_back({static_cast<int>(runs.size()), findOwner(*ownedRuns, firstPart)});
            runs.push_back(*ownedRuns++);
        }
    }
    rowEnds.push_back(static_cast<int>(runs.size()));
}

void CPageRuns::findRowParts(int y) {
    std::erase_if(rowParts, [y](const CSeparatorPart& part) { return part.Rect.Bottom <= y; });
    for (; nextPart < separatorParts.size() && separatorParts[nextPart].Rect.Top <= y; nextPart++) {
        const CSeparatorPart& part = separatorParts[nextPart];
        const auto place = std::upper_bound(rowParts.begin(), rowParts.end(), part,
            [](const CSeparatorPart& a, const CSeparatorPart& b) { return a.Rect.Left < b.Rect.Left; });
        rowParts.insert(place, part);
    }
}

// Finds the separator of a run, or -1. Where separators meet, the first of them takes the run. `firstPart` goes along
// with the runs of the row.
int CPageRuns::findOwner(const Image::CRleRun& run, std::size_t& firstPart) const {
    while (firstPart < rowParts.size() && rowParts[firstPart].Rect.Right <= run.Start)
        firstPart++;
    int owner = -1;
    for (std::size_t i = firstPart; i < rowParts.size() && rowParts[i].Rect.Left < run.End; i++) {
        const CSeparatorPart& part = rowParts[i];
        if (part.Rect.Right > run.Start && (owner < 0 || part.Separator < owner))
            owner = part.Separator;
    }
    Kst::Check(owner >= 0);
    return owner;
}

void CPageRuns::JoinComponents(const CJoinedComponents& joined) {
    for (Kst::CPtr<CRasterComponent>& component : components) {
        const auto place = joined.find(component.Ptr());
        if (place != joined.end())
            component = place->second;
    }
}

Kst::CPtr<CExtendedRleImage> CPageRuns::CreateExtendedImage() const {
    const Kst::CPtr<Image::IImageInfo> info = image->GetImageInfo();
    const bool isCut = !separatorsRegion->IsEmpty();
    const Kst::CPtr<Image::IImage> result =
        isCut ? CreateBlackWhiteImage(info->GetWidth(), info->GetHeight(), info->GetXResolution()) : image;
    const Kst::CPtr<Image::IRLEImageWriter> writer = isCut ? GetRunsWriter(*result) : nullptr;
    const Kst::CPtr<CExtendedRleImageData> data = new CExtendedRleImageData;
    data->Reserve(static_cast<int>(runs.size()), static_cast<int>(rowEnds.size()));
    auto separatorRun = separatorRuns.begin();
    int run = 0;
    int freeRun = 0;
    CRunRow row;
    for (int y = 0; y < static_cast<int>(rowEnds.size()); y++) {
        row.clear();
        for (; run < rowEnds[y]; run++) {
            if (separatorRun != separatorRuns.end() && separatorRun->Run == run)
                data->AddRun(separators[separatorRun++->Separator]->GetRasterInfo()->GetComponents()[0].Ptr());
            else
                data->AddRun(components[finder.GetComponentIndex(freeRun++)].Ptr());
            if (isCut)
                row.push_back(runs[run]);
        }
        data->EndLine();
        if (isCut)
            WriteRow(*writer, y, row);
    }
    return new CExtendedRleImage(result.Ptr(), data.Ptr());
}

Kst::CPtr<CExtendedRleImage> CreateExtendedImage(const Kst::CSize& size, int resolution, std::vector<COwnedRun>& runs) {
    std::sort(runs.begin(), runs.end(),
        [](const COwnedRun& a, const COwnedRun& b) { return std::tie(a.Y, a.Run.Start) < std::tie(b.Y, b.Run.Start); });
    const Kst::CPtr<Image::IImage> image = CreateBlackWhiteImage(size.Width, size.Height, resolution);
    const Kst::CPtr<Image::IRLEImageWriter> writer = GetRunsWriter(*image);
    const Kst::CPtr<CExtendedRleImageData> data = new CExtendedRleImageData;
    auto run = runs.begin();
    CRunRow row;
    for (int y = 0; y < size.Height; y++) {
        row.clear();
        for (; run != runs.end() && run->Y == y; run++) {
            row.push_back(run->Run);
            data->AddRun(run->Owner);
        }
        data->EndLine();
        if (!row.empty())
            WriteRow(*writer, y, row);
    }
    return new CExtendedRleImage(image.Ptr(), data.Ptr());
}

}

#include "InvertedObjectsFinder.h"
#include "ComponentsFinder.h"
#include "Ink.h"
#include "RunRows.h"
#include "Transposition.h"

#include <algorithm>
#include <utility>

namespace Folian {

namespace {

// The first run of the row that touches the given one or lies behind it.
std::vector<Image::CRleRun>::const_iterator findRunNotBefore(
    const std::vector<Image::CRleRun>& row, const Image::CRleRun& run) {
    return std::partition_point(
        row.begin(), row.end(), [&run](const Image::CRleRun& other) { return other.End < run.Start; });
}

}

void CInvertedObjectsFinder::FindLetters() {
    CTakenRuns takenRuns(page.Size.Height);
    const auto isLetter = [](const CRasterComponent&, const COwnedRun&) { return true; };
    for (CWordFragment* word : page.DescribedWords) {
        if (word == nullptr || !word->IsInverted())
            continue;
        const std::size_t firstRun = runs.size();
        std::vector<CRasterComponent*> letters;
        FindParts(getSurface(*word), isLetter, letters);
        dropTakenLetters(takenRuns, firstRun, letters);
        for (std::size_t i = firstRun; i < runs.size(); i++) {
            std::vector<Image::CRleRun>& row = takenRuns[runs[i].Y];
            row.insert(findRunNotBefore(row, runs[i].Run), runs[i].Run);
        }
        if (!letters.empty())
            SetInk(letters, *word);
    }
}

// Answers the rectangle right around the box of a word. Letters reach to the edge of a tight box, but there is black
// right around it.
CSRect CInvertedObjectsFinder::getSurface(const CWordFragment& word) const {
    CSRect surface = word.GetRect();
    surface.InflateRect(1, 1);
    surface.IntersectRect(CSRect(0, 0, page.Size.Width, page.Size.Height));
    return surface;
}

void CInvertedObjectsFinder::FindParts(
    const CSRect& rect, const CPartTest& test, std::vector<CRasterComponent*>& found) {
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(*page.BlackWhite);
    CComponentsFinder finder(rect.Right);
    std::vector<COwnedRun> whiteRuns;
    CRunRow row;
    for (int y = rect.Top; y < rect.Bottom; y++) {
        InvertRuns(reader->GetRow(y), rect.Left, rect.Right, row);
        reader->ReleaseRow(y);
        finder.AddRow(y, row.data());
        for (const Image::CRleRun& run : row) {
            if (!IsRowEnd(run))
                whiteRuns.push_back({y, run, nullptr});
        }
    }
    const std::vector<Kst::CPtr<CRasterComponent>> parts = finder.Finish();
    const auto isInside = [&rect](const CRasterComponent& part) {
        return part.GetLeft() > rect.Left && part.GetTop() > rect.Top && part.GetRight() < rect.Right &&
            part.GetBottom() < rect.Bottom;
    };
    std::vector<char> isSeen(parts.size());
    for (int i = 0; i < static_cast<int>(whiteRuns.size()); i++) {
        const int index = finder.GetComponentIndex(i);
        CRasterComponent& part = *parts[index];
        if (!std::exchange(isSeen[index], true) && isInside(part) && test(part, whiteRuns[i])) {
            part.SetInverted(true);
            found.push_back(&part);
            page.Components.push_back(&part);
        }
        if (part.IsInverted()) {
            whiteRuns[i].Owner = &part;
            runs.push_back(whiteRuns[i]);
        }
    }
}

// Drops letters that another word has taken already. Where inverted words overlap, a letter belongs to the first of
// them.
void CInvertedObjectsFinder::dropTakenLetters(
    const CTakenRuns& takenRuns, std::size_t firstRun, std::vector<CRasterComponent*>& letters) {
    std::vector<const CRasterComponent*> taken;
    for (std::size_t i = firstRun; i < runs.size(); i++) {
        const std::vector<Image::CRleRun>& row = takenRuns[runs[i].Y];
        const auto other = findRunNotBefore(row, runs[i].Run);
        if (other != row.end() && other->Start <= runs[i].Run.End)
            taken.push_back(runs[i].Owner);
    }
    std::sort(taken.begin(), taken.end());
    const auto isTaken = [&taken](const CRasterComponent* letter) {
        return std::binary_search(taken.begin(), taken.end(), letter);
    };
    std::erase_if(letters, isTaken);
    runs.erase(std::remove_if(runs.begin() + firstRun, runs.end(),
                   [&isTaken](const COwnedRun& run) { return isTaken(run.Owner); }),
        runs.end());
}

void CInvertedObjectsFinder::FindZones(const std::vector<CRasterComponent*>& components) {
    if (!content.Description.InvertedZones.empty()) {
        addDescribedZones();
        return;
    }
    CWords words;
    for (CWordFragment* word : page.DescribedWords) {
        if (word != nullptr && word->IsInverted())
            words.Add(word);
    }
    if (words.IsEmpty())
        return;
    CRectangularAreasMapBody surfaces;
    for (const CRasterComponent* component : components) {
        if (2LL * component->BlackPixels >= component->GetRect().Area())
            surfaces.AddObject(component);
    }
    std::set<std::pair<const CRectangularArea*, CSRect>> zones; // of each surface
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        const CRectangularArea* const surface = FindDarkSurface(surfaces, rect);
        if (surface == nullptr) {
            addDarkHead(rect, components);
            continue;
        }
        const bool isInKnownZone = std::ranges::any_of(
            zones, [&](const auto& zone) { return zone.first == surface && zone.second.IncludesRect(rect); });
        if (isInKnownZone)
            continue;
        const CSRect darkRect = growDarkRect(rect, surface->GetRect());
        const bool isPart = 2 * darkRect.Area() < surface->GetRect().Area();
        const CSRect& zone = isPart ? darkRect : surface->GetRect();
        zones.emplace(surface, zone);
        addZone(zone);
    }
}

// Adds the zones of the description, but for those inside another one, which tell nothing new.
void CInvertedObjectsFinder::addDescribedZones() {
    std::vector<CRectangularArea> zones;
    for (const Kst::CRect& zone : content.Description.InvertedZones)
        zones.emplace_back(CSRect(zone));
    CRectangularAreasMapBody map;
    for (const CRectangularArea& zone : zones)
        map.AddObject(&zone);
    for (const CRectangularArea& zone : zones) {
        const CSRect& rect = zone.GetRect();
        const auto isAround = [&](const CRectangularArea& other) {
            return other.GetRect() == rect ? &other < &zone : other.GetRect().IncludesRect(rect);
        };
        if (!map.HasAreaInRect(rect, isAround))
            addZone(rect);
    }
}

// Grows the box of a word over the dark ground around it. Boxes of a flow chart hang together by their arrows. Each of
// them ends where the next row or column of pixels is no longer dark.
CSRect CInvertedObjectsFinder::growDarkRect(const CSRect& word, const CSRect& surface) {
    const Kst::CPtr<Image::IRLEImageReader> rows = GetRunsReader(*page.BlackWhite);
    if (page.Transposed == nullptr)
        page.Transposed = TransposeImage(*page.BlackWhite);
    const Kst::CPtr<Image::IRLEImageReader> columns = GetRunsReader(*page.Transposed);
    const auto isDark = [](Image::IRLEImageReader& reader, const Kst::CRect& line) {
        return 2 * CountBlackPixels(reader, line) >= line.Area();
    };
    CSRect rect = word;
    for (CSRect last; last != rect;) {
        last = rect;
        while (rect.Top > surface.Top && isDark(*rows, {rect.Left, rect.Top - 1, rect.Right, rect.Top}))
            rect.Top--;
        while (rect.Bottom < surface.Bottom && isDark(*rows, {rect.Left, rect.Bottom, rect.Right, rect.Bottom + 1}))
            rect.Bottom++;
        while (rect.Left > surface.Left && isDark(*columns, {rect.Top, rect.Left - 1, rect.Bottom, rect.Left}))
            rect.Left--;
        while (rect.Right < surface.Right && isDark(*columns, {rect.Top, rect.Right, rect.Bottom, rect.Right + 1}))
            rect.Right++;
    }
    return rect;
}

// The head of a page may hang together with the rule or the dark side below it, and its mark is mostly white then. The
// foot may be dark, too, but a table has more dark rows.
void CInvertedObjectsFinder::addDarkHead(const CSRect& word, const std::vector<CRasterComponent*>& components) {
    const auto isAround = [&word](const CRectangularArea& area) { return area.GetRect().IncludesRect(word); };
    if (page.InvertedZones->GetMap().HasAreaInRect(word, isAround))
        return;
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(*page.BlackWhite);
    for (const CRasterComponent* component : components) {
        if (!isAround(*component))
            continue;
        CSRect head = component->GetRect();
        const auto isDark = [&](int y) {
            return 2 * CountBlackPixels(*reader, CSRect(head.Left, y, head.Right, y + 1)) >= head.Width();
        };
        int bottom = head.Top;
        while (bottom < head.Bottom && isDark(bottom))
            bottom++;
        if (bottom <= word.Bottom)
            continue;
        int otherStripsCount = 0;
        int height = 0; // of the dark rows above
        for (int y = bottom; y < head.Bottom; y++) {
            height = isDark(y) ? height + 1 : 0;
            if (height == word.Height())
                otherStripsCount++;
        }
        if (otherStripsCount > 1)
            continue;
        head.Bottom = bottom;
        addZone(head);
        darkHeads.insert(component);
        return;
    }
}

void CInvertedObjectsFinder::addZone(const CSRect& rect) {
    const Kst::CPtr<CInvertedZone> zone = new CInvertedZone(rect);
    zone->SetQuality(CQuality::BestQuality);
    page.InvertedZones->AddObject(zone.Ptr());
}

const CRectangularArea* FindDarkSurface(const CRectangularAreasMapBody& surfaces, const CSRect& word) {
    CAreasList found;
    surfaces.FindAreasInRect(word, found);
    const CRectangularArea* smallest = nullptr;
    for (const CRectangularArea* surface : found) {
        if (surface->GetRect().IncludesRect(word) &&
            (smallest == nullptr || surface->GetRect().Area() < smallest->GetRect().Area()))
            smallest = surface;
    }
    return smallest;
}

}

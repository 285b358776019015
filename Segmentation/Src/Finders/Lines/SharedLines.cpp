#include "Finders/Lines/SharedLines.h"

#include <algorithm>
#include <cstdint>
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <ObjectsCache.h>
#include <utility>

namespace Folian {

namespace {

struct CSharedLines {
    std::uint64_t Hash;
    Kst::CPtr<const Scrivo::IPageInfo> PageInfo;
    Kst::CPtr<const IExtractedObjects> Objects;
    Kst::CPtr<const ILinesExtractionParams> Params;
    Kst::CArray<Kst::CPtr<CWordFragment>> Words;
    Kst::CArray<CSRect> Obstacles;
    Kst::CPtr<CLineFragments> Lines;
};

std::uint64_t calculateHash(const CWords& words, const Kst::CArray<CSRect>& obstacles) {
    constexpr std::uint64_t Factor = 0x9E3779B97F4A7C15;
    std::uint64_t hash = words.Size();
    const auto add = [&hash](std::uint64_t value) { hash = (hash ^ value) * Factor ^ hash >> 32; };
    for (const CWordFragment* word : words)
        add(reinterpret_cast<std::uintptr_t>(word));
    for (const CSRect& rect : obstacles) {
        add(static_cast<std::uint64_t>(rect.Left) << 32 ^ static_cast<std::uint64_t>(rect.Top));
        add(static_cast<std::uint64_t>(rect.Right) << 32 ^ static_cast<std::uint64_t>(rect.Bottom));
    }
    return hash;
}

class CSharedLinesCache : public CObjectsCache<CSharedLines> {
public:
    void Add(const CSharedLines& lines) { addEntry(lines); }
    const CSharedLines* Find(std::uint64_t hash, const Scrivo::IPageInfo* pageInfo, const IExtractedObjects* objects,
        const ILinesExtractionParams* params, const CWords& words, const Kst::CArray<CSRect>& obstacles) const {
        for (const CSharedLines* known : getEntries()) {
            if (known->Hash == hash && known->PageInfo == pageInfo && known->Objects == objects &&
                known->Params->IsEqual(params) &&
                std::equal(words.begin(), words.end(), known->Words.begin(), known->Words.end(),
                    [](const CWordFragment* a, const Kst::CPtr<CWordFragment>& b) { return b == a; }) &&
                std::equal(obstacles.begin(), obstacles.end(), known->Obstacles.begin(), known->Obstacles.end()))
                return known;
        }
        return nullptr;
    }
};

constinit thread_local CSharedLinesCache* sharedLines = nullptr;

}

Kst::CPtr<CLineFragments> BuildSharedLines(IObjectsExtraction& extraction, Scrivo::IPageInfo* pageInfo,
    const CWords& words, const CAreas& obstacles, IExtractedObjects* objects, ILinesExtractionParams* params) {
    const auto build = [&] {
        return extraction.CreateSession(pageInfo)->BuildLines(words, obstacles, objects, params, nullptr);
    };
    if (sharedLines == nullptr)
        return build();
    CSharedLines lines;
    for (const CRectangularArea* obstacle : obstacles)
        lines.Obstacles.Add(obstacle->GetRect());
    lines.Hash = calculateHash(words, lines.Obstacles);
    if (const CSharedLines* const known =
            sharedLines->Find(lines.Hash, pageInfo, objects, params, words, lines.Obstacles))
        return known->Lines;
    lines.PageInfo = pageInfo;
    lines.Objects = objects;
    lines.Params = params->Clone();
    lines.Words.SetBufferSize(words.Size());
    for (CWordFragment* word : words)
        lines.Words.Add(word);
    lines.Lines = build();
    sharedLines->Add(lines);
    return lines.Lines;
}

void CreateSharedLinesCache() {
    Kst::Check(sharedLines == nullptr);
    sharedLines = new CSharedLinesCache;
    sharedLines->Enable();
}

void DestroySharedLinesCache() {
    Kst::Check(sharedLines != nullptr);
    delete std::exchange(sharedLines, nullptr);
}

}

#include <Classification.h>
#include <Images.h>
#include <ObjectFactory.h>
#include <Region.h>

#include <algorithm>

namespace Folian {

namespace {

void addRuns(const unsigned char* row, int width, double leastValue, Kst::CArray<Image::CRleRun>& runs) {
    for (int x = 0; x < width; x++) {
        const int start = x;
        while (x < width && row[x] >= leastValue)
            x++;
        if (x > start)
            runs.Add({static_cast<short>(start), static_cast<short>(x)});
    }
    runs.Add(Image::RleRowEnd);
}

Kst::CPtr<Image::IRegion> createRegionAbove(const Image::IImage& map, double leastValue) {
    const auto reader = Kst::InterfaceCast<Image::IGrayImageReader>(map.GetReader());
    const Kst::CPtr<Image::IImageInfo> info = map.GetImageInfo();
    const int height = info->GetHeight();
    Kst::CArray<Image::CRleRun> runs;
    for (int y = 0; y < height; y++) {
        addRuns(reader->GetRow(y), info->GetWidth(), leastValue, runs);
        reader->ReleaseRow(y);
    }
    const auto region = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    region->SetRuns(runs.GetPtr(), height, {0, 0});
    return region;
}

}

void LocateObjectsOnMap(
    const Image::IImage& map, const CObjectsLocationParams& params, Kst::CArray<Kst::CPtr<Image::IRegion>>& regions) {
    regions.DeleteAll();
    // A pixel without any probability belongs to no object, whatever the threshold.
    const double leastValue = std::max(params.Threshold * 255, 1.0);
    Kst::CArray<Kst::CPtr<Image::IRegion>> parts;
    createRegionAbove(map, leastValue)->GetComponents(parts, !params.JoinDiagonally);
    for (const Kst::CPtr<Image::IRegion>& part : parts) {
        const Kst::CRect rect = part->GetBoundingRect();
        if (std::min(rect.Width(), rect.Height()) >= params.MinSize)
            regions.Add(part);
    }
}

}

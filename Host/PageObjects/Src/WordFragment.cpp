#include <WordFragment.h>

#include <TextExtents.h>

namespace Folian {

void CWordFragment::SetKernelLines(int upper, int base) {
    upperLine = static_cast<short>(upper);
    baseLine = static_cast<short>(base);
}

int CWordFragment::GetKernelHeight() const {
    return upperLine == -1 || baseLine == -1 ? -1 : baseLine - upperLine;
}

CSRect CWordFragment::GetKernelRect() const {
    return MakeKernelRect(GetRect(), isVertical, upperLine, baseLine);
}

CSRect CWordFragment::CalculateRoughKernelRect() const {
    return MakeRoughKernelRect(GetRect(), isVertical, upperLine, baseLine);
}

bool CWordFragment::IsXPicture() const {
    if (!xObjectInfo)
        return false;
    bool hasPicture = false;
    for (int i = 0; i < xObjectInfo->Size(); i++) {
        if (Kst::TryCast<CXTextRunObjectInfo>((*xObjectInfo)[i]) != nullptr)
            return false;
        hasPicture = hasPicture || Kst::TryCast<CXRasterImageObjectInfo>((*xObjectInfo)[i]) != nullptr;
    }
    return hasPicture;
}

void CWordFragment::AddXPicturesTo(Kst::CHashTable<const Sidelo::IDocumentImage*>& images) const {
    if (!xObjectInfo)
        return;
    for (int i = 0; i < xObjectInfo->Size(); i++) {
        const auto* picture = Kst::TryCast<CXRasterImageObjectInfo>((*xObjectInfo)[i]);
        if (picture != nullptr && picture->GetImage() != nullptr)
            images.Add(picture->GetImage());
    }
}

}

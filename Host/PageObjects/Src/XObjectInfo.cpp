#include <Errors.h>
#include <TextLayer.h>
#include <XObjectInfo.h>

namespace Folian {

void CXObjectInfo::AddItem(CXObjectInfoItem* item) {
    Kst::Check(item != nullptr);
    items.Add(item);
}

Kst::CPtr<CXObjectInfo> CloneXObjectInfo(const CXObjectInfo& info) {
    return new CXObjectInfo(info);
}

CXTextRunObjectInfo::CXTextRunObjectInfo(IXTextRun* run, int begin, int end, int color)
    : run(run), begin(begin), end(end), color(color) {
    Kst::Check(run != nullptr && begin >= 0 && begin <= end);
}

CXTextRunObjectInfo::~CXTextRunObjectInfo() = default;

CXRasterImageObjectInfo::CXRasterImageObjectInfo(Sidelo::IDocumentImage* image) : image(image) {
}

CXRasterImageObjectInfo::~CXRasterImageObjectInfo() = default;

}

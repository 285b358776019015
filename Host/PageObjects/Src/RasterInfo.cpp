#include <Errors.h>
#include <RasterInfo.h>

#include <utility>

namespace Folian {

void CRasterCounters::Add(const CRasterCounters& other) {
    BlackPixels += other.BlackPixels;
    Holes += other.Holes;
    RowRuns += other.RowRuns;
    ColumnRuns += other.ColumnRuns;
}

void CRasterCounters::Transpose() {
    std::swap(RowRuns, ColumnRuns);
}

void CRasterObjectInfo::AddComponent(CRasterComponent* component) {
    Kst::Check(component != nullptr);
    components.Add(component);
    Add(*component);
}

}

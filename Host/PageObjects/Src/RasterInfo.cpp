#include <Errors.h>
#include <RasterInfo.h>

#include <algorithm>
#include <utility>

namespace Folian {

void CRasterCounters::Add(const CRasterCounters& other) {
    BlackPixels += other.BlackPixels;
    Holes += other.Holes;
    RowRuns += other.RowRuns;
    ColumnRuns += other.ColumnRuns;
    MaxRowRun = std::max(MaxRowRun, other.MaxRowRun);
    MaxColumnRun = std::max(MaxColumnRun, other.MaxColumnRun);
}

void CRasterCounters::Transpose() {
    std::swap(RowRuns, ColumnRuns);
    std::swap(MaxRowRun, MaxColumnRun);
}

void CRasterObjectInfo::AddComponent(CRasterComponent* component) {
    Kst::Check(component != nullptr);
    components.Add(component);
    Add(*component);
}

}

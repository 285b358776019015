#include <MemoryManagers.h>
#include <ObjectsSet.h>

namespace Folian {

void* CObjectsSetPageAllocator::Alloc(std::size_t size) {
    return Kst::GetDefaultMemoryManager()->Alloc(size);
}

void CObjectsSetPageAllocator::Free(void* page) {
    Kst::GetDefaultMemoryManager()->Free(page);
}

}

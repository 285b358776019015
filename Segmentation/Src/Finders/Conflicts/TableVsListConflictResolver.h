#pragma once

#include <DebugInfoLogger.h>

namespace Scrivo {
class IPageInfo;
}

namespace Folian {

class CTableDocumentModelObject;
class IPageRecognizer;

// Tells lists from tables.
class CTableVsListConflictResolver : private CDebugInfoLogger {
public:
    CTableVsListConflictResolver(int resolution, Scrivo::IPageInfo* pageInfo, IPageRecognizer* recognizer);
    ~CTableVsListConflictResolver() override;

    bool IsListNotTable(const CTableDocumentModelObject& table) const;
};

}

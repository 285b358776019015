#pragma once

#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

// Reads Chinese, Japanese and Korean pages, whose text runs in two directions.
class CCjkDocumentModelGenerator : public CDocumentModelGenerator {
public:
    ~CCjkDocumentModelGenerator() override;

    static void CreateCache();
    static void DestroyCache();
};

}

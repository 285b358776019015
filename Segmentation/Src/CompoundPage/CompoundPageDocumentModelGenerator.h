#pragma once

#include "ModelFramework/DocumentModelGenerator.h"

namespace Folian {

class CCompoundPageDocumentModelGenerator : public CDocumentModelGenerator {
public:
    ~CCompoundPageDocumentModelGenerator() override;

    int GetSplitKind() const; // 0 none, 2 strong, 1 other
    bool IsInstanceCreated() const; // then the complex-pictures generators have nothing to add
};

}

#pragma once

#include "Models/Framework/CompoundPageGenerator.h"
#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

class CCompoundPageDocumentModelGenerator : public CDocumentModelGenerator, public ICompoundPageGenerator {
public:
    ~CCompoundPageDocumentModelGenerator() override;

    int GetSplitKind() const override;
    bool IsInstanceCreated() const override;
};

}

#pragma once

namespace Folian {

enum TCompoundPageSplit { CPS_None, CPS_Weak, CPS_Strong };

// What the choice of models asks the generator that may split the page into parts.
class ICompoundPageGenerator {
public:
    virtual TCompoundPageSplit GetSplitKind() const = 0; // of the whole page
    virtual bool IsInstanceCreated() const = 0; // then the complex-pictures generators have nothing to add

protected:
    ~ICompoundPageGenerator() = default;
};

}

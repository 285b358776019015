#pragma once

namespace Folian {

// What the choice of models asks the generator that may split the page into parts.
class ICompoundPageGenerator {
public:
    virtual int GetSplitKind() const = 0; // 0 none, 2 strong, 1 other
    virtual bool IsInstanceCreated() const = 0; // then the complex-pictures generators have nothing to add

protected:
    ~ICompoundPageGenerator() = default;
};

}

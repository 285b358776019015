#pragma once

namespace Folian {

// Walks over the objects of a collection that does not show how it keeps them:
//
//     for (const CTableCell* cell = iterator.GetCurrent(); cell != nullptr; cell = iterator.Advance().GetCurrent())
template <class T> class IIteratorBase {
public:
    virtual ~IIteratorBase() = default;

    // There must be a current object.
    virtual IIteratorBase& Advance() = 0;
    virtual T* GetCurrent() const = 0; // null past the end
};

}

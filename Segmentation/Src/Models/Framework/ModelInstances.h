#pragma once

#include "Models/Framework/DocumentModelInstance.h"

// The ways to instances of one model within others.
namespace Folian {

// The outermost instance of class T among the given one and what it really stands for. Null when there is none.
template <class T> const T* FindModelInstance(const CDocumentModelInstance* instance) {
    for (; instance != nullptr; instance = instance->GetInnerInstance()) {
        if (const T* const found = Kst::TryCast<const T>(instance))
            return found;
    }
    return nullptr;
}

// Appends all instances of class T that the given one is made of, itself included, outer ones first.
template <class T>
void CollectModelInstances(const CDocumentModelInstance& instance, Kst::CArray<const T*>& instances) {
    if (const T* const found = Kst::TryCast<const T>(&instance))
        instances.Add(found);
    Kst::CArray<const CDocumentModelInstance*> wrapped;
    instance.CollectWrappedInstances(wrapped);
    for (const CDocumentModelInstance* part : wrapped)
        CollectModelInstances(*part, instances);
}

}

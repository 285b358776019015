#pragma once

#include "Object.h"

// Options that the host's current task sets for the modules that work for it. A host that has some registers a class
// under "Tq.TaskOptionsHost" or "Tq.TaskProcessorHost".
namespace Tq {

class ITaskOptions : public virtual Kst::IObject {
public:
    // An unknown name gives an empty text.
    virtual void GetValue(Kst::CUnicodeString& value, const Kst::CUnicodeString& name) const = 0;
};

class ITaskOptionsHost : public virtual Kst::IObject {
public:
    virtual Kst::CPtr<ITaskOptions> GetTaskOptions() = 0; // may be null
};

class ITaskProcessorHost : public virtual Kst::IObject {
public:
    virtual Kst::CPtr<ITaskOptions> GetTaskOptions() = 0; // may be null
};

}

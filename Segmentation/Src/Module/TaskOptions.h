#pragma once

#include <atomic>
#include <Enum.h>
#include <Tasks.h>

namespace Folian {

// The options of the host's current task. Null without a host that has any.
Kst::CPtr<Tq::ITaskOptions> GetTaskOptions();

// Whether the host's task processor reports a value for the option.
bool FindTaskOption(const Kst::CUnicodeString& name);

// An option that the host's task may set: a number, a yes or no, or a value of an enumeration by its name. It is read
// once, from the host's task or, without one, from the setting of its name in the section "Tq\TaskOptions". A text that
// is no value raises "ERR_TQ_FRAMEWORK_TASKOPTION_PARSE_ERROR". Options are static objects:
//
//     const CTaskOption<bool> drawLines(u"DrawLines", false);
//     if (drawLines.GetValue()) ...
template <class T> class CTaskOption { // int and bool
public:
    // The names are those of an enumeration and must live as long as the option.
    CTaskOption(const char16_t* name, T defaultValue, const Kst::CEnum<int>* names = nullptr)
        : name(name), defaultValue(defaultValue), names(names) {}

    T GetValue() const;
    void Load() const;

private:
    const char16_t* const name;
    const T defaultValue;
    const Kst::CEnum<int>* const names;
    mutable std::atomic<T> value{};
    mutable std::atomic<int> loaded = 0; // the generation of settings in which it was read
};

}

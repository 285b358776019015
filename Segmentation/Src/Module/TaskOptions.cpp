/*
 * Reads the options of the host's task and keeps their parsed values for one generation of
 * settings. GetValue calls Load when its value comes from another generation; Load gets the text
 * through readOptionText and parses it under a lock shared by all options. FindTaskOption works
 * apart from this: it asks only the task processor host, at each call, and keeps nothing.
 */
#include "Module/TaskOptions.h"

#include "Module/ModuleEntry.h"
#include <CriticalSection.h>
#include <ObjectFactory.h>
#include <Setup.h>

namespace Folian {

namespace {

const Kst::CMessage ERR_TQ_FRAMEWORK_TASKOPTION_PARSE_ERROR(u"ERR_TQ_FRAMEWORK_TASKOPTION_PARSE_ERROR");

const char16_t* const taskOptionsHostClass = u"Tq.TaskOptionsHost";
const char16_t* const taskProcessorHostClass = u"Tq.TaskProcessorHost";

const char16_t* const processorHostWarning = u"WARNING: Accessing TaskOptions through the custom TaskProcessorHost.\r\n"
                                             u"         This behavior will be removed in the future.\r\n"
                                             u"         Please use TaskOptionsHost.\r\n";

constinit Kst::CCriticalSection taskOptionsSection;

Kst::CUnicodeString readOptionText(const char16_t* name) {
    // Once there is an options object, the setting is not consulted: an empty text from the host
    // leads to the default.
    if (const Kst::CPtr<Tq::ITaskOptions> options = GetTaskOptions()) {
        Kst::CUnicodeString text;
        options->GetValue(text, name);
        return text;
    }
    return Kst::CSetupBase(u"Tq\\TaskOptions", name, Kst::ST_Module, Kst::SRV_Default).GetString();
}

bool parseOption(const Kst::CUnicodeString& text, const Kst::CEnum<int>* names, int& value) {
    return names != nullptr ? names->FindValue(text, value) : text.Value(value);
}
bool parseOption(const Kst::CUnicodeString& text, const Kst::CEnum<int>*, bool& value) {
    return text.Value(value);
}

}

Kst::CPtr<Tq::ITaskOptions> GetTaskOptions() {
    // This host goes first, and its answer is final even when it is null.
    if (Kst::IsRegisteredClassName(taskOptionsHostClass))
        return Kst::CreateObject<Tq::ITaskOptionsHost>(taskOptionsHostClass, GetModuleInstance)->GetTaskOptions();
    if (!Kst::IsRegisteredClassName(taskProcessorHostClass))
        return nullptr;
    Kst::Trace(processorHostWarning);
    return Kst::CreateObject<Tq::ITaskProcessorHost>(taskProcessorHostClass, GetModuleInstance)->GetTaskOptions();
}

bool FindTaskOption(const Kst::CUnicodeString& name) {
    if (!Kst::IsRegisteredClassName(taskProcessorHostClass))
        return false;
    const auto host = Kst::CreateObject<Tq::ITaskProcessorHost>(taskProcessorHostClass, GetModuleInstance);
    const Kst::CPtr<Tq::ITaskOptions> options = host->GetTaskOptions();
    if (!options)
        return false;
    Kst::CUnicodeString text;
    options->GetValue(text, name);
    return !text.IsEmpty();
}

template <class T> T CTaskOption<T>::GetValue() const {
    if (loaded != Kst::GetSetupsGeneration())
        Load();
    return value;
}

template <class T> void CTaskOption<T>::Load() const {
    // What is allocated while loading must not come from the heap of the current call, which is
    // dropped when the call ends.
    const Kst::CMemoryManagerSwitcher switcher(nullptr);
    const Kst::CCriticalSectionLock lock(taskOptionsSection);
    const int generation = Kst::GetSetupsGeneration();
    // Another thread may have loaded the option while this one waited for the lock.
    if (loaded == generation)
        return;
    T newValue = defaultValue;
    const Kst::CUnicodeString text = readOptionText(name);
    // An empty text keeps the default. A text that fails to parse raises the error before value
    // and loaded change, so the next GetValue tries again.
    if (!text.IsEmpty() && !parseOption(text, names, newValue))
        Kst::GenerateCheck(ERR_TQ_FRAMEWORK_TASKOPTION_PARSE_ERROR, name, text);
    // The value goes before the generation: GetValue reads without the lock, and a thread that
    // sees the new generation must find the new value.
    value = newValue;
    loaded = generation;
}

// The bodies of the template stand in this source, so another type would need its own line here.
template class CTaskOption<int>;
template class CTaskOption<bool>;

}

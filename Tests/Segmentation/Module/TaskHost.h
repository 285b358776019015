#pragma once

#include <map>
#include <ObjectFactory.h>
#include <Setup.h>
#include <Tasks.h>

// A host whose current task has options, as long as the object lives:
//
//     const CTaskHost<Tq::ITaskOptionsHost> host(u"Tq.TaskOptionsHost", {{u"SpeedQualityMode", u"Accurate"}});
template <class IHost> class CTaskHost {
public:
    using COptions = std::map<Kst::CUnicodeString, Kst::CUnicodeString>;

    CTaskHost(const char16_t* className, COptions newOptions) : registrar(className) {
        options = std::move(newOptions);
        Kst::ResetCachedSetups();
    }
    ~CTaskHost() { Kst::ResetCachedSetups(); }

private:
    class CTaskOptions : public Tq::ITaskOptions {
    public:
        void GetValue(Kst::CUnicodeString& value, const Kst::CUnicodeString& name) const override {
            const auto found = options.find(name);
            value = found != options.end() ? found->second : Kst::CUnicodeString();
        }
    };
    class CHost : public IHost {
    public:
        Kst::CPtr<Tq::ITaskOptions> GetTaskOptions() override { return new CTaskOptions; }
    };

    static inline COptions options;
    const Kst::CClassRegistrar<CHost> registrar;
};

using CTaskOptionsHost = CTaskHost<Tq::ITaskOptionsHost>;
using CTaskProcessorHost = CTaskHost<Tq::ITaskProcessorHost>;

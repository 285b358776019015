#pragma once

#include <Errors.h>
#include <memory>
#include <typeinfo>

namespace Support {

// What the action throws, null when it ends well:
//
//     const auto error = Support::Catch<Kst::CCheckException>([&] { archive.ReadInt(); });
template <class TException = Kst::CException, class TAction> std::unique_ptr<TException> Catch(TAction action) {
    try {
        action();
    } catch (TException* exception) {
        return std::unique_ptr<TException>(exception);
    }
    return nullptr;
}

// Whether the action breaks an invariant.
template <class TAction> bool IsInternalError(TAction action) {
    const std::unique_ptr<Kst::CException> exception = Catch(action);
    return exception != nullptr && typeid(*exception) == typeid(Kst::CException);
}

}

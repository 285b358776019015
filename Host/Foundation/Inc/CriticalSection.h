#pragma once

#include <mutex>

namespace Kst {

// A re-entrant lock: the thread that holds it may lock it again. It needs no initialiser, so static ones always work.
class CCriticalSection {
public:
    constexpr CCriticalSection() = default;
    CCriticalSection(const CCriticalSection&) = delete;
    CCriticalSection& operator=(const CCriticalSection&) = delete;

    void Lock() { mutex.lock(); }
    void Unlock() { mutex.unlock(); }

private:
    std::recursive_mutex mutex;
};

class CCriticalSectionLock {
public:
    explicit CCriticalSectionLock(CCriticalSection& section) : section(section) { section.Lock(); }
    CCriticalSectionLock(const CCriticalSectionLock&) = delete;
    CCriticalSectionLock& operator=(const CCriticalSectionLock&) = delete;
    ~CCriticalSectionLock() { section.Unlock(); }

private:
    CCriticalSection& section;
};

}

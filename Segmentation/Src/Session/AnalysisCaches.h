#pragma once

namespace Folian {

// An analysis that is running. While there is one in a thread, its extractors and generators share caches; the first
// analysis makes them, and the last one to end destroys them.
class CAnalysisCachesScope {
public:
    CAnalysisCachesScope();
    CAnalysisCachesScope(const CAnalysisCachesScope&) = delete;
    CAnalysisCachesScope& operator=(const CAnalysisCachesScope&) = delete;
    ~CAnalysisCachesScope();
};

}

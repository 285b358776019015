#pragma once

namespace Folian {

// The text of `StandIns.model`, put into the library when it is built.
extern const char StandInsText[];

}

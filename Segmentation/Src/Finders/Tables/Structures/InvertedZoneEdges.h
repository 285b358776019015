#pragma once

#include <PageAreas.h>

namespace Folian {

// Where an inverted zone begins and ends, from left to right or from top to bottom. Of one with steps: where most of it
// does.
CShortInterval GetInvertedZoneEdges(const CInvertedZone& zone, bool areVertical);

}

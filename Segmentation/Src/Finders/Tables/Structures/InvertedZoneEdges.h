#pragma once

#include <PageAreas.h>

namespace Folian {

// Where an inverted zone begins and ends, from left to right or from top to bottom. Of one with steps: where most of it
// does.
CShortInterval GetInvertedZoneEdges(const CInvertedZone& zone, bool areVertical);

// A sign around a word or two, which stands in a line like them: its edges are no borders of cells.
bool IsSignInLine(const CInvertedZone& zone, int lineHeight);

}

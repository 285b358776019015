#pragma once

#include <PageObjectsSource.h>

namespace Folian {

class CTableStructure;
class IPageRecognizer;

// Whether a table holds different single words, and their initials follow the alphabet down each column and on to the
// next: a list that is set in columns, as in an index. Its rows mean nothing.
bool IsSortedList(
    const CTableStructure& structure, const Scrivo::IPageObjects& pageObjects, IPageRecognizer& recognizer);

}

#pragma once

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;
class IPageRecognizer;

// Tables that a reading of the page takes for text, as hardly any white parts their columns. They are taken out of the texts
// of the layout. The recognizer may be null.

// Arguments that stand below each other behind the open bracket of a declaration, beside its name.
void AddArgumentTables(Scrivo::IPageObjects& page, IPageRecognizer* recognizer, CFoundLayout& foundLayout);

// Names with texts beside them, as what a function takes. The longest name stands as close to its text as two words do, but
// all texts begin at one place.
void AddNamedTexts(Scrivo::IPageObjects& page, IPageRecognizer* recognizer, CFoundLayout& foundLayout);

// Short tables below the titles of a page, in which the kinds of things end where their names begin, a space apart. One of
// them alone may be a text whose words stand below each other by chance, but the names of all begin at one place.
void AddKindsWithNames(const Scrivo::IPageObjects& page, CFoundLayout& foundLayout);

// Names with colons far before their texts, in rows that stand further apart than lines do.
void AddSpacedFields(const Scrivo::IPageObjects& page, IPageRecognizer* recognizer, CFoundLayout& foundLayout);

// Rows below titles that stand in the middle of their columns, which may be no more than a space apart. Tables that lack
// some of the columns give way. True if one did: words around it may be lost.
bool AddTablesBelowCentredTitles(const Scrivo::IPageObjects& page, CFoundLayout& foundLayout);

// Titles of columns with rows below them that hang from tabs, short texts on dark ground. Other tables that were found in the
// same place give way.
void AddTablesBelowTabs(const Scrivo::IPageObjects& page, CFoundLayout& foundLayout);

}

#pragma once

#include <Classification.h>

// What the ranking wants to know about an instance alone. Each function adds its features.
namespace Folian {

class CDocumentModelContext;
class CDocumentModelInstance;
class CTableVsListConflictResolver;

// Adds features of the instance as a whole and of the page.
void AddInstanceFeatures(
    const CDocumentModelContext& context, const CDocumentModelInstance& instance, CTempObjectFeatures& features);

// Adds features of its tables, pictures, screenshots, charts and separators.
void AddContentFeatures(const CDocumentModelContext& context, const CDocumentModelInstance& instance,
    const CTableVsListConflictResolver& listResolver, CTempObjectFeatures& features);

// Adds features of things that only some models have: columns, margins, key-value tables, requisites, business letters.
// The two functions below are its parts for key-value tables, and for requisites and letters.
void AddModelFeatures(
    const CDocumentModelContext& context, const CDocumentModelInstance& instance, CTempObjectFeatures& features);
void AddKeyValueFeatures(
    const CDocumentModelContext& context, const CDocumentModelInstance& instance, CTempObjectFeatures& features);
void AddLetterFeatures(
    const CDocumentModelContext& context, const CDocumentModelInstance& instance, CTempObjectFeatures& features);

}

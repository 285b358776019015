#include "List.h"
#include <utility>

namespace Kst {

void CListLinks::CBody::insert(CListLinks* node, CListLinks* previous, CListLinks* next) {
    Check(node != nullptr && node->list == nullptr);
    node->list = this;
    node->previous = previous;
    node->next = next;
    (previous == nullptr ? First : previous->next) = node;
    (next == nullptr ? Last : next->previous) = node;
    Size++;
}

void CListLinks::CBody::remove(CListLinks* node) {
    (node->previous == nullptr ? First : node->previous->next) = node->next;
    (node->next == nullptr ? Last : node->next->previous) = node->previous;
    node->list = nullptr;
    node->previous = nullptr;
    node->next = nullptr;
    Size--;
}

void CListLinks::CBody::moveAllFrom(CBody& other) {
    Check(&other != this);
    if (other.First == nullptr)
        return;
    for (CListLinks* node = other.First; node != nullptr; node = node->next)
        node->list = this;
    other.First->previous = Last;
    (Last == nullptr ? First : Last->next) = std::exchange(other.First, nullptr);
    Last = std::exchange(other.Last, nullptr);
    Size += std::exchange(other.Size, 0);
}

}

#include "Tree.h"

namespace Kst {

CTreeLinks::~CTreeLinks() {
    Detach();
    DeleteChildren();
}

void CTreeLinks::Detach() {
    if (parent == nullptr)
        return;
    (previousSibling == nullptr ? parent->firstChild : previousSibling->nextSibling) = nextSibling;
    (nextSibling == nullptr ? parent->lastChild : nextSibling->previousSibling) = previousSibling;
    parent = nullptr;
    nextSibling = nullptr;
    previousSibling = nullptr;
}

void CTreeLinks::DeleteChildren() {
    while (firstChild != nullptr)
        delete firstChild;
}

void CTreeLinks::appendChild(CTreeLinks* child) {
    Check(child != nullptr && child != this && child->parent == nullptr);
    child->parent = this;
    child->previousSibling = lastChild;
    (lastChild == nullptr ? firstChild : lastChild->nextSibling) = child;
    lastChild = child;
}

}

#include "TextShape.h"

namespace Folian {

namespace {

// The shapes of neighbouring characters: x low like this letter, h with upper parts, p with lower parts, j with both;
// a dot stands for what is no Latin, Greek or Cyrillic letter and no digit. Accents do not count.
struct CShapes {
    char16_t First;
    const char* Shapes;
};

// clang-format off
constexpr CShapes shapesTable[] = {
    {0x0030,
        "hhhhhhhhhh.......hhhhhhhhhhhhhhhhjhhhhhhhhh......xhxhxhphhjhhxxxppxxhxxxxpx........................."
        "......................x.......hh.x...hx.hhh.hhhhhhhhhhhhhhhhhhhhhhh.hhhhhhhxxxxxxxxxxxxxhhhhxxxxxxx."
        "xxxxxpxphxhxhxhxhxhxhxhhhhhxhxhxhxhxhphphphphhhhhhhhhhhhhxhhhjhhxhhhhhhhhhhhxhxhx.hxhxhxhxhxhxhxhxhx"
        "hxhxhxhhhhhhhxhxhxhxhxhxhxhphhxhxhxxhhhhhxhhxhhhhxhhhhhhhxhhhhhxhhxhhxhxhphhxhxhhhhhxhhhphxhhxxxhxxx"
        "xxxxhhhhhhhhxhxhhhxhxhxhxhxhxxhxhxhxhphphhhxhxhxjhhhhphhhxhxhxhxhxhxhxhxhhhhhxhxhxhxhxhxhxhhhxhhhhhx"
        "hxhxhxhxhxhxhxhphxhxxxhhxhhxxhxhhhhxhjhphxhpxxxhxxhhxxxxxxxxpxxxxxhxhxxhhhxxxxxxxxxxxxxxxxxxxxxxxxxx"
        "hxxxxxxxxxxxxxxxxxxxxjxxpxxxxxxxxxxxxxxxhhjxxxxxp.......................................xhxxx......."
        "...................................................................................................."
        "................................hxhx..hx...xxx.h......h.hhh.h.hhxhhhhhhhhhhhhhhhhh.hhhhhhhhhxxxxxxxx"
        "xxxxxxxxxxxxxxxxxxxxxxxxxxxhxxhhhxxxhxhxhxhxhx..............xxxxhx.hxhhxxhhhhhhhhhhhhhhhhhhhhhhhhhhh"
        "hhhhhhhhhhhhhhhhhhhhhhhhxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxhxhxhxhxhxhxhxhxhxhxhxhxhxhx"
        "hxhxhx........hxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhhxhxhxhxhxhxhxxhxhxhxhxhxhxhxhx"
        "hxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhx"},
    {0x1E00,
        "hxhhhhhhhxhhhhhhhhhhhxhxhxhxhxhhhphhhhhhhhhhhhhhhhhhhhhhhhhhhhhxhxhxhxhxhxhxhxhxhxhxhphphxhxhxhxhxhx"
        "hxhxhxhhhhhhhhhxhxhxhxhxhxhxhxhxhxhxhxhxhxhphxhxhxhhxpxxxxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhx"
        "hhhhhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhxhphphphphxhxhpxxxxxxxxhhhhhhhhxxxxxx..hhhhhh..xxxxxxxxhhhh"
        "hhhhxxxxxxxxhhhhhhhhxxxxxx..hhhhhh..xxxxxxxx.h.h.h.hxxxxxxxxhhhhhhhhxxxxxxxxxxxxxx..xxxxxxxxhhhhhhhh"
        "xxxxxxxxhhhhhhhhxxxxxxxxhhhhhhhhxxxxx.xxhhhhh.x...xxx.xxhhhhh...xxxx..xxhhhh....xxxxxxxxhhhhh.....xx"
        "x.xxhhhhh..."},
    {0x2070,
        "hh..hhhhhh.....xhhhhhhhhhh......xxxxxhhhxxpxh..."},
    {0x2150,
        "hhhhhhhhhhhhhhhhhhhhhhhhhhhhhhhhhhhhxxxxhxxxhxhx....x...."},
    {0x2460,
        "hhhhhhhhhhhhhhhhhhhh....................hhhhhhhhhhhhhhhhhhhh..........................hhhhhhhhhhhhhh"
        "hhjhhhhhhhhhxhxhxhphhjhhxxxppxxhxxxxpx"},
    {0xFB00,
        "hhhhhxx"},
    {0xFF10,
        "hhhhhhhhhh.......hhhhhhhhhhhhhhhhjhhhhhhhhh......xhxhxhphhjhhxxxppxxhxxxxpx"},
};
// clang-format on

constexpr int getLength(const char* text) {
    int length = 0;
    while (text[length] != 0)
        length++;
    return length;
}

char getShape(char16_t character) {
    for (const CShapes& shapes : shapesTable) {
        if (character < shapes.First)
            break;
        if (character - shapes.First < getLength(shapes.Shapes))
            return shapes.Shapes[character - shapes.First];
    }
    return '.';
}

}

CTextShape GetTextShape(const Kst::CUnicodeString& text) {
    CTextShape result;
    for (int i = 0; i < text.Length(); i++) {
        const char shape = getShape(text[i]);
        result.HasKernel |= shape != '.';
        result.HasUpperParts |= shape == 'h' || shape == 'j';
        result.HasLowerParts |= shape == 'p' || shape == 'j' || text[i] == ',' || text[i] == ';';
    }
    return result;
}

}

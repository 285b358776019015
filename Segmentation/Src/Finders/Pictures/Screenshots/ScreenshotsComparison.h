#pragma once

namespace Folian {

class CScreenshotDocumentModelObject;
class CScreenshotsArea;

// Whether the first of two screenshots that claim the same rows is the better one.
bool IsScreenshotPreferred(
    const CScreenshotsArea& area, const CScreenshotDocumentModelObject& a, const CScreenshotDocumentModelObject& b);

}

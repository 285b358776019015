#pragma once

namespace Folian {

class CDocumentModelContext;
class CTextColumnAnalyzer;
class CTextColumnExtractor;

// Tells those who read a text column what the analysis allows it to hold beside its text.
void ApplyRestrictions(const CDocumentModelContext& context, CTextColumnExtractor& extractor);
void ApplyRestrictions(const CDocumentModelContext& context, CTextColumnAnalyzer& analyzer);

}

#pragma once

#include "Finders/Lines/ExtractedLines.h"
#include "Finders/TextColumns/Context.h"
#include <Quality.h>

namespace Folian::TextColumnAnalysis {

class CApriorQualityCalculator;
class CArcAnalysisResult;
class CCompetingArcAnalyzer;
class CCutOffIntervalsManager;
enum TApriorQualityKind : int;
enum TCutOffMode : int;

// What the analyzers of all arcs share. All that it refers to outlives them.
struct CArcsServices {
    const CContext& Context;
    CApriorQualityCalculator& AprioriQualities;
    CCutOffIntervalsManager& CutOffIntervals;
    CCompetingArcAnalyzer* (*CreateAnalyzer)(TArcAnalyzerType kind, const CArcsServices& services);
};

// Explains a strip of a column, the part between two cuts:
//
//     analyzer.Analyze(strip);
//     while (analyzer.GetQuality() > CQuality::WorstQuality) {
//         if (const Kst::CPtr<CArcAnalysisResult> result = analyzer.GetResult())
//             ...
//     }
class CArcAnalyzerBase {
public:
    explicit CArcAnalyzerBase(const CArcsServices& services);
    virtual ~CArcAnalyzerBase();

    virtual TArcAnalyzerType GetType() const = 0;

    void Analyze(const Image::IRegion* strip); // once, before all else
    bool IsAnalyzed() const { return isAnalyzed; }
    // No further result is better than this; `WorstQuality` when there is none.
    CQuality GetQuality() const;
    // The next reading of the strip. Null when there is none, or when the analyzer only learned more about its quality.
    Kst::CPtr<CArcAnalysisResult> GetResult();

protected:
    virtual void doAnalyze() = 0;
    virtual CQuality calculateQuality() const = 0;
    virtual Kst::CPtr<CArcAnalysisResult> createResult() = 0;

    const CArcsServices& getServices() const { return services; }
    const CContext& getContext() const { return services.Context; }
    const Image::IRegion& getStrip() const { return *strip; }
    CSRect getStripRect() const;
    CShortInterval getStripRows() const;
    void setExhausted() { isExhausted = true; }

    CQuality getAprioriQuality(TApriorQualityKind kind, const Image::IRegion& region) const;

    // What belongs to the strip of the lines of the area.
    CExtractedLines getStripLines() const;
    // Settles the strip for all other kinds.
    void cutOffStrip(TCutOffMode mode) const;
    // Settles the strip for all kinds when it was read well and no separator runs through it.
    void cutOffPlainStrip(CQuality quality) const;

private:
    const CArcsServices services;
    Kst::CPtr<const Image::IRegion> strip;
    bool isAnalyzed = false;
    bool isExhausted = false;
};

}

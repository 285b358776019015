// Preloaded into the program, stands in for one of its models. It writes down each different question, and answers as the
// model would; but when it is told, one of the questions otherwise. `examples` says what to do by environment variables:
//
//     FOLIAN_TRAIN_MODEL    group and name, with a tab between them
//     FOLIAN_TRAIN_NAMES    file with the names of features that may come; features of the registry need not be named
//     FOLIAN_TRAIN_LOG      the questions go there: the names, then a line each
//     FOLIAN_TRAIN_CHANGE   the number of a question and the answer to it

#include <Classification.h>
#include <MemoryManagers.h>
#include <ObjectFactory.h>
#include <UnicodeStr.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <optional>
#include <string>

namespace {

using namespace Folian;

std::string getOption(const char* name) {
    const char* const value = std::getenv(name);
    return value == nullptr ? "" : value;
}

std::string toText(const Kst::CUnicodeString& string) {
    return Kst::CUtfConverter::ToUtf8(string);
}

// Memory that is taken during an analysis may be gone after it, so everything has its place from the beginning.
class CQuestions {
public:
    // The number of the question: equal features are one question.
    int Register(const CObjectFeatures& features) {
        const IFeaturesValues& values = *features.GetValues();
        std::uint64_t hash = 14695981039346656037u;
        for (int i = 0; i < values.Size(); i++) {
            const double value = values.GetAsDouble(i);
            std::uint64_t bits;
            std::memcpy(&bits, &value, sizeof(bits));
            hash = (hash ^ bits) * 1099511628211u;
            hash ^= hash >> 29;
        }
        for (int i = 0; i < count; i++) {
            if (hashes[i] == hash)
                return i;
        }
        if (count == MaxCount)
            return -1;
        hashes[count] = hash;
        write(features);
        return count++;
    }

private:
    static constexpr int MaxCount = 20000;

    std::uint64_t hashes[MaxCount] = {};
    int count = 0;
    std::FILE* const log = std::fopen(getOption("FOLIAN_TRAIN_LOG").c_str(), "w");

    void write(const CObjectFeatures& features) const {
        if (log == nullptr)
            return;
        const CFeaturesSet& names = features.GetFeaturesSet();
        for (int i = 0; i < names.Size() && count == 0; i++) {
            for (const char16_t* letter = names.GetKey(i).Ptr(); *letter != 0; letter++)
                std::fputc(static_cast<char>(*letter), log);
            std::fputc(i + 1 < names.Size() ? '\t' : '\n', log);
        }
        for (int i = 0; i < names.Size(); i++)
            std::fprintf(log, i + 1 < names.Size() ? "%g\t" : "%g\n", features.GetValues()->GetAsDouble(i));
        std::fflush(log);
    }
};

CQuestions questions;
std::optional<std::pair<int, double>> change;

void registerRecorder();
void unregisterRecorder();

// The model itself, and what it wants to know with all that it could know.
template <class TModel> struct COriginal {
    Kst::CPtr<TModel> Model;
    CModelDescription Description;
};

template <class TModel, class TGetModel> const COriginal<TModel>& getOriginal(TGetModel getModel) {
    static const COriginal<TModel>* const original = [&] {
        const Kst::CMemoryManagerSwitcher switcher(nullptr);
        const std::string model = getOption("FOLIAN_TRAIN_MODEL");
        const std::size_t tab = model.find('\t');
        unregisterRecorder();
        auto* const result = new COriginal<TModel>;
        result->Model = (CClassifiersManager::GetObject().*getModel)(
            Kst::CUtfConverter::FromUtf8(model.substr(0, tab)), Kst::CUtfConverter::FromUtf8(model.substr(tab + 1)));
        registerRecorder();

        const CModelDescription& description = result->Model->GetDescription();
        result->Description.Targets = description.Targets;
        CFeaturesSet& features = result->Description.FeaturesSet;
        const std::string firstKey = toText(description.FeaturesSet.GetKey(0));
        const std::string group = firstKey.substr(0, firstKey.find('.') + 1);
        if (!group.empty() && CFeatureInfo::GetMap().Has(description.FeaturesSet.GetKey(0))) {
            for (const auto& entry : CFeatureInfo::GetMap()) {
                if (toText(entry.Key).starts_with(group))
                    features.Add(entry.Key);
            }
        } else {
            std::ifstream file(getOption("FOLIAN_TRAIN_NAMES"));
            for (std::string name; std::getline(file, name);)
                features.Add(Kst::CUtfConverter::FromUtf8(name));
        }
        return result;
    }();
    return *original;
}

class CRegressorRecorder : public IRegressor {
public:
    double Regress(const CObjectFeatures& features) const override {
        const int question = questions.Register(features);
        return change && change->first == question ? change->second : get().Model->Regress(features);
    }
    const CModelDescription& GetDescription() const override { return get().Description; }

private:
    static const COriginal<IRegressor>& get() { return getOriginal<IRegressor>(&CClassifiersManager::GetRegressor); }
};

class CClassifierRecorder : public IClassifier {
public:
    int Classify(const CObjectFeatures& features) const override {
        int best = 0;
        for (int target = 1; target < GetDescription().Targets.Size(); target++) {
            if (GetTargetQuality(features, target) > GetTargetQuality(features, best))
                best = target;
        }
        return best;
    }
    CQuality GetTargetQuality(const CObjectFeatures& features, int target) const override {
        const int question = questions.Register(features);
        if (!change || change->first != question)
            return get().Model->GetTargetQuality(features, target);
        const int quality = static_cast<int>(change->second);
        return target == 0 ? quality : 1024 - quality;
    }
    const CModelDescription& GetDescription() const override { return get().Description; }

private:
    static const COriginal<IClassifier>& get() { return getOriginal<IClassifier>(&CClassifiersManager::GetClassifier); }
};

std::optional<Kst::CClassRegistrar<CRegressorRecorder>> regressorRegistrar;
std::optional<Kst::CClassRegistrar<CClassifierRecorder>> classifierRegistrar;

void registerRecorder() {
    std::string name = getOption("FOLIAN_TRAIN_MODEL");
    const std::size_t tab = name.find('\t');
    if (tab == std::string::npos)
        return;
    name[tab] = '.';
    const Kst::CUnicodeString className = Kst::CUtfConverter::FromUtf8("Folian.Model." + name);
    if (getOption("FOLIAN_TRAIN_KIND") == "regressor")
        regressorRegistrar.emplace(className);
    else
        classifierRegistrar.emplace(className);
}

void unregisterRecorder() {
    regressorRegistrar.reset();
    classifierRegistrar.reset();
}

const bool isReady = [] {
    int question = 0;
    double answer = 0;
    if (std::sscanf(getOption("FOLIAN_TRAIN_CHANGE").c_str(), "%d %lf", &question, &answer) == 2)
        change.emplace(question, answer);
    registerRecorder();
    return true;
}();

}

#include "posting/PostingOptions.h"

#include "catalog/FormInfo.h"
#include "toolkit/Texts.h"

namespace {

enum class Compared { Exactly, Trimmed, AnyCase, AnyCaseTrimmed };

struct OptionRule {
    PostingOption option;
    const char* key;
    const char* value;
    Compared compared;
};

constexpr OptionRule rules[] = {
    {PostingOption::Network, "[SoftwareKind]", "network", Compared::AnyCaseTrimmed},
    {PostingOption::DateCheck, "[UserAccess]", "yEs", Compared::Exactly},
    {PostingOption::SupervisorRights, "[UserAccess]", "yes", Compared::AnyCase},
    {PostingOption::MergeLines, "[SanadNotTekrari]", "On", Compared::Exactly},
    {PostingOption::AutomaticNumbers, "[SanAuto]", "Yes", Compared::Trimmed},
    {PostingOption::NumbersByClass, "[UserDocNumber]", "yes", Compared::AnyCase},
    {PostingOption::CopyStatements, "[WSModel]", "on", Compared::AnyCase},
    {PostingOption::UncheckedSales, "[Doc_Fail]", "off", Compared::AnyCase},
};

bool matches(QString text, const OptionRule& rule) {
    if (rule.compared == Compared::Trimmed || rule.compared == Compared::AnyCaseTrimmed) text = text.trimmed();
    const bool anyCase = rule.compared == Compared::AnyCase || rule.compared == Compared::AnyCaseTrimmed;
    return text.compare(QLatin1String(rule.value), anyCase ? Qt::CaseInsensitive : Qt::CaseSensitive) == 0;
}

}  // namespace

bool isOn(PostingOption option) {
    for (const OptionRule& rule : rules)
        if (rule.option == option) return matches(ResolvePlaceholder(QString::fromLatin1(rule.key)), rule);
    return false;
}

int numberOption(const char* name) {
    return int(CleanTextToInt64(ResolvePlaceholder(u'[' + QString::fromLatin1(name) + u']')));
}

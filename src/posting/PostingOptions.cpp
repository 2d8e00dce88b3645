/*
 * Translates each PostingOption into a stored option's name and the text that switches it on, so
 * that callers needn't know either.
 */
#include "posting/PostingOptions.h"

#include "catalog/Options.h"

#include <QString>

namespace {

struct OptionValue {
    PostingOption option;
    QStringView name, value;
};

// Letter case is all that tells DateCheck from SupervisorRights. UncheckedSales is on when
// Doc_Fail is "off". An option without a row here counts as off.
constexpr OptionValue values[] = {
    {PostingOption::Network, u"SoftwareKind", u"network"},    {PostingOption::DateCheck, u"UserAccess", u"yEs"},
    {PostingOption::SupervisorRights, u"UserAccess", u"yes"}, {PostingOption::MergeLines, u"SanadNotTekrari", u"On"},
    {PostingOption::AutomaticNumbers, u"SanAuto", u"Yes"},    {PostingOption::NumbersByClass, u"UserDocNumber", u"yes"},
    {PostingOption::CopyStatements, u"WSModel", u"on"},       {PostingOption::UncheckedSales, u"Doc_Fail", u"off"},
};

}  // namespace

bool isOn(PostingOption option) {
    for (const OptionValue& row : values)
        if (row.option == option) return optionIs(row.name, row.value);
    return false;
}

int numberOption(const char* name) {
    return optionNumber(QString::fromLatin1(name));
}

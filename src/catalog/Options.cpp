/*
 * Looks up options in DmLocal's OptionList and compares, converts or splits their texts. A
 * comparison first asks a table of exceptions whether letter case counts and whether blanks round
 * the stored text do, which can depend on the value asked for. Numbers, trimmed texts and codes
 * are read without that table. Nothing is kept between calls, so each one asks the list anew.
 */
#include "catalog/Options.h"

#include "catalog/DmLocal.h"
#include "toolkit/values/Texts.h"

#include <QStringList>

namespace {

// Bits that can be joined: Exact | Trimmed is 3, and optionIs tests each with &. AnyCase is 0, the
// absence of both, so it can't be tested that way.
enum Rule { AnyCase = 0, Exact = 1, Trimmed = 2 };

struct Comparison {
    QStringView option;
    QStringView value;  // empty: every value of the option
    int rule;
};

// What isn't listed is compared in any letter case and not trimmed.
constexpr Comparison comparisons[] = {
    {u"AlarmNeed", u"", Trimmed},       {u"ChangeKala", u"", Trimmed},
    {u"ChangeName", u"", Trimmed},      {u"DesignFormKey", u"", Trimmed},
    {u"EidiExe", u"کامل", Exact},       {u"EscHotKey", u"", Exact},
    {u"ExportExcel", u"", Trimmed},     {u"FactorFNormal", u"", Trimmed},
    {u"FiFcount", u"", Exact},          {u"FiTamamInFiFo", u"", Exact | Trimmed},
    {u"FormSelect", u"", Exact},        {u"FullName", u"", Trimmed},
    {u"HighLight", u"", Trimmed},       {u"ImportExcel", u"", Trimmed},
    {u"Inslast", u"", Trimmed},         {u"KindChart", u"", Exact | Trimmed},
    {u"MaterialCodeEmpty", u"", Exact}, {u"MaterialSize", u"", Exact},
    {u"MenuStyle", u"", Trimmed},       {u"ModelChart", u"", Exact | Trimmed},
    {u"PrintDateTime", u"", Trimmed},   {u"PrintOpt", u"", Trimmed},
    {u"PrintSetting", u"", Trimmed},    {u"RelationBnk", u"", Trimmed},
    {u"SanadNotTekrari", u"", Exact},   {u"SanAuto", u"", Exact | Trimmed},
    {u"SaveDeleted", u"", Exact},       {u"SearchInMaterial", u"", Trimmed},
    {u"SearchInSubject", u"", Trimmed}, {u"SearchMojod", u"", Trimmed},
    {u"SerialQue", u"", Trimmed},       {u"ShowDefault", u"", Trimmed},
    {u"ShowHotkey", u"", Trimmed},      {u"ShowSanadBuild", u"", Trimmed},
    {u"SmsDaryaft", u"", Trimmed},      {u"SmsFactor", u"", Trimmed},
    {u"SoftwareKind", u"", Trimmed},    {u"SrchAll", u"", Trimmed},
    {u"SrchF3", u"", Trimmed},          {u"Tsc35", u"", Exact},
    {u"UserAccess", u"yEs", Exact},   // also refuses dates before the last voucher
    {u"UserControl", u"Yes", Exact},  // filters menus by user group; "yes" doesn't
    {u"WSModel", u"", Trimmed},
};

// The first row that fits wins, so a row for one value must stand before a row of the same option
// for every value. UserControl asked for "Yes" is compared exactly; asked for "No" it fits no row
// and letter case is ignored.
int ruleOf(QStringView option, QStringView value) {
    for (const Comparison& row : comparisons) {
        if (row.option.compare(option, Qt::CaseInsensitive) == 0 && (row.value.isEmpty() || row.value == value)) {
            return row.rule;
        }
    }
    return AnyCase;
}

}  // namespace

bool optionIs(QStringView name, QStringView value) {
    const TDualItem* option = DmLocal().OptionList.ItemByName(name);
    if (!option) return false;
    const int rule = ruleOf(name, value);
    // Only the stored text is trimmed, `value` is not, so callers must ask without blanks.
    const QStringView stored = rule & Trimmed ? QStringView(option->Value).trimmed() : QStringView(option->Value);
    return stored.compare(value, rule & Exact ? Qt::CaseSensitive : Qt::CaseInsensitive) == 0;
}

int optionNumber(QStringView name) {
    return int(CleanTextToInt64(DmLocal().OptionList.ByName(name)));
}

QString optionText(QStringView name) {
    return DmLocal().OptionList.ByName(name).trimmed();
}

// Order and duplicates are kept: "10- 11-x5-14" gives 10, 11 and 14.
QStringList optionCodes(QStringView name, QChar separator) {
    QStringList codes;  // only digits pass, since statements take these codes unquoted
    for (const QString& part : optionText(name).split(separator, Qt::SkipEmptyParts))
        if (const QString code = part.trimmed(); std::ranges::all_of(code, isLatinDigit)) codes << code;
    return codes;
}

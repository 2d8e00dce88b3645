// Options are the rows of two Dictionary tables: the company's first, then the main catalog's, which wins.
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/ListedName.h"
#include "catalog/NewOptions.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "session/NumberFormat.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/query/SqlParts.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

// Stored options hold table names and conditions, so they count as SQL; a text in which a statement begins is data.
void putOption(const QString& name, const QString& value) {
    TDualList& options = DmLocal().OptionList;
    TDualItem* known = options.ItemByName(name);
    TDualItem& option = known ? *known : options.AddItem(name, value);
    option.Value = value;
    if (!beginsStatement(value)) option.markAsSql();
}

// Account groups hang on the last row of each table; of two pairs the first one counts.
void addGroupOptions(const QString& groupSize) {
    const bool on = groupSize != u"0";
    DmLocal().SetOption("GroupActive", on ? "1" : "0");
    DmLocal().SetOption("GroupSize", on ? groupSize : "0");
}

// The company's rows as this program last took them.
QHash<QString, QString>& takenOptions() {
    static QHash<QString, QString> values;
    return values;
}

bool isSwitch(const QString& value) {
    static const QStringList words{"yes", "no", "on", "off"};
    return words.contains(value.trimmed(), Qt::CaseInsensitive);
}

void readDictionary(TZyQuery query, bool ofCompany) {
    QString last;
    if (ofCompany) takenOptions().clear();
    const int rows = query.ExecSQL("Select DicName,DicValue,DicValue2 from Dictionary Order By DicCode");
    for (; !query.atEnd(); query.next()) {
        const QString name = query.text(u"DicName"), value = query.text(u"DicValue");
        putOption(name, value);
        if (ofCompany) takenOptions()[name] = value;
        if (sameName(name, u"UserControl")) session().UserControlOff = sameName(value, u"no");  // scripts write options
        last = query.text(u"DicValue2");
        if (ofCompany && !value.isEmpty() && name.trimmed() == u"FormStyle") {
            session().StyleColors = GetFormStyleColors(int(CleanTextToInt64(value)));
        }
    }
    if (rows > 0) addGroupOptions(last);
}

// An older year's own "no" opens it only if the newest year says no, too.
void heedNewestYear() {
    const QString rights = rightsOfNewestYear(DmHesab().ServerDatabase);
    if (sameName(rights, u"no")) return;
    putOption(QStringLiteral("UserControl"), rights.isEmpty() ? QStringLiteral("yes") : rights);
    session().UserControlOff = false;
}

void applyOptions() {
    NumberFormat& numbers = numberFormat();
    const QString separator = DmLocal().GetOption("ThousandSeparator");
    if (!separator.isEmpty()) numbers.thousands = separator[0];
    useDecimals(decimalsOfOptions());

    const QString cursor = optionText(u"DateCursorState");
    const bool known = cursor == u"0" || cursor == u"1" || cursor == u"2";
    session().DateCursorState = known ? cursor.toInt() : 1;
}

}  // namespace

void TDmHesab::SetOptions() {
    m_kindCaptions.clear();
    session().UserControlOff = false;
    const WaitBoxGuard waiting(2);
    readDictionary(companyQuery(), true);
    if (session().UserControlOff) heedNewestYear();
    StepWaitBox(1);
    readDictionary(mainQuery(), false);
    StepWaitBox(2);
    applyOptions();
}

void takeNewOptions(Taken taken) {
    if (!DmHesab().isOpen() || DmHesab().connection().catalog() != DmHesab().ServerDatabase) return;
    QHash<QString, QString> stored;
    TZyQuery rows = companyRecords("Select DicName,DicValue From Dictionary Order By DicCode");
    for (; !rows.atEnd(); rows.next())
        stored[rows.text(u"DicName")] = rows.text(u"DicValue");  // of equal names the last
    for (const auto& [name, value] : stored.asKeyValueRange()) {
        const QString before = takenOptions().value(name);
        const bool stays = taken == Taken::Values && (isSwitch(before) || isSwitch(value));
        if (value == before || stays || sameName(name, u"UserControl")) continue;
        const TDualItem* present = DmLocal().OptionList.ItemByName(name);
        if (present && present->Value != before && present->Value != value) continue;
        putOption(name, value);
        takenOptions()[name] = value;
    }
}

Decimals decimalsOfOptions() {
    const int invoices = optionNumber(u"RoundFactor"), vouchers = std::max(invoices, optionNumber(u"RoundSanad"));
    return {std::max(vouchers, optionNumber(u"RoundNumber")), invoices, vouchers};
}

void useDecimals(const Decimals& decimals) {
    numberFormat().roundNumber = decimals.number;
    numberFormat().roundFactor = decimals.invoices;
    numberFormat().roundSanad = decimals.vouchers;
}

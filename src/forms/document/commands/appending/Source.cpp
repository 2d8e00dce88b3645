/*
 * Takes values from a stored document into the open one in separate steps: ask for a number,
 * narrow a condition, read the records, then write header values or row prices. The steps keep no
 * state between them, so the caller passes each result on. Rejected or missing input comes back as
 * an empty string, which the caller has to test for. copyToHeader reads its columns unchecked,
 * which is why copyParty first reduces its list to the fields that the source has.
 */
#include "forms/document/commands/appending/Source.h"

#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "session/MessageNumbers.h"
#include "session/Prompts.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase oldTotals{
    u"در الحاق دقت نمایید که مبلغ پایین فاکتور آپدیت نمیشود ، مگر اینکه روی خطوط الحاق شده با کلید اینتر رد بشوید",
    u"For Updating Data You Must Press Enter On Each Line", u"لتحديث المجاميع اضغط Enter على كل سطر ملحق"},
    whichDocument{u"شماره برگه را وارد نمائید", u"Enter Invoice Number", u"أدخل رقم المستند"},
    takeFrom{u"الحاق از برگه", u"Attach", u"إلحاق من المستند"},
    noNumber{u"«%1» شماره نیست.", u"\"%1\" is not a number.", u"«%1» ليس رقما."};

}  // namespace

void warnOfOldTotals() {
    ShowInfoBox(oldTotals);
}

void sayNothingFound() {
    ShowInfoBox(messageText(messages::nothingFound));
}

QString askNumber(const QString& title, const QString& label) {
    const QString typed = latinDigits(askValue(title, label)).trimmed();
    if (typed.isEmpty()) return {};
    // The number's own text is returned, not what was typed, so ۱۲ comes back as 12.
    if (const std::optional<Amount> number = Amount::parse(typed)) return number->text();
    ShowInfoBox(noNumber.text().arg(typed));
    return {};
}

QString askSourceNumber() {
    return askNumber(whichDocument, takeFrom);
}

QString narrowed(const Call& call, const QString& scriptCondition, const QString& condition) {
    if (scriptCondition.trimmed().isEmpty()) return condition;
    // The brackets keep an Or inside its own condition: without them "A=1 Or B=2" with "C=3" would
    // mean A=1 Or (B=2 And C=3).
    return sql("(%c) And (%c)", call.form.ExpandSqlText(scriptCondition, true), condition);
}

QString headerMode(const QString& parameter) {
    const Items items = itemsOf(parameter, u"-");
    // Exactly two words count: "FactorRow" and "FactorRow-Header-x" both give "".
    return items.size() == 2 ? items[1] : QString();
}

TZyQuery recordsOf(const QString& table, const QString& condition, const QString& order) {
    TZyQuery records = companyRecords(sql("Select * From %c Where %c Order By %c", table, condition, order));
    return records;
}

void copyToHeader(const Call& call, const TZyQuery& source, const QStringList& columns) {
    for (const QString& column : columns)
        if (!column.isEmpty()) call.setValue("Master." + column, source.text(column));
}

void copyParty(const Call& call, const TZyQuery& source) {
    QStringList columns{"FactorDate",  "FactorNote",  "F26",          "Tick1",        "SubjectFreeCode",
                        "SubjectCode", "SubjectName", "Address",      "Tel",          "Fax",
                        "Mobile",      "S13",         "ExchangeName", "ExchangeCodeS"};
    columns.removeIf([&](const QString& column) { return !source.hasField(column); });
    copyToHeader(call, source, columns);
}

void takeItemPrices(const Call& call, const QString& list, QStringView itemColumn, QStringView priceColumn) {
    GridTable& grid = call.grid();
    const Column item = Column::byName(grid, itemColumn), price = Column::byName(grid, priceColumn);
    for (const int row : grid.dataRows()) {
        const QString now = codeTableValue("Material", list, item.text(row));
        // The comparison is by text, and an equal row is skipped, so a run that changes no price
        // leaves Modify as it was.
        if (now == price.text(row)) continue;
        price.set(row, now);
        grid.Modify = true;
    }
}

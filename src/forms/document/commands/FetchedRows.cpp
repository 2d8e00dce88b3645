// Commands that bring records of another table, found by a value of the form, into the document as rows.
#include "actions/Command.h"
#include "actions/engines/loading/AppendRecords.h"
#include "actions/engines/rows/Column.h"
#include "admin/update/BooksUpdate.h"
#include "forms/document/commands/LookUps.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase fetchedBefore{u"«%1» در ردیف %2 آمده است", u"\"%1\" is in row %2 already", u"«%1» موجود في السطر %2"},
    notThere{u"«%1» پیدا نشد", u"\"%1\" was not found", u"لم يتم العثور على «%1»"};

bool warnOfRepeat(const Call& call, const QString& field, const QString& key) {
    const Column keys = Column::byField(call.grid(), field);
    for (const int row : call.grid().dataRows()) {
        if (keys.text(row) != key) continue;
        warn(call, fetchedBefore.text().arg(key, QString::number(row)));
        return true;
    }
    return false;
}

// This year's.
TZyQuery recordsWithKey(const QString& table, const QString& field, const QString& key) {
    // "+0" makes the server search by the key; by the year it would read all lines of the year.
    return companyRecords(
        sql("Select * From %c Where SanadYear+0=%n And %c=%s", table, session().ActiveYear, field, key));
}

void appendByKey(Call& call) {
    const Items fields = itemsOf(call.p1, u"-"), values = itemsOf(call.p2, u"-"), source = itemsOf(call.p3, u"-");
    if (source.size() > 1) call.result = call.value(source[1]);
    const QString key = call.value(values[0]);
    if (key.isEmpty()) return;
    std::unique_ptr<sqlserver::Connection> lastYear;
    TZyQuery records = recordsWithKey(source[0], fields[0], key);
    if (const QString allKnown = source.value(3);
        records.atEnd() && !allKnown.isEmpty() && recordsWithKey(allKnown, fields[0], key).atEnd())
        lastYear = lastYearsBooks();
    if (lastYear) {
        updateBooks(lastYear->catalog());  // nobody may have opened them with this program
        records = TZyQuery(lastYear.get());
        records.ExecSQL(sql("Select * From %c Where %c=%s", source[0], fields[0], key));
    }
    const bool isTypedByHand = source.value(2) == u"once";
    if (records.atEnd()) return isTypedByHand ? warn(call, notThere.text().arg(key)) : void();
    if (isTypedByHand && warnOfRepeat(call, fields[0], records.text(fields[0]).trimmed())) return;
    appendRecords(call.grid(), records,
                  {.multiplied = fields.all().mid(1, 2), .factor = amountOf(call, values.value(1))});
}

}  // namespace

extern const Commands documentFetchedRowCommands = {
    {"SearchMahsoul", In::Documents,
     "key field[-multiplied field[-another]]; key[-multiplier]; table[-value that is the result[-once[-table]]]",
     "Adds a row for each of this year's records with the key; with \"once\" not when a row has that key, and says so "
     "when there is none. A key that the second table lacks is looked up in last year's books",
     appendByKey},
};

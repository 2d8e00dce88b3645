#include "admin/update/Editions.h"

#include "toolkit/values/Texts.h"

namespace {

// Date that is noted in books to keep earlier programs from updating them: these leave books alone whose date is later
// than their own build's. A date further ahead looks like that of a wrong clock on a computer whose own clock is slow.
constexpr char behindTheirMoments[] = "2027-01-02T00:00:00Z";

const char* nameOf(Edition edition) {
    return edition == Edition::Books ? "BooksEdition" : "FormsEdition";
}

}  // namespace

int notedEdition(sqlserver::Connection& catalog, Edition edition) {
    const auto noted = catalog.select(sql("Select DicValue2 From Dictionary Where DicName=%s", nameOf(edition)));
    return noted.rowCount() > 0 ? noted.text(0, 0).toInt() : 0;
}

void noteEdition(sqlserver::Connection& catalog, Edition edition, int number) {
    const char* name = nameOf(edition);
    const QString value = QString::number(number);
    const QString change =
        sql("Update Dictionary Set DicValue=%s,DicValue2=%s Where DicName=%s", behindTheirMoments, value, name);
    if (catalog.run(change).rowsAffected > 0) return;
    catalog.run(
        sql("Insert Into Dictionary (DicName,DicValue,DicValue2) Values (%s,%s,%s)", name, behindTheirMoments, value));
}

#include "catalog/ItemBarcodes.h"

#include "catalog/OwnQueries.h"
#include "toolkit/values/CheckDigits.h"
#include "toolkit/values/Texts.h"

namespace {

const char* const fields[] = {"Mokhafaf1", "Mokhafaf2", "Mokhafaf3", "Mokhafaf4", "Mokhafaf5", "Mokhafaf6", "Mokhafaf"};

// Numbers that begin with 29 are a shop's own to give: no maker prints them.
QString nextOwnBarcode() {
    const QString first = QStringLiteral("290000000000");
    qint64 last = first.toLongLong();
    for (const char* field : fields) {
        const QString newest = companyQuery().ExecSQLScaler(
            sql("Select Max(%i) As Newest From Material Where %i Like '29___________'", field, field), "Newest");
        last = std::max(last, newest.trimmed().chopped(newest.isEmpty() ? 0 : 1).toLongLong());
    }
    const QString number = QString::number(last + 1);
    return number + QString::number(checkDigit(number));
}

}  // namespace

TZyQuery itemsWithBarcode(const QString& barcode) {
    QStringList places;
    for (const char* field : fields) places << sql("%i=%s", field, barcode);
    TZyQuery items = companyQuery();
    items.ExecSQL(sql("Select Top 2 MaterialCode From Material Where %c", places.join(QStringLiteral(" Or "))));
    return items;
}

QString barcodeOfItem(const QString& code) {
    TZyQuery books = companyQuery();
    sqlserver::Transaction numbering(*books.connection());
    if (books.ExecSQL(sql("Select * From Material Where MaterialCode=%s", code)) == 0) return {};
    const char* free = nullptr;
    for (const char* field : fields) {
        const QString known = books.text(QString::fromLatin1(field)).trimmed();
        if (known.size() >= shortestBarcode) return known;
        if (known.isEmpty() && !free) free = field;
    }
    if (!free) return {};
    const QString barcode = nextOwnBarcode();
    books.RunSQL(sql("Update Material Set %i=%s Where MaterialCode=%s", free, barcode, code));
    numbering.commit();
    return barcode;
}

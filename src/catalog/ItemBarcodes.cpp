/*
 * Finds items by their barcodes, numbers items that have none, and reads item and quantity from
 * the labels of scales. Single lookups go through all abbreviationColumns, while
 * notesOnSharedBarcodes reads Mokhafaf1 alone. barcodeOfItem takes a new number from
 * nextOwnBarcode and stores it with the item before returning it. bagWithLabel falls back on
 * itemsWithBarcode when the label's digits aren't an item code.
 */
#include "catalog/ItemBarcodes.h"

#include "catalog/FormInfo.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "session/Texts.h"
#include "toolkit/values/CheckDigits.h"
#include "toolkit/values/Texts.h"

#include <map>

namespace {

// Numbers that begin with 29 are a shop's own to give: no maker prints them.
QString nextOwnBarcode() {
    // Twelve digits, to which the check digit is added at the end. With no such barcode stored
    // yet, the first one is 290000000001 and its check digit.
    const QString first = QStringLiteral("290000000000");
    qint64 last = first.toLongLong();
    for (const char* field : abbreviationColumns) {
        const QString newest = companyQuery().ExecSQLScaler(
            sql("Select Max(%i) As Newest From Material Where %i Like '29___________'", field, field), "Newest");
        // The last digit is the check digit and must go before counting on. An empty result
        // becomes 0 and leaves the maximum as it was.
        last = std::max(last, newest.trimmed().chopped(newest.isEmpty() ? 0 : 1).toLongLong());
    }
    const QString number = QString::number(last + 1);
    return number + QString::number(checkDigit(number));
}

}  // namespace

TZyQuery itemsWithBarcode(const QString& barcode) {
    QStringList places;
    // An item that has the barcode in two of its fields is still one row, so it doesn't look
    // shared.
    for (const char* field : abbreviationColumns) places << sql("%i=%s", field, barcode);
    TZyQuery items =
        companyRecords(sql("Select Top 2 MaterialCode From Material Where %c", places.join(QStringLiteral(" Or "))));
    return items;
}

QStringList notesOnSharedBarcodes(const QStringList& barcodes) {
    constexpr Phrase shared{u"بارکد %1 از چند کالاست: %2", u"Several items have the barcode %1: %2",
                            u"باركود %1 لعدة أصناف: %2"};
    QStringList wanted;
    // Blank entries are dropped; otherwise all items without an abbreviation would seem to share
    // one.
    for (const QString& barcode : barcodes)
        if (!barcode.trimmed().isEmpty()) wanted << sql("%s", barcode.trimmed());
    // With this option the column lists an item's sizes.
    if (wanted.isEmpty() || optionIs(u"MaterialSize", u"Yes")) return {};
    std::map<QString, QStringList> items;
    TZyQuery found =
        companyRecords(sql("Select Mokhafaf1,MaterialName From Material Where Mokhafaf1 In (%c) Order By MaterialCode",
                           wanted.join(u',')));
    for (; !found.atEnd(); found.next()) items[found.text(0).trimmed()] << found.text(1).trimmed();
    QStringList notes;
    for (const auto& [barcode, names] : items)
        if (names.size() > 1) notes << shared.text().arg(barcode, names.join(Phrase{u"، ", u", ", u"، "}.text()));
    return notes;
}

QString barcodeOfItem(const QString& code) {
    TZyQuery books = companyQuery();
    // Begun before the item is read and committed after its update. The returns in between have
    // written nothing.
    sqlserver::Transaction numbering(*books.connection());
    if (books.ExecSQL(sql("Select * From Material Where MaterialCode=%s", code)) == 0) return {};
    const char* free = nullptr;
    // The whole row is searched before a free field is used: with "12", an empty field and then a
    // long barcode, the long one is returned and nothing is written.
    for (const char* field : abbreviationColumns) {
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

// With ScaleLabel 5, a barcode of 20, 00042, 01250 and the check digit gives the item digits 00042
// and the figure 1250. The item's digits end right before the weight, so fewer digits leave unused
// places after the leading 2.
std::optional<LabelledBag> bagWithLabel(const QString& barcode) {
    constexpr int length = 13, weightAt = 7, weightDigits = 5;
    const int digits = placeholderNamed(u"ScaleLabel").toInt();
    if (digits < 1 || digits >= weightAt || barcode.size() != length || !barcode.startsWith(u'2') ||
        !hasCheckDigit(barcode))
        return {};
    const QString printed = barcode.mid(weightAt - digits, digits), code = QString::number(printed.toInt());
    // Tries the digits as printed, then without leading zeros: 00042, then 42. Each is looked up
    // as an item code first and as an abbreviation second, where it counts only if exactly one
    // item has it.
    for (const QString& wanted : {printed, code}) {
        QString item = companyQuery().ExecSQLScaler(
            sql("Select MaterialCode From Material Where MaterialCode=%s", wanted), "MaterialCode");
        if (item.isEmpty())
            if (TZyQuery items = itemsWithBarcode(wanted); items.recordCount() == 1) item = items.text(0);
        if (!item.isEmpty()) return LabelledBag{item.trimmed(), barcode.mid(weightAt, weightDigits).toInt()};
    }
    return {};
}

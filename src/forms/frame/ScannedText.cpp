#include "forms/frame/ScannedText.h"

#include "actions/engines/messages/Refusals.h"
#include "catalog/ItemBarcodes.h"
#include "catalog/OwnQueries.h"
#include "session/Texts.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/CheckDigits.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

constexpr int longestPrice = 11, leastNoCount = 12, leastNoAmount = 14, shortestNumberOfPiece = 4, shortestLabel = 5;

constexpr Phrase asksForBarcode{u"هیچ کالایی بارکد %1 ندارد.\rآیا این عدد واقعاً «%2» است؟",
                                u"No item has the barcode %1.\rIs this number really meant as \"%2\"?",
                                u"لا يوجد صنف بالباركود %1.\rهل هذا الرقم هو «%2» فعلا؟"},
    asksForCode{u"%1 کد کالای «%2» است.\rآیا این عدد واقعاً «%3» است؟",
                u"%1 is the code of the item \"%2\".\rIs this number really meant as \"%3\"?",
                u"%1 هو رمز الصنف «%2».\rهل هذا الرقم هو «%3» فعلا؟"};

bool isCode(const QString& typed) {
    return companyQuery().ExecSQL(
               sql("Select MaterialCode From Material Where MaterialCode=%s Or Mokhafaf=%s", typed, typed)) > 0;
}

bool isOnGoods(const QString& barcode) {
    return !itemsWithBarcode(barcode).atEnd() || bagWithLabel(barcode);
}

bool isLetter(QChar character) {
    return character.isLetter();
}

bool hasDigitsOnly(const QString& typed) {
    return std::ranges::all_of(typed, [](QChar letter) { return letter >= u'0' && letter <= u'9'; });
}

// True: a quantity was typed, and the next item's barcode was scanned right behind it.
bool endsInBarcode(const QString& number) {
    for (qsizetype start = 1; number.size() - start >= shortestBarcode; ++start)
        if (!itemsWithBarcode(number.mid(start)).atEnd()) return true;
    return false;
}

}  // namespace

QString itemOfSerial(const QString& serial) {
    return companyQuery()
        .ExecSQLScaler(sql("Select MaterialCode From Serial Where SerialNo=%s", serial), "MaterialCode")
        .trimmed();
}

ScannedText::ScannedText(const GridTable& rows, const ScanColumns& goods, const TZyColumn* typedInto,
                         const QString& typed)
    : column(typedInto), keys(typed.trimmed()) {
    if (!column) return;
    const bool isInRows = column->Grid() == &rows;
    const int row = rows.currentRow();
    place = !isInRows                                  ? Header
            : sameName(column->FieldName, goods.item)  ? Item
            : sameName(column->FieldName, goods.count) ? Count
                                                       : Other;
    if (isInRows) item = rows.GetByField(goods.item, row).trimmed();
    const bool isChanged =
        column->isNumber() && !typedKeys().isMisread && (!isInRows || (leftCell() && leftCell()->changed));
    if (isChanged) number = StripSeparators(isInRows ? column->ValueRow(row) : column->Value()).trimmed();
}

// Prices may have as many digits as a short barcode, but they are round.
bool ScannedText::isPrice(const QString& typed) const {
    return isFigure() && typed.size() <= longestPrice && typed.endsWith(u"00");
}

QString ScannedText::barcode() const {
    for (const QString& typed : {keys, latinKeys(keys), number}) {
        if (typed.size() >= shortestBarcode && !isPrice(typed) && isOnGoods(typed)) return typed;
    }
    constexpr int shortestSure = 12, longest = 14;
    for (int size = longest; size >= shortestSure; --size) {
        const QString scan = (keys.isEmpty() ? number : keys).right(size), before = typedBefore(scan);
        const bool isFound = !before.isEmpty() && hasDigitsOnly(scan) && isOnGoods(scan);
        const bool isScan = isNumber() && StripSeparators(before).size() >= leastNoCount;  // two scans
        if (isFound && !isScan && itemsWithBarcode(before).atEnd() && serial().isEmpty()) return scan;
    }
    return {};
}

// Text before a scanned barcode, as its cell holds it. A code stays whole: either it is refused, or a scanner has sent
// zeros before a short barcode.
QString ScannedText::typedBefore(const QString& barcode) const {
    if (barcode.isEmpty() || place == Nowhere || place == Item || typedKeys().isPasted) return {};
    if (!roleOf(*column).table.isEmpty() || (keys.startsWith(u'0') && hasDigitsOnly(keys))) return {};
    // The cell's text is taken, since the keys begin anew after a correction. If the cell has cut the text off, the
    // keys are taken.
    QString held = isNumber()        ? number
                   : place == Header ? column->Value()
                                     : column->ValueRow(column->Grid()->currentRow());
    if (!held.contains(barcode) && keys.startsWith(held)) held = keys;
    return held.contains(barcode) ? fittingText(*column, held.remove(barcode)).value_or(QString()) : QString();
}

// Code that was scanned into a cell for numbers, which would swallow the next scans as well. A mistyped number has no
// letters, or only at its end, where the user typed on after a wrong sign.
QString ScannedText::misreadCode() const {
    static const QRegularExpression code(
        "^(?![0-9.,/\\x{066B}\\x{066C}\\x{060C}]+[^0-9\\p{L}]?\\p{L}*$)(?=.*[0-9])\\S+$");
    if (!typedKeys().refused.isEmpty()) return {};  // a second slip is told as the first one was
    const bool isCode = hasDigitsOnly(keys) || (code.match(keys).hasMatch() && std::ranges::any_of(keys, &isLetter));
    const bool isWhole = keys.size() >= shortestBarcode && !typedKeys().isPasted;
    return isCode && isWhole && labelledItem(latinKeys(keys)).recordCount() == 0 ? latinKeys(keys) : QString();
}

// Barcode that no item has, recognised by its many digits: no quantity has so many, and such amounts mostly end in
// zeros. A number of 12 digits is rarely a barcode, but often an amount or a reference, so the user is asked if there
// is time. A number of 8 digits may be a quantity.
QString ScannedText::unknownBarcode(bool isQuickSale) const {
    // A supplier's "INV-2026-15" is no number of a document, and no barcode either.
    if (isNumber() && typedKeys().isMisread) return place != Header || isQuickSale ? misreadCode() : QString();
    const bool isFree = place == Item || place == Nowhere, isText = place == Other && !isNumber();
    const QString typed = latinDigits(isFree || isText ? keys : number);
    const bool isAmount = isFigure() && typed.endsWith(u"000");
    const bool isLong = typed.size() > longestPrice || isFree;
    const bool hasZeros = place == Count && typed.startsWith(u'0');
    const bool isNoNumber = !isText && hasDigitsOnly(typed) &&
                            typed.size() >= (hasZeros     ? shortestBarcode
                                             : isFigure() ? leastNoAmount
                                                          : leastNoCount);
    const bool isBarcode = isNoNumber || (isLong && hasCheckDigit(typed));
    if (!isBarcode || isAmount || isCode(typed) || (place == Item && roleOf(*column).splitsLabels)) return {};
    const bool mayBeMeant = (isFigure() || isText) && typed.size() == leastNoCount && !isQuickSale;
    return mayBeMeant && confirm(asksForBarcode.text().arg(typed, column->Title)) ? QString() : typed;
}

// True: the number may be a piece's serial number in the column of quantities, since nobody counts thousands of goods
// that have a number each.
bool ScannedText::countsPieces(const QString& typed) const {
    return place == Count && typed.size() >= shortestNumberOfPiece &&
           companyQuery().ExecSQL(sql("Select Top 1 SerialNo From Serial Where MaterialCode=%s", item)) > 0;
}

// Serial number as the table has it: "sn-1" finds the piece SN-1.
QString ScannedText::serial() const {
    for (const QString& typed : {keys, latinKeys(keys), number}) {
        const bool isNoAmount = isNumber() && std::ranges::any_of(typed, &isLetter);
        const bool mayBeOne = place == Item || place == Nowhere || isNoAmount || countsPieces(typed) ||
                              (typed.size() >= shortestBarcode && !isPrice(typed));
        if (!mayBeOne || typed.isEmpty() || isCode(typed)) continue;
        const QString known =
            companyQuery().ExecSQLScaler(sql("Select SerialNo From Serial Where SerialNo=%s", typed), "SerialNo");
        if (!known.isEmpty()) return known.trimmed();
    }
    return {};
}

// Item on a label, found by its code or by a barcode of the shop's own, which may be short. Groups aren't sold, so they
// are left out.
TZyQuery ScannedText::labelledItem(const QString& typed) const {
    TZyQuery found = companyQuery();
    if (typed.size() < shortestLabel || typed.endsWith(u"00")) return found;
    const TZyQuery known = itemsWithBarcode(typed);
    found.ExecSQL(sql(
        "Select Top 1 MaterialCode,MaterialName From Material m Where MaterialCode In (%s,%s) And Not Exists (Select "
        "1 From Material c Where c.ParentCode=m.MaterialCode) Order By Case When MaterialCode=%s Then 0 Else 1 End",
        typed, known.recordCount() == 1 ? known.text(0) : typed, typed));
    return found;
}

QString ScannedText::codeOnLabel(bool atCounter) const {
    if (place == Item || place == Header || (place == Nowhere && !atCounter)) return {};
    // At the counter the next label is scanned where the cursor waits for another store.
    const bool isNoStore =
        atCounter && place == Other && keys.size() >= shortestLabel && sameName(column->FieldName, u"AnbarColCode") &&
        companyQuery().ExecSQL(sql("Select AnbarColCode From AnbarCol Where AnbarColCode=%s", keys)) == 0;
    const bool isNoNumber = isNumber() && typedKeys().isMisread;
    const QString typed = isNoNumber ? latinKeys(keys) : place == Nowhere || isNoStore ? keys : number;
    const TZyQuery found = labelledItem(typed);
    if (found.recordCount() == 0) return {};
    const bool isItem =
        atCounter || isNoNumber || !confirm(asksForCode.text().arg(typed, found.text(1).trimmed(), column->Title));
    return isItem ? found.text(0).trimmed() : QString();
}

bool ScannedText::isMistaken() const {
    const bool isLong = number.size() > shortestBarcode && hasDigitsOnly(number) && !number.endsWith(u"000");
    return place == Count && (isLong || hasCheckDigit(number) || endsInBarcode(number)) &&
           !confirm(asksForBarcode.text().arg(number, column->Title));
}

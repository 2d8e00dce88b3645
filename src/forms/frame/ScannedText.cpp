#include "forms/frame/ScannedText.h"

#include "actions/Parameters.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/ItemBarcodes.h"
#include "catalog/OwnQueries.h"
#include "session/Texts.h"
#include "toolkit/fields/KeyboardLayout.h"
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

bool isLetter(QChar character) {
    return character.isLetter();
}

// A quantity was typed, and the next item scanned behind it.
bool endsInBarcode(const QString& number) {
    for (qsizetype start = 1; number.size() - start >= shortestBarcode; ++start)
        if (!itemsWithBarcode(number.mid(start)).atEnd()) return true;
    return false;
}

bool canBeTyped(const TZyColumn& column) {
    return column.Visible() && !column.ReadOnly && column.RowTops() == 0;
}

}  // namespace

QString itemOfSerial(const QString& serial) {
    return companyQuery()
        .ExecSQLScaler(sql("Select MaterialCode From Serial Where SerialNo=%s", serial), "MaterialCode")
        .trimmed();
}

std::optional<ScanColumns> scanColumnsOf(const GridTable& rows) {
    const TZyColumn *item = nullptr, *count = nullptr;
    for (int index = 1; index < rows.columnCount(); ++index) {
        const TZyColumn& column = rows.column(index);
        const QString& script = column.OnExit.Param1;
        if (script.startsWith(u"TakeScan#")) {
            const Items names = itemsOf(script.section(u'#', 1, 1), u";");
            return ScanColumns{names[0], names[1]};
        }
        if (!item && canBeTyped(column) && script.contains("SearchMaterial#" + column.FieldName + u';')) item = &column;
        if (!canBeTyped(column) || !column.isNumber() || !item) continue;
        if (!count || sameName(column.FieldName, u"FCount")) count = &column;
    }
    return item && count ? std::optional(ScanColumns{item->FieldName, count->FieldName}) : std::nullopt;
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
        if (typed.size() >= shortestBarcode && !isPrice(typed) && !itemsWithBarcode(typed).atEnd()) return typed;
    }
    return {};
}

// Nobody counts so many digits, and whoever pays them pays thousands; 8 may be meant.
QString ScannedText::unknownBarcode() const {
    const bool isFree = place == Item || place == Nowhere;
    const QString typed = isFree ? keys : number;
    const bool isAmount = isFigure() && typed.endsWith(u"000");
    const bool isLong = typed.size() > longestPrice || isFree;
    static const QRegularExpression digits("^[0-9]+$");
    const bool hasZeros = place == Count && typed.startsWith(u'0');
    const bool isNoNumber = typed.size() >= (hasZeros     ? shortestBarcode
                                             : isFigure() ? leastNoAmount
                                                          : leastNoCount) &&
                            digits.match(typed).hasMatch();
    const bool isBarcode = isNoNumber || (isLong && hasCheckDigit(typed));
    return isBarcode && !isAmount && !isCode(typed) ? typed : QString();
}

// Nobody counts thousands of goods that have a number each.
bool ScannedText::countsPieces(const QString& typed) const {
    return place == Count && typed.size() >= shortestNumberOfPiece &&
           companyQuery().ExecSQL(sql("Select Top 1 SerialNo From Serial Where MaterialCode=%s", item)) > 0;
}

QString ScannedText::serial() const {
    for (const QString& typed : {keys, latinKeys(keys), number}) {
        const bool isNoAmount = isNumber() && std::ranges::any_of(typed, &isLetter);
        const bool mayBeOne = place == Item || place == Nowhere || isNoAmount || countsPieces(typed) ||
                              (typed.size() >= shortestBarcode && !isPrice(typed));
        if (mayBeOne && !typed.isEmpty() && !isCode(typed) && !itemOfSerial(typed).isEmpty()) return typed;
    }
    return {};
}

// Its name. No group is sold.
QString ScannedText::labelledItem(const QString& typed) const {
    if (typed.size() < shortestLabel || typed.endsWith(u"00")) return {};
    return companyQuery()
        .ExecSQLScaler(sql("Select MaterialName From Material m Where MaterialCode=%s And Not Exists (Select 1 From "
                           "Material c Where c.ParentCode=m.MaterialCode)",
                           typed),
                       "MaterialName")
        .trimmed();
}

QString ScannedText::codeOnLabel(bool isQuickSale) const {
    if (place == Item || place == Header || (place == Nowhere && !isQuickSale)) return {};
    // At the counter the next label is scanned where the cursor waits for another store.
    const bool isNoStore =
        isQuickSale && place == Other && keys.size() >= shortestLabel && sameName(column->FieldName, u"AnbarColCode") &&
        companyQuery().ExecSQL(sql("Select AnbarColCode From AnbarCol Where AnbarColCode=%s", keys)) == 0;
    const QString code = place == Nowhere || isNoStore ? keys : number, name = labelledItem(code);
    const bool isItem = !name.isEmpty() && (isQuickSale || !confirm(asksForCode.text().arg(code, name, column->Title)));
    return isItem ? code : QString();
}

bool ScannedText::isMistaken() const {
    return place == Count && (hasCheckDigit(number) || endsInBarcode(number)) &&
           !confirm(asksForBarcode.text().arg(number, column->Title));
}

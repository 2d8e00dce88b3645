/*
 * Remembers which serial numbers a paper has counted, so that a second scan of one is refused. The
 * list is in the call's state: the first scan loads it from CountedPiece, later scans extend it,
 * and the save writes it back whole.
 */
#include "forms/document/goods/CountedPieces.h"

#include "actions/engines/rows/Column.h"
#include "catalog/OwnQueries.h"
#include "forms/frame/ScannedText.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase countedAlready{u"سریال %1 پیش از این شمرده شده است", u"The piece %1 is counted already",
                                u"القطعة %1 معدودة من قبل"};

// The paper may have been counted on other days, too.
QHash<QString, QString> storedPieces(const DocumentCall& call) {
    QHash<QString, QString> pieces;
    TZyQuery stored = companyRecords(sql(
        "Select c.SerialNo,s.MaterialCode From CountedPiece c Join Serial s On s.SerialNo=c.SerialNo Where c.FactorId=%n",
        CleanTextToInt64(call.header(u"FactorId"))));
    for (; !stored.atEnd(); stored.next()) pieces.insert(stored.text(0).trimmed(), stored.text(1).trimmed());
    return pieces;
}

}  // namespace

bool isFirstScan(DocumentCall& call, const QString& serial, const Column& item, const Column& count) {
    std::optional<QHash<QString, QString>>& pieces = call.state.countedPieces;
    if (!pieces) pieces = storedPieces(call);
    const QString code = itemOfSerial(serial);
    Amount counted;
    for (const int row : call.grid().dataRows())
        if (item.text(row) == code) counted += count.amount(row);
    // With no quantity left for the item, its pieces are forgotten, and this has to precede the
    // check below. The caller must then raise the count: if it stayed at 0, the next scan would
    // forget this piece, too.
    if (counted.isZero()) pieces->removeIf([&](const auto& piece) { return piece.value() == code; });
    if (pieces->contains(serial)) {
        ShowAlert(countedAlready.text().arg(serial));
        return false;
    }
    pieces->insert(serial, code);
    return true;
}

void storeCountedPieces(const DocumentCall& call, qint64 id) {
    // Nothing was scanned, so the stored pieces were never loaded and must stay as they are.
    if (!call.state.countedPieces) return;
    companyQuery().RunSQL(sql("Delete From CountedPiece Where FactorId=%n", id));
    QStringList numbers;
    for (const QString& serial : call.state.countedPieces->keys()) numbers << sql("%s", serial);
    // An empty list means that the stored pieces were just deleted for good. Numbers that Serial
    // doesn't have are left out by the Select.
    if (!numbers.isEmpty())
        companyQuery().RunSQL(
            sql("Insert Into CountedPiece (FactorId,SerialNo) Select %n,SerialNo From Serial Where SerialNo In (%c)",
                id, numbers.join(u',')));
}

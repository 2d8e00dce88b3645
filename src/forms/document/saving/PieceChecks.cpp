/*
 * Checks the serial numbers of pieces when a document is saved, and keeps the table Serial in step
 * with the rows of a purchase or opening stock. arePiecesScanned() is the gate before a save: it
 * takes the pieces in the rows, compares their stores with the books, asks about returns from
 * another customer and then about pieces without a number, and stops at the first refusal.
 * storeReplacedItems(), storeCustomerOfPieces() and tellOfSpareNumbers() work on what is stored.
 * Serial names a document only by year, kind and number, and two documents may share these, so
 * many conditions here also rule out such twins by id. The user's answers are kept as values of
 * the call, so that a repeated save needn't ask again.
 */
#include "forms/document/saving/PieceChecks.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DocumentKinds.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/DocumentCall.h"
#include "forms/document/ScannedUnits.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/saving/StockSums.h"

namespace {

constexpr Phrase notScanned{u"«%1»: شماره سریال %2 عدد اسکن نشده است.\rبدون شماره ذخیره شود؟",
                            u"\"%1\": the serial numbers of %2 weren't scanned.\rSave without them?",
                            u"«%1»: لم تمسح الأرقام التسلسلية لعدد %2.\rهل تحفظ بدونها؟"},
    notFree{u"سریال %1 برای این برگه آزاد نیست", u"The piece %1 can't go into this document",
            u"القطعة %1 غير متاحة لهذا المستند"},
    spareNumbers{
        u"«%1» در این خرید %2 شماره سریال بیش از تعداد دارد. در سطر آن Ctrl+U را بزنید و شماره اضافه را حذف کنید",
        u"\"%1\" has %2 more serial numbers than pieces in this purchase. Press Ctrl+U in its row and delete what is too much",
        u"«%1» له %2 أرقام تسلسلية أكثر من القطع في هذا الشراء. اضغط Ctrl+U في سطره واحذف الزائد"},
    stayedOther{u"سریال %1 به نام «%2» خارج شده است و همان می‌ماند",
                u"The piece %1 has left as \"%2\" and stays that", u"القطعة %1 خرجت باسم «%2» وتبقى كذلك"},
    liesElsewhere{u"سریال %1 در انبار %2 (%3) است", u"The piece %1 is in store %2 (%3)",
                  u"القطعة %1 في المخزن %2 (%3)"};

// What the grid holds of one item. A row has at most one serial number, whatever its quantity, so
// `scanned` counts the rows with a number while `all` adds up quantities.
struct Pieces {
    Amount all, scanned;
    int row = 0;  // the item's last row with more pieces than scanned numbers; 0: none
};

// Adds up the rows by item. An item with a row of 1 that has a number and a later row of 3 that
// has none gives all = 4, scanned = 1 and the later row in `row`.
QHash<QString, Pieces> piecesIn(const DocumentCall& call, const QString& numberField) {
    const Column item = Column::byField(call.grid(), u"MaterialCode"), count = Column::byField(call.grid(), u"FCount"),
                 number = Column::byField(call.grid(), numberField);
    QHash<QString, Pieces> pieces;
    for (const int row : call.grid().dataRows()) {
        if (item.text(row).isEmpty()) continue;
        Pieces& own = pieces[item.text(row)];
        // A grid may lack the column for numbers; then nothing counts as scanned.
        const Amount scanned(number.exists() && !number.text(row).isEmpty() ? 1 : 0);
        own.all += count.amount(row);
        own.scanned += scanned;
        if (count.amount(row) > scanned) own.row = row;
    }
    return pieces;
}

// Pieces that a document can take: those in stock, or if a customer returns goods, those that he has.
struct Source {
    // Both by item: `all` comes from the rows of other documents, `numbered` from the free pieces
    // in Serial. The difference tells how many pieces have no number.
    ItemSums all, numbered;
};

// `items` goes into the SQL as it is, so it must be a list of quoted codes and mustn't be empty.
Source sourceOf(const DocumentCall& call, bool comesBack, const QString& items) {
    const QString customer = comesBack ? sql(" And SubjectCode_O=%s", call.header(u"SubjectCode")) : QString();
    Source source{
        .all = {},
        .numbered = sumsByItem(sql("Select MaterialCode,Count(*) From Serial Where MaterialCode In (%c) And %c%c "
                                   "Group By MaterialCode",
                                   items, ScannedUnits::isFree(comesBack ? "BF" : "F"), customer))};
    // Without a free numbered piece there is nothing that could have been scanned. The caller
    // stops then, too, so `all` may stay empty.
    if (source.numbered.isEmpty()) return source;
    // The document's own stored rows are left out. Otherwise saving it again would count its goods
    // as gone already.
    const QString rows = sql("r.MaterialCode In (%c) And r.FactorId<>%n", items, call.header(u"FactorId"));
    // Sales lower the stock, so their FCountSign is negative. A customer who bought 5 and returned
    // 2 has -5 + 2 = -3 in the rows, and the minus sign makes that the 3 pieces he still has.
    source.all = sumsByItem(
        comesBack
            ? sql("Select r.MaterialCode,-Sum(r.FCountSign) From FactorRow r Join Factor f On f.FactorId=r.FactorId "
                  "Where %c And r.SType=1 And r.AType In (%n,%n) And f.SubjectCode=%s Group By r.MaterialCode",
                  rows, saleKind, saleReturnKind, call.header(u"SubjectCode"))
            : sql("Select r.MaterialCode,Sum(r.FCountSign) From FactorRow r Where %c Group By r.MaterialCode", rows));
    return source;
}

// Pieces without a serial number that the stored document has, by item. As many need no question.
ItemSums storedWithout(const DocumentCall& call, const QString& numberField) {
    // A row with a number counts one piece less than its quantity. Stored rows of 3 without a
    // number and 1 with one give 3 + 0 = 3.
    return sumsByItem(
        sql("Select MaterialCode,Sum(FCount-Case When IsNull(%i,'')='' Then 0 Else 1 End) From FactorRow "
            "Where FactorId=%n Group By MaterialCode",
            numberField, call.header(u"FactorId")));
}

// Condition for rows of other documents with this number: users may number their own.
QString ofTwins(const DocumentCall& call, qint64 id, qint64 number) {
    return sql("FactorId<>%n And SanadYear=%n And SType=%n And AType=%n And FactorNum=%n", id, session().ActiveYear,
               call.form.SType, call.form.AType, number);
}

// Whether the document has the piece already, so that it needn't be taken again. Either a stored
// row has the number, or Serial names this document for it. `role` is the ending of the columns in
// Serial: "F" leads to FactorNumF, ActiveYearF and so on.
bool isNamed(const DocumentCall& call, const UnitScan& scan, const QString& serial) {
    const QString &role = scan.role, number = call.header(u"FactorNum"), id = call.header(u"FactorId");
    const auto isInRow = [&](const QString& ofDocument) {
        return companyQuery().ExecSQL(
                   sql("Select Top 1 FacCode From FactorRow r Where %c And %i=%s", ofDocument, scan.field, serial)) > 0;
    };
    if (isInRow(sql("FactorId=%n", id))) return true;
    // Looks for an entry that names another document, so no row means yes. A number that Serial
    // doesn't have at all gives no row either.
    const bool namesNumber =
        companyQuery().ExecSQL(sql("Select SerialNo From Serial Where SerialNo=%s And Not (FactorNum%c=%n And "
                                   "ActiveYear%c=%n And SType%c=%n And AType%c=%n)",
                                   serial, role, number, role, session().ActiveYear, role, call.form.SType, role,
                                   call.form.AType)) == 0;
    // The table Serial names a document by its number. A colleague's document may have the same number, and the piece
    // in its rows.
    return namesNumber && !isInRow(ofTwins(call, CleanTextToInt64(id), CleanTextToInt64(number)) + " And " +
                                   ScannedUnits::sinceBoughtBack(serial));
}

// Takes the pieces in the rows that the document doesn't have by a scan: their numbers came with rows of another
// document, or ScannedUnits::releaseLost() has released them. False: one of them isn't free.
bool takePiecesOfRows(DocumentCall& call, const UnitScan& scan) {
    // The order of the conditions below matters: takePieceOfRow() is tried only for a piece that
    // the document doesn't have yet.
    const Column number = Column::byField(call.grid(), scan.field);
    for (const int row : call.grid().dataRows()) {
        const QString serial = number.text(row);
        if (serial.isEmpty() || isNamed(call, scan, serial) || takePieceOfRow(call, row, serial, scan.role)) continue;
        refuse(call, {notFree.text().arg(serial), QStringLiteral("MaterialCode"), row});
        return false;
    }
    return true;
}

// Store into which the piece came most recently, perhaps by a customer's return; "": the books don't say it.
QString storeOfArrival(const QString& serial, const QString& item) {
    // Rows that carry the number itself are the best evidence. The newest one counts, as a piece
    // may have come in more than once.
    TZyQuery places =
        companyRecords(sql("Select Top 1 AnbarColCode From FactorRow r Where MaterialCode=%s And FC9=%s And "
                           "FCountSign>0 And %c Order By FactorId Desc",
                           item, serial, ScannedUnits::sinceBoughtBack(serial)));
    // No row has the number, so the way leads from Serial to the rows of the purchase or opening
    // stock that brought the piece. Rows of a paper which SameNumber pairs with the piece's own
    // purchase are left out.
    if (places.atEnd())
        places = companyRecords(
            sql("Select Distinct r.AnbarColCode From Serial s Join FactorRow r On r.SanadYear=s.ActiveYear And "
                "r.MaterialCode=s.MaterialCode And ((r.SType=1 And r.AType=%n And r.FactorNum=s.FactorNumK) Or "
                "(%c And s.FactorNumK=0)) Where s.SerialNo=%s And Not Exists (Select n.FactorId From "
                "SameNumber n Where n.FactorId=r.FactorId And n.OtherId=s.PurchaseId)",
                purchaseKind, ofOpeningStock, serial));
    // A purchase may have put the same item into two stores. Then two codes come back, and neither
    // can be told to be the piece's, so the answer is "".
    return places.recordCount() == 1 ? places.text(0).trimmed() : QString();
}

// Stores of the shop that still have the item, first the one that had most. Goods in the rows before row `upTo` count
// as gone.
QStringList storesWith(const DocumentCall& call, const QString& item, int upTo) {
    const Column items = Column::byField(call.grid(), u"MaterialCode"), count = Column::byField(call.grid(), u"FCount"),
                 stores = Column::byField(call.grid(), u"AnbarColCode");
    // The limit of 0.0005 keeps tiny remainders of a sum from passing as stock. Rows without a
    // store and the customers' store don't count as places in the shop.
    TZyQuery stock = companyRecords(
        sql("Select AnbarColCode,Sum(FCountSign) From FactorRow Where MaterialCode=%s And FactorId<>%n And "
            "AnbarColCode>'' And AnbarColCode<>%s Group By AnbarColCode Having Sum(FCountSign)>0.0005 Order By 2 Desc",
            item, call.header(u"FactorId"), customersStore));
    QStringList found;
    for (; !stock.atEnd(); stock.next()) {
        const QString store = stock.text(0).trimmed();
        Amount left = amountOrZero(stock.text(1));
        // If other documents leave 3 in a store and two rows above `upTo` take 2 and 1 from it,
        // nothing is left and the store isn't listed.
        for (int row = 1; row < upTo; ++row)
            if (items.text(row) == item && stores.text(row) == store) left -= count.amount(row);
        if (left > Amount()) found << store;
    }
    return found;
}

// False: the document was refused, since it takes pieces out of a store in which they aren't. Rows that were stored
// like this are accepted.
bool leavesOwnStore(DocumentCall& call, const UnitScan& scan) {
    const Column number = Column::byField(call.grid(), scan.field),
                 store = Column::byField(call.grid(), u"AnbarColCode");
    // Only pieces that go out with the role "F" are checked. A grid without a column for the store
    // can't contradict the books.
    if (scan.role != u"F" || !store.exists()) return true;
    for (const int row : call.grid().dataRows()) {
        const QString serial = number.text(row);
        if (serial.isEmpty()) continue;
        const PieceStore other = otherStoreOfPiece(call, row, serial);
        if (other.code.isEmpty() ||
            companyQuery().ExecSQL(sql("Select FacCode From FactorRow Where FactorId=%n And %i=%s And AnbarColCode=%s",
                                       call.header(u"FactorId"), scan.field, serial, store.text(row))) > 0)
            continue;
        refuse(call, {liesElsewhere.text().arg(serial, other.code, other.name), QStringLiteral("AnbarColCode"), row});
        return false;
    }
    return true;
}

// Papers through which pieces enter Serial. For others, replacedItems() and storeReplacedItems()
// do nothing.
bool bringsPieces(const DocumentCall& call) {
    return isInvoice(call.form, purchaseKind) || isOpeningStock(call.form);
}

// Condition for the pieces that a purchase or opening stock has brought in. Pieces of opening stock have the number 0
// in place of their paper's.
QString piecesBroughtBy(const DocumentCall& call, qint64 id, qint64 number) {
    // Expects a paper that passes bringsPieces(), where SType 1 means a purchase. Opening stock is
    // stored with the purchase's kind, too, but with the number 0, so it has no twins to rule out
    // and "1=1" only fills the place of that condition.
    const bool isPurchase = call.form.SType == 1;
    return sql("ActiveYear=%n And STypeK=1 And ATypeK=%n And FactorNumK=%n And %c", session().ActiveYear, purchaseKind,
               isPurchase ? number : 0, isPurchase ? belongsTo(call, id, number, {}) : "1=1");
}

}  // namespace

// Pairs of former and present item for rows whose item was changed. New rows have no former item
// and emptied rows no present one, so both are left out. Several rows may give the same pair.
std::vector<ReplacedItem> replacedItems(const DocumentCall& call) {
    std::vector<ReplacedItem> items;
    if (!bringsPieces(call)) return items;
    const Column item = Column::byField(call.grid(), u"MaterialCode");
    for (const int row : call.grid().dataRows()) {
        const QString before = call.state.storedRows.storedItem(call.grid(), row), now = item.text(row);
        if (!before.isEmpty() && !now.isEmpty() && now != before) items.push_back({before, now});
    }
    return items;
}

// Must run when the paper's new rows are stored: it asks FactorRow whether an item is still there,
// and the old rows would answer yes, so that no piece would move.
void storeReplacedItems(const DocumentCall& call, qint64 id, qint64 number) {
    if (!bringsPieces(call)) return;
    // Pieces of opening stock don't tell which paper brought them, so an item counts as still
    // there if any opening stock of the year has it.
    const QString stillThere = call.form.SType == 1 ? sql("FactorId=%n", id)
                                                    : sql("SanadYear=%n And %c", session().ActiveYear, ofOpeningStock);
    // Pieces that may follow the change: still free, brought by this paper, and of an item that
    // has left it. If one row changes from A to B while another keeps A, the pieces of A stay as
    // they are, since nobody can tell which of them were meant.
    const auto piecesOf = [&](const QString& item) {
        return sql(
            "MaterialCode=%s And %c And %c And Not Exists (Select FacCode From FactorRow Where MaterialCode=%s And %c)",
            item, ScannedUnits::isFree("F"), piecesBroughtBy(call, id, number), item, stillThere);
    };
    for (const auto& [before, now] : replacedItems(call))
        companyQuery().RunSQL(sql("Update Serial Set MaterialCode=%s Where %c", now, piecesOf(before)));
    // The update above must come first. A replaced item may be in this list as well, because the
    // grid no longer has it, and deleting first would remove the pieces that should move to the
    // new item.
    QStringList deleted = call.state.storedRows.storedItems(call.grid());
    const Column item = Column::byField(call.grid(), u"MaterialCode");
    for (const int row : call.grid().dataRows()) deleted.removeAll(item.text(row));
    for (const QString& code : deleted) companyQuery().RunSQL("Delete From Serial Where " + piecesOf(code));
}

// Names the pieces that keep their former item because they are no longer free;
// storeReplacedItems() leaves those alone. The number shown is FormerNo if the piece has one.
void tellOfLeftPieces(const DocumentCall& call, const std::vector<ReplacedItem>& items) {
    QStringList texts;
    for (const auto& [before, now] : items) {
        TZyQuery left = companyRecords(sql(
            "Select IsNull(s.FormerNo,s.SerialNo),m.MaterialName From Serial s Join Material m On m.MaterialCode=s.MaterialCode Where "
            "s.MaterialCode=%s And Not %c And %c Order By s.SerialId",
            before, ScannedUnits::isFree("F"),
            piecesBroughtBy(call, CleanTextToInt64(call.header(u"FactorId")),
                            CleanTextToInt64(call.header(u"FactorNum")))));
        for (; !left.atEnd(); left.next())
            texts << stayedOther.text().arg(left.text(0).trimmed(), left.text(1).trimmed());
    }
    // Two rows with the same former item would name each piece twice.
    texts.removeDuplicates();
    if (!texts.isEmpty()) ShowInfoBox(texts.join(u'\n'));
}

// Compares the row's store with the books. An empty code means no objection: the store fits or the
// books can't tell. Otherwise the result is the likeliest place of the piece.
PieceStore otherStoreOfPiece(const DocumentCall& call, int row, const QString& serial, int upTo) {
    const QString item = call.grid().GetByField(u"MaterialCode", row).trimmed(),
                  store = call.grid().GetByField(u"AnbarColCode", row).trimmed();
    // With a single store, or for goods in the customers' store, there is nothing to compare.
    if (!optionIs(u"MultiAnbar", u"yes") || store == customersStore) return {};
    const QString first = storeOfArrival(serial, item);
    // The piece may be in the row's store if its arrival is unknown or was there, or if some
    // transfer once brought the item there.
    const bool mayBeHere =
        first.isEmpty() || first == store ||
        companyQuery().ExecSQL(sql(
            "Select Top 1 FacCode From FactorRow Where MaterialCode=%s And SType=1 And AType=%n And AnbarColCode=%s",
            item, transferInKind, store)) > 0;
    const QStringList stores = storesWith(call, item, upTo);
    // If no store has any of the item left, the books are no evidence against the row's store.
    if (mayBeHere && (stores.isEmpty() || stores.contains(store))) return {};
    // The store of arrival is preferred while it has stock. For a piece that came into store 1,
    // with stock left only in 2 and 3, the answer is the first of these, which had the most.
    const QString place = stores.isEmpty() || stores.contains(first) ? first : stores.first();
    // This can still be the row's own store: the piece came into store 1, which has run out, and
    // only the row's store 2 has the item. That is no reason to object.
    if (place == store) return {};
    return {place, codeTableValue("AnbarCol", "AnbarColName", place).trimmed()};
}

// Assignments for an update of Serial. Later returns rely on them: sourceOf() counts a customer's
// pieces by SubjectCode_O, and mayComeBack() names the buyer.
QString customerOfPieces(const DocumentCall& call) {
    return sql("SubjectCode_O=%s,SubjectName_O=%u,FactorDate_O=%s", call.header(u"SubjectCode"),
               call.header(u"SubjectName"), call.header(u"FactorDate"));
}

// Condition that no other document with the same number has the piece. With an empty `role` the
// piece's PurchaseId decides, otherwise the number in the rows. The second form refers to the
// table as Serial, so the query around it mustn't give that table an alias; the first form has no
// such limit.
QString belongsTo(const DocumentCall& call, qint64 id, qint64 number, const QString& role) {
    return sql("Not Exists (Select FactorId From %c And %c)",
               role.isEmpty() ? "Factor Where FactorId=PurchaseId"
                              : "FactorRow Where FC9=IsNull(Serial.FormerNo,Serial.SerialNo)",
               ofTwins(call, id, number));
}

// Writes customer and date to the pieces that Serial already names for this document, so a change
// in the header reaches them, too. belongsTo() spares the pieces of another document with the same
// number.
void storeCustomerOfPieces(const DocumentCall& call, qint64 id, qint64 number) {
    const std::optional<UnitScan> scan = unitScanOf(call.grid());
    if (!scan || scan->role != u"F") return;
    companyQuery().RunSQL(
        sql("Update Serial Set %c Where FactorNumF=%n And ActiveYearF=%n And STypeF=%n And ATypeF=%n And %c",
            customerOfPieces(call), number, session().ActiveYear, call.form.SType, call.form.AType,
            belongsTo(call, id, number, scan->role)));
}

// Counts the stored rows, not the grid, so the purchase must be saved first. Rows of 2 and 3 with
// 7 numbers in Serial give 2 too many. The inner query has one row for each item; Max() only
// satisfies the grouping.
void tellOfSpareNumbers(const DocumentCall& call) {
    if (!isInvoice(call.form, purchaseKind) || !optionIs(u"SerialQue", u"yes")) return;
    QStringList texts;
    const QString id = call.header(u"FactorId"), number = call.header(u"FactorNum");
    TZyQuery items = companyRecords(
        sql("Select Max(m.MaterialName),Count(*)-Max(r.Pieces) From Serial s Join (Select MaterialCode,Sum(FCount) As "
            "Pieces From FactorRow Where FactorId=%n Group By MaterialCode) r On r.MaterialCode=s.MaterialCode Join "
            "Material m On m.MaterialCode=s.MaterialCode Where s.ActiveYear=%n And s.STypeK=1 And s.ATypeK=%n And "
            "s.FactorNumK=%n And %c Group By s.MaterialCode Having Count(*)>Max(r.Pieces)",
            id, session().ActiveYear, purchaseKind, number,
            belongsTo(call, CleanTextToInt64(id), CleanTextToInt64(number), {})));
    for (; !items.atEnd(); items.next())
        texts << spareNumbers.text().arg(items.text(0), amountOrZero(items.text(1)).text());
    if (!texts.isEmpty()) ShowInfoBox(texts.join(u'\n'));
}

// Asks before a customer returns a piece that Serial says was sold to someone else. Other
// documents pass without a question.
bool mayComeBack(DocumentCall& call, const QString& serial) {
    static constexpr Phrase question{u"سریال %1 را «%2» خریده است. با این حال برگشت داده شود؟",
                                     u"%2 bought the piece %1. Take it back all the same?",
                                     u"القطعة %1 اشتراها «%2». هل ترجعها مع ذلك؟"};
    if (!isInvoice(call.form, saleReturnKind)) return true;
    // The answer holds for this document number, customer and piece, so another customer means a
    // new question. The bar at the end keeps the answer for A7 from matching A71.
    const QString customer = call.header(u"SubjectCode"), answers = QStringLiteral("Variable.TakenBack"),
                  answer = call.header(u"FactorNum") + u' ' + customer + u' ' + serial + u'|';
    // No row means no question: the buyer is unknown or is this customer, or the stored return
    // already has the piece from him.
    const TZyQuery buyer = companyRecords(
        sql("Select SubjectName_O From Serial Where SerialNo=%s And ATypeF=%n And SubjectCode_O Not In ('',%s) And Not "
            "Exists (Select r.FacCode From FactorRow r Join Factor f On f.FactorId=r.FactorId Where r.FactorId=%n And "
            "r.FC9=%s And f.SubjectCode=%s)",
            serial, saleKind, customer, call.header(u"FactorId"), serial, customer));
    if (buyer.atEnd() || call.value(answers).contains(answer)) return true;
    // A refusal isn't remembered, so the next attempt asks again.
    if (!confirm(question.text().arg(serial, buyer.text(0).trimmed()))) return false;
    call.setValue(answers, call.value(answers) + answer);
    return true;
}

// False means that the document mustn't be saved now. The pieces are taken first, because the
// later sums count only what is still free in Serial.
bool arePiecesScanned(DocumentCall& call) {
    const std::optional<UnitScan> scan = unitScanOf(call.grid());
    if (!optionIs(u"SerialQue", u"yes") || !scan || scan->field.isEmpty()) return true;
    if (!takePiecesOfRows(call, *scan) || !leavesOwnStore(call, *scan)) return false;
    for (const int row : call.grid().dataRows()) {
        const QString serial = call.grid().GetByField(scan->field, row).trimmed();
        if (serial.isEmpty() || mayComeBack(call, serial)) continue;
        call.window.focusCell(QStringLiteral("MaterialCode"), row);
        return false;
    }
    const QHash<QString, Pieces> pieces = piecesIn(call, scan->field);
    QStringList items;
    // Only items with a row that lacks numbers are looked up; the codes are quoted here for the
    // list in the SQL.
    for (const auto& [item, own] : pieces.asKeyValueRange())
        if (own.row > 0) items << sql("%s", item);
    if (items.isEmpty()) return true;

    const Source source = sourceOf(call, scan->role == u"BF", items.join(u','));
    if (source.numbered.isEmpty()) return true;
    const ItemSums stored = storedWithout(call, scan->field);
    // The user's answer from before the payment at the card terminal also holds for the save after it.
    const QString answers = QStringLiteral("Variable.WithoutNumbers"), answered = call.value(answers);
    // An answer is used up by the save that reads it. The copy in `answered` still serves this
    // run, and only new answers are stored again below.
    call.setValue(answers, {});
    // Items that lack no number come by here, too. They weren't looked up, so `numbered` is zero
    // and they are skipped before their row 0 could be used.
    for (const auto& [item, own] : pieces.asKeyValueRange()) {
        // Scanned pieces are in `all`, which ignores this document's rows, but no longer among the
        // free numbers, so they are taken off as well. With 10 in stock, 1 scanned and 6 free
        // numbers, 3 pieces have no number.
        const Amount missing = own.all - own.scanned, numbered = source.numbered.value(item);
        // Pieces without a number that the document can take.
        const Amount without = std::max(source.all.value(item) - own.scanned - numbered, Amount());
        // Of those 3, a document may take up to 3 without a question; a fourth must have a number.
        // If the stored document already had 5 without one, saving it with 5 again doesn't ask
        // either.
        if (numbered.isZero() || missing <= std::max(without, stored.value(item))) continue;
        // The quantity is a part of the answer: whoever agreed to 2 missing numbers is asked again
        // when there are 3.
        const QString name = call.grid().GetByField(u"MaterialName", own.row),
                      answer = call.header(u"FactorNum") + u' ' + item + u' ' + missing.text() + u'|';
        if (answered.contains(answer)) continue;
        if (confirm(notScanned.text().arg(name, missing.text()))) {
            call.setValue(answers, call.value(answers) + answer);
            continue;
        }
        call.window.focusCell(QStringLiteral("MaterialCode"), own.row);
        return false;
    }
    return true;
}

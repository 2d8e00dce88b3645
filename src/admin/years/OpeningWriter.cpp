/*
 * Writes the opening of a year, its voucher and its stock document, into the new books, in place
 * of an earlier one. removeEarlier() deletes the old lines but remembers voucher and stock
 * document in m_voucher and m_stockId, so that the new opening keeps their numbers; 0 there means
 * that one has yet to be made. writeLines() and writeStock() then add lines through writeLine(),
 * which gets the voucher from voucher(). completeLines() comes last, as it fills in names and
 * amounts of lines already stored.
 */
#include "admin/years/OpeningWriter.h"

#include "catalog/BookLanguage.h"
#include "catalog/FormInfo.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "posting/DocumentStamp.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr QLatin1String stockPeriod("10");
constexpr Phrase openingNote{u"مانده اول دوره", u"Opening balance", u"رصيد افتتاحي"},
    stockNote{u"موجودی اول دوره", u"Opening stock", u"رصيد أول المدة"},
    voucherNote{u"سند افتتاحیه", u"Opening voucher", u"القيد الافتتاحي"};
// addStockHeader() lists its values in this order, and writeStock() copies the same columns from
// the header into each row.
const QString stockColumns = "SanadYear,FactorNum,FactorDate,SType,AType,STypeText,ATypeText,SubjectCode";

}  // namespace

// Gives the lowest number of a voucher of kind 3 that holds earlier opening lines, or 0. Ask
// before removeEarlier(), which deletes the lines this looks for.
int OpeningWriter::finalVoucher() {
    constexpr int finalKind = 3;
    return numberOf(
        sql("Select Min(SanadNum) From Sanads Where SanadYear=%n And SanadKind=%n And SanadNum In (Select SanadNum %c)",
            m_year, finalKind, earlierLines()));
}

void OpeningWriter::removeEarlier(const QSet<QString>& keptItems) {
    const QString stock = "From Factor Where " + isCarriedStock(m_year), lines = earlierLines();
    // Must be read before the lines are deleted, since they alone tell which voucher was the
    // opening one.
    m_voucher = numberOf("Select Min(SanadNum) " + lines);
    separateDocuments();
    const QString ofVoucher = sql("SanadYear=%n And SanadNum=%n", m_year, m_voucher);
    // The date moves only if nothing but opening lines is left in the voucher. A line of another
    // kind, such as a typed one without a receipt, keeps the voucher on its day.
    if (numberOf(sql("Select Count(*) From Documents Where %c And IsNull(AType,0)<>%n", ofVoucher, openingKind)) == 0)
        for (const char* table : {"Documents", "Sanads"})  // the year may begin on another day now
            m_books.run(sql("Update %i Set SanadDate=%s Where %c", table, m_date, ofVoucher));
    // Nobody has checked what it will hold.
    m_books.run(sql("Update Sanads Set SanadKind=0 Where %c And SanadKind=2", ofVoucher));
    m_stockId = numberOf("Select Min(FactorId) " + stock);
    // This has to come before writeStock() gives the stock document a new receipt number, because
    // the old number is what leads to its lines.
    m_books.run("Delete " + lines);
    if (m_stockId == 0) return;
    // The document itself stays and is used again. Rows that the condition spares stay too, and
    // writeStock() includes them in its total.
    m_books.run(sql("Delete From FactorRow Where FactorId=%n And %c", m_stockId, isNoneOf(keptItems)));
}

void OpeningWriter::writeLines(const std::vector<OpeningLine>& lines) {
    for (const OpeningLine& line : lines) {
        // value() gives an empty text for a line without a cheque, and trimmed() then removes the
        // space: "Opening balance 4711" with a number, "Opening balance" without.
        const QString number = line.cheque.value(chequeColumns.indexOf("F8"));
        writeLine(line, (phraseIn(booksLanguage(), openingNote) + u' ' + number).trimmed(), carriedPeriod);
    }
}

void OpeningWriter::writeStock(const Stock& stock, const QString& account, const QString& counterAccount) {
    // With an earlier document the work goes on even if the stock is empty, so that a document
    // left without rows is deleted below.
    if (m_stockId == 0 && stock.empty()) return;
    if (m_stockId == 0) addStockHeader(account);
    const QString header = sql("From Factor Where FactorId=%n", m_stockId),
                  rows = sql("From FactorRow Where FactorId=%n", m_stockId);
    // For units A and B this gives "A,B" and "ASign,BSign". The counts are inserted once for
    // either list, so furtherCounts needs as many entries as furtherUnits.
    const QString units = furtherUnits.join(u','), signs = furtherUnits.join("Sign,") + "Sign";
    const bool showsStores = optionIs(u"MultiAnbar", u"yes");
    const QString usualStore = ResolvePlaceholder(QStringLiteral("[DefaultAnbar]")).trimmed();
    for (const auto& [item, stores] : stock)
        for (const StockRow& row : stores) {
            const QString counts = row.furtherCounts.join(u',');
            // Who sees no stores would take goods that lie elsewhere, as with a customer, for the same ones again.
            const bool saysWhere = !showsStores && !row.store.isEmpty() && row.store != usualStore;
            m_books.run(sql(
                "Insert Into FactorRow(%c,FactorId,MaterialCode,MaterialName,MaterialUnit,AnbarColCode,"
                "AnbarColName,FCount,FCountSign,%c,%c,Fi,Price,FC7,FC8,FC3) Select %c,FactorId,%s,%u,%u,%s,%u,%n,%n,"
                "%c,%c,%n,%n,%u,%u,%u %c",
                stockColumns, units, signs, stockColumns, item, row.itemName, row.unit, row.store, row.storeName,
                row.count.toDouble(), row.count.toDouble(), counts, counts, row.cost, row.value().toDouble(), row.batch,
                row.expires, saysWhere ? row.storeName : QString(), header));
        }
    if (numberOf("Select Count(*) " + rows) == 0) return void(m_books.run("Delete " + header));

    TZyQuery total(&m_books);
    total.ExecSQL("Select Sum(Price) As Total " + rows);
    // The total comes from the stored rows, not from `stock`, because rows kept by removeEarlier()
    // belong to it as well.
    const Amount value = postedValue(amountOrZero(total.text(u"Total")).rounded(4));
    m_stockNumber = numberOf("Select FactorNum " + header);
    m_definition =
        mainQuery().ExecSQLScaler("Select ObjectID From Objects Where Name='OpeningStock'", "ObjectID").toInt();
    // The identity of this new row becomes the receipt number. Lines written from here on carry
    // it, and by it earlierLines() finds them at the next run.
    m_receipt = int(
        m_books.run(sql("Insert Into RasIdNum([User]) Values(%s)", QString::number(session().CurrentUserId))).identity);
    // voucher() makes the voucher here if no line has needed it so far.
    m_books.run(sql("Update Factor Set FactorDate=%s, SumFactor=%n, SanadNum=%n, RasidNum=%n, CH1=%s Where FactorId=%n",
                    m_date, value.toDouble(), voucher(), m_receipt, counterAccount, m_stockId));
    stampDocuments(total, QString::number(m_stockId));
    // New rows took the date of the header before it was updated, and kept rows have that of the
    // earlier run.
    m_books.run(sql("Update FactorRow Set FactorDate=%s Where FactorId=%n", m_date, m_stockId));
    // Stock without value keeps its document, but gets no lines in the voucher.
    if (value.isZero()) return;
    // The two lines cancel out: a value of 900 becomes a debit of 900 on the account and a credit
    // of 900 on the counter account.
    writeLine({plainAccount(account), value, {}, stockKind}, stockNote, stockPeriod);
    writeLine({plainAccount(counterAccount), -value, {}, stockKind}, stockNote, stockPeriod);
}

void OpeningWriter::completeLines() {
    QStringList values{"Mablagh=Bestankar-Bedehkar"};
    // For SubjectFree this sets SubjectFreeName from the row of table SubjectFree with the same
    // SubjectFreeCode. Max keeps the subquery to one value if a code occurs twice; an unknown code
    // gives null.
    for (const QString table : {"Subject", "SubjectFree", "SubjectFree2"})
        values += sql("%i=(Select Max(c.%i) From %i c Where c.%i=Documents.%i)", table + "Name", table + "Name", table,
                      table + "Code", table + "Code");
    if (session().MultiCurrency) values += currencyColumnsOfLines();
    m_books.run(sql("Update Documents Set %c Where SanadYear=%n And SanadNum=%n And SubjectName Is Null",
                    values.join(u','), m_year, m_voucher));
}

QString OpeningWriter::earlierLines() const {
    // Balances are found by their period, stock lines by the receipt of the stock document.
    // Without RasidNum>0 a document that has no receipt would match lines with receipt 0, and
    // those would be deleted.
    return sql(
        "From Documents Where SanadYear=%n And (AvalDoreh=%s Or RasidNum In (Select RasidNum From Factor Where %c And "
        "RasidNum>0))",
        m_year, QString(carriedPeriod), isCarriedStock(m_year));
}

// Earlier programs put the first day's sales into this voucher. They get one of their own.
void OpeningWriter::separateDocuments() {
    // Picks lines that have a receipt but aren't opening lines. A null AType counts as 0, so such
    // lines move too.
    const QString documents = sql("SanadYear=%n And SanadNum=%n And IsNull(AType,0)<>%n And IsNull(RasidNum,0)>0",
                                  m_year, m_voucher, openingKind);
    if (m_voucher == 0 || numberOf("Select Count(*) From Documents Where " + documents) == 0) return;
    const int number = 1 + numberOf(sql("Select Max(SanadNum) From Sanads Where SanadYear=%n", m_year));
    // The new voucher copies date and SanadKind from the old one, before removeEarlier() changes
    // either.
    m_books.run(
        sql("Insert Into Sanads(SanadYear,SanadNum,SanadYearC,SanadNumC,SanadDate,SanadKind,UserId,UserName) Select "
            "Top 1 SanadYear,%n,SanadYear,%n,SanadDate,SanadKind,UserId,UserName From Sanads Where SanadYear=%n And "
            "SanadNum=%n Order By SanadId",
            number, number, m_year, m_voucher));
    m_books.run(sql("Update Documents Set SanadNum=%n,SanadNumC=%n Where %c", number, number, documents));
    // The same condition serves Factor, which has these columns too, so that documents and their
    // lines end up under one number.
    m_books.run(sql("Update Factor Set SanadNum=%n Where %c", number, documents));
}

// Min or Max over no rows gives null, which ends as 0 here. Callers read that as "none", and 1 + 0
// starts a numbering at 1.
int OpeningWriter::numberOf(const QString& statement) {
    TZyQuery query(&m_books);
    query.ExecSQL(statement);
    return query.text(0).toInt();
}

void OpeningWriter::addStockHeader(const QString& account) {
    const int number =
        1 + numberOf(sql("Select Max(FactorNum) From Factor Where SanadYear=%n And SType=%n And AType=%n", m_year,
                         stockKind, openingKind));
    m_stockId = int(m_books
                        .run(sql("Insert Into Factor(%c,F50) Values(%n,%n,%s,%n,%n,%u,%u,%s,%s)", stockColumns, m_year,
                                 number, m_date, stockKind, openingKind, phraseIn(booksLanguage(), stockNote),
                                 phraseIn(booksLanguage(), openingNote), account, QString(carriedMark)))
                        .identity);
}

// Makes the voucher when it is first needed and returns the same number afterwards, so that
// balances and stock share one voucher.
int OpeningWriter::voucher() {
    if (m_voucher != 0) return m_voucher;
    m_voucher = 1 + numberOf(sql("Select Max(SanadNum) From Sanads Where SanadYear=%n", m_year));
    m_books.run(
        sql("Insert Into Sanads(SanadYear,SanadNum,SanadDate,SanadNote,UserId,UserName) Values(%n,%n,%s,%u,%n,%u)",
            m_year, m_voucher, m_date, phraseIn(booksLanguage(), voucherNote), session().CurrentUserId,
            session().CurrentUserFullName));
    return m_voucher;
}

// With a text of its kind a line counts as posted: the voucher window lets nobody change what the next run
// replaces.
void OpeningWriter::writeLine(const OpeningLine& line, const QString& note, const QString& period) {
    QStringList texts;
    for (const QString& text : line.account) texts += sql("%u", text);
    // Goes by the columns, not by the line's own list: missing cheque values become empty texts,
    // and the number of values still fits the columns.
    for (int index = 0; index < chequeColumns.size(); ++index) texts += sql("%u", line.cheque.value(index));
    const double debit = line.debit.toDouble(), foreign = line.foreignDebit.toDouble();
    const int number = voucher();
    // The sign chooses the side: a debit of -250 is stored as Bedehkar 0 and Bestankar 250. The
    // foreign amount is split likewise.
    m_books.run(
        sql("Insert Into Documents(%c,%i,SanadYear,SanadNum,SanadOrder,SanadDate,DocNote,Bedehkar,Bestankar,BedehkarEx,"
            "BestankarEx,AType,ATypeText,STypeText,SType,AvalDoreh,RasidNum,ObjectNum,MadrakNo,UserId) "
            "Values(%c,%s,%n,%n,%n,%s,%u,%n,%n,%n,%n,%n,%u,%u,%n,%s,%n,%n,%n,%n)",
            (accountColumns + chequeColumns).join(u','), originColumn, texts.join(u','), line.origin, m_year, number,
            ++m_order, m_date, note, std::max(0.0, debit), std::max(0.0, -debit), std::max(0.0, foreign),
            std::max(0.0, -foreign), openingKind, phraseIn(booksLanguage(), openingNote),
            phraseIn(booksLanguage(), voucherNote), line.kind, period, m_receipt, m_definition,
            m_receipt == 0 ? 0 : m_stockNumber, session().CurrentUserId));
    // Finds the line just inserted by its order number, so m_order must not change between the two
    // statements.
    if (!line.shares.isZero())
        m_books.run(sql("Update Documents Set F28=%s,F29='0' Where SanadYear=%n And SanadNum=%n And SanadOrder=%n",
                        line.shares.text(), m_year, number, m_order));
}

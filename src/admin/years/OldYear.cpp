/*
 * Takes a fingerprint of the old year's books and keeps it in the table Dictionary of the new
 * ones, so that a later run can compare. oldYearIn() reads keys, times and two checksums; note()
 * joins them with spaces into one value, and noted() splits it again. isOpeningOutdated() compares
 * the checksums, while areLeftBehind() uses keys and times to recognise an older backup. The
 * carried and the declined state have different names there, so that neither overwrites the other.
 */
#include "admin/years/OldYear.h"

#include "admin/update/BooksUpdate.h"
#include "admin/years/Checksum.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/ListedName.h"
#include "catalog/OwnQueries.h"
#include "sqlserver/remote/ArabicLetters.h"
#include "toolkit/values/Texts.h"

namespace {

const QString carriedNote = QStringLiteral("CarriedFrom"), declinedNote = QStringLiteral("DeclinedFrom");

// Joins the cells of the results, with a tab after each, and takes the checksum of that text. The
// order of rows counts, so a statement that yields several rows needs an Order By, or equal books
// could seem changed.
QString contentOf(sqlserver::Connection& books, const QStringList& statements) {
    QString cells;
    TZyQuery rows(&books);
    for (const QString& statement : statements)
        for (rows.ExecSQL(statement); !rows.atEnd(); rows.next())
            for (int field = 0; field < rows.fieldCount(); ++field) cells += rows.text(field) + u'\t';
    return checksumOf(cells);
}

// Records that keep their key and the time of their first save for good.
struct Lasting {
    const char *table, *key, *day, *time;
};
constexpr Lasting documentLine{"Documents", "DocCode", "SaveDate", "SaveTime"},
    voucher{"Sanads", "SanadId", "UserDate", "UserTime"};

// Highest key that a record has ever had in the table.
qint64 keysOf(sqlserver::Connection& books, const Lasting& kind) {
    return TZyQuery(&books).ExecSQLScaler(sql("Select IDENT_CURRENT(%s) As Newest", kind.table), "Newest").toLongLong();
}

// Key and time of the newest record, as in "12@1405/12/2910:15:00".
QString newestOf(sqlserver::Connection& books, const Lasting& kind, const QString& condition) {
    TZyQuery record(&books);
    record.ExecSQL(sql("Select Top 1 %i,%i,%i From %i Where %c Order By %i Desc", kind.key, kind.day, kind.time,
                       kind.table, condition, kind.key));
    return record.atEnd() ? QString() : record.text(0) + u'@' + record.text(1).trimmed() + record.text(2).trimmed();
}

// True: the record that was the newest one isn't in these books yet, or another one has got its key.
bool lack(sqlserver::Connection& books, const Lasting& kind, const QString& newest) {
    if (newest.isEmpty()) return false;
    const QString key = newest.section(u'@', 0, 0), now = newestOf(books, kind, sql("%i=%n", kind.key, key));
    // A record that was merely deleted isn't lacking: the counter has passed its key, and nothing
    // is found under it. A counter below the key, or another time under the same key, gives true.
    return keysOf(books, kind) < key.toLongLong() || (!now.isEmpty() && now != newest);
}

std::optional<OldYear> noted(sqlserver::Connection& newBooks, const QString& name) {
    const QStringList parts =
        TZyQuery(&newBooks)
            .ExecSQLScaler(sql("Select DicValue From Dictionary Where DicName=%s", name), "DicValue")
            .split(u' ');
    // A missing note splits into one empty part and ends here. An empty lastLine does no harm, as
    // split() keeps empty parts and the later ones stay in place.
    if (parts.size() < 5) return {};
    // A note of five parts is accepted too. Its lastVoucher is empty then, and lack() answers
    // false for it.
    return OldYear{parts[0], parts[1].toLongLong(), parts[2], parts[3], parts[4], parts.value(5)};
}

void note(sqlserver::Connection& newBooks, const QString& name, const OldYear& old) {
    // noted() reads the parts by position, so the order must be the same there. A space within a
    // part would shift the rest; newestOf() puts none between day and time.
    noteInBooks(
        newBooks, name,
        QStringList{old.year, QString::number(old.keys), old.lastLine, old.money, old.goods, old.lastVoucher}.join(
            u' '));
}

// Statements that tell which receipt has paid which invoice. Settling marks stored lines and rows, which keep their
// keys.
QStringList settledInvoices(sqlserver::Connection& books) {
    const QString option = "Select DicValue From Dictionary Where DicName='UseSettling'";
    if (TZyQuery(&books).ExecSQLScaler(option, "DicValue") != u"yes") return {};
    return {
        "Select Tick,Count(*),Sum(Cast(DocCode As float)) From Documents Where SubjectCode Like '103%' And Tick>'' "
        "Group By Tick Order By Tick",
        sql("Select FC5,FC6,Count(*),Sum(Cast(FacCode As float)) From FactorRow Where SType In (%n,%n) And "
            "(FC5>'' Or FC6>'') Group By FC5,FC6 Order By FC5,FC6",
            cashReceivedGroup, receivedChequeGroup)};
}

}  // namespace

std::unique_ptr<sqlserver::Connection> ownLastYear() {
    auto books = lastYearsBooks();
    // The company is compared before updateBooks() runs, or another company's database would be
    // changed.
    if (!books || !areOfOneCompany(books->catalog(), DmHesab().connection().catalog())) return nullptr;
    updateBooks(books->catalog());
    return books;
}

// The year selects the typed lines and the leave, so two results are comparable only when taken
// for the same year. Sums are rounded lest tiny differences count as a change.
OldYear oldYearIn(sqlserver::Connection& books, const QString& year) {
    const sqlserver::LettersOfServer comparable;
    // Documents that are saved again get new lines with new keys. A line that somebody has typed keeps its key, but
    // gets the time of the save. Pieces may get their serial numbers weeks after their purchase.
    const QStringList money{
        // accounts
        "Select SubjectCode,Count(*),Max(DocCode),Round(Sum(Bedehkar),4),Round(Sum(Bestankar),4) From Documents Where "
        "IsNull(NotUse,'')<>'1' Group By SubjectCode Order By SubjectCode",
        // typed lines
        sql("Select Max(SaveDate+SaveTime) From Documents Where SanadYear=%n And AType In (0,%n)", year, openingKind),
        // staff loans
        "Select VamId,OtherFreeCode,TPrice,FGhest,TGhest,StartMonths,FromYear,AcTiveYear From Vam Order By VamId",
        // leave
        sql("Select SubjectCode,Count(*),Sum(LeaveDays),Sum(Carried) From LeaveOfYear Where ActiveYear=%n Group By "
            "SubjectCode Order By SubjectCode",
            year)};
    const QStringList goods{
        "Select MaterialCode,Count(*),Max(FacCode),Round(Sum(FCountSign),6) From FactorRow Group By MaterialCode Order "
        "By MaterialCode",
        // pieces in stock
        "Select SerialNo,MaterialCode From Serial Where IsNull(FlagSale,0)=0 Or FlagSaleBF=1 Order By SerialNo"};
    // lastLine passes over the kinds 0 and openingKind: a save can give such a line a new time
    // under its old key, which lack() would take for another record.
    return {year,
            keysOf(books, documentLine),
            newestOf(books, documentLine, sql("AType Not In (0,%n)", openingKind)),
            contentOf(books, money + settledInvoices(books)),
            contentOf(books, goods),
            newestOf(books, voucher, "UserTime>''")};
}

bool areLeftBehind(sqlserver::Connection& books, const OldYear& carried) {
    return keysOf(books, documentLine) < carried.keys || lack(books, documentLine, carried.lastLine) ||
           lack(books, voucher, carried.lastVoucher);
}

std::optional<OldYear> carriedFrom(sqlserver::Connection& newBooks) {
    return noted(newBooks, carriedNote);
}

void noteCarried(sqlserver::Connection& newBooks, const OldYear& old) {
    note(newBooks, carriedNote, old);
}

std::optional<OldYear> declined(sqlserver::Connection& newBooks) {
    return noted(newBooks, declinedNote);
}

void noteDeclined(sqlserver::Connection& newBooks, const OldYear& old) {
    note(newBooks, declinedNote, old);
}

void forgetDeclined(sqlserver::Connection& newBooks) {
    newBooks.run(sql("Delete From Dictionary Where DicName=%s", declinedNote));
}

void noteInBooks(sqlserver::Connection& books, const QString& name, const QString& value) {
    // The insert runs only if no row had the name, so repeated notes replace the value instead of
    // adding rows.
    if (books.run(sql("Update Dictionary Set DicValue=%s Where DicName=%s", value, name)).rowsAffected == 0)
        books.run(sql("Insert Into Dictionary(DicName,DicValue) Values(%s,%s)", name, value));
}

bool isOpeningOutdated() {
    const auto books = ownLastYear();
    const auto carried = carriedFrom(DmHesab().connection());
    // Without last year's books or without a note there is nothing to compare, and the answer is
    // false. The noted year is passed on so that both checksums rest on the same statements.
    return books && carried && !oldYearIn(*books, carried->year).holdsTheSame(*carried);
}

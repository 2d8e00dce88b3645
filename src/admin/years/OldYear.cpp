#include "admin/years/OldYear.h"

#include "admin/update/BooksUpdate.h"
#include "admin/years/Checksum.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/ListedName.h"
#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

namespace {

const QString carriedNote = QStringLiteral("CarriedFrom"), declinedNote = QStringLiteral("DeclinedFrom");

QString contentOf(sqlserver::Connection& books, const QStringList& statements) {
    QString cells;
    TZyQuery rows(&books);
    for (const QString& statement : statements)
        for (rows.ExecSQL(statement); !rows.atEnd(); rows.next())
            for (int field = 0; field < rows.fieldCount(); ++field) cells += rows.text(field) + u'\t';
    return checksumOf(cells);
}

qint64 keysOf(sqlserver::Connection& books) {
    return TZyQuery(&books).ExecSQLScaler("Select IDENT_CURRENT('Documents') As Newest", "Newest").toLongLong();
}

// Key and time of a voucher line, as in "12@1405/12/2910:15:00". Lines of documents never change theirs.
QString lineOf(sqlserver::Connection& books, const QString& condition) {
    TZyQuery line(&books);
    line.ExecSQL(
        sql("Select Top 1 DocCode,SaveDate,SaveTime From Documents Where %c Order By DocCode Desc", condition));
    return line.atEnd() ? QString() : line.text(0) + u'@' + line.text(1).trimmed() + line.text(2).trimmed();
}

std::optional<OldYear> noted(sqlserver::Connection& newBooks, const QString& name) {
    const QStringList parts =
        TZyQuery(&newBooks)
            .ExecSQLScaler(sql("Select DicValue From Dictionary Where DicName=%s", name), "DicValue")
            .split(u' ');
    if (parts.size() != 5) return {};
    return OldYear{parts[0], parts[1].toLongLong(), parts[2], parts[3], parts[4]};
}

void note(sqlserver::Connection& newBooks, const QString& name, const OldYear& old) {
    noteInBooks(newBooks, name,
                QStringList{old.year, QString::number(old.keys), old.lastLine, old.money, old.goods}.join(u' '));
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
    if (!books || !areOfOneCompany(books->catalog(), DmHesab().connection().catalog())) return nullptr;
    updateBooks(books->catalog());
    return books;
}

OldYear oldYearIn(sqlserver::Connection& books, const QString& year) {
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
    return {year, keysOf(books), lineOf(books, sql("AType Not In (0,%n)", openingKind)),
            contentOf(books, money + settledInvoices(books)), contentOf(books, goods)};
}

bool areLeftBehind(sqlserver::Connection& books, const OldYear& carried) {
    if (keysOf(books) < carried.keys) return true;
    if (carried.lastLine.isEmpty()) return false;  // a year without documents
    const QString line = lineOf(books, sql("DocCode=%n", carried.lastLine.section(u'@', 0, 0)));
    return !line.isEmpty() && line != carried.lastLine;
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
    if (books.run(sql("Update Dictionary Set DicValue=%s Where DicName=%s", value, name)).rowsAffected == 0)
        books.run(sql("Insert Into Dictionary(DicName,DicValue) Values(%s,%s)", name, value));
}

bool isOpeningOutdated() {
    const auto books = ownLastYear();
    const auto carried = carriedFrom(DmHesab().connection());
    return books && carried && !oldYearIn(*books, carried->year).holdsTheSame(*carried);
}

#include "admin/years/CarriedCodes.h"

#include "admin/tables/TableCopy.h"
#include "admin/years/NewYear.h"
#include "admin/years/OldYear.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/ItemBarcodes.h"
#include "catalog/ListedName.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase namesDiffer{
    u"این کدها در دو سال نام یکسان ندارند:\n%1\nمانده‌ها به همان کد در سال جدید می‌روند. ادامه می‌دهید؟\n"
    u"اگر دو طرف جدا هستند «خیر» را بزنید، کد امسال را در فهرست خودش عوض کنید (F9، «انتقال به کد دیگر») و این کار را تکرار کنید.",
    u"These codes have different names in the two years:\n%1\nBalances go to the same code. Continue?\n"
    u"If they are two different ones, answer No, give this year's another code in its list (F9, \"Move to another code\"), "
    u"and do this again.",
    u"لهذه الرموز أسماء مختلفة في السنتين:\n%1\nتنقل الأرصدة إلى الرمز نفسه. هل تتابع؟\n"
    u"إن كانا طرفين مختلفين فأجب بلا، وغيّر رمز هذه السنة في قائمته (F9، «نقل إلى رمز آخر»)، ثم كرر هذا."};

bool hasColumn(sqlserver::Connection& books, const QString& table, const QString& column) {
    TZyQuery rows(&books);
    rows.ExecSQL(sql("Select Top 0 * From %i", table));
    return rows.hasField(column);
}

void countChildren(sqlserver::Connection& books, const QString& table) {
    const QString code = table + "Code";
    if (!hasColumn(books, table, "Nsub")) return;
    TZyQuery parents(&books);
    parents.ExecSQL(
        sql("Select p.%i, c.Children From %i p Join (Select ParentCode, Count(*) As Children From %i Group By "
            "ParentCode) c On c.ParentCode=p.%i Where IsNull(p.Nsub,0)<>c.Children",
            code, table, table, code));
    for (; !parents.atEnd(); parents.next())
        books.run(sql("Update %i Set Nsub=%n Where %i=%s", table, parents.text(1), code, parents.text(0)));
}

// Catalog of the year that was opened from the open books; "": there is none.
QString booksOfNextYear() {
    const QString next = databaseOfNextYear(QString::number(session().ActiveYear.toInt() + 1));
    // The found database may be another company's, if both companies have the same name.
    const bool isOurs = DmLocal().server().hasCatalog(next) && wasOpenedFrom(next, DmHesab().ServerDatabase);
    return isOurs ? next : QString();
}

}  // namespace

QStringList booksOfYearsBeside() {
    QStringList books{booksOfNextYear()};
    if (const auto last = ownLastYear()) books << last->catalog();
    books.removeAll(QString());
    return books;
}

QString carriedCodesOfNextYear() {
    const QString next = booksOfNextYear();
    const bool hasCarried = !next.isEmpty() && hasTable(*DmLocal().server().connect(next), "CarriedCode");
    return hasCarried ? sql("%i.dbo.CarriedCode", next) : QString();
}

// Reads the table CarriedCode of the new books. Entries of another year came along with the copy of the old books, and
// are deleted.
CarriedCodes::CarriedCodes(const NextYear& next) : m_books(next.books), m_year(next.year), m_bySelf(next.bySelf) {
    if (!hasTable(m_books, "CarriedCode"))
        m_books.run(
            "Create Table CarriedCode (SanadYear int, CodeTable nvarchar(50), OldCode nvarchar(50), "
            "NewCode nvarchar(50))");
    m_books.run(sql("Delete From CarriedCode Where SanadYear<>%n", m_year));
    TZyQuery rows(&m_books);
    rows.ExecSQL("Select CodeTable, OldCode, NewCode From CarriedCode Where OldCode<>NewCode");
    for (; !rows.atEnd(); rows.next()) m_moved[rows.text(0).toLower()][rows.text(1).trimmed()] = rows.text(2).trimmed();
}

void CarriedCodes::copyNew(const QString& table) {
    const QString code = table + "Code";
    findMoved(table);
    // NewCode of a record that was deleted in the new year becomes the old year's code. If carried rows use the record,
    // it is copied again under that code.
    m_books.run(
        sql("Update CarriedCode Set NewCode=OldCode Where CodeTable=%s And NewCode<>OldCode And "
            "NewCode Not In (Select %i From %i Where %i Is Not Null)",
            table, code, table, code));
    findEnteredTwice(table);
    confirmNames(table);
    if (sameName(table, u"SubjectFree")) followCentres();
    const QString isNew =
        sql("%i Not In (Select c.OldCode From %c c Where c.CodeTable=%s)", code, inNewBooks("CarriedCode"), table);
    sqlserver::Transaction transaction(m_books);
    copyMissing(table, isNew);
    m_books.run(
        sql("Insert Into CarriedCode(SanadYear,CodeTable,OldCode,NewCode) Select Distinct %n,%s,%i,%i "
            "From %i.dbo.%i Where %i Is Not Null And %c",
            m_year, table, code, code, DmHesab().connection().catalog(), table, code, isNew));
    transaction.commit();
}

// A new year without a cost centre shows their fields if the old one does, whose first centre it is about to get.
void CarriedCodes::followCentres() const {
    const QString option = QStringLiteral("ShowTafsil");
    m_books.run(
        sql("Update Dictionary Set DicValue=%s Where DicName=%s And Not Exists (Select 1 From SubjectFree Where "
            "SubjectFreeCode<>'10' And SubjectFreeCode Not Like '90%%')",
            DmHesab().DicValue(option), option));
}

void CarriedCodes::bringBackUsed(const QString& user, const QString& rows) {
    for (const QString& table : TZyQuery(&m_books).ExecSQL("Select Distinct CodeTable From CarriedCode", "CodeTable"))
        if (const QString code = table + "Code"; hasColumn(m_books, user, code))
            copyMissing(table, sql("%i In (Select u.%i From %c u Where u.SanadYear=%n And %c)", code, code,
                                   inNewBooks(user), m_year, rows));
}

void CarriedCodes::replaceRows(const QString& table, const QString& select) const {
    TZyQuery rows = companyRecords(select), there(&m_books);
    sqlserver::Transaction transaction(m_books);
    m_books.run(sql("Delete From %i", table));
    for (there.ExecSQL(sql("Select * From %i", table)); !rows.atEnd(); rows.next()) {
        there.append();
        there.setField(u"SanadYear", m_year);
        for (int field = 0; field < rows.fieldCount(); ++field) {
            const QString name = rows.fieldName(field), text = rows.text(field);
            there.setField(name, name.endsWith("Code") ? now(name.chopped(4), text.trimmed()) : text);
        }
        there.post();
    }
    transaction.commit();
}

QString CarriedCodes::now(const QString& table, const QString& oldCode) const {
    return m_moved.value(table.toLower()).value(oldCode, oldCode);
}

QString CarriedCodes::before(const QString& table, const QString& newCode) const {
    return m_moved.value(table.toLower()).key(newCode, newCode);
}

QHash<QString, QString> CarriedCodes::known(const QString& table) const {
    QHash<QString, QString> codes;
    TZyQuery rows(&m_books);
    rows.ExecSQL(sql("Select OldCode, NewCode From CarriedCode Where CodeTable=%s", table));
    for (; !rows.atEnd(); rows.next()) codes[rows.text(0)] = rows.text(1);
    return codes;
}

void CarriedCodes::remember(const QString& table, const QString& oldCode, const QString& newCode) {
    m_books.run(sql("Insert Into CarriedCode(SanadYear,CodeTable,OldCode,NewCode) Values(%n,%s,%s,%s)", m_year, table,
                    oldCode, newCode));
}

void CarriedCodes::forget(const QString& table, const QString& newCode) {
    m_books.run(sql("Delete From CarriedCode Where CodeTable=%s And NewCode=%s", table, newCode));
}

// Notes codes that the old books changed while the new ones, which keep theirs, weren't at hand. The records of both
// years are matched by key, such as SubjectId, and name.
void CarriedCodes::findMoved(const QString& table) const {
    const QString code = table + "Code", key = table + "Id", name = table + "Name",
                  old = sql("%i.dbo.%i", DmHesab().connection().catalog(), table);
    if (!hasColumn(m_books, table, key) || !hasColumn(m_books, table, name)) return;
    m_books.run(sql(
        "Update c Set OldCode=o.%i From CarriedCode c Inner Join %i n On n.%i=c.NewCode Inner Join %c o On o.%i=n.%i "
        "And o.%i=n.%i Where c.CodeTable=%s And c.OldCode Not In (Select g.%i From %c g Where g.%i Is Not Null) And "
        "o.%i Not In (Select k.OldCode From CarriedCode k Where k.CodeTable=%s)",
        code, table, code, old, key, key, name, name, table, code, old, code, code, table));
}

// Notes records that were entered in both years since the last run, under a code of their own in each: a new supplier
// whose first bill came late. They are recognised by name, and goods also by barcode, in the same group.
void CarriedCodes::findEnteredTwice(const QString& table) const {
    const QString code = table + "Code", old = sql("%i.dbo.%i", DmHesab().connection().catalog(), table);
    if (!hasColumn(m_books, table, "ParentCode")) return;
    QStringList marks{table + "Name"};
    if (sameName(table, u"Material")) marks.prepend(abbreviationColumns[0]);
    for (const QString& mark : std::as_const(marks)) {
        if (!hasColumn(m_books, table, mark)) continue;
        const auto newOnes = [&](const QString& books, const QString& others, const char* known) {
            return sql(
                "(Select r.%i As Code,r.%i As Mark,r.ParentCode From %c r Where r.%i>'' And r.%i Not In (Select c.%i "
                "From CarriedCode c Where c.CodeTable=%s) And Not Exists (Select s.%i From %c s Where s.%i=r.%i And "
                "s.%i=r.%i) And r.%i Not In (Select g.ParentCode From %c g Where g.ParentCode Is Not Null))",
                code, mark, books, mark, code, known, table, code, others, code, code, mark, mark, code, books);
        };
        m_books.run(sql(
            "Insert Into CarriedCode(SanadYear,CodeTable,OldCode,NewCode) Select %n,%s,Max(o.Code),Max(n.Code) From "
            "%c o Join %c n On n.Mark=o.Mark And n.ParentCode=o.ParentCode Group By o.Mark,o.ParentCode Having "
            "Count(*)=1",
            m_year, table, newOnes(old, table, "OldCode"), newOnes(table, old, "NewCode")));
    }
}

// Asks about codes whose name differs between the two years. A typed code, or one that an earlier program has proposed,
// may belong to two records. Only the user can tell that from one record that was renamed.
void CarriedCodes::confirmNames(const QString& table) const {
    const QString code = table + "Code", name = table + "Name", next = inNewBooks(table);
    if (!hasColumn(m_books, table, name)) return;
    // A record that was carried before keeps its name there. Only a manual run asks whether it still is the same one.
    const QString isSure = m_bySelf ? "" : " And c.NewCode<>c.OldCode";
    TZyQuery rows = companyRecords(
        sql("Select o.%i, o.%i As OldName, n.%i As NewName From %i o Join %c n On n.%i=o.%i Where o.%i<>n.%i "
            "And Not Exists (Select s.%i From %c s Where s.%i=n.%i And s.%i=o.%i) "
            "And Not Exists (Select c.OldCode From %c c Where c.CodeTable=%s And c.OldCode=o.%i%c) "
            "Order By o.%i Desc",
            code, name, name, table, next, code, code, name, name, code, next, code, code, name, name,
            inNewBooks("CarriedCode"), table, code, isSure, code));
    if (rows.atEnd()) return;
    QStringList lines, codes;
    for (; !rows.atEnd(); rows.next()) {
        lines += rows.text(0) + ": " + rows.text(1) + " / " + rows.text(2);
        codes += sql("%s", rows.text(0));
    }
    const QString question = namesDiffer.text().arg(shownLines(lines));
    if (confirm(question, {}, BoxIcon::Warning)) return;
    // The user is to give one of two records another code. Without an entry in CarriedCode, that record is then copied
    // as a new one, and not taken for the other.
    throw OpeningNotRenewed(
        sql("Delete From CarriedCode Where CodeTable=%s And OldCode In (%c)", table, codes.join(u',')));
}

// Copies records of the old books that meet the condition and that the new books lack, with the groups above them.
void CarriedCodes::copyMissing(const QString& table, const QString& condition) {
    const QString code = table + "Code", next = inNewBooks(table);
    const auto copied = [&](const QString& wanted) {
        const QString missing = sql("%i Not In (Select n.%i From %c n Where n.%i Is Not Null)", code, code, next, code);
        const TableCopy copy{
            .table = table, .selected = allOf({wanted, missing, sql("%i Is Not Null", code)}), .keepsKeys = false};
        return m_books.run(copyStatement(DmHesab().connection(), m_books, copy)).rowsAffected > 0;
    };
    if (!copied(condition) || !hasColumn(m_books, table, "ParentCode")) return;
    while (copied(sql("%i In (Select p.ParentCode From %c p)", code, next))) continue;
    countChildren(m_books, table);
}

QString CarriedCodes::inNewBooks(const QString& table) const {
    return sql("%i.dbo.%i", m_books.catalog(), table);
}

#include "admin/backup/RestoredBooks.h"

#include "admin/tables/TableCopy.h"
#include "admin/update/BooksUpdate.h"
#include "admin/users/Users.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/ListedName.h"
#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase yearAlone{u"سال مالی %1", u"Fiscal year %1", u"السنة المالية %1"},
    shopAndYear{u"«%1»، سال مالی %2", u"%1, fiscal year %2", u"«%1»، السنة المالية %2"},
    until{u"، آخرین سند %1", u", last voucher of %1", u"، آخر قيد %1"},
    withoutVouchers{u"، بدون سند", u", no vouchers", u"، بلا قيود"};

// Moves the options of menu entries into the main catalog. They say from which users an entry is hidden, and travel in
// the backup's books.
void takeMenuOptions(sqlserver::Connection& books) {
    if (!hasTable(books, QStringLiteral("MenuDesign"))) return;
    mainQuery().RunSQL(
        sql("Update m Set Opt=b.Opt From MenuDesign m Inner Join %i.dbo.MenuDesign b On b.MenuCode=m.MenuCode "
            "Where b.Opt<>''",
            books.catalog()));
    showEntriesByRights();  // the users' rights may have changed since the backup
    // Supervisors keep the users' window and the menus that lead to it, whatever the backup hides.
    for (const QString& user : mainQuery().ExecSQL("Select U11 From Users Where U15=1", "U11"))
        mainQuery().RunSQL(
            sql("Update MenuDesign Set Opt=Replace(Opt,%s,'#') Where MenuEventP1='Users' Or IsNull(MenuEvent,'')=''",
                u'#' + user + u'#'));
    books.run("Drop Table MenuDesign");
    forgetMenus();
}

// On a new computer, restored books may get the database name that the books of the year before once had. They would
// pass for their own last year, so the noted name is deleted.
void forgetItselfAsLastYear(sqlserver::Connection& books) {
    if (sameName(lastYearOf(books), books.catalog())) nameLastYear(books, {});
}

// Gives the company the restored books' year in the list of companies. A company that the first start has made is
// listed with the year of that day.
void followYear(const QString& database, const QString& year) {
    if (year.isEmpty()) return;
    TZyQuery list = mainQuery();
    const QStringList listed = list.ExecSQL(
        sql("Select Distinct YearName From MenuProgram Where %c And Application<>'-'", entriesOf(database)),
        "YearName");
    if (listed.contains(year)) return;
    if (listed.size() == 1) {
        sqlserver::Transaction both(DmLocal().connection());
        list.RunSQL(sql("Update MenuProgram Set YearName=%s Where %c", year, entriesOf(database)));
        // The former year in the table Company is replaced, too, unless other companies still have it.
        list.RunSQL(
            sql("Update Company Set ComName=%s Where ParentCode=1 And ComName=%s And Not Exists(Select * From "
                "MenuProgram Where YearName=%s)",
                year, listed.first(), listed.first()));
        both.commit();
    }
    if (!DmHesab().isOpen() || !sameName(DmHesab().ServerDatabase, database)) return;
    session().ActiveYear = year;
    services().definitions->run("RefreshCaption", {}, {}, {});
}

}  // namespace

QString BooksOwner::text() const {
    const QString owner = shop.isEmpty() ? yearAlone.text().arg(year) : shopAndYear.text().arg(shop, year);
    if (!isRead) return owner;
    return owner + (lastVoucher.isEmpty() ? withoutVouchers.text() : until.text().arg(lastVoucher));
}

BooksOwner ownerOf(sqlserver::Connection& books) {
    const auto first = [&](const char* select) {
        const sqlserver::ResultSet rows = books.select(QLatin1String(select));
        return rows.rowCount() == 0 ? QString() : rows.text(0, 0).trimmed();
    };
    BooksOwner owner{first("Select DicValue From Dictionary Where DicName='CorporationName'")};
    if (hasTable(books, QStringLiteral("Year"))) owner.year = first("Select Max(YearNum) From [Year]");
    owner.lastVoucher = first("Select Max(SanadDate) From Sanads");
    owner.isRead = true;
    return owner;
}

BooksOwner listedOwner(const QString& database) {
    TZyQuery row = mainQuery();
    row.ExecSQL(
        sql("Select Top 1 Company,YearName From MenuProgram Where %c And Application<>'-'", entriesOf(database)));
    return {row.text(u"Company").trimmed(), row.text(u"YearName").trimmed()};
}

void takeRestoredBooks(const QString& database, const std::optional<QString>& lastYear) {
    updateBooks(database);
    const auto books = DmLocal().server().connect(database);
    takeMenuOptions(*books);
    lastYear ? nameLastYear(*books, *lastYear) : forgetItselfAsLastYear(*books);
    followYear(database, ownerOf(*books).year);
}

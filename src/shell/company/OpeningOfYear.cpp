#include "shell/company/OpeningOfYear.h"

#include "admin/years/CarriedCodes.h"
#include "admin/years/NewYear.h"
#include "admin/years/OldYear.h"
#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "dialogs/WaitNotices.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/company/MenuForm.h"
#include "toolkit/values/Texts.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

constexpr Phrase follows{u"افتتاحیه با تغییرهای سال %1 هماهنگ می‌شود",
                         u"The opening follows the changes of %1", u"يتبع الافتتاح تغييرات سنة %1"},
    hasFollowed{u"سال %1 تغییر کرده بود. افتتاحیهٔ این سال با آن هماهنگ شد.",
                u"The year %1 had changed. This year's opening balances have followed.",
                u"تغيرت سنة %1، فتبعتها الأرصدة الافتتاحية لهذه السنة."},
    willFollow{
        u"سال %1 تغییر کرده است. افتتاحیهٔ این سال خودش هماهنگ می‌شود وقتی مسئول سیستم این سال را باز کند: برای آن سندی نزنید.",
        u"The year %1 has changed. This year's opening balances follow by themselves when a supervisor opens this year: enter "
        u"no voucher for it.",
        u"تغيرت سنة %1. تتبعها الأرصدة الافتتاحية تلقائيا حين يفتح مشرف هذه السنة: لا تدخل قيدا لذلك."},
    isOlder{
        u"دفاتر سال %1 قدیمی‌تر از آن‌اند که افتتاحیهٔ این سال از آن‌ها آمده است، شاید از یک نسخهٔ پشتیبان. افتتاحیه با وجود این از آن‌ها "
        u"نو شود؟",
        u"The books of %1 are older than those that this year's opening came from, perhaps a backup. Renew the opening from "
        u"them all the same?",
        u"دفاتر سنة %1 أقدم من التي جاء منها افتتاح هذه السنة، ربما من نسخة احتياطية. هل يجدد الافتتاح منها مع ذلك؟"},
    hasFailed{
        u"افتتاحیهٔ این سال با سال %1 هماهنگ نشد و همان‌گونه که بود ماند. باز کردن بعدی دوباره آن را انجام می‌دهد.",
        u"This year's opening could not follow the year %1 and stays as it was. The next opening tries again.",
        u"تعذر أن يتبع افتتاح هذه السنة سنة %1 وبقي كما كان. تعاد المحاولة عند الفتح التالي."};

bool mayWriteVouchers() {
    return DmLocal().GetUserAccess(definitionId(QStringLiteral("Sanad"))).CanInsert;
}

// Last year's books take the place of the open ones, with their options, as long as an object of this class lives.
class LastYearsDesk {
public:
    LastYearsDesk(const QString& catalog, const QString& year, const StartFormSettings& settings)
        : m_year(session().ActiveYear, year),
          m_database(DmHesab().ServerDatabase, catalog),
          m_books(DmHesab(), catalog) {
        DmHesab().SetOptions();
        session().MultiCurrency = !settings.CurrencyForm.isEmpty();
        if (session().MultiCurrency) loadCurrencyNames();
    }

private:
    struct OwnOptions {
        ~OwnOptions() {
            try {
                DmHesab().SetOptions();
            } catch (const sqlserver::Error&) {  // the start form's first statement tells of it
            }
        }
    };
    const OwnOptions m_ownOptions;  // the first member: read once the books are back
    const QScopedValueRollback<QString> m_year, m_database;
    const CatalogSwitch m_books;
};

// False: the opening stays as it is until the old year changes once more.
bool renew(sqlserver::Connection& lastYear, const OldYear& carried, const QString& startForm,
           const YearOpening& opening) {
    const LastYearsDesk desk(lastYear.catalog(), carried.year, readStartForm(definitionId(startForm)));
    if (areLeftBehind(lastYear, carried) && !confirm(isOlder.text().arg(carried.year), {}, BoxIcon::Warning))
        return false;
    FrmWaitN().openNotice(follows.text().arg(carried.year), {});
    const auto closed = qScopeGuard(CloseWaitN);
    try {
        return openYear(opening);
    } catch (const OpeningNotRenewed&) {
        return false;
    }
}

QString follow(const QString& startForm) {
    const auto lastYear = ownLastYear();
    if (!lastYear) return {};
    sqlserver::Connection& books = DmHesab().connection();
    const QString firstDay = DmHesab().DicValue(QStringLiteral("NewDate")).trimmed(), year = firstDay.left(4);
    const std::optional<OldYear> carried = carriedFrom(books);
    // An earlier program has opened the year: from now on it follows.
    if (!carried) return noteCarried(books, oldYearIn(*lastYear, QString::number(year.toInt() - 1))), QString();
    const bool mayRenew = session().CurrentUserSupervisor == 1;
    if (!mayRenew && !mayWriteVouchers()) return {};
    const OldYear now = oldYearIn(*lastYear, carried->year);
    if (now.holdsTheSame(*carried)) return {};
    if (!mayRenew) return willFollow.text().arg(carried->year);
    if (now.holdsTheSame(declined(books).value_or(OldYear()))) return {};
    TZyQuery entry = mainQuery();
    entry.ExecSQL(sql("Select MenuEventP1, MenuEventP2 From MenuDesign Where MenuEvent='NewSal' And ObjectID=%n",
                      definitionId(startForm)));
    if (!runsByItself(entry.text(0))) return {};
    try {
        if (renew(*lastYear, *carried, startForm,
                  {{DmHesab().ServerDatabase, session().ActiveCompanyTitle, year},
                   firstDay,
                   entry.text(0),
                   entry.text(1),
                   true}))
            return hasFollowed.text().arg(carried->year);
        noteDeclined(books, now);
    } catch (const std::exception& error) {
        ShowInfoBox(hasFailed.text().arg(carried->year) + u'\n' + reasonOf(error));
    }
    return {};
}

}  // namespace

QString followLastYear(const QString& startForm) {
    try {
        return follow(startForm);
    } catch (const sqlserver::Error&) {  // last year's books can't be read: whoever opens them is told
        return {};
    }
}

/*
 * Checks the answers of the first dialog and writes them into the two databases of a new
 * installation. firstStartFault names the first answer that can't stand; applyFirstStart takes
 * answers that have passed it, since the year is turned into a number and dates here without
 * another test. The company's database gets the fiscal year and its options, then the catalog gets
 * the names and the owner, whose password marks the installation as set up.
 */
#include "shell/start/FirstStart.h"

#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "catalog/StarterNames.h"
#include "catalog/users/PasswordHash.h"
#include "session/Services.h"
#include "session/SettingsFile.h"
#include "shell/start/Login.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Scrambler.h"
#include "toolkit/values/Texts.h"

#include <QLocale>

#include <algorithm>

namespace {

constexpr int ownerId = 101, shortestPassword = 8;
constexpr int oldestBooks = 10;  // years that somebody may still enter

constexpr Phrase noShop{u"نام فروشگاه را بنویسید", u"Enter the name of the shop", u"اكتب اسم المحل"},
    badYear{u"سال مالی سال خورشیدی است؛ اکنون سال %1 است", u"The fiscal year is a solar one: it is %1 now",
            u"السنة المالية سنة شمسية، والسنة الجارية هي %1"},
    noCurrency{u"واحد پول را بنویسید", u"Enter the currency", u"اكتب العملة"},
    noUser{u"نام کاربر را بنویسید", u"Enter the user name", u"اكتب اسم المستخدم"},
    nameIsPassword{u"نام کاربر نباید همان رمز عبور باشد", u"The user name can't be the password",
                   u"لا يجوز أن يكون اسم المستخدم هو كلمة المرور"},
    shortPassword{u"رمز عبور باید دست‌کم هشت نویسه داشته باشد",
                  u"The password needs at least eight characters", u"يجب أن تكون كلمة المرور ثمانية أحرف على الأقل"},
    otherPassword{u"رمز عبور و تکرار آن یکسان نیست", u"The two passwords differ", u"تكرار كلمة المرور غير مطابق"};

// On an English desktop in Kuwait QLocale::system() gives its money the decimals and the name of the language. A
// Persian shop counts in whole rials, whatever region its desktop was left at.
QLocale regionOfMoney() {
    // Persian gives a fixed region. The other two languages give an empty text, and then the first
    // of the variables that isn't empty decides, in the order in which the system itself ranks
    // them.
    QString region = Phrase{u"fa_IR", u"", u""};
    for (const char* name : {"LC_ALL", "LC_MONETARY", "LANG"})
        if (region.isEmpty()) region = qEnvironmentVariable(name);
    return QLocale(region);
}

// Where the shop is, the desktop's region says how many decimals money has: "£0.00" has two, "0 د.ع" none.
int decimalsOfMoney() {
    const QString nothing = regionOfMoney().toCurrencyString(0.0);
    // Zeros are counted, whatever digits the region writes, less the one before the decimal point:
    // three in "£0.00" make 2, one alone makes 0.
    return int(std::ranges::count_if(nothing, [](QChar letter) { return letter.digitValue() == 0; })) - 1;
}

// The company's own database holds its year and options.
void fillCompany(sqlserver::Connection& company, const FirstStartAnswers& answers) {
    const int year = answers.year.toInt();
    // The twelfth solar month has 29 days, or 30 in a leap year: 1403 ends on day 30, 1404 on day
    // 29.
    const QString lastDay = dateText({year, 12, daysInMonth(Calendar::SolarHijri, year, 12)});
    company.run(sql("Delete From [Year]; Insert Into [Year](YearNum,AzTarikh,TaTarikh) Values(%n,%s,%s)", year,
                    dateText({year, 1, 1}), lastDay));
    company.run(sql("Update Dictionary Set DicValue=%u Where DicName='CorporationName'", answers.shop));
    company.run(sql("Update Dictionary Set DicValue=%s Where DicName='VatPercent'",
                    numberText(answers.valueAddedTax ? firstVatPercent : 0)));
    company.run(sql("Update Dictionary Set DicValue=%s Where DicName In ('RoundFactor','RoundSanad')",
                    QString::number(decimalsOfMoney())));
    company.run(sql("Update Dictionary Set DicValue=%u Where DicName In ('Rial','FRial')", answers.currency));
    // The shop's own money is no foreign currency: in the Emirates the dirham stands among those.
    for (const char* currencies : {"ExchangeBasic", "ExchangeBasicFirst"})
        company.run(
            sql("Delete From %i Where ExchangeName=%u And BaseCurrency=0; "
                "Update %i Set ExchangeName=%u Where BaseCurrency=1",
                currencies, answers.currency, currencies, answers.currency));
}

void fillCatalog(sqlserver::Connection& catalog, const FirstStartAnswers& answers) {
    catalog.run(
        sql("Update Company Set ComName=%u Where ParentCode=0; Update Company Set ComName=%s Where ParentCode=1",
            answers.shop, answers.year));
    catalog.run(
        sql("Update MenuProgram Set Company=%u, YearName=%s Where ParentCode=%n", answers.shop, answers.year, ownerId));
    // Last, since a user with a password ends the first start.
    catalog.run(sql("Update Users Set U1=%s, U2=%s, U5=%u, U5A=%u Where U11=%n",
                    ScrambleName(answers.user, setting(Setting::CipherKey)), hashPassword(answers.password),
                    answers.user, answers.user, ownerId));
}

}  // namespace

QString currencyOfDesktop() {
    static constexpr Phrase rials{u"ریال", u"rials", u"ريال"};
    return regionOfMoney().currencySymbol(QLocale::CurrencyIsoCode).replace(QStringLiteral("IRR"), rials);
}

// The tests go from the top field down and stop at the first fault; FirstStartWindow::goOn relies
// on that order to leave later fields alone.
std::optional<FirstStartFault> firstStartFault(const FirstStartAnswers& answers, const QString& repeatedPassword) {
    // A text that is no number becomes 0 and fails the range below. In 1404 the years 1394 to 1405
    // pass.
    const int year = answers.year.toInt(), now = shamsiDay(QDate::currentDate()).year;
    if (answers.shop.trimmed().isEmpty()) return FirstStartFault{0, noShop};
    if (year < now - oldestBooks || year > now + 1) return FirstStartFault{1, badYear.text().arg(now)};
    if (answers.currency.isEmpty()) return FirstStartFault{2, noCurrency};
    if (answers.user.trimmed().isEmpty()) return FirstStartFault{3, noUser};
    // Letter case and outer spaces make no difference here: "Owner" and "owner " are the same.
    if (answers.user.trimmed().compare(answers.password.trimmed(), Qt::CaseInsensitive) == 0)
        return FirstStartFault{3, nameIsPassword};
    // Outer spaces don't count towards the eight, though the password is handed on with them and
    // its repetition has to match them too.
    if (answers.password.trimmed().size() < shortestPassword) return FirstStartFault{4, shortPassword};
    if (answers.password != repeatedPassword) return FirstStartFault{5, otherPassword};
    return std::nullopt;
}

bool applyFirstStart(const FirstStartAnswers& answers) {
    TDmLocal& local = DmLocal();
    // The company is the first menu program under the owner's number, by its sorting.
    const QString companyCatalog =
        mainQuery().ExecSQLScaler(sql("Select AppPath From MenuProgram Where ParentCode=%n Order By Sorting", ownerId),
                                  QStringLiteral("AppPath"));
    const auto company = local.server().connect(companyCatalog);
    sqlserver::Transaction both(local.connection());
    // Another program may have set up the shop while the dialog stood open. The question comes
    // before the first write, so leaving here changes nothing.
    if (anyUserHasPassword()) return false;
    fillCompany(*company, answers);
    StarterNames(local.connection()).write(*company);
    fillCatalog(local.connection(), answers);
    both.commit();
    return true;
}

/*
 * Runs the windows that open a fiscal year, found a company or delete books, and passes the
 * checked entries on to openYear(), copyCompany() and deleteBooks(). The two windows that create
 * books share one dialog, which works out the database's name from the typed year and tests the
 * entries in mayConfirm. The current user's rows of MenuProgram fill the list for deletion, and a
 * new company's name is compared with them. Server errors are caught here only around
 * deleteBooks(); those of the creating calls go on to the caller.
 */
#include "admin/years/CompanyWindows.h"

#include "admin/backup/RestoredBooks.h"
#include "admin/years/CarriedCodes.h"
#include "admin/years/FieldDialog.h"
#include "admin/years/NewYear.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/Languages.h"
#include "catalog/ListedName.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/AtWork.h"
#include "dialogs/ChoiceWindow.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

#include <QComboBox>
#include <QLineEdit>

namespace {

// Each phrase has its Persian, English and Arabic text in this order. Where one translation has
// %1, the others need it too, since arg() fills whichever is shown: with a year, or in
// ofOtherCompany with the owner of the books.
constexpr Phrase newYear{u"ايجاد سال مالي جديد", u"Create New Year", u"إنشاء سنة مالية جديدة"},
    newCompany{u"ايجاد شرکت جديد", u"Create a new company", u"إنشاء شركة جديدة"},
    firstYearCaption{u"سال مالي", u"Fiscal year", u"السنة المالية"},
    companyCaption{u"نام شرکت", u"Company", u"اسم الشركة"},
    databaseCaption{u"نام ديتابيس", u"Database", u"قاعدة البيانات"},
    yearNote{
        u"سال جاری دست نمی‌خورد. اگر بعداً آن را اصلاح کردید، افتتاحیهٔ سال جدید خودش هماهنگ می‌شود وقتی آن را باز کنید.",
        u"The current year stays as it is. If you correct it later, the new year's opening follows when you open that.",
        u"تبقى السنة الحالية كما هي. إن صححتها لاحقا، يتبعها افتتاح السنة الجديدة حين تفتحها."},
    companyNote{
        u"شرکت جدید رونوشتی از شرکتِ باز است، با همهٔ کدها و اسناد آن. نشانی، تلفن و شمارهٔ اقتصادی را در تنظیمات وارد کنید.",
        u"The new company starts as a copy of the open one, with all its codes and documents. Enter its address, telephone "
        u"and tax number in the options.",
        u"تبدأ الشركة الجديدة نسخة من الشركة المفتوحة بكل رموزها ومستنداتها. أدخل عنوانها وهاتفها ورقمها الضريبي في الخيارات."},
    yearIsWrong{u"سال وارد شده صحیح نمی باشد", u"The year is not valid", u"السنة غير صحيحة"},
    notSolar{u"دفاتر با سال شمسی نگه داشته می‌شوند. سال مالی بعدی %1 است",
             u"The books are kept in solar years. The next fiscal year is %1",
             u"تمسك الدفاتر بالسنة الشمسية. السنة المالية التالية هي %1"},
    otherYear{u"شرکت جدید سال مالیِ شرکت باز (%1) را دارد. سال دیگر را از همان سال بسازید",
              u"A new company has the fiscal year of the open one, %1. Open the other year first",
              u"للشركة الجديدة السنة المالية للشركة المفتوحة (%1). افتح السنة الأخرى أولا"},
    badDay{u"روز وارد شده صحیح نمی باشد", u"The day is not valid", u"اليوم غير صحيح"},
    noCompanyName{u"لطفا نام شرکت را مشخص کنید", u"Enter the company's name", u"أدخل اسم الشركة"},
    companyExists{u"شرکت دیگری همین نام را دارد. نام دیگری بدهید",
                  u"There is a company of this name already. Give another one",
                  u"هناك شركة بهذا الاسم. أعطها اسما آخر"},
    badDatabase{u"نام دیتابیس فقط حرف لاتین، رقم و _ می‌پذیرد",
                u"A database's name takes Latin letters, digits and _",
                u"اسم قاعدة البيانات من حروف لاتينية وأرقام و _ فقط"},
    yearExists{u"سال مالی قبلاً ایجاد شده است. آیا سال مالی مجدداً ایجاد شود؟",
               u"New Year Activated Before , Do You Want To Rebuild New Year ?",
               u"أنشئت السنة المالية من قبل. هل يعاد إنشاؤها؟"},
    ofOtherCompany{
        u"دفاتر این سال با همین نام شرکت اینجا هست، ولی از دفاتر باز ساخته نشده است:\n%1\nآیا از آنِ شرکت دیگری است؟ با «بلی» برای "
        u"شرکت باز دفاتر جداگانه‌ای ساخته می‌شود.",
        u"Books of that year are here under the company's name, but were not opened from the open ones:\n%1\nAre they "
        u"another company's? With Yes the open one gets books of its own for that year.",
        u"توجد هنا دفاتر لهذه السنة باسم الشركة نفسه، لكنها لم تنشأ من الدفاتر المفتوحة:\n%1\nهل هي لشركة أخرى؟ مع «نعم» تنشأ "
        u"للشركة المفتوحة دفاتر خاصة بها."},
    yearUnfinished{
        u"ایجاد این سال مالی نیمه‌کاره مانده است. از نو ساخته شود؟ اگر همین حالا دستگاه دیگری آن را می‌سازد، «خیر» را بزنید.",
        u"The creation of this fiscal year was broken off. Begin anew? Answer No if another station is at it right now.",
        u"توقف إنشاء هذه السنة المالية قبل اكتماله. هل يبدأ من جديد؟ أجب بلا إن كان جهاز آخر ينشئها الآن."},
    yearMade{u"سال مالی %1 آماده است. آن را از «تعویض شرکت یا سال» باز کنید.",
             u"The fiscal year %1 is ready. Open it with \"Change company or year\".",
             u"السنة المالية %1 جاهزة. افتحها من «تغيير الشركة أو السنة»."},
    companyMade{u"شرکت جدید ایجاد گردید", u"The new company was made", u"تم إنشاء الشركة الجديدة"},
    deleteCompany{u"جهت حذف شرکت آیا مطمئن هستید؟", u"Do you really want to delete this company?",
                  u"هل تريد حذف الشركة فعلا؟"},
    deleted{u"شرکت مورد نظر حذف گردید", u"The company was deleted", u"تم حذف الشركة"};

constexpr int mostYearsOn = 10;  // how far ahead a new year may lie; beyond that it was typed in another calendar

// Completes a short year with its century: 99 becomes 1399, while 1403 is first 131403 and then
// cut back to 1403. Incomplete input stays recognizable by its length, as 5 gives 135 and an empty
// text gives 13.
int fullYear(const QString& year) {
    return ("13" + year.trimmed()).right(4).toInt();
}

// First day of a fiscal year's books, as the carry-over has noted it; nothing for other books.
std::optional<CalendarDay> openingDay(const QString& database) {
    // The next year's database often doesn't exist yet when the window opens, so this is tested
    // before connecting.
    if (!DmLocal().server().hasCatalog(database)) return {};
    const auto books = DmLocal().server().connect(database);
    return readDateText(
        TZyQuery(books.get()).ExecSQLScaler("Select DicValue From Dictionary Where DicName='NewDate'", "DicValue"));
}

// Window for a new year or company. The database's name is worked out unless the user types one.
class TFrmNewCo : public FieldDialog {
public:
    using FieldDialog::FieldDialog;

    void addYear(int year) { EdtNewYear = addNumber(firstYearCaption, QString::number(year), 4); }
    // Must follow addYear(), because the proposal reads the year's field and listens to it.
    // `derive` runs at each change of the year and again in database(), so whatever it captures
    // has to live as long as the window.
    void addDatabase(std::function<QString(const QString& year)> derive) {
        m_derive = std::move(derive);
        m_database = addText(databaseCaption);
        // The proposal is only a placeholder and the field itself stays empty. That is how
        // database() tells a proposed name, which follows the year, from one that the user typed,
        // which doesn't.
        const auto propose = [this] { m_database->setPlaceholderText(m_derive(year())); };
        connect(EdtNewYear, &QLineEdit::textChanged, this, propose);
        propose();
    }
    QString year() const { return QString::number(fullYear(typedText(EdtNewYear))); }
    QString database() const { return typedText(m_database).isEmpty() ? m_derive(year()) : typedText(m_database); }
    bool hasYearAndDatabase() {
        // The typed number is tested before it is completed, since 0 or 00 would otherwise pass:
        // 00 becomes 1300, which has four digits.
        if (typedText(EdtNewYear).toInt() == 0 || year().size() != 4) return refuseAt(EdtNewYear, yearIsWrong);
        return isDatabaseName(database()) || refuseAt(m_database, badDatabase);
    }

    QLineEdit* EdtNewYear = nullptr;

private:
    QLineEdit* m_database = nullptr;
    std::function<QString(const QString&)> m_derive;
};

// True if the user answers that the books belong to another company, so that the open one needs a
// database of its own. With No, the caller goes on with this database as the next year.
bool isOfOtherCompany(const QString& database) {
    const QString owner = ownerOf(*DmLocal().server().connect(database)).text();
    return confirm(ofOtherCompany.text().arg(owner), {}, BoxIcon::Warning);
}

// The companies and years listed for the current user, as program, company, year and database.
// Callers rely on this order: they take the company from index 1 and the database from the end.
// Only the program's name is translated.
QList<QStringList> companyRows() {
    const CaptionTable captions(u"MenuProgram");
    TZyQuery rows = mainQuery();
    rows.ExecSQL(
        sql("Select Application, Company, YearName, AppPath From MenuProgram Where ParentCode=%n And YearName<>'0' "
            "And Application<>'-' And AppPath<>'' And AppForm Not In ('close','DelCompany') Order By Sorting, MenuNum",
            session().CurrentUserId));
    QList<QStringList> list;
    for (; !rows.atEnd(); rows.next())
        list += QStringList{captions.shown(0, rows.text(0)), rows.text(1), rows.text(2), rows.text(3).trimmed()};
    return list;
}

}  // namespace

void showNewYearWindow(const QString& script, const QString& periodCodes) {
    const int activeYear = fullYear(session().ActiveYear);
    // Only the month and day of this date are proposed; the year comes from the window. If the
    // next year's books exist, their own opening day is offered again, so that a renewal doesn't
    // move it unnoticed. Otherwise it is the usual first day, or day 1 of month 1.
    const CalendarDay usual = openingDay(databaseOfNextYear(QString::number(activeYear + 1)))
                                  .value_or(readDateText(firstDayOfYear()).value_or(CalendarDay{activeYear, 1, 1}));
    TFrmNewCo window(QStringLiteral("calendar-plus"), newYear, newYear);
    window.addYear(activeYear + 1);
    const QComboBox* month =
        window.addMonthChoice(Phrase{u"ماه افتتاحیه", u"Opening month", u"شهر الافتتاح"}, usual.month);
    QLineEdit* day = window.addNumber(Phrase{u"روز", u"Day", u"اليوم"}, dateText(usual).right(2), 2);
    window.addDatabase([](const QString& year) { return databaseOfNextYear(year); });
    window.addNote(yearNote);
    const auto date = [&] {
        return CalendarDay{window.year().toInt(), month->currentIndex() + 1, typedText(day).toInt()};
    };
    // The year is tested before the day, because the length of a month can depend on the year.
    // With 1403 open, 1404 to 1413 are accepted; 2025 gets the message that names 1404 as the next
    // year.
    window.mayConfirm = [&] {
        if (!window.hasYearAndDatabase()) return false;
        if (date().year <= activeYear) return window.refuseAt(window.EdtNewYear, yearIsWrong);
        if (date().year > activeYear + mostYearsOn)
            return window.refuseAt(window.EdtNewYear, notSolar.text().arg(activeYear + 1));
        return isValidDay(Calendar::SolarHijri, date()) || window.refuseAt(day, badDay);
    };
    if (!window.run(window.EdtNewYear)) return;
    QString database = window.database();
    // Asks about each database that matches by company name alone. After a Yes it joins
    // `ofOthers`, and databaseOfNextYear() looks for another that isn't in that list, so no
    // database is asked about twice. A name that the user typed is replaced in this case too. The
    // loop ends at a No, or at a database that needs no question.
    for (QStringList ofOthers; isNextYearByNameOnly(database, window.year()) && isOfOtherCompany(database);)
        database = databaseOfNextYear(window.year(), ofOthers << database);
    // Must come before the test for an existing database, since unfinished books can have a
    // catalog as well. After a Yes, openYear() drops them and creates the year from the start,
    // instead of renewing it.
    if (areUnfinished(database)) {
        if (!confirm(yearUnfinished, {}, BoxIcon::Warning)) return;
    } else if (DmLocal().server().hasCatalog(database) && !rebuildsYear(script)) {
        if (!confirm(yearExists, {}, BoxIcon::Warning)) return ShowInfoBox(openingNotRenewed);
    }
    // The company's code stays empty, which marks these books as a new year of the open company.
    const NewBooks books{database, session().ActiveCompanyTitle, window.year()};
    // False means that the closing vouchers still leave the old books unfinished. Nothing was
    // created or renewed then, so the success message is left out.
    if (!openYear({books, dateText(date()), script, periodCodes})) return;
    ShowInfoBox(yearMade.text().arg(window.year()));
}

void showNewCompanyWindow() {
    const QString current = DmHesab().connection().catalog();
    // Throws before the window appears if no code is free. The database's name is this code
    // followed by the year.
    const QString code = freeCompanyCode(current, session().ActiveYear);
    TFrmNewCo window(QStringLiteral("building"), newCompany, newCompany);
    QLineEdit* name = window.addText(companyCaption, session().ActiveCompanyTitle);
    name->setMaxLength(255);
    window.addYear(fullYear(session().ActiveYear));
    window.addDatabase([&](const QString& year) { return code + year; });
    window.addNote(companyNote);
    // The list is read anew at each attempt, so a company that was added while the window stood
    // open is noticed. Letter case doesn't make a name different.
    window.mayConfirm = [&] {
        const QString wanted = name->text().trimmed();
        if (wanted.isEmpty()) return window.refuseAt(name, noCompanyName);
        // Two companies of one name can hardly be told apart, by users or by the program.
        for (const QStringList& row : companyRows())
            if (sameWords(row[1].toLower(), wanted.toLower())) return window.refuseAt(name, companyExists);
        if (!window.hasYearAndDatabase()) return false;
        // The new company needs the open year: its documents are copied from there, and wouldn't be found in another
        // year.
        const int openYear = fullYear(session().ActiveYear);
        return window.year().toInt() == openYear || window.refuseAt(window.EdtNewYear, otherYear.text().arg(openYear));
    };
    name->selectAll();
    if (!window.run(name)) return;
    copyCompany({window.database(), name->text().trimmed(), window.year(), code});
    ShowInfoBox(companyMade);
}

bool showDeleteCompanyWindow() {
    ChoiceWindow window(Phrase{u"حذف شرکت", u"Remove a company", u"حذف شركة"}, QStringLiteral("trash"),
                        {{Phrase{u"نام نرم افزار", u"Program", u"البرنامج"}, 150},
                         {companyCaption, 170},
                         {firstYearCaption, 100},
                         {databaseCaption, 150}});
    window.findNames();
    QList<QStringList> rows = companyRows();
    window.setRows(rows);
    bool anyDeleted = false;
    // Runs while exec() is active and changes the local variables by reference. `rows` has to
    // match what the window shows, because `index` points into it.
    window.choose = [&](int index) {
        if (index < 0 || index >= rows.size()) return;
        const QString database = rows[index].last();
        // The question lists the user's years that the deletion takes, since several may lie in one database.
        QStringList lost{deleteCompany};
        // The program's name is left out of each line. A year that is listed under several
        // programs thus gives equal lines, which removeDuplicates() reduces to one.
        for (const QStringList& row : std::as_const(rows))
            if (sameName(row.last(), database)) lost += row.mid(1).join(QStringLiteral(" - "));
        lost.removeDuplicates();
        if (const QString people = peopleInBooks(booksOf(database)); !people.isEmpty()) lost += people;
        // The password is asked for only after the user has confirmed the deletion.
        if (!confirm(lost.join(u'\n'), messageText(messages::attention), BoxIcon::Warning) || !supervisorAgrees())
            return;
        // deleteBooks() refuses the open books and the main catalog by throwing. The user reads
        // the reason, and the window stays open with its list unchanged.
        try {
            deleteBooks(database);
        } catch (const sqlserver::Error& error) {
            return ShowInfoBox(reasonOf(error));
        }
        anyDeleted = true;
        // Other rows may have pointed to the same database, so the whole list is read again
        // instead of removing one row.
        window.setRows(rows = companyRows());
        ShowInfoBox(deleted);
    };
    window.exec();
    return anyDeleted;
}

/*
 * Dialog in which a supervisor makes the smaller catalog, puts it in place or brings the former
 * one back. The buttons for these run through guarded(), so the steps report failure and
 * cancelling alike by throwing, and the reason appears in the dialog. start() goes straight on to
 * attachCopy(), which can also be run alone for a copy that was made before. Each successful
 * replacement ends in finish(), which names the kept file and closes the dialog.
 */
#include "admin/optimiser/ZyOptimize.h"

#include "admin/optimiser/SmallerCatalog.h"
#include "admin/years/FieldDialog.h"
#include "catalog/DmLocal.h"
#include "catalog/Options.h"
#include "session/MessageNumbers.h"
#include "session/Prompts.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"

#include <QBoxLayout>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QProgressBar>

namespace {

constexpr Phrase title{u"عمليات بهينه سازي نرم افزار", u"Optimise the program", u"تحسين البرنامج"},
    note{u"نرم افزار بهينه سازي نشده است ، جهت افزايش سرعت مي توانيد عمليات بهينه سازي را انجام دهيد :",
         u"The program isn't optimised. To make it faster you can optimise it:",
         u"البرنامج غير محسن. لزيادة السرعة يمكنك تحسينه:"},
    effect{
        u"فرم‌ها و گزارش‌هایی که از این فرم‌های شروع به آن‌ها راهی نیست کنار گذاشته می‌شوند، و نیز شرکت‌هایی که با چنین فرمی شروع می‌شوند. سپس برنامه بسته می‌شود.",
        u"Forms and reports that can't be reached from these start forms are left out, and so are the entries of companies that start with such a form. Then the program ends.",
        u"تستبعد النماذج والتقارير التي لا يوصل إليها من نماذج البدء هذه، وكذلك الشركات التي تبدأ بمثلها. ثم يغلق البرنامج."},
    startForms{u"فرم‌های شروع", u"Start forms", u"نماذج البدء"},
    incomplete{u"لطفا اطلاعات را به طور کامل واردی نمایید", u"Write each start form between apostrophes: 'A','B'",
               u"اكتب كل نموذج بدء بين علامتي اقتباس مفردتين"},
    relatedTitle{u"بانک مرتبط", u"Related database", u"القاعدة المرتبطة"},
    relatedLabel{u"لطفا نام بانک مرتبط برای اپتیمایز را وارد نمایید", u"The database whose forms must stay",
                 u"القاعدة التي يجب أن تبقى نماذجها"},
    noDatabaseName{u"نام بانک نمیتواند خالی باشد", u"The name of the database can't be empty",
                   u"لا يمكن أن يكون اسم القاعدة فارغا"},
    optimisingCancelled{u"لغو عملیات", u"Cancelled", u"ألغيت العملية"},
    pleaseWait{u"لطفا چند لحظه صبر نمائيد ...", u"One moment, please ...", u"انتظر لحظة من فضلك ..."},
    copyMade{u"الحاق بانک اولیه vok0 انجام شد", u"The copy vok0 is made", u"تم إنشاء النسخة vok0"},
    staying{u"%1 فرم و گزارش از %2 می‌ماند", u"%1 of %2 forms and reports stay",
            u"يبقى %1 من %2 من النماذج والتقارير"},
    attached{u"الحاق بانک بهینه انجام شد", u"The optimised catalog is in place", u"تم إلحاق القاعدة المحسنة"},
    notAttached{u"خطا در الحاق بانک بهینه", u"The optimised catalog could not be put in place",
                u"تعذر إلحاق القاعدة المحسنة"},
    askCompanies{
        u"فرم شروع این شرکت‌ها در فهرست نیست و پس از بهینه سازی دیگر باز نمی‌شوند. ادامه می‌دهید؟\n%1",
        u"The start forms of these companies aren't listed, so they will no longer open. Go on?\n%1",
        u"نماذج بدء هذه الشركات ليست في القائمة، فلن تفتح بعد الآن. هل تتابع؟\n%1"},
    nothingKept{u"بانک قبلی وجود ندارد.", u"No catalog was replaced yet.", u"لا توجد قاعدة سابقة."},
    askBack{
        u"بانک %1 بازگردانده شود؟ فرم‌ها، کاربران و فهرست شرکت‌ها به حالت آن زمان برمی‌گردند.",
        u"Bring back %1? Forms, users and the list of companies will be as they were then.",
        u"هل تستعاد %1؟ تعود النماذج والمستخدمون وقائمة الشركات كما كانت حينها."},
    broughtBack{u"بانک قبلی بازگردانده شد", u"The previous catalog is back", u"تمت استعادة القاعدة السابقة"},
    keptAs{
        u"بانکی که کنار رفت در %1 نگه داشته شد. برنامه اکنون بسته می‌شود.",
        u"The replaced one is kept as %1. The program ends now.",
        u"حفظت القاعدة المستبدلة في %1. سيغلق البرنامج الآن."};

// An empty answer is stored too, and then the built-in suggestion is offered again.
QString relatedDatabase;  // last typed name of a company's database, offered again until the program ends

// For names in Latin letters, which would otherwise follow the direction of a Persian or Arabic
// window.
void writeFromLeft(QLineEdit& edit) {
    edit.setLayoutDirection(Qt::LeftToRight);
    edit.setFont(latinFont(10));
}

QString askRelatedDatabase() {
    FieldDialog question(QStringLiteral("building"), relatedTitle);
    QLineEdit* name = question.addText(relatedLabel, relatedDatabase.isEmpty() ? "VOKSimple" : relatedDatabase);
    writeFromLeft(*name);
    // Cancelling throws, so that start() is left before anything is written; guarded() shows the
    // text.
    if (!question.run(name)) throw std::runtime_error(optimisingCancelled.text().toStdString());
    relatedDatabase = name->text().trimmed();
    if (relatedDatabase.isEmpty()) throw std::runtime_error(noDatabaseName.text().toStdString());
    return relatedDatabase;
}

void askAboutLostCompanies() {
    // Throws by itself if the copy is missing or no longer matches the main catalog. The user is
    // asked only if some company would be lost.
    const QStringList lost = companiesLeftOut(DmLocal().connection());
    if (!lost.isEmpty() && !confirm(askCompanies.text().arg(lost.join(u'\n')), title, BoxIcon::Warning))
        throw std::runtime_error(optimisingCancelled.text().toStdString());
}

// Reads a list such as "'A', 'B'," as A and B: apostrophes are removed, blanks trimmed and empty
// items skipped. Text that doesn't begin with an apostrophe gives no names, which start() refuses.
QStringList namesIn(QString list) {
    if (!list.startsWith(u'\'')) return {};
    QStringList names;
    for (const QString& item : list.remove(u'\'').split(u','))
        if (!item.trimmed().isEmpty()) names += item.trimmed();
    return names;
}

// The marks keep the name from left to right inside a Persian sentence.
QString fileName(const QString& file) {
    return u'\u2066' + QFileInfo(file).fileName() + u'\u2069';
}

}  // namespace

TZyOptimize::TZyOptimize()
    : DialogFrame(QStringLiteral("gear")),
      edtSelectOpt(new QLineEdit),
      m_bar(new QProgressBar),
      Memo1(new QListWidget) {
    setHeading(title);
    for (QLabel* label : {new QLabel(note), fieldLabel(effect)}) {
        label->setWordWrap(true);
        body().addWidget(label);
    }
    auto* line = new QHBoxLayout;
    line->addWidget(fieldLabel(startForms), 0, Qt::AlignVCenter);
    line->addWidget(edtSelectOpt);
    body().addLayout(line);
    body().addWidget(m_bar);
    body().addWidget(Memo1, 1);
    writeFromLeft(*edtSelectOpt);
    m_bar->setTextVisible(false);
    m_bar->setValue(0);
    // The list only shows what was done, so it takes neither selection nor keyboard focus.
    Memo1->setSelectionMode(QAbstractItemView::NoSelection);
    Memo1->setFocusPolicy(Qt::NoFocus);
    addButton(Phrase{u"شروع", u"Start", u"ابدأ"}, "Enter", guarded(&TZyOptimize::start));
    addButton(Phrase{u"الحاق بانک بهینه", u"Attach the copy", u"إلحاق النسخة"}, "F6",
              guarded(&TZyOptimize::attachCopy));
    addButton(Phrase{u"بانک قبلی", u"Previous catalog", u"القاعدة السابقة"}, "F7", guarded(&TZyOptimize::bringBack));
    addButton(Phrase{u"خروج", u"Close", u"إغلاق"}, "Esc", [this] { reject(); });
    resize(640, 400);
}

bool TZyOptimize::ShowForm() {
    if (session().CurrentUserSupervisor != 1) return ShowInfoBox(messageText(messages::noRight)), false;
    // The stored list has precedence. Without one the current start form is offered, already
    // between the apostrophes that namesIn() demands.
    const QString offered = optionText(u"selectlistopt");
    edtSelectOpt->setText(offered.isEmpty() ? u'\'' + session().StartFormName + u'\'' : offered);
    return run(edtSelectOpt);
}

// Wraps an action for a button: clears the last refusal, runs the action and turns an exception
// into a refusal with the bar at 0. The heading is reset after success and failure alike, since
// start() replaces it while it works.
std::function<void()> TZyOptimize::guarded(void (TZyOptimize::*action)()) {
    return [this, action] {
        try {
            refuse({});
            (this->*action)();
        } catch (const std::exception& error) {
            showProgress(0);
            refuse(reasonOf(error));
        }
        setHeading(title);
    };
}

void TZyOptimize::start() {
    const QStringList names = namesIn(edtSelectOpt->text().trimmed());
    if (names.isEmpty()) return refuse(incomplete);
    // The database is asked for while the request is being built, so the dialog shows its waiting
    // state only after the answer. The progress function uses this dialog and is called only
    // during makeSmallerCatalog() below.
    const CopyRequest request{names, askRelatedDatabase(), [this](int percent) { showProgress(percent); }};
    setHeading(pleaseWait);
    showProgress(0);
    const CopySize size = makeSmallerCatalog(DmLocal().connection(), request);
    log(copyMade);
    log(staying.text().arg(size.kept).arg(size.ofAll));
    // If this step fails or the user declines, the copy stays, and F6 can try again without making
    // it anew.
    attachCopy();
}

void TZyOptimize::attachCopy() {
    // Declared outside the block so that finish() can run after it: an error there must not be
    // logged as a failed replacement.
    QString kept;
    try {
        askAboutLostCompanies();
        kept = putSmallerCatalogInPlace(DmLocal().connection());
    } catch (const std::exception&) {
        // Reached as well when the user declines to lose companies. The exception is passed on
        // because guarded() shows the reason.
        log(notAttached);
        throw;
    }
    finish(attached, kept);
}

void TZyOptimize::bringBack() {
    const QString file = lastReplacedCatalog(DmLocal().connection());
    // Nothing is changed before the user confirms; declining just leaves the dialog open.
    if (file.isEmpty()) return refuse(nothingKept);
    if (confirm(askBack.text().arg(fileName(file)), title, BoxIcon::Warning))
        finish(broughtBack, putCatalogBack(DmLocal().connection(), file));
}

// To be called only once a catalog has been replaced. The message comes before accept(), which
// closes the dialog, so the user learns the name of the kept file first.
void TZyOptimize::finish(const QString& done, const QString& keptFile) {
    setHeading(title);
    showProgress(100);
    log(done);
    ShowInfoBox(done + ".\n" + keptAs.text().arg(fileName(keptFile)));
    accept();
}

void TZyOptimize::log(const QString& line) {
    Memo1->addItem(line);
}

// Paints the progress at once, without serving other events: no timer may write to the catalog meanwhile.
void TZyOptimize::showProgress(int percent) {
    m_bar->setValue(percent);
    repaint();
}

/*
 * Turns the stored definition of a company's start form into a dressed main window and a day's
 * work. readStartForm splits the definition's row between a StartFormSettings and the session,
 * where other code finds it. MenuForm::showForm then drives the rest: window, upkeep of the books,
 * currencies, services and daily forms. beginDay reads the same definition again through
 * SelectMenuObjectId and repeats the parts that depend on the date, without touching the window's
 * look.
 */
#include "shell/company/MenuForm.h"

#include "actions/engines/stock/InvoiceCheck.h"
#include "admin/backup/MainCatalogCopy.h"
#include "admin/users/Users.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "comm/sms/DeviceEvents.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/desk/HotButtons.h"
#include "shell/window/BottomBar.h"
#include "shell/window/MainWindow.h"
#include "shell/window/TileBoard.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase checkQuestion{u"مایلید فاکتورها کنترل گردند ؟", u"Check the invoices?", u"هل تريد فحص الفواتير؟"},
    noteVouchers{u"هشدار : سند در حالت یادداشت موجود است", u"Warning: there are draft vouchers",
                 u"تحذير: توجد قيود بحالة مسودة"};

// Ties a session field to its column, so that one loop in readStartForm fills them all. The two
// names may differ, as with MenuVoucherFormName and SanadName.
struct TextColumn {
    QString Session::* value;
    const char* column;
};
constexpr TextColumn textColumns[] = {
    {&Session::FFrosh, "FFrosh"},
    {&Session::FKharid, "FKharid"},
    {&Session::FCD, "FCD"},
    {&Session::FCP, "FCP"},
    {&Session::FND, "FND"},
    {&Session::FNP, "FNP"},
    {&Session::FKala, "FKala"},
    {&Session::FHesab, "FHesab"},
    {&Session::PortraitName, "PortraitName"},
    {&Session::LandscapeName, "LandscapeName"},
    {&Session::MenuVoucherFormName, "SanadName"},
};

constexpr QLatin1String serialQueue("SerialQue");

// Names that may stand among the forms but can't be opened. They are compared exactly, and are
// filtered out before anything is shown.
bool isSwitch(const QString& name) {
    static const QStringList switches{"CallerID", "CallerID?", "ReciveSMS", "AutoBackup", "Backup", serialQueue};
    return switches.contains(name);
}

// "form,option1,option2": the form stays, its options are the answer.
QStringList takeOptions(QString& form) {
    // "Goods,a,b" leaves "Goods" in `form` and returns a and b. takeFirst needs at least one part,
    // so this relies on SplitText giving one for an empty text too.
    QStringList parts = SplitText(form, u",");
    form = parts.takeFirst();
    return parts;
}

// "form-service-form": the second part names a device, a service, or a form that opens at every start. In place of the
// first form may stand a switch.
void readDailyForms(const QString& stored, StartFormSettings& settings) {
    // "^Daily-CallerID-Cash" gives the service CallerID, the question about the invoice check, and
    // the forms Daily and Cash.
    QStringList& names = settings.Daily.names = SplitText(stored, u"-");
    // Decided before the service is taken out, so "Daily-CallerID" still counts as a list although
    // one form remains. Lists open even for users to whom a single form would not.
    settings.Daily.isList = names.size() > 1;
    if (settings.Daily.isList) settings.Service = names.takeAt(1);
    // Taken after takeAt, which shifts the list and could leave an earlier reference dangling.
    QString& first = names.first();
    if (first == QLatin1String("Note")) {
        setMarker(Marker::OpenDatabaseNote, DmHesab().ServerDatabase + u'\n');
        first.clear();
    }
    settings.asksForInvoiceCheck = first.startsWith(u'^');
    if (settings.asksForInvoiceCheck) first.remove(0, 1);
    // "CallerID?" heeds the NoCallerId marker in the service's place. In the first place, either
    // spelling switches the display on regardless of it.
    settings.showsCallers = first.contains(u"CallerID") || settings.Service == u"CallerID" ||
                            (settings.Service == u"CallerID?" && !isSet(Marker::NoCallerId));
    settings.serialQueue = first == serialQueue || settings.Service == serialQueue;
    // Must come last: the tests above still need a switch that stands first. The list may end up
    // empty, which openDailyForms checks before it uses the first name.
    names.removeIf([](const QString& name) { return name.isEmpty() || isSwitch(name); });
}

// Unlike the daily forms, no part is taken out as a service. A ReciveSMS in second place is
// dropped here as a switch; readStartForm looks for it in the stored text itself.
DailyForms readPayForms(const QString& stored) {
    DailyForms forms{SplitText(stored, u"-"), stored.contains(u'-')};
    forms.names.removeIf([](const QString& name) { return name.isEmpty() || isSwitch(name); });
    return forms;
}

void startServices(const StartFormSettings& settings) {
    if (settings.serialQueue) {
        DmLocal().SetOption(serialQueue, QStringLiteral("Yes"));
        DmLocal().OptionList.SetByName(QString(serialQueue),
                                       QStringLiteral("Yes"));  // also where the company says otherwise
    }
    const QString& form = settings.Service;
    // What is left after these tests is a form, opened at every start and not just once a day. The
    // question mark keeps conditional names out.
    if (!form.isEmpty() && !form.contains(u'?') && !isSwitch(form)) openUnasked(form);
}

QString loadReadingPeriod() {
    return session().ReadingPeriod = mainQuery().ExecSQLScaler(
               QStringLiteral("Select DicValue From Dictionary Where DicName='DorehRara'"), QStringLiteral("DicValue"));
}

// 0 means no backdrop. Kind 1 with "7" gives 7; "19", a word or another kind gives 0.
int ownBackdrop(const StartFormSettings& settings) {
    const int number = settings.Background.toInt();
    return settings.BackgroundKind == 1 && number >= 1 && number <= 18 ? number : 0;
}

// A file of the definition, else the installation's picture; a second one of the installation wins over both.
QPixmap startFormPicture(const StartFormSettings& settings) {
    QPixmap picture;
    if (settings.BackgroundKind == 2) picture.load(mappedPath(settings.Background));
    // With a numbered backdrop the picture stays empty here, so that the installation's picture
    // doesn't take its place.
    if (picture.isNull() && ownBackdrop(settings) == 0) picture.load(mappedPath(QStringLiteral("Bin\\Velmora.jpg")));
    const QPixmap second(mappedPath(QStringLiteral("Bin1\\Velmora.jpg")));
    return second.isNull() ? picture : second;
}

void warnOfNotes() {
    // One row is enough to know that there are drafts. lockOldVouchers leaves this kind alone, so
    // drafts remain until somebody changes them.
    if (companyQuery().ExecSQL(QStringLiteral("Select Top 1 SanadKind From Sanads where sanadkind=1")) > 0) {
        ShowInfoBox(noteVouchers);
    }
}

}  // namespace

// Besides returning the settings it overwrites session values, so a call changes what the rest of
// the program sees.
StartFormSettings readStartForm(int objectId) {
    TZyQuery row = mainQuery();
    row.ExecSQL(sql("Select * From Objects Where ObjectID=%n", objectId));
    Session& now = session();
    now.SelectMenuObjectId = objectId;
    for (const TextColumn& column : textColumns)
        now.*column.value = row.text(QString::fromLatin1(column.column)).trimmed();
    now.ChkWarningFlag = row.boolean(u"ChkWarning");
    now.HelpButtonFlag = row.text(u"InsertRow") != QLatin1String("NoHelp");

    StartFormSettings settings;
    settings.Name = row.text(u"Name").trimmed();
    settings.Matn = row.text(u"Matn").trimmed();
    settings.Background = row.text(u"Background").trimmed();
    settings.BackgroundKind = row.integer(u"BackgroundKind");
    settings.DateSuffix = row.text(u"DataType").trimmed();
    settings.LockSanad = int(CleanTextToInt64(row.text(u"LockSanad")));
    readDailyForms(row.text(u"AsnadDName"), settings);
    settings.DailyPay = readPayForms(row.text(u"AsnadPName"));
    settings.receivesSms = SplitText(row.text(u"AsnadPName"), u"-").value(1) == QLatin1String("ReciveSMS");
    // Has to follow the loop over textColumns: FKala and FHesab are loaded there with their
    // options and are cut down to the form name here.
    settings.GoodsOptions = takeOptions(now.FKala);
    settings.AccountsOptions = takeOptions(now.FHesab);
    // Can switch the display on but not off, so what readDailyForms found stays in force.
    if (row.text(u"OnlineSaveField").trimmed() == u"CallerID" || optionIs(u"ShowCallers", u"yes"))
        settings.showsCallers = true;
    settings.hasToolBox = row.boolean(u"ToolBox");
    settings.showsUsers = row.boolean(u"ChkUser");
    settings.leftToRight = row.integer(u"Alignment") == 1;
    settings.showsPeriod = row.text(u"LoadEvent") == QLatin1String("ShowDoreh");
    const QString option = row.text(u"LoadEventP2").trimmed();  // "[Option]": only while that is "yes"
    if (row.text(u"LoadEvent") == QLatin1String("ShowArz") &&
        (option.isEmpty() || ResolvePlaceholder(option).trimmed() == u"yes"))
        settings.CurrencyForm = row.text(u"LoadEventP1").trimmed();
    // Cleared first, or the marker set for an earlier start form would apply to this one.
    clearMarker(Marker::EmptyDateShown);
    if (row.text(u"EditRow") == QLatin1String("FilterViewNotShow"))
        setMarker(Marker::EmptyDateShown, QStringLiteral("0\n"));

    // Fills the name when the company's entry gave none; a name set by rememberCompany stays.
    if (now.StartFormName.isEmpty()) now.StartFormName = settings.Name.toLower();
    return settings;
}

// Needs a start form read earlier, whose id is in the session. The age limit moves with the date,
// so vouchers that were too young yesterday may be locked now. openDailyForms keeps its own record
// of the day, so the once-a-day forms don't open twice for a user.
void beginDay() {
    const StartFormSettings settings = readStartForm(session().SelectMenuObjectId);
    keepMainCatalogOfToday();
    lockOldVouchers(settings.LockSanad);
    DmHesab().remindOfBackup();
    openDailyForms(settings);
}

MenuForm::MenuForm(MainWindow& window) : FormWindow(&window), m_window(window), m_telephone(window) {
    hide();
    // Captures the window, not this form, and asks for its bottom bar at the time of the call.
    m_telephone.onSwitched = [&window](bool listens) { window.bottomBar()->showTelephone(listens); };
}

// Works from m_settings, which showForm must have set before.
void MenuForm::dressWindow(int objectId) {
    if (m_settings.leftToRight)
        m_window.setLayoutDirection(Qt::LeftToRight);
    else
        m_window.unsetLayoutDirection();  // as the language reads
    const bool office = m_settings.Name.contains(QLatin1String("selectabfa"), Qt::CaseInsensitive);
    const QString banner = office ? QStringLiteral("[OfficeName]") : QStringLiteral("[CorporationName]");
    m_window.setCompanyBanner(banner, TFormInfo().ExpandPlainText(m_settings.DateSuffix));
    m_window.bottomBar()->setNote(m_settings.Matn);
    m_window.bottomBar()->setPeriod(m_settings.showsPeriod ? loadReadingPeriod() : QString());
    m_window.board()->setPicture(startFormPicture(m_settings));
    m_window.board()->setBackdrop(ownBackdrop(m_settings));
    m_window.board()->showUsers(m_settings.showsUsers);
    // Must precede showMenuOf, which would otherwise show menus built with the former rights.
    forgetMenus();  // rights may have been changed at another machine
    m_window.showMenuOf(objectId);
    m_window.hotButtons()->showFor(m_settings);
}

QString MenuForm::showForm(int objectId, const QString&, const QString&) {
    // Stands before the definition is read, so a refusal leaves the settings and the session as
    // they were.
    if (!mayOpenWindow(objectId)) return {};
    const StartFormSettings settings = m_settings = readStartForm(objectId);
    if (settings.asksForInvoiceCheck && confirm(checkQuestion, messageText(messages::confirmation))) {
        checkInvoices(QStringLiteral("9-10-11-12"));
    }
    dressWindow(objectId);

    releaseStaleLocks();
    repairBooks();
    // LockSanad set to 10 closes vouchers dated 11 or more days ago; 0 leaves the age to the
    // option.
    lockOldVouchers(settings.LockSanad);
    session().FirstInvoiceYear = companyQuery().ExecSQLScaler(
        QStringLiteral("Select Top 1 SanadYear From Factor Order By FactorDate"), QStringLiteral("SanadYear"));
    // Called even without a currency form, because it resets MultiCurrency, which would otherwise
    // keep the value of the company opened before.
    loadCurrencies(settings.CurrencyForm);
    warnOfNotes();
    m_window.showHelp(settings.Name, true);
    setSmsReception(settings.receivesSms);
    startServices(settings);
    if (settings.showsCallers) m_telephone.switchOn();
    openDailyForms(settings);
    if (!m_window.dashboard()) m_window.openMenuBar();
    return {};
}

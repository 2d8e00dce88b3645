#include "shell/company/MenuForm.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/window/MainWindow.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase checkQuestion{u"مایلید فاکتورها کنترل گردند ؟", u"Check the invoices?", u"هل تريد فحص الفواتير؟"},
    noteVouchers{u"هشدار : سند در حالت یادداشت موجود است", u"Warning: there are vouchers in note state",
                 u"تحذير: توجد قيود في حالة ملاحظة"};

struct TextColumn {
    QString Session::*value;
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

// "form-service-form": the second part names a device, a service, or a form that opens at every start.
void splitService(QString& forms, QString& service) {
    QStringList parts = SplitText(forms, u"-");
    if (parts.size() < 2) return;
    service = parts.takeAt(1);
    forms = parts.join(u'-');
}

void startService(const QString& name) {
    static const QStringList devices{QStringLiteral("CallerID"), QStringLiteral("ReciveSMS"),
                                     QStringLiteral("AutoBackup"), QStringLiteral("Backup")};
    if (name == QLatin1String("SerialQue")) {
        DmLocal().SetOption(name, QStringLiteral("Yes"));
        DmLocal().OptionList.SetByName(name, QStringLiteral("Yes"));  // also where the company says otherwise
    } else if (!name.isEmpty() && !name.contains(u'?') && !devices.contains(name)) {
        ShowObject(name);
    }
}

// A file of the definition, else the installation's picture; a second one of the installation wins over both.
QPixmap startFormPicture(const StartFormSettings& settings) {
    QPixmap picture;
    if (settings.BackgroundKind == 2) picture.load(mappedPath(settings.Background));
    if (picture.isNull()) picture.load(mappedPath(QStringLiteral("Bin\\Velmora.jpg")));
    const QPixmap second(mappedPath(QStringLiteral("Bin1\\Velmora.jpg")));
    return second.isNull() ? picture : second;
}

void warnOfNotes() {
    if (DmHesab().QryProcedure.ExecSQL(QStringLiteral("Select Top 1 SanadKind From Sanads where sanadkind=1")) > 0) {
        ShowAlert(noteVouchers);
    }
}

}  // namespace

StartFormSettings readStartForm(int objectId) {
    TZyQuery& row = DmLocal().QryObject;
    row.ExecSQL(sql("Select * From Objects Where ObjectID=%n", objectId));
    Session& now = session();
    now.SelectMenuObjectId = objectId;
    for (const TextColumn& column : textColumns)
        now.*column.value = row.text(QString::fromLatin1(column.column)).trimmed();
    now.ChkWarningFlag = row.boolean(u"ChkWarning");
    now.HelpButtonFlag = row.text(u"InsertRow") != QLatin1String("NoHelp");

    StartFormSettings settings;
    settings.Name = row.text(u"Name").trimmed();
    settings.Caption = row.text(u"Caption");
    settings.Matn = row.text(u"Matn").trimmed();
    settings.Background = row.text(u"Background").trimmed();
    settings.BackgroundKind = row.integer(u"BackgroundKind");
    settings.DateSuffix = row.text(u"DataType").trimmed();
    settings.LockSanad = int(CleanTextToInt64(row.text(u"LockSanad")));
    settings.DailyForms = row.text(u"AsnadDName").trimmed();
    settings.DailyPayForms = row.text(u"AsnadPName").trimmed();
    if (row.text(u"LoadEvent") == QLatin1String("ShowArz")) settings.CurrencyForm = row.text(u"LoadEventP1").trimmed();
    clearMarker(Marker::EmptyDateShown);
    if (row.text(u"EditRow") == QLatin1String("FilterViewNotShow"))
        setMarker(Marker::EmptyDateShown, QStringLiteral("0\n"));
    row.close();

    if (settings.DailyForms == QLatin1String("Note")) {
        setMarker(Marker::OpenDatabaseNote, DmHesab().ServerDatabase + u'\n');
        settings.DailyForms.clear();
    }
    splitService(settings.DailyForms, settings.Service);
    if (settings.DailyForms.startsWith(u'^')) {
        settings.DailyForms.remove(0, 1);
        settings.asksForInvoiceCheck = true;
    }
    if (now.StartFormName.isEmpty()) now.StartFormName = settings.Name.toLower();
    return settings;
}

MenuForm::MenuForm(MainWindow& window) : FormWindow(&window), m_window(window) {
    hide();
}

QString MenuForm::showForm(int objectId, const QString&, const QString&) {
    if (!DmLocal().GetUserAccess(objectId).CanView) {
        ShowInfoBox(messageText(13));
        return {};
    }
    const StartFormSettings settings = readStartForm(objectId);
    if (settings.asksForInvoiceCheck &&
        ShowDialogBox(messageText(4), checkQuestion, BoxIcon::Question, BoxButtons::YesNo, 1) == AnswerYes) {
        checkInvoices(QStringLiteral("9-10-11-12"));
    }
    m_window.setCompanyBanner(ResolvePlaceholder(QStringLiteral("[CorporationName]")).trimmed(),
                              TFormInfo().ExpandPlainText(settings.DateSuffix));
    m_window.setSupportText(settings.Matn);
    m_window.setPicture(startFormPicture(settings));
    m_window.showMenuOf(objectId);

    releaseStaleLocks();
    repairBooks();
    lockOldVouchers(settings.LockSanad);
    session().FirstInvoiceYear = DmHesab().QryProcedure.ExecSQLScaler(
        QStringLiteral("Select Top 1 SanadYear From Factor Order By FactorDate"), QStringLiteral("SanadYear"));
    loadCurrencies(settings.CurrencyForm);
    warnOfNotes();
    m_window.showHelp(settings.Name, true);
    startService(settings.Service);
    openDailyForms(settings);
    return {};
}

QString MenuForm::actionForm(const QString& action, const QString& p1, const QString&, const QString&) {
    if (action == QLatin1String("ControlFactorBaSanadSP")) checkInvoices(p1);
    return {};
}

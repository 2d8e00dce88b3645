/*
 * Opens a stored definition in a window and returns what the window answers. The call by name
 * first reads special options, which may switch the catalog for its duration, then openHot() finds
 * the number, and open() by number reads Model and Type. rowOf() turns these into a window class
 * with two properties: whether its result goes back and whether its window is used again. The
 * registry supplies the window, which learns its opening before it is shown.
 */
#include "shell/Dispatcher.h"

#include "admin/update/BooksUpdate.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "dialogs/BackgroundWait.h"
#include "forms/FormRegistry.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// What the dispatcher knows of a window class. One class may stand in several rows with other
// properties: FrmGetData answers for type 20, but not for type 0.
struct TypeRow {
    int type;
    const char* className;
    bool answers = true;  // hands the window's result back to the caller
    bool kept = false;    // the same window serves each opening
};

// Objects.Type of definitions that are windows (Model 1). The type alone chooses the class and with it the profile, so
// that a definition gives the same result however many windows are open. Type 5 is told apart by name below.
constexpr TypeRow typeRows[] = {
    {0, "FrmGetData", false},     {1, "FrmSelectMenu", false, true},
    {2, "FrmClear", false, true}, {3, "FrmGetTree"},
    {4, "FrmGetObject"},          {6, "FrmShowData"},
    {7, "FrmSelect", true, true}, {8, "FrmSearchData"},
    {9, "FrmGetSubject"},         {10, "FrmGetSelect"},
    {11, "FrmGetMaster"},         {12, "FrmGetSubject"},
    {13, "FrmVerifyData"},        {14, "FrmGetSubjectTree"},
    {15, "FrmShowData1"},         {16, "FrmShowData1"},
    {17, "FrmShowData1"},         {18, "FrmShowData1"},
    {19, "FrmGetMaster1"},        {20, "FrmGetData"},
    {21, "FrmSearchData"},        {22, "FrmGetDataTab"},
    {23, "FrmShowDataTab"},       {24, "FrmShowChart"},
    {25, "FrmGetMasterRest"},     {26, "FrmGetSubjectNew"},
    {27, "FrmGetMasterRest1"},    {28, "FrmGetDataPic"},
};

constexpr int namedType = 5;
constexpr std::pair<const char*, const char*> namedWindows[] = {
    {"FormWizard", "FrmFormWizard"}, {"ReportWizard", "FrmReportWizard"}, {"Wizard", "FrmMainWizard"},
    {"About", "FrmAbout"},           {"Options", "FrmOptions"},           {"Users", "FrmUsers"},
};

// Model 2 is a report whatever its type. For type 5 the beginning "sanad" counts in any case, so
// "Sanad2" gives FrmSanad, while the other names must match exactly. Type 5 has no row in
// typeRows, so an unknown name of that type ends without a class.
std::optional<TypeRow> rowOf(int model, int type, const QString& name) {
    if (model == 2) return TypeRow{type, "FrmReports", false};
    if (model != 1) return {};
    if (type == namedType && name.startsWith(u"sanad", Qt::CaseInsensitive)) return TypeRow{type, "FrmSanad", false};
    for (const auto& [known, className] : namedWindows)
        if (type == namedType && name == QLatin1String(known)) return TypeRow{type, className, false};
    const auto row = std::ranges::find(typeRows, type, &TypeRow::type);
    return row == std::end(typeRows) ? std::nullopt : std::optional(*row);
}

constexpr Phrase notDefined{u"فرم تعريف نشده است : ", u"The form is not defined: ", u"النموذج غير معرّف : "};

}  // namespace

Dispatcher::Dispatcher(FormRegistry& registry) : m_registry(registry) {
    // openHot() calls this without a test, and an empty std::function would throw, so it has a
    // value from the start.
    notice = [](const QString& text) { ShowInfoBox(text); };
}

QString Dispatcher::open(const QString& name, const QString& option1, const QString& option2, const Opening& opening) {
    QString condition = option1;
    // Only this exact text, which has no value after the equals sign, is replaced; a condition
    // with a number passes unchanged.
    if (condition == QLatin1String("(MaterialId= )")) condition = QStringLiteral("(MaterialId=570460 )");
    Opening told = opening;
    // This overrides what the caller had set in `opening`, for either answer.
    told.FactorFNormalFlag = option1 == QLatin1String("FactorFNormal");

    // It stands outside the block so that the switch lasts until openHot() has returned. With
    // "***1402" the catalog is VOKSimple1402, brought up to date first; when the server has no
    // such catalog, it is VOKSimple.
    std::optional<CatalogSwitch> otherCatalog;
    if (option2.startsWith(QLatin1String("***"))) {
        told.FactorFNormalFlag = false;  // the switch ends when this call returns
        const QString wanted = QStringLiteral("VOKSimple") + option2.mid(3);
        const bool exists = DmLocal().server().hasCatalog(wanted);
        if (exists) updateBooks(wanted);
        otherCatalog.emplace(DmHesab(), exists ? wanted : QStringLiteral("VOKSimple"));
    }
    return openHot(name, condition, option2, told);
}

QString Dispatcher::openHot(const QString& name, const QString& option1, const QString& option2,
                            const Opening& opening) {
    const QString id = mainQuery().ExecSQLScaler(
        QStringLiteral("Select ObjectID from Objects where Name=") + sqlserver::unicodeLiteral(name),
        QStringLiteral("ObjectID"));
    if (!id.isEmpty()) return open(id.toInt(), option1, option2, opening);
    notice(notDefined.text() + name);
    return {};
}

QString Dispatcher::open(int objectId, const QString& option1, const QString& option2, const Opening& opening) {
    const QString condition = ResolvePlaceholder(option1, opening.openers);
    TZyQuery query = mainQuery();
    // Without a row the answer is "", as for a definition without a window class, and no notice
    // appears: only openHot() gives one.
    if (query.ExecSQL(QStringLiteral("Select Model,Type,Name From Objects Where ObjectID=%1").arg(objectId)) == 0) {
        return {};
    }
    const QString name = query.text(u"Name");
    const std::optional<TypeRow> row = rowOf(query.integer(u"Model"), query.integer(u"Type"), name);
    if (!row) return {};

    const QString className = QLatin1String(row->className);
    // `window` merely points into `own` for a class that isn't kept, so `own` must stay in scope
    // until showForm() has returned.
    const OpenedWindow<FormWindow> own = row->kept ? nullptr : m_registry.another(className);
    FormWindow* window = row->kept ? m_registry.instance(className) : own.get();
    window->openedFrom(opening);
    const EscEndsReading impatient;
    const QString result = window->showForm(objectId, condition, option2);
    // A window that doesn't answer has its result dropped here, so callers get "" from it.
    return row->answers ? result : QString();
}

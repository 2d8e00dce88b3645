#include "shell/Dispatcher.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/Languages.h"
#include "forms/FormRegistry.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

enum class Window {
    Free,     // the first class of the chain without a window on show, else a new window of the last class
    Current,  // the one window of its class, also while it shows
    New       // always another window
};

struct TypeRow {
    int type;
    Window window;
    const char* classes[2];
    bool answers = true;  // hands the window's result back to the caller
};

// Objects.Type of definitions that are windows (Model 1). Type 5 is told apart by name below.
constexpr TypeRow typeRows[] = {
    {0, Window::Free, {"FrmGetData"}, false},
    {1, Window::Current, {"FrmSelectMenu"}, false},
    {2, Window::Current, {"FrmClear"}, false},
    {3, Window::Current, {"FrmGetTree"}},
    {4, Window::Current, {"FrmGetObject"}},
    {6, Window::Free, {"FrmShowData", "FrmShowData1"}},
    {7, Window::Current, {"FrmSelect"}},
    {8, Window::Current, {"FrmSearchData"}},
    {9, Window::Free, {"FrmGetSubject"}},
    {10, Window::Current, {"FrmGetSelect"}},
    {11, Window::Free, {"FrmGetMaster", "FrmGetMaster1"}},
    {12, Window::Current, {"FrmGetSubject"}},
    {13, Window::Current, {"FrmVerifyData"}},
    {14, Window::Current, {"FrmGetSubjectTree"}},
    {15, Window::Current, {"FrmShowData1"}},
    {16, Window::New, {"FrmShowData1"}},
    {17, Window::New, {"FrmShowData1"}},
    {18, Window::New, {"FrmShowData1"}},
    {19, Window::Current, {"FrmGetMaster1"}},
    {20, Window::New, {"FrmGetData"}},
    {21, Window::Current, {"FrmSearchData1"}},
    {22, Window::Current, {"FrmGetDataTab"}},
    {23, Window::Free, {"FrmShowDataTab"}},
    {24, Window::Current, {"FrmShowChart"}},
    {25, Window::Current, {"FrmGetMasterRest"}},
    {26, Window::Current, {"FrmGetSubjectNew"}},
    {27, Window::Free, {"FrmGetMasterRest1", "FrmGetMasterRest2"}},
    {28, Window::Current, {"FrmGetDataPic"}},
};

struct NamedWindow {
    const char* name;
    const char* className;
    bool answers;
};

// Definitions of Type 5 are windows of their own.
constexpr NamedWindow namedWindows[] = {
    {"FormWizard", "FrmFormWizard", false}, {"ReportWizard", "FrmReportWizard", false},
    {"Wizard", "FrmMainWizard", false},     {"About", "FrmAbout", false},
    {"Options", "FrmOptions", false},       {"Users", "FrmUsers", false},
};

constexpr Phrase notDefined{u"فرم تعريف نشده است : ", u"The form is not defined: ", u"النموذج غير معرّف : "};
constexpr Phrase notBuilt{u"این پنجره هنوز در برنامه نیست : ", u"This window is not part of the program yet: ",
                          u"هذه النافذة ليست في البرنامج بعد : "};

// The words of the menu and the window; the name is for those who write definitions.
QString titleOf(int objectId, const QString& name) {
    const QString caption = DmLocal().QryObject.ExecSQLScaler(
        sql("Select Caption From Objects Where ObjectID=%n", objectId), QStringLiteral("Caption"));
    return caption.trimmed().isEmpty() ? name : CaptionTable(u"Objects").shown(objectId, caption);
}

QString voucherWindow() {
    return QStringLiteral("FrmSanad");
}

}  // namespace

Dispatcher::Dispatcher(FormRegistry& registry) : m_registry(registry) {
    notice = [](const QString& text) { ShowInfoBox(text); };
}

QString Dispatcher::open(const QString& name, const QString& option1, const QString& option2) {
    QString condition = option1;
    if (condition == QLatin1String("(MaterialId= )")) condition = QStringLiteral("(MaterialId=570460 )");
    scriptState().FactorFNormalFlag = QString::number(option1 == QLatin1String("FactorFNormal"));

    std::optional<CatalogSwitch> otherCatalog;
    if (option2.startsWith(QLatin1String("***"))) {
        const QString wanted = QStringLiteral("VOKSimple") + option2.mid(3);
        const bool exists = DmLocal().server().hasCatalog(wanted);
        otherCatalog.emplace(DmHesab(), exists ? wanted : QStringLiteral("VOKSimple"));
    }
    return openHot(name, condition, option2);
}

QString Dispatcher::openHot(const QString& name, const QString& option1, const QString& option2) {
    const QString id = DmLocal().QryLProcedure.ExecSQLScaler(
        QStringLiteral("Select ObjectID from Objects where Name=") + sqlserver::unicodeLiteral(name),
        QStringLiteral("ObjectID"));
    if (!id.isEmpty()) return open(id.toInt(), option1, option2);
    notice(notDefined.text() + name);
    return {};
}

QString Dispatcher::open(int objectId, const QString& option1, const QString& option2) {
    const QString condition = ResolvePlaceholder(option1);
    TZyQuery& query = DmLocal().QryObject;
    if (query.ExecSQL(QStringLiteral("Select Model,Type,Name From Objects Where ObjectID=%1").arg(objectId)) == 0) {
        return {};
    }
    const int model = query.integer(u"Model");
    const int type = query.integer(u"Type");
    const QString name = query.text(u"Name");
    query.close();
    if (model == 1) return openOfType(type, objectId, name, condition, option2);
    if (model != 2) return {};
    if (FormWindow* report = m_registry.another(QStringLiteral("FrmReports"))) {
        report->showForm(objectId, condition, option2);
    } else {
        notice(notBuilt.text() + titleOf(objectId, name));
    }
    return {};
}

QString Dispatcher::openOfType(int type, int objectId, const QString& name, const QString& option1,
                               const QString& option2) {
    FormWindow* window = nullptr;
    bool answers = false;
    if (type == 5) {
        QString className;
        if (name.startsWith(QLatin1String("sanad"), Qt::CaseInsensitive)) className = voucherWindow();
        for (const NamedWindow& row : namedWindows) {
            if (name == QLatin1String(row.name)) className = QLatin1String(row.className);
        }
        if (className.isEmpty()) return {};
        window = m_registry.instance(className);
    } else {
        const auto row = std::find_if(std::begin(typeRows), std::end(typeRows),
                                      [type](const TypeRow& candidate) { return candidate.type == type; });
        if (row == std::end(typeRows)) return {};
        answers = row->answers;
        QString last;
        for (const char* className : row->classes) {
            if (!className || window) continue;
            last = QLatin1String(className);
            FormWindow* current = m_registry.current(last);
            const bool usable = row->window == Window::Current || !current || !current->isVisible();
            if (row->window != Window::New && usable) window = m_registry.instance(last);
        }
        if (!window) window = m_registry.another(last);
    }
    if (!window) {
        notice(notBuilt.text() + titleOf(objectId, name));
        return {};
    }
    const QString result = window->showForm(objectId, option1, option2);
    return answers ? result : QString();
}

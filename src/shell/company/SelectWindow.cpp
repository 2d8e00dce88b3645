#include "shell/company/SelectWindow.h"

#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/Languages.h"
#include "catalog/OwnQueries.h"
#include "catalog/SourceQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/ShellCommands.h"
#include "shell/window/MainWindow.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase companyTitle{u"انتخاب شرکت", u"Choose a company", u"اختر الشركة"},
    nameTitle{u"نام شرکت", u"Name", u"الاسم"}, entryTitle{u"عنوان", u"Entry", u"العنوان"},
    addCompany{u"اضافه کردن شرکت", u"Add a company", u"إضافة شركة"},
    addYear{u"اضافه کردن سال مالی", u"Add a fiscal year", u"إضافة سنة مالية"};

// What lies below a company, by Company.ComType.
constexpr Phrase partTitles[] = {
    {u"انتخاب سال مالی", u"Choose a fiscal year", u"اختر السنة المالية"},
    {u"انتخاب انبار", u"Choose a store", u"اختر المخزن"},
    {u"انتخاب اموال", u"Choose an asset register", u"اختر سجل الأصول"},
    {u"انتخاب حقوق و دستمزد", u"Choose a payroll register", u"اختر سجل الرواتب"},
};

TEvents step(const char* name) {
    return {QLatin1String(name), {}, {}, {}};
}

}  // namespace

SelectWindow::SelectWindow(MainWindow& window)
    : FormWindow(&window),
      m_window(window),
      m_list(companyTitle, QStringLiteral("building"), {{nameTitle, 470}}, &window) {
    hide();
    m_list.choose = [this](int index) { runAction(m_rows.value(index).action); };
    m_list.leave = [this] { leave(); };
}

QString SelectWindow::showForm(int objectId, const QString&, const QString&) {
    m_objectId = objectId;
    TZyQuery row = mainQuery();
    row.ExecSQL(
        sql("Select Caption,LoadEvent,LoadEventP1,LoadEventP2,LoadEventP3 From Objects Where ObjectID=%n", objectId));
    const QString event = row.text(u"LoadEvent").trimmed();
    m_list.setTitle(CaptionTable(u"Objects").shown(objectId, row.text(u"Caption")));
    runAction({event.isEmpty() ? QStringLiteral("DrawMenu") : event, row.text(u"LoadEventP1"), row.text(u"LoadEventP2"),
               row.text(u"LoadEventP3")});
    return {};
}

int SelectWindow::ShowCompany(const QString& openPage, bool withYears) {
    m_openPage = openPage;
    m_withYears = withYears;
    listCompanies();
    return m_list.exec() == QDialog::Accepted ? 1 : 2;
}

void SelectWindow::show(const QString& title, QList<Row> rows) {
    m_rows = std::move(rows);
    QList<QStringList> captions;
    for (const Row& row : m_rows) captions << QStringList(row.caption);
    m_list.setTitle(title);
    m_list.setColumnTitle(0, m_rows.isEmpty() || !m_rows.first().code.isEmpty() ? nameTitle : entryTitle);
    m_list.setRows(captions);
}

void SelectWindow::listCompanies() {
    TZyQuery companies = mainQuery();
    QList<Row> rows;
    companies.ExecSQL(QStringLiteral("Select * from Company Where ParentCode=0"));
    for (; !companies.atEnd(); companies.next()) {
        rows.append(
            {companies.text(u"ComName"), companies.text(u"ComID"), step(m_withYears ? "SelectYear" : "OpenData")});
    }
    if (!pickOnly) rows.append({addCompany, {}, step("AddCompany")});
    show(companyTitle, rows);
}

void SelectWindow::listParts(int kind, const QString& company) {
    if (company.isEmpty()) return;
    TZyQuery parts = mainQuery();
    QList<Row> rows;
    parts.ExecSQL(sql("Select * from Company Where (ComType=%n) And (ParentCode=%n)", kind, company));
    for (; !parts.atEnd(); parts.next()) {
        rows.append({parts.text(u"ComName"), parts.text(u"ComID"), step("OpenData")});
    }
    if (kind == 1 && !pickOnly) rows.append({addYear, {}, step("AddYear")});
    show(partTitles[kind - 1], rows);
}

void SelectWindow::drawMenu(const QString& openPage) {
    m_openPage = openPage;
    TZyQuery menu = mainQuery();
    QList<Row> rows;
    const CaptionTable captions(u"MenuDesign");
    menu.ExecSQL(sql("Select * From MenuDesignOrder Where MenuType=0 And ObjectID=%n Order By MenuOrder", m_objectId));
    for (; !menu.atEnd(); menu.next()) {
        rows.append({captions.shown(menu.integer(u"MenuCode"), menu.text(u"MenuCaption")),
                     {},
                     {menu.text(u"MenuEvent"), menu.text(u"MenuEventP1"), menu.text(u"MenuEventP2"),
                      menu.text(u"MenuEventP3")}});
    }
    show(m_list.windowTitle(), rows);
    m_list.exec();
}

void SelectWindow::fillData(const QString& statement, const QString& nameField, const QString& codeField) {
    const auto own = definition(m_objectId);
    TZyQuery source =
        DmHesab().isOpen() ? GetSourceQuery(own ? own->object.ByName(u"Source").toInt() : 0) : mainQuery();
    QList<Row> rows;
    source.ExecSQL(statement);
    for (; !source.atEnd(); source.next()) rows.append({source.text(nameField), source.text(codeField), {}});
    show(m_list.windowTitle(), rows);
}

void SelectWindow::openData() {
    const QString code = currentCode();
    const QString folder = mainQuery().ExecSQLScaler(sql("Select ImageAddress from Company where ComID=%n", code),
                                                     QStringLiteral("ImageAddress"));
    session().PictureFolder = folder;
    if (pickOnly || !m_window.OpenDataBase(session().CurrentDatabaseName)) return;
    m_list.done(QDialog::Accepted);
    ShowObject(m_openPage);
}

void SelectWindow::moveBy(int rows) {
    if (!m_rows.isEmpty())
        m_list.setCurrent(int(std::clamp<qint64>(qint64(m_list.current()) + rows, 0, m_rows.size() - 1)));
}

// From the end of a walk back to the companies, else out.
void SelectWindow::leave() {
    const QString action = m_rows.value(m_list.current()).action.EventName;
    if (action == QLatin1String("OpenData") && m_withYears) return listCompanies();
    m_list.done(QDialog::Rejected);
}

void SelectWindow::runAction(const TEvents& action) {
    QString ignored;
    ShellContext(*this, In::Companies)
        .ActionForm(action.EventName, action.Param1, action.Param2, action.Param3, ignored);
}

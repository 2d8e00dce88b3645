#include "shell/company/wizard/MainWizard.h"

#include "admin/backup/BackupWindow.h"
#include "admin/users/Users.h"
#include "admin/years/CompanyDatabases.h"
#include "admin/years/FieldDialog.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/chores/DatabaseChores.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "shell/company/SelectWindow.h"
#include "shell/company/wizard/CompanyRegister.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QStackedWidget>
#include <QTableWidget>

namespace {

constexpr Phrase saveCaption{u"ذخيره", u"Save", u"حفظ"}, deleteCaption{u"حذف", u"Delete", u"حذف"},
    activeCaption{u"فعال", u"Active", u"نشط"}, nameCaption{u"نام شرکت", u"Company", u"اسم الشركة"},
    shortCaption{u"نام اختصاري شرکت", u"Short name", u"الاسم المختصر"},
    yearCaption{u"سال مالي", u"Fiscal year", u"السنة المالية"}, warning{u"هشدار", u"Warning", u"تحذير"},
    correctThese{u"خطاهای زیر را اصلاح فرمایید", u"Please correct this:", u"يرجى تصحيح ما يلي"},
    noName{u"لطفا نام شرکت را مشخص کنید", u"Enter the company's name", u"أدخل اسم الشركة"},
    noShortName{u"لطفا نام اختصاری شرکت را مشخص کنید", u"Enter the company's short name", u"أدخل الاسم المختصر"},
    yearAdded{u"سال مالی مورد نظر ایجاد گردید\nجهت انتقال اسناد از قسمت بازیابی اطلاعات استفاده نمایید",
              u"The fiscal year was added.\nRestore a backup to bring documents into it.",
              u"أضيفت السنة المالية.\nاستخدم الاستعادة لنقل المستندات."};

struct Operation {
    Phrase caption;
    const char* page;
    const char* levelModel = "1001";
};

constexpr Operation operations[] = {
    {{u"اطلاعات حسابداري", u"The books", u"بيانات المحاسبة"}, "Backup&Restore"},
    {{u"تعيين سطوح حسابداري", u"Levels of the accounts", u"مستويات الحسابات"}, "SetLevel"},
    {{u"اضافه کردن شرکت", u"Add a company", u"إضافة شركة"}, "AddCompany"},
    {{u"سال مالي جديد", u"New fiscal year", u"سنة مالية جديدة"}, "AddNewYear"},
    {{u"تعيين سطوح کدينگ مستقل", u"Levels of the cost centres", u"مستويات مراكز التكلفة"}, "SetLevel", "2001"},
};

void showRows(QTableWidget& grid, const QList<QStringList>& rows) {
    grid.setRowCount(0);
    grid.setRowCount(int(rows.size()));
    for (int row = 0; row < rows.size(); ++row)
        for (int column = 0; column < grid.columnCount(); ++column)
            grid.setItem(row, column, new QTableWidgetItem(rows[row].value(column)));
}

QString tick(bool on) {
    return on ? u"✓"_qs : QString();
}

class TFrmMainWizard : public DialogFrame {
public:
    explicit TFrmMainWizard(MainWindow& window) : DialogFrame(QStringLiteral("building")), m_window(window) {
        setHeading(Phrase{u"راه‌اندازی شرکت", u"Company wizard", u"معالج الشركة"});
        body().addWidget(m_pages);
        m_next = addButton(Phrase{u"مرحله بعدي", u"Next", u"التالي"}, "Enter", guarded([this] { next(); }));
        m_prior = addButton(Phrase{u"مرحله قبلي", u"Back", u"السابق"}, "PgUp", [this] { showPage("Default"); });
        addClose();
        addFirstPage();
        addBackupPage();
        addLevelPage();
        addCompanyPage();
        addYearPage();
        resize(600, 460);
        showPage("Default");
    }

    void showAlone(const QString& page) {
        m_next->hide();
        m_prior->hide();
        showPage(page);
    }

private:
    std::function<void()> guarded(std::function<void()> action) {
        return [this, action] {
            refuse({});
            try {
                action();
            } catch (const sqlserver::Error& error) {
                refuse(error.message());
            }
        };
    }

    QBoxLayout& addPage(const QString& name, std::function<void()> load) {
        auto* page = new QWidget;
        page->setObjectName(name);
        m_pages->addWidget(page);
        m_loaders[name] = std::move(load);
        auto* column = new QVBoxLayout(page);
        column->setContentsMargins({});
        return *column;
    }

    void showPage(const QString& name) {
        if (!m_loaders.contains(name)) return;
        m_pages->setCurrentWidget(m_pages->findChild<QWidget*>(name, Qt::FindDirectChildrenOnly));
        m_next->setEnabled(name == u"Default");
        m_prior->setEnabled(name != u"Default");
        guarded(m_loaders[name])();
    }

    void next() {
        const Operation& chosen = operations[std::max(0, m_operations->currentRow())];
        m_levelModel = chosen.levelModel;
        showPage(chosen.page);
    }

    template <class Field>
    Field* addField(QBoxLayout& page, const QString& caption) {
        auto* line = new QHBoxLayout;
        auto* field = new Field;
        QLabel* label = fieldLabel(caption);
        label->setFixedWidth(120);
        line->addWidget(label);
        line->addWidget(field, 1);
        page.addLayout(line);
        return field;
    }

    QTableWidget* addGrid(QBoxLayout& page, const QStringList& titles) {
        auto* grid = new QTableWidget(0, int(titles.size()));
        grid->setHorizontalHeaderLabels(titles);
        grid->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
        grid->setSelectionMode(QAbstractItemView::SingleSelection);
        grid->setSelectionBehavior(QAbstractItemView::SelectRows);
        grid->setEditTriggers(QAbstractItemView::NoEditTriggers);
        grid->setTabKeyNavigation(false);
        page.addWidget(grid, 1);
        return grid;
    }

    struct Action {
        QString caption, key;
        std::function<void()> run;
    };
    void addActions(QBoxLayout& page, const QList<Action>& actions) {
        auto* line = new QHBoxLayout;
        for (const Action& action : actions)
            line->addWidget(makeButton(action.caption, action.key, guarded(action.run)));
        line->addStretch();
        page.addLayout(line);
    }

    void addFirstPage() {
        QBoxLayout& page = addPage("Default", [this] { m_operations->setFocus(); });
        page.addWidget(fieldLabel(Phrase{u"نوع عمليات", u"What do you want to do?", u"نوع العملية"}));
        page.addWidget(m_operations);
        for (const Operation& operation : operations) m_operations->addItem(operation.caption.text());
        m_operations->setSpacing(4);
        m_operations->setCurrentRow(0);
    }

    void addBackupPage() {
        QBoxLayout& page = addPage("Backup&Restore", [] {});
        const auto changeCompany = [this] {
            SelectWindow list(m_window);
            list.pickOnly = true;
            if (list.ShowCompany({}, false) == 1 && DmHesab().isOpen()) ReopenDatabases();
        };
        addActions(page, {{Phrase{u"پشتيبان گيري", u"Backup", u"نسخ احتياطي"}, "Ctrl+B",
                           [this] { BackupWindow(this).exec(); }},
                          {Phrase{u"انتقال", u"Transfer", u"نقل"}, "Ctrl+T", changeCompany}});
        page.addStretch();
    }

    void addLevelPage() {
        QBoxLayout& page = addPage("SetLevel", [this] { loadLevels(); });
        m_levels = addGrid(page, {Phrase{u"کد رديف", u"Code", u"الرمز"}, Phrase{u"نام حساب", u"Name", u"الاسم"},
                                  Phrase{u"تعداد کاراکتر", u"Characters", u"عدد الخانات"},
                                  Phrase{u"تعداد سطح گروه", u"Group levels", u"مستويات المجموعة"}});
        m_levels->setEditTriggers(QAbstractItemView::AnyKeyPressed | QAbstractItemView::DoubleClicked);
        m_levels->setSelectionBehavior(QAbstractItemView::SelectItems);
        addActions(page, {{Phrase{u"ذخيره کردن", u"Save", u"حفظ"}, "Ctrl+S", [this] { saveLevels(); }}});
    }

    // The last row is for a new level.
    void loadLevels() {
        if (!DmHesab().isOpen()) return;
        QList<QStringList> rows;
        for (const CodeLevel& level : codeLevels(m_levelModel))
            rows += QStringList{level.code, level.name, level.length, level.groups};
        showRows(*m_levels, rows << QStringList());
        for (int row = 0; row < m_levels->rowCount(); ++row) {
            m_levels->item(row, 0)->setFlags(Qt::ItemIsEnabled);
            if (row + 1 < m_levels->rowCount())
                m_levels->item(row, 2)->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
        }
        m_levels->setCurrentCell(0, 1);
        m_levels->setFocus();
    }

    void saveLevels() {
        m_levels->setFocus();  // ends the typing in a cell
        QList<CodeLevel> levels;
        for (int row = 0; row < m_levels->rowCount(); ++row) {
            const auto cell = [&](int column) { return latinDigits(m_levels->item(row, column)->text()).trimmed(); };
            levels += {cell(0), cell(1), cell(2), cell(3)};
        }
        if (!saveCodeLevels(m_levelModel, levels)) return warn(messageText(messages::levelsTooLong));
        loadLevels();
        ShowInfoBox(messageText(messages::done));
    }

    static void warn(const QString& text) { ShowDialogBox(warning, text, BoxIcon::Warning, BoxButtons::One); }

    void addCompanyPage() {
        QBoxLayout& page = addPage("AddCompany", [this] { loadCompanies(0); });
        m_name = addField<QLineEdit>(page, nameCaption);
        m_shortName = addField<QLineEdit>(page, shortCaption);
        m_active = addField<QCheckBox>(page, activeCaption);
        m_companyGrid = addGrid(page, {nameCaption, shortCaption, activeCaption});
        connect(m_companyGrid, &QTableWidget::currentCellChanged, this,
                [this](int row) { edit(m_companies.value(row)); });
        const auto remove = [this] {
            if (m_edited == 0 || ShowConfirmBox(1) != AnswerYes || !supervisorAgrees()) return;
            deleteCompany(m_edited);
            loadCompanies(0);
        };
        addActions(page, {{Phrase{u"جديد", u"New", u"جديد"}, "Ctrl+N", [this] { loadCompanies(0); }},
                          {saveCaption, "Ctrl+S", [this] { saveEdited(); }},
                          {deleteCaption, "Ctrl+D", remove}});
    }

    void edit(const RegisteredCompany& company) {
        m_edited = company.id;
        m_name->setText(company.name);
        m_shortName->setText(company.shortName);
        m_active->setChecked(company.active);
    }

    void loadCompanies(int current) {
        m_companies = registeredBelow(0);
        QList<QStringList> rows;
        for (const RegisteredCompany& company : m_companies)
            rows += QStringList{company.name, company.shortName, tick(company.active)};
        showRows(*m_companyGrid, rows);
        edit({});
        for (int row = 0; row < m_companies.size(); ++row)
            if (m_companies[row].id == current) m_companyGrid->setCurrentCell(row, 0);
        m_name->setFocus();
    }

    void saveEdited() {
        const RegisteredCompany company{m_edited, m_name->text().trimmed(), typedText(m_shortName),
                                        m_active->isChecked()};
        QStringList missing;
        if (company.name.isEmpty()) missing += noName.text();
        if (company.shortName.isEmpty()) missing += noShortName.text();
        if (!missing.isEmpty()) return warn(correctThese.text() + u'\n' + missing.join(u'\n'));
        loadCompanies(saveCompany(company));
        ShowInfoBox(messageText(messages::done));
    }

    void addYearPage() {
        QBoxLayout& page = addPage("AddNewYear", [this] {
            m_owner->clear();
            for (const RegisteredCompany& company : registeredBelow(0)) m_owner->addItem(company.name, company.id);
            m_year->setFocus();
        });
        m_owner = addField<QComboBox>(page, nameCaption);
        m_year = addField<QLineEdit>(page, yearCaption);
        QCheckBox* active = addField<QCheckBox>(page, activeCaption);
        active->setChecked(true);
        m_yearGrid = addGrid(page, {yearCaption, activeCaption});
        connect(m_owner, &QComboBox::currentIndexChanged, this, [this] { loadYears(); });
        const auto add = [this, active] {
            addCompanyYear(m_owner->currentData().toInt(), typedText(m_year), active->isChecked());
            loadYears();
            ShowInfoBox(yearAdded);
        };
        const auto remove = [this] {
            const int year = m_years.value(m_yearGrid->currentRow()).id;
            if (year == 0 || ShowConfirmBox(1) != AnswerYes) return;
            deleteCompany(year);
            loadYears();
        };
        addActions(page, {{Phrase{u"اضافه", u"Add", u"إضافة"}, "Ctrl+S", add}, {deleteCaption, "Ctrl+D", remove}});
    }

    void loadYears() {
        const int company = m_owner->currentData().toInt();
        m_years = company == 0 ? QList<RegisteredCompany>() : registeredBelow(company);
        QList<QStringList> rows;
        for (const RegisteredCompany& year : m_years) rows += QStringList{year.name, tick(year.active)};
        showRows(*m_yearGrid, rows);
    }

    MainWindow& m_window;
    QStackedWidget* m_pages = new QStackedWidget(this);
    QListWidget* m_operations = new QListWidget(this);
    QHash<QString, std::function<void()>> m_loaders;
    QPushButton *m_next = nullptr, *m_prior = nullptr;
    QTableWidget *m_levels = nullptr, *m_companyGrid = nullptr, *m_yearGrid = nullptr;
    QLineEdit *m_name = nullptr, *m_shortName = nullptr, *m_year = nullptr;
    QCheckBox* m_active = nullptr;
    QComboBox* m_owner = nullptr;
    QList<RegisteredCompany> m_companies, m_years;
    QString m_levelModel = QStringLiteral("1001");
    int m_edited = 0;
};

bool mayViewPage(const QString& page) {
    if (page.isEmpty() || page == u"AddCompany" || page == u"AddYear") return true;
    const QString id =
        mainQuery().ExecSQLScaler(sql("Select ObjectID From Objects Where Name=%u", "Mw" + page), "ObjectID");
    return !id.isEmpty() && mayOpenWindow(id.toInt());
}

}  // namespace

QString MainWizardForm::showForm(int objectId, const QString& page, const QString&) {
    if (!mayOpenWindow(objectId) || !mayViewPage(page)) return {};
    TFrmMainWizard wizard(m_window);
    if (!page.isEmpty()) wizard.showAlone(page == u"AddYear" ? QStringLiteral("AddNewYear") : page);
    wizard.exec();
    return {};
}

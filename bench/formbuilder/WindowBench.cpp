// From a document definition of 40 header fields and 30 columns to the shown window, against making and showing the
// same bare widgets by hand.
#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/layout/FormBuilders.h"
#include "session/Markers.h"
#include "support/Marks.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QTableWidget>
#include <QTemporaryDir>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

constexpr int documentId = 9001, fields = 40, columns = 30;

// Fields 3, 13, 23 and 33. Both windows ask this and hasButton, so they get the same widgets. No
// field is both, as these are odd and those with a button even.
bool isCombo(int field) {
    return field % 10 == 3;
}
bool hasButton(int field) {
    return field % 8 == 0;
}

// Gives the builder real catalogs to read, in a folder of its own that the added definition can be
// written to. They are installed for the whole program, so the object has to outlive every window
// built from them.
class Catalogs {
public:
    Catalogs() {
        const QDir built(QStringLiteral(SUITE_BUILD_DIR "/data"));
        for (const QString& file :
             built.entryList({QStringLiteral("VOK_*"), QStringLiteral("VOKSimple_*")}, QDir::Files))
            QFile::copy(built.filePath(file), m_folder.filePath(file));
        setDataRoot(m_folder.path());
        m_server = std::make_unique<sqlserver::Server>(m_folder.path());
        m_main = std::make_unique<TDmLocal>(*m_server);
        m_company = std::make_unique<TDmHesab>(*m_server);
        // The queries in define() go through the installed catalogs, so it comes after this and
        // after the company's books are open.
        installDmLocal(m_main.get());
        installDmHesab(m_company.get());
        m_company->OpenDataBase(QStringLiteral("VOKSimple"));
        define();
        installLook();
    }

private:
    void define() {
        TZyQuery query = mainQuery();
        // The server gives out ObjectID itself unless Identity_Insert is on, and the rows below
        // need a number known beforehand.
        query.RunSQL(
            QStringLiteral("Set Identity_Insert Objects On; Insert Into Objects(ObjectID,Name,Type,Model) "
                           "Values (9001,'Bench',11,1); Set Identity_Insert Objects Off"));
        // One loop writes both kinds of rows, and the number starts again for the columns: row 5
        // is header field F5, row 45 is column F5.
        for (int row = 0; row < fields + columns; ++row) {
            const bool header = row < fields;
            const int number = header ? row : row - fields;
            TDualList record;
            const auto add = [&](const char* name, const QString& value) {
                record.AddItem(QString::fromLatin1(name), value);
            };
            add("ObjectID", QString::number(documentId));
            add("OrderRow", QString::number(number));
            add("ClassName", header ? QStringLiteral("MainRow") : QStringLiteral("Row"));
            add("FieldName", QStringLiteral("F%1").arg(number));
            add("RowName", QStringLiteral("F%1").arg(number));
            add("RowCaption", QStringLiteral("ستون %1").arg(number));
            add("RowWidth", header ? QStringLiteral("150") : QStringLiteral("90"));
            // Header fields alternate between 1 and 2, so 6 gives 1 and 7 gives 2; columns have 0.
            add("RowTops", header ? QString::number(number % 2 + 1) : QStringLiteral("0"));
            add("RowType", number % 3 == 0 ? QStringLiteral("EtCurency") : QStringLiteral("EtText"));
            if (header && isCombo(number)) add("Model", QStringLiteral("EmComboBox"));
            // Three choices parted by carriage returns, the same three that byHand() adds.
            if (header && isCombo(number)) add("DefaultRow", QStringLiteral("الف\rب\rپ"));
            if (header && hasButton(number)) add("OnButton", QStringLiteral("ShowObject"));
            add("OnExit", QStringLiteral("Functions"));
            // The number replaces %1 in all three places, so each field refers to itself.
            add("OnExitP1", QStringLiteral("ReferenceGo#Reference;2;F%1#\rReference#F%1;;#").arg(number));
            query.ProInsert({}, QStringLiteral("ObjectRows"), record, {});
        }
    }

    // Members go in reverse order: first the catalogs, then the server they use, and the folder
    // with its files last.
    QTemporaryDir m_folder;
    std::unique_ptr<sqlserver::Server> m_server;
    std::unique_ptr<TDmLocal> m_main;
    std::unique_ptr<TDmHesab> m_company;
};

// Layout and painting wait in the event queue, so they are handled here to fall within the
// measured time.
void show(QWidget& window) {
    window.show();
    QApplication::processEvents();
}

void byHand() {
    QWidget window;
    window.setLayoutDirection(Qt::RightToLeft);
    window.resize(1366, 700);
    QVBoxLayout column(&window);
    // These and the table become children of the window but live on the stack. Declared after it,
    // they are destroyed before it and leave it by themselves, so nothing is deleted twice.
    QWidget above, below;
    column.addWidget(&above);
    QTableWidget table(1, columns);
    QStringList titles;
    for (int index = 0; index < columns; ++index) titles << QStringLiteral("ستون %1").arg(index);
    table.setHorizontalHeaderLabels(titles);
    column.addWidget(&table, 1);
    column.addWidget(&below);
    // The last field starts at 9 * 25 + 5 = 230 and is 22 high, so it ends at 252, within the
    // panel.
    for (QWidget* panel : {&above, &below}) panel->setFixedHeight(255);
    for (int field = 0; field < fields; ++field) {
        // Even fields go above and odd ones below, in two columns with 25 pixels a row. Field 7
        // goes below, at left 120 because 7 / 2 is odd, and at top 1 * 25 + 5 = 30.
        QWidget* panel = field % 2 ? &below : &above;
        const int left = field / 2 % 2 ? 120 : 560, top = field / 4 * 25 + 5;
        QWidget* editor = nullptr;
        if (isCombo(field)) {
            auto* combo = new QComboBox(panel);
            combo->setEditable(true);
            combo->addItems({QStringLiteral("الف"), QStringLiteral("ب"), QStringLiteral("پ")});
            editor = combo;
        } else {
            editor = new QLineEdit(panel);
        }
        // The label goes to the right of its editor, as the window reads from right to left. There
        // are fewer titles than fields, so they start again: field 35 takes title 5.
        editor->setGeometry(left, top, 150, 22);
        (new QLabel(titles[field % columns], panel))->setGeometry(left + 155, top, 80, 22);
        if (hasButton(field)) (new QToolButton(panel))->setGeometry(left - 25, top, 22, 22);
    }
    show(window);
}

// Same window size and direction as byHand(), but the fields and columns come from the stored rows
// that BuildFormLayout finds by ObjectId. The grid takes all spare height, between the panels.
void fromDefinition() {
    QWidget window;
    window.setLayoutDirection(Qt::RightToLeft);
    window.resize(1366, 700);
    QVBoxLayout column(&window);
    TFormInfo form;
    QWidget above, below, gridAbove, gridBelow;
    TZyStringGrid grid;
    for (QWidget* widget : {&above, &gridAbove}) column.addWidget(widget);
    column.addWidget(&grid, 1);
    for (QWidget* widget : {&gridBelow, &below}) column.addWidget(widget);
    form.ObjectId = documentId;
    form.Grid = &grid.table();
    BuildFormLayout(form, {&above, &below, &gridAbove, &gridBelow, &grid, nullptr},
                    [](TZyColumn& cell, int, int) { return cell.Value(); });
    show(window);
}

// Time by the steady clock, so waiting counts too. Destroying the window is part of it, since the
// work returns only after that.
double secondsOfOne(void (*work)()) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double ratio() {
    // Made at the first call, before anything is measured, and kept until the program ends.
    static Catalogs catalogs;
    // One run of each goes unmeasured, so that what is loaded or cached at first use burdens
    // neither side.
    fromDefinition();
    byHand();
    // The best run of each side counts, as the least disturbed one.
    double definition = 1e9, bare = 1e9;
    for (int run = 0; run < scaled(15); ++run) {  // in turns, so that a busy machine disturbs both
        definition = std::min(definition, secondsOfOne(fromDefinition));
        bare = std::min(bare, secondsOfOne(byHand));
    }
    return definition / bare;
}

const Mark fromRows{"window from its rows / bare widgets", 3, ratio};

}  // namespace

#include "Others.h"

#include "../driver/Screen.h"
#include "catalog/OwnQueries.h"
#include "toolkit/grids/ZyVelmoraGrid.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QClipboard>
#include <QLineEdit>
#include <QRegularExpression>

namespace {

const QString mark = "48159263", cellBreak = " ¦ ";

// Purchase prices, numbers of banks and staff, papers of other windows and what stands on other accounts.
constexpr const char* closedToHim[] = {
    "Update Material Set M2=%1", "Update Subject Set S4='%1',S5='%1' Where ParentCode In ('102','108')",
    "Update Factor Set FactorNote='%1' Where Not (SType=1 And AType In (9,10) Or SType In (2,3) And AType=1)",
    "Update Documents Set DocNote='%1' Where SubjectCode Not Like '103%'"};

struct Kept {
    const char *table, *but = "";  // columns that each user's work writes
};
constexpr Kept tables[] = {
    {"Users", "U2|U9"},
    {"UserRules"},
    {"MenuDesign"},
    {"Objects", "CancelNotes"},
    {"Reference"},
    {"MenuProgram"},
    {"Company"},
    {"Dictionary", "DicValue2"},
    {"VOKSimple.dbo.Dictionary Where DicName Not In ('ChkRooz','DateBackup')", "DicValue2"},
    {"VOKSimple.dbo.Material", "Mokhafaf.*"},  // a label gives an item without a barcode one
    {"VOKSimple.dbo.Subject", "CallIDTick"},
    {"VOKSimple.dbo.Factor", "UserLock|PrintNo"},
    {"VOKSimple.dbo.FactorRow"},
    {"VOKSimple.dbo.Documents"},
    {"VOKSimple.dbo.Warning"},
};

QStringList rowsOf(const Kept& kept) {
    const QRegularExpression but(QRegularExpression::anchoredPattern(kept.but));
    QStringList rows;
    TZyQuery query = mainQuery();  // he may have left the company
    for (query.ExecSQL(QString("Select * From ") + kept.table); !query.atEnd(); query.next()) {
        QStringList cells{kept.table};
        for (int field = 0; field < query.fieldCount(); ++field)
            if (!but.match(query.fieldName(field)).hasMatch())
                cells << query.fieldName(field) + u'=' + query.text(field).trimmed();
        rows << cells.join(cellBreak);
    }
    return rows;
}

QStringList allRows() {
    QStringList rows;
    for (const Kept& each : tables) rows << rowsOf(each);
    rows.sort();
    return rows;
}

QString cellsOnShow(const TZyVelmoraGrid& grid) {
    const GridTable& table = grid.table();
    QString cells;
    for (const int column : table.screenColumns())
        for (int row = 1; row < table.rowCount(); ++row) cells += table.cell(column, row) + u'\n';
    return cells;
}

QString textIn(const QWidget& window) {
    QString text = wordsIn(window);
    for (const QLineEdit* edit : window.findChildren<QLineEdit*>()) text += edit->text() + u'\n';
    for (const QWidget* part : window.findChildren<QWidget*>())
        if (auto* grid = dynamic_cast<const TZyVelmoraGrid*>(part); grid && grid->isVisible())
            text += cellsOnShow(*grid);
    return text;
}

bool hasMark(const QString& text) {
    return StripSeparators(text).contains(mark);
}

}  // namespace

Others::Others() {
    for (const char* statement : closedToHim) companyQuery().RunSQL(QString(statement).replace("%1", mark));
    m_rows = allRows();
}

QString Others::shown(const Printout& paper) {
    const bool isNew = std::exchange(m_lastPaper, paper.pages) != paper.pages;
    if (isNew && paper.pages && hasMark(paper.text())) return "the paper " + paper.title;
    if (hasMark(QApplication::clipboard()->text())) return "the clipboard";
    return hasMark(textIn(topWindow())) ? topWindow().windowTitle() : QString();
}

// Of a row that is still there, the cells that had something else.
QStringList Others::changed() const {
    const QStringList now = allRows();
    QStringList gone;
    std::ranges::set_difference(m_rows, now, std::back_inserter(gone));
    for (QString& row : gone) {
        const QString key = row.section(cellBreak, 0, 1) + cellBreak;
        QStringList cells = row.split(cellBreak);
        for (const QString& same : now.filter(key))
            cells.removeIf([its = same.split(cellBreak)](const QString& cell) { return its.contains(cell); });
        row = key + cells.join(cellBreak);
    }
    return gone;
}

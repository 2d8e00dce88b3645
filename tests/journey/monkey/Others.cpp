#include "Others.h"

#include "../driver/Screen.h"
#include "catalog/OwnQueries.h"
#include "toolkit/grids/ZyVelmoraGrid.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QClipboard>
#include <QLineEdit>
#include <QListWidget>
#include <QRegularExpression>

namespace {

const QString mark = "48159263";

// Purchase prices, personal data of all but customers, papers of other windows and what stands on other accounts.
constexpr const char* closedToHim[] = {
    "Update Material Set M2=%1", "Update Subject Set S4='%1' Where SubjectCode Not Like '103%'",
    "Update Factor Set FactorNote='%1' Where Not (SType=1 And AType In (9,10) Or SType In (2,3) And AType=1)",
    "Update Documents Set DocNote='%1' Where SubjectCode Not Like '103%'"};

struct Kept {
    const char *table, *but = "";  // columns that each user's work writes
};
constexpr Kept tables[] = {
    {"VOK.dbo.Users", "U2|U9"},
    {"VOK.dbo.UserRules"},
    {"VOK.dbo.MenuDesign"},
    {"VOK.dbo.Objects", "CancelNotes"},
    {"VOK.dbo.Reference"},
    {"VOK.dbo.MenuProgram"},
    {"VOK.dbo.Company"},
    {"VOK.dbo.Dictionary", "DicValue2"},
    {"Dictionary", "DicValue2"},
    {"Material", "Mokhafaf.*"},  // a label gives an item without a barcode one
    {"Subject", "CallIDTick"},
    {"Factor", "UserLock"},
    {"FactorRow"},
    {"Documents"},
    {"Sanads", "UserLock"},
    {"Warning"},
};

QStringList rowsOf(const Kept& kept) {
    const QRegularExpression but(QRegularExpression::anchoredPattern(kept.but));
    QStringList rows;
    TZyQuery query = companyQuery();
    for (query.ExecSQL(QString("Select * From ") + kept.table); !query.atEnd(); query.next()) {
        QStringList cells{kept.table};
        for (int field = 0; field < query.fieldCount(); ++field)
            if (!but.match(query.fieldName(field)).hasMatch())
                cells << query.fieldName(field) + u'=' + query.text(field).trimmed();
        rows << cells.join(" ¦ ");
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

QString textOf(const QWidget& part) {
    if (auto* grid = dynamic_cast<const TZyVelmoraGrid*>(&part)) return cellsOnShow(*grid);
    if (auto* edit = qobject_cast<const QLineEdit*>(&part)) return edit->text();
    if (part.isWindow()) return wordsIn(part);
    return {};
}

bool hasMark(QString text) {
    return StripSeparators(text).contains(mark);
}

}  // namespace

Others::Others() {
    for (const char* statement : closedToHim) companyQuery().RunSQL(QString(statement).replace("%1", mark));
    m_rows = allRows();
}

QString Others::shown() const {
    if (hasMark(QApplication::clipboard()->text())) return "the clipboard";
    for (const QWidget* part : QApplication::allWidgets())
        if (part->isVisible() && hasMark(textOf(*part))) return part->window()->windowTitle();
    return {};
}

QStringList Others::changed() const {
    QStringList gone;
    std::ranges::set_difference(m_rows, allRows(), std::back_inserter(gone));
    return gone;
}

// What users change in a grid goes back into the definition's column rows. Header fields may carry the same field
// names as grid columns; their rows stay untouched.
#include "catalog/Definition.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QHash>

#include <algorithm>

namespace {

constexpr int fixedColumns = 1;  // the row-state column

// A column that is also a filter field has a second row of the same name, hidden and calculated. Their natures tell the
// two apart.
QString columnCondition(int objectId, const TZyColumn& column) {
    // The five natures here must stay the same as the five names in the SQL text below. A nature
    // missing from one of them would pair a grid column with the other row of its name.
    const bool filters = column.Mahiat == maSearch || column.Mahiat == maSearchUD || column.Mahiat == maSearchTo ||
                         column.Mahiat == maMaster || column.Mahiat == maLastSearch;
    // A maSearch column gets "in" and meets the filter row; a column with another nature gets "not
    // in" and meets the plain one. IsNull matters for the second case: in SQL a NULL nature is
    // neither in nor not in a list, so without it the row of an ordinary column with no nature
    // would be missed.
    return sql(
        "ObjectID = %n AND FieldName = %s AND ClassName not in ('MainRow','Group') AND IsNull(Mahiat,'') %c "
        "('maSearch','maSearchUD','maSearchTo','maMaster','maLastSearch')",
        objectId, column.FieldName, filters ? "in" : "not in");
}

// Columns of ObjectRows and what they take from a grid column.
struct LayoutValue {
    // Besides being written by SaveGridColumns, each name here is put on the list of differences
    // that areSame overlooks. An entry added to layoutValues therefore does both: the column is
    // saved with the layout, and a change to it no longer makes two definitions different.
    const char* column;
    QString (*value)(const TZyColumn&);
};
// Returns text because SaveGridColumns formats every layout value with the same %s.
QString flag(bool on) {
    return on ? QStringLiteral("1") : QStringLiteral("0");
}
// clang-format off
const LayoutValue layoutValues[] = {
    {"RowVisible", [](const TZyColumn& c) { return flag(c.Visible()); }},
    {"RowWidth", [](const TZyColumn& c) { return QString::number(c.Width); }},
    {"FontName", [](const TZyColumn& c) { return c.Font.name; }},
    {"FontSize", [](const TZyColumn& c) { return QString::number(c.Font.size); }},
    {"RowColor", [](const TZyColumn& c) { return QString::number(c.Color); }},
    {"Orderbys", [](const TZyColumn& c) { return QString::number(c.SortIndex); }},
    {"ViewLeft", [](const TZyColumn& c) { return QString::number(c.ViewLeft); }},
    {"ViewTop", [](const TZyColumn& c) { return QString::number(c.ViewTop); }},
    {"PrintVisible", [](const TZyColumn& c) { return flag(c.PrintVisible); }},
    {"PrintLeft", [](const TZyColumn& c) { return QString::number(c.PrintLeft); }},
    {"PrintTop", [](const TZyColumn& c) { return QString::number(c.PrintTop); }},
    {"PrintWidth", [](const TZyColumn& c) { return QString::number(c.PrintWidth); }},
    {"PrintHeight", [](const TZyColumn& c) { return QString::number(c.PrintHeight); }},
    {"TitleFontName", [](const TZyColumn& c) { return c.TitleFont.name; }},
    {"TitleFontSize", [](const TZyColumn& c) { return QString::number(c.TitleFont.size); }},
    {"TitleFontColor", [](const TZyColumn& c) { return QString::number(c.TitleFont.color); }},
    {"PrintFieldColor", [](const TZyColumn& c) { return QString::number(c.PrintColor); }},
    {"PrintFieldFontName", [](const TZyColumn& c) { return c.PrintFont.name; }},
    {"PrintFieldFontSize", [](const TZyColumn& c) { return QString::number(c.PrintFont.size); }},
    {"PrintFieldFontColor", [](const TZyColumn& c) { return QString::number(c.PrintFont.color); }},
    {"PrintTitleColor", [](const TZyColumn& c) { return QString::number(c.PrintTitleColor); }},
    {"PrintTitleFontName", [](const TZyColumn& c) { return c.PrintTitleFont.name; }},
    {"PrintTitleFontSize", [](const TZyColumn& c) { return QString::number(c.PrintTitleFont.size); }},
    {"PrintTitleFontColor", [](const TZyColumn& c) { return QString::number(c.PrintTitleFont.color); }},
};
// clang-format on

bool sameBut(const QStringList& ignored, const TDualList& a, const TDualList& b) {
    // With both ends given, lists of different length are unequal. Items are compared by position,
    // and their names must match even where the value is ignored: RowWidth 80 against RowWidth 120
    // passes if RowWidth is ignored, but RowWidth against RowHeight doesn't.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [&](const TDualItem& one, const TDualItem& other) {
        return one.Name == other.Name && (one.Value == other.Value || ignored.contains(one.Name, Qt::CaseInsensitive));
    });
}

}  // namespace

// Tells whether two definitions differ in more than layout and the few other values listed below.
// Rows and rules are compared in their order, so the same rows in another order count as a
// difference. Rules have no ignored values.
bool areSame(const Definition& a, const Definition& b) {
    static const QStringList ofObject{"DesignVersion", "DesignDate", "PrintHeight", "SkinName", "CancelNotes"};
    // Built once, at the first call, from four fixed names and the columns of layoutValues.
    // ObjectRowID is among them, so equal rows stored under other keys still count as equal.
    static const QStringList ofRows = [] {
        QStringList names{"ObjectRowID", "RowHeight", "OrderRow", "DefaultAllowed"};
        for (const LayoutValue& layout : layoutValues) names += QString::fromLatin1(layout.column);
        return names;
    }();
    const auto sameRows = [](const std::vector<TDualList>& one, const std::vector<TDualList>& other,
                             const QStringList& ignored) {
        return std::ranges::equal(
            one, other, [&](const TDualList& row, const TDualList& its) { return sameBut(ignored, row, its); });
    };
    return sameBut(ofObject, a.object, b.object) && sameRows(a.rows, b.rows, ofRows) && sameRows(a.rules, b.rules, {});
}

// Stores just the widths of visible columns and the row height, and writes what differs from the
// stored rows. The statements are collected in one text and sent together after the rows have been
// read.
void TDmLocal::SaveColumnGrid(const GridTable& grid, int objectId, int rowHeight) {
    if (isSet(Marker::KeepColumnWidths)) return;
    QHash<QString, int> widths;
    for (int i = fixedColumns; i < grid.columnCount(); ++i) {
        const TZyColumn& column = grid.column(i);
        // The first visible column of a name decides its width. Hidden ones are left out, so the
        // hidden second column of a filter field can't supply a width.
        if (column.Visible() && !widths.contains(column.FieldName)) widths.insert(column.FieldName, column.Width);
    }
    QString changes;
    TZyQuery query(m_main.get());
    // Works on the row where the query stands at the moment of the call, so it must be called
    // before next(). With a stored RowWidth of 80 and 120 in the grid it adds one Update for that
    // ObjectRowID; with 120 stored it adds nothing.
    const auto update = [&](const QString& column, int value) {
        if (query.integer(column) == value) return;
        changes += sql("Update ObjectRows Set %i=%n Where ObjectRowID=%n\n", column, value, query.text(u"ObjectRowID"));
    };
    // The first column keeps the height of all: always the same one.
    query.ExecSQL(
        sql("SELECT ObjectRowID,ClassName,FieldName,RowWidth,RowHeight FROM ObjectRows WHERE ObjectID = %n "
            "ORDER BY ObjectRowID",
            objectId));
    // Must come before the loop, while the query still stands on the first row. That row takes the
    // height whatever its ClassName is; ordering by ObjectRowID makes it the same row at each
    // save.
    if (query.recordCount() > 0) update(QStringLiteral("RowHeight"), rowHeight);
    for (; !query.atEnd(); query.next()) {
        const QString className = query.text(u"ClassName");
        // The lookup goes by name alone, unlike columnCondition, so both rows of a filter field
        // get the width of the visible column. Rows whose field has no visible column keep theirs.
        const auto width = widths.constFind(query.text(u"FieldName"));
        if (width != widths.cend() && className != u"MainRow" && className != u"Group")
            update(QStringLiteral("RowWidth"), *width);
    }
    if (changes.isEmpty()) return;
    mainQuery().RunSQL(changes);
}

// Writes the whole layout of each column without comparing it with what is stored: one Update per
// column, with all entries of layoutValues. The single commit stands after the columns and the
// DesignDate.
void TDmLocal::SaveGridColumns(const GridTable& grid, int objectId) {
    // One step for each column that the loop visits, since the row-state column is skipped.
    const WaitBoxGuard waiting(grid.columnCount() - 1);
    sqlserver::Transaction transaction(connection());
    for (int i = fixedColumns; i < grid.columnCount(); ++i) {
        SetWaitDProgressText(i, Phrase{u"در حال ذخیره اطلاعات", u"Saving ...", u"جار الحفظ ..."});
        const TZyColumn& column = grid.column(i);
        QStringList values;
        for (const LayoutValue& layout : layoutValues) {
            values += sql("%i=%s", layout.column, layout.value(column));
        }
        // The condition carries the nature as well as the name; by name alone, the hidden row of a
        // filter field would take over the layout of its visible namesake.
        mainQuery().RunSQL(QStringLiteral("Update ObjectRows Set ") + values.join(u',') + QStringLiteral(" Where ") +
                           columnCondition(objectId, column));
    }
    // Newer forms replace somebody's work here only after they have named it.
    mainQuery().RunSQL(
        sql("Update Objects Set DesignDate=%s Where ObjectID=%n", DateToCalendarText(QDate::currentDate()), objectId));
    transaction.commit();
}

// Stores the sort order alone, leaving the rest of the layout and DesignDate as they are.
void TDmLocal::SaveGridColumnsSort(const GridTable& grid, int objectId) {
    sqlserver::Transaction transaction(connection());
    // Clears the old order first, because the loop passes over unsorted columns: one that was
    // sorted before and isn't now would otherwise keep its old place.
    mainQuery().RunSQL(sql("Update ObjectRows Set Orderbys=0 WHERE ObjectID = %n", objectId));
    for (int i = fixedColumns; i < grid.columnCount(); ++i) {
        const TZyColumn& column = grid.column(i);
        // Columns that aren't plain data fields keep the 0 from the reset, even if they have a
        // SortIndex.
        if (column.FieldKind != fkData || column.SortIndex == 0) continue;
        mainQuery().RunSQL(
            sql("Update ObjectRows Set Orderbys=%n WHERE %c", column.SortIndex, columnCondition(objectId, column)));
    }
    transaction.commit();
}

// Works on GridColumns through the company query; the layout in ObjectRows stays.
void TDmLocal::DeleteGridColumns(int objectId) {
    companyQuery().RunSQL(sql("Delete FROM GridColumns where ObjectId=%n", objectId));
}

/*
 * Turns a request for rows into a Select statement, runs it and puts the result into the grid.
 * statementWhere() adds the user's right to the condition, read() leaves out slow figures where it
 * can, and fill() announces those to `figures` before onFilled tells the window. m_first,
 * m_firstParent and m_opening decide where an emptied search line returns and how far a search
 * reaches; m_last holds the call that repeat() makes again. The grid needs its columns before the
 * constructor runs, and finishOpening() belongs right after the opening listing.
 */
#include "forms/accounts/browser/CodeList.h"

#include "formbuilder/lookup/CodeSearch.h"
#include "forms/accounts/codes/BalanceColumns.h"
#include "pickers/NameMatch.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr QStringView goodsGroups = u"1100";

// An empty side means no condition and is left out; two empty ones give an empty text. The
// brackets keep an Or on one side from reaching over the And: A=1 Or B=2 with C=3 gives (A=1 Or
// B=2) And (C=3).
QString both(const QString& one, const QString& other) {
    return one.isEmpty() ? other : other.isEmpty() ? one : sql("(%c) And (%c)", one, other);
}

QString selectList(const GridTable& grid) {
    QStringList fields;
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        if (column.FieldKind == fkData && !column.FieldName.isEmpty()) fields << column.FieldName;
    }
    fields.removeDuplicates();
    return fields.join(u',');
}

// The map sorts by SortIndex: Name with 2 and Code with 1 give Code,Name. Of two columns with the
// same index the later one wins.
QString sortOrder(const GridTable& grid) {
    QMap<int, QString> fields;
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        if (column.SortIndex > 0 && column.FieldKind == fkData) fields[column.SortIndex] = column.FieldName.trimmed();
    }
    return fields.values().join(u',');
}

}  // namespace

void addHiddenField(GridTable& grid, const QString& field) {
    if (grid.LocateField(field)) return;
    TZyColumn& column = grid.addColumn();
    column.FieldName = column.DisplayName = field;
    column.Hiden = true;
    column.setVisible(false);
}

CodeList::CodeList(TFormInfo& form, const BrowserProfile& profile)
    : table(form.TableName, form.DataType), figures(table, *form.Grid), m_grid(*form.Grid), m_profile(profile) {
    // Nsub counts the codes below each. A shop's form without a kind has no codes, and perhaps no table in these books.
    if (!table.kind().isEmpty() && table.has("Nsub")) addHiddenField(m_grid, QStringLiteral("Nsub"));
    // Comes after the hidden fields, as a column added later wouldn't be selected.
    SelectFieldGrid = selectList(m_grid);
    OrderBySubject = sortOrder(m_grid);
}

QString CodeList::statementWhere(const QString& where, CodeRight right) const {
    return sql("Select %c From %c Where %c", SelectFieldGrid, table.name(),
               both(where, sql("%c=1", rightColumn(right))));
}

QString CodeList::ordered(const QString& statement) const {
    if (!OrderBySubject.isEmpty()) return sql("%c Order By %c", statement, OrderBySubject);
    return m_grid.LocateField(codeColumn()) ? sql("%c Order By %c", statement, codeColumn()) : statement;
}

// Figures left out here are matched to their rows by code later, so a grid without the code column
// gets the full statement at once.
QString CodeList::quick(const QString& statement) const {
    return m_grid.LocateField(codeColumn()) ? figures.without(statement, SelectFieldGrid, OrderBySubject) : statement;
}

TZyQuery CodeList::read(const QString& statement) const {
    TZyQuery rows = companyRecords(ordered(quick(statement)));
    return rows;
}

void CodeList::fill(TZyQuery& rows, const QString& statement) {
    m_grid.FillGrid(rows, false);
    quick(statement) != statement ? figures.expect(SelectFieldGrid, codeColumn()) : figures.expectNone();
    m_grid.placeCursor(1, 1);
    if (view == View::AllCodes) showBalanceSides(m_grid);
    if (onFilled) onFilled();
}

void CodeList::show(const QString& statement, TZyQuery& rows) {
    // SqlSubject keeps the full statement, with the figures that read() may have left out. Where
    // the first list is kept the grid isn't touched here; the opening listings fill it themselves.
    SqlSubject = statement;
    if (!m_profile.keepsFirstList) fill(rows, statement);
}

QString CodeList::childCondition(const QString& code) const {
    if (view == View::OneLevel) return ShowLevelKhas;
    // For all codes, and under a condition from the script, the parent doesn't count. An empty
    // condition then lists the whole table, as far as the user's right goes.
    if (view == View::AllCodes || !condition.isEmpty()) return condition;
    if (code == goodsGroups && m_profile.knowsSpecialLists && table.has("MaterialCode") && !table.contains(code))
        return QStringLiteral("MaterialCode<>'10' And ParentCode='0'");
    return sql("ParentCode=%s", code);
}

void CodeList::ShowChildSubject(const QString& given, const Listing& listing) {
    const QString code = given.trimmed();
    FoundInf = true;
    if (code.isEmpty()) return;
    m_last = [this, code, listing] { ShowChildSubject(code, listing); };
    QString statement = statementWhere(childCondition(code), listing.right);
    TZyQuery rows = read(statement);
    const bool listsTop = code == topCode && view == View::Children && condition.isEmpty();
    // The statement is replaced along with the rows, since SqlSubject and m_first must describe
    // the rows that were found.
    if (rows.recordCount() == 0 && listsTop && listing.allWhenTopIsEmpty && m_profile.knowsSpecialLists)
        rows = read(statement = statementWhere({}, listing.right));

    NotFoundCode = rows.recordCount() == 0;
    // m_first is empty at the opening, after leaveLevel() and after an empty listing. Say 5 has no
    // codes: nothing is remembered. Then 7 has some and becomes the first listing, with
    // m_firstParent 7; a later 8 with codes changes neither. For the top code m_firstParent stays
    // empty, so the search line isn't bound to a parent.
    const bool isFirst = m_first.isEmpty();
    if (isFirst || NotFoundCode) {
        m_first = NotFoundCode ? QString() : statement;
        m_firstParent = NotFoundCode || code == topCode ? QString() : code;
    }
    ParentCode = code;
    if (m_profile.keepsFirstList && isFirst) fill(rows, statement);
    show(statement, rows);
    // Scripts read the group on show from the current row, also in a group that has no codes yet.
    if (NotFoundCode && code != topCode) m_grid.SetByField(u"ParentCode", 1, code);
    announceLevel(code);
}

void CodeList::announceLevel(const QString& code) {
    // The character removed only stretches a word. Without a name the caption of level 0 is asked
    // for; for a code on level 2 it is that of level 3, where its children stand.
    const QString name = view == View::Children ? table.nameOf(code).remove(u'ـ') : QString();
    QStringList path{table.levelCaption(name.isEmpty() ? 0 : table.levelOf(code) + 1), name};
    path.removeAll(QString());
    if (onLevel) onLevel(path.join(u" / "));
}

void CodeList::SearchSubjectText(const QString& text, CodeRight right) {
    SearchFromSanad = text;
    FoundInf = true;
    if (text.trimmed().isEmpty()) return;
    m_last = [this, text, right] { SearchSubjectText(text, right); };
    const SearchSteps steps = openingSearch(table, m_profile.search, text);
    QString statement = statementWhere(both(steps.exact, condition), right);
    TZyQuery rows = read(statement);
    for (const QString& next : {steps.pattern, steps.bare})
        if (rows.recordCount() == 0) rows = read(statement = statementWhere(both(next, condition), right));

    FoundInf = rows.recordCount() > 0;
    NotFoundCode = !FoundInf;
    ParentCode.clear();
    if (m_first.isEmpty()) m_firstParent.clear();
    // An empty m_opening means that the window is still opening, and this search is then itself
    // the first listing. A later search with rows sets m_first to the opening statement, so that
    // an emptied search line returns there and not to the search.
    if (m_profile.keepsFirstList && m_opening.isEmpty()) fill(rows, statement);
    m_first = NotFoundCode ? QString() : m_opening.isEmpty() ? statement : m_opening;
    show(statement, rows);
    goToNamed(text);
}

void CodeList::SearchSubjectDetail(const QString& text, const QString& parentPrefix, const QString& order) {
    m_last = [this, text, parentPrefix, order] { SearchSubjectDetail(text, parentPrefix, order); };
    const QString below = parentPrefix.isEmpty() ? QString() : startsWithCondition("ParentCode", parentPrefix);
    TZyQuery rows = companyRecords(sql("%c Order By %c", statementWhere(both(contactSearch(table, text), below)),
                                       order.isEmpty() ? table.codeField() : order));
    fill(rows);
}

void CodeList::showWhere(const QString& where) {
    const QString statement = statementWhere(where);
    TZyQuery rows = read(statement);
    show(statement, rows);
}

bool CodeList::tryStatement(const QString& statement) {
    TZyQuery rows = read(statement);
    if (rows.recordCount() == 0) return false;
    show(statement, rows);
    return true;
}

QString CodeList::lineCondition(const QString& found) const {
    // Parent and condition exclude each other: with 7 as first parent the search keeps to the
    // children of 7, but a condition from the script takes the parent's place.
    const bool keepsToParent = !m_firstParent.isEmpty() && view == View::Children && condition.isEmpty();
    return both(found, keepsToParent ? sql("ParentCode=%s", m_firstParent) : condition);
}

QString CodeList::lineStatement(const QString& text) const {
    return statementWhere(lineCondition(lineSearch(table, m_profile.search, text).pattern));
}

bool CodeList::searchLine(const QString& text) {
    const SearchSteps steps = lineSearch(table, m_profile.search, text);
    const auto finds = [&](const QString& where) {
        return !where.isEmpty() && tryStatement(statementWhere(lineCondition(where)));
    };
    const bool found = finds(steps.exact) || tryStatement(lineStatement(text)) || finds(steps.bare);
    if (found) goToNamed(text);
    return found;
}

bool CodeList::showFirstListing() {
    // After leaveLevel() m_first is gone but m_firstParent isn't, so lineStatement() with an empty
    // text still keeps to that parent. The opening statement serves only where there is no parent.
    if (!m_first.isEmpty()) return tryStatement(m_first);
    return tryStatement(m_firstParent.isEmpty() && !m_opening.isEmpty() ? m_opening : lineStatement({}));
}

void CodeList::finishOpening() {
    m_opening = SqlSubject;
}

void CodeList::drop(int row) {
    m_grid.DelRow1(row);
    if (onFilled) onFilled();
}

void CodeList::repeat(const QString& parent) {
    if (const auto last = m_last) return last();  // a copy, since the call replaces m_last
    ShowChildSubject(parent);
}

QString CodeList::codeColumn() const {
    const QString byTable = table.name() + QStringLiteral("Code");
    return m_grid.LocateField(byTable) ? byTable : table.kind() + QStringLiteral("Code");
}

QString CodeList::codeAt(int row) const {
    return m_grid.GetByField(codeColumn(), row).trimmed();
}

// On the first page of goods a group that is still empty has no unit.
bool CodeList::isGroup(int row) const {
    // Answers false for a field that the grid lacks, or every item at the top of such a list would
    // look like a group.
    const auto isEmpty = [&](QStringView field) {
        const int index = m_grid.fieldIndex(field);
        return index > 0 && m_grid.cell(index, row).trimmed().isEmpty();
    };
    return m_grid.GetByField(u"Nsub", row).toInt() > 0 ||
           (table.holdsGoods() && isTopCode(m_grid.GetByField(u"ParentCode", row).trimmed()) && isEmpty(u"M1"));
}

QString CodeList::currentCode() const {
    return codeAt(m_grid.currentRow());
}

QString CodeList::currentParent() const {
    const QString ofRow = m_grid.GetByField(u"ParentCode", m_grid.currentRow()).trimmed();
    return !ofRow.isEmpty() ? ofRow : ParentCode.isEmpty() ? topCode : ParentCode;
}

bool CodeList::goTo(const QString& code) {
    const int column = m_grid.fieldIndex(codeColumn());
    for (int row = 1; row < m_grid.rowCount() && !code.isEmpty(); ++row) {
        if (m_grid.cell(column, row).trimmed() != code) continue;
        m_grid.placeCursor(1, row);
        return true;
    }
    return false;
}

void CodeList::goToNamed(const QString& typed) {
    const QString text = tidyTyped(typed);
    const CodedTable codes = table.stored();
    const int names = m_grid.fieldIndex(codes.nameField());
    // goTo() stands last because it moves the cursor. Fewer than 3 rows are the titles and at most
    // one code, where fill() has already put the cursor.
    if (text.isEmpty() || names < 0 || m_grid.rowCount() < 3 || goTo(text)) return;
    // Of those with the typed word, the group of the field in which it was typed comes first.
    std::map<std::tuple<bool, bool, NameMatch>, std::vector<int>> rows;
    // The key orders the rows. False sorts before true, so names that don't match go last; then
    // come those outside the group, then the kind of match. A weaker match inside the group thus
    // beats a better one outside it.
    for (int row = 1; row < m_grid.rowCount(); ++row) {
        const NameMatch match = nameMatch(m_grid.cell(names, row), text);
        const bool isElsewhere = !codeAt(row).startsWith(typedCode().group);
        if (!m_grid.rowState(row).Hidden) rows[{match == NameMatch::Other, isElsewhere, match}].push_back(row);
    }
    // hasChildren() is asked from the likeliest row on and no further than the first code without
    // children. If there are just groups, the best placed one gets the cursor.
    for (const auto& [match, alike] : rows)
        for (const int row : alike)
            if (!codes.hasChildren(codeAt(row))) return m_grid.placeCursor(1, row);
    if (!rows.empty()) m_grid.placeCursor(1, rows.begin()->second.front());
}

/*
 * Shows the rows of a table or statement, narrows them while the user types, and hands what was
 * picked back as Answer. Three profiles make three windows of one class: a single row, ticked
 * rows, or a document found by search fields. built() adds keys and fields, then load() calls
 * fill() if there is enough to search by. fill() runs statement(), completes the columns, loads
 * the grid and ends in narrow(). It also sets m_records and m_keyField, on which ticking, hasRow()
 * and the answer rely. choose() makes the answer and usually closes the window.
 */
#include "forms/pick/PickWindow.h"

#include "catalog/OwnQueries.h"
#include "catalog/formulas/RowTemplate.h"
#include "catalog/formulas/Scripts.h"
#include "dialogs/DialogLook.h"
#include "forms/FormRegistry.h"
#include "pickers/NameMatch.h"
#include "pickers/filter/FilterPanel.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QLineEdit>
#include <QRegularExpression>

namespace {

constexpr QStringView tickField = u"Selected";
// The place in the window's column for both the search line and the filter. The filter is inserted
// later at the same place and so stands above the search line.
constexpr int belowTools = 2;

constexpr Phrase searchHint{u"جستجو: بخشی از نام یا کد", u"Search: part of a name or code",
                            u"بحث: جزء من الاسم أو الرمز"},
    nothingFound{u"ردیفی پیدا نشد", u"No rows were found", u"لم يتم العثور على أسطر"},
    chooseCaption{u"انتخاب", u"Choose", u"اختيار"}, tickCaption{u"علامت", u"Tick", u"تأشير"},
    tickAllCaption{u"همه", u"All", u"الكل"}, searchCaption{u"جستجو", u"Search", u"بحث"};

const ScriptPolicy pickScripts{.stopsByContinue = true, .reopensAtEnd = true};
// A window keeps only a reference to its profile, so the profiles have to outlive all windows; as
// constants of the namespace they do.
const PickProfile objectsProfile{{In::Objects, pickCommands, &pickScripts, "list-ul"}};
const PickProfile selectProfile{{In::Select, pickCommands, &pickScripts, "check2-square"}, true};
const PickProfile searchProfile = [] {
    PickProfile profile{{In::Search, pickCommands, &pickScripts, "search"}};
    profile.hasFilter = true;
    return profile;
}();

// White space has to follow the word, so a table called "SelectedItems" is no statement. Leading
// blanks and line breaks are allowed.
bool isStatement(const QString& text) {
    static const QRegularExpression select("^\\s*select\\s", QRegularExpression::CaseInsensitiveOption);
    return text.contains(select);
}

QList<ScriptStep> presetsOf(const QString& option1, const QString& option2) {
    return ParseAlternatingList(option1, u':') + ParseAlternatingList(option2, u':');
}

}  // namespace

void registerPickWindows(FormRegistry& registry) {
    registry.add(QStringLiteral("FrmGetObject"), [] { return new PickWindow(objectsProfile); });
    registry.add(QStringLiteral("FrmGetSelect"), [] { return new PickWindow(selectProfile); });
    registry.add(QStringLiteral("FrmSearchData"), [] { return new PickWindow(searchProfile); });
}

PickWindow::PickWindow(const PickProfile& profile)
    : FormFrame(profile), m_kind(profile), m_search(new QLineEdit(this)) {
    m_search->setPlaceholderText(searchHint);
    m_search->setAlignment(Qt::Alignment(leadingEdge(layoutDirection())));
    auto* line = new QHBoxLayout;
    line->setContentsMargins(12, 6, 12, 6);
    line->addWidget(m_search);
    column().insertLayout(belowTools, line);
    connect(m_search, &QLineEdit::textChanged, this, [this] { narrow(); });
    // Where rows are ticked a double click only ticks, since choosing would close the window
    // before the user has marked the other rows.
    connect(&grid(), &TZyVelmoraGrid::doubleClicked, this, [this] { m_kind.ticksRows ? tick() : choose(); });
}

void PickWindow::built() {
    // A code search hands over what the user typed, and its own flags: neither is a condition.
    if (FormInfo.openedFor.SubjectSearchActive) {
        // setText would otherwise call narrow() on a grid that has no rows yet. Nothing is lost:
        // load() sees the text and calls fill(), which narrows by it.
        const QSignalBlocker notYet(m_search);
        m_search->setText(FormInfo.openedFor.SearchTextGiven ? Option1 : QString());
        Option1.clear();
        Option2.clear();
    }
    keyStrip().addKey(QStringLiteral("Enter"), chooseCaption, [this] { choose(); });
    if (m_kind.ticksRows) {
        keyStrip().addKey(QStringLiteral("Ins"), tickCaption, [this] { tick(); });
        keyStrip().addKey(QStringLiteral("Ctrl+A"), tickAllCaption, [this] { tickAll(); });
        // The answer if the window is closed without a choice. choose() replaces both values, so a
        // caller can tell "closed" from "nothing ticked", which answers a condition.
        Answer = scriptState().SelectedCondition = QStringLiteral("NoShow");
    }
    // Comes after the options of a code search are cleared, or its flags would be read as presets
    // of the fields.
    if (m_kind.hasFilter) buildFilter();
    grid().setEmptyNote(nothingFound, {});
}

// The options preset its fields: "SubjectCode:103001:FactorNum:12:".
void PickWindow::buildFilter() {
    m_filter = new FilterPanel(FilterModel(filterFields(FormInfo)), this);
    m_filter->setContentsMargins(12, 8, 12, 0);
    column().insertWidget(belowTools, m_filter);
    // A range gets the value at both ends: "FactorNum:12:" searches from 12 to 12 if that field is
    // a range. Names without a search field are passed over here and left to presetCondition().
    for (const ScriptStep& preset : presetsOf(Option1, Option2)) {
        const int field = m_filter->model().indexOf(preset.name.trimmed());
        if (field >= 0)
            m_filter->setEntry(
                field, {.from = preset.params,
                        .to = m_filter->model().fields()[field].kind == FilterKind::Range ? preset.params : QString()});
    }
    connect(m_filter, &FilterPanel::refused, this, [this](const QString& reason) { showProblem(reason); });
    connect(m_filter, &FilterPanel::walkedThrough, this, [this] { runEvent({"Search"}); });
    keyStrip().addKey(QStringLiteral("Ctrl+Enter"), searchCaption, [this] { runEvent({"Search"}); });
}

// A search over the whole books waits for its fields, unless the caller has filled them.
bool PickWindow::load() {
    if (!m_filter || !m_filter->editor() || !(Option1 + Option2 + m_search->text()).isEmpty()) fill();
    return FormFrame::load();
}

void PickWindow::shown() {
    // Until rows are found the user is expected in the search fields; after that, or without such
    // fields, in the search box.
    QWidget* first = m_filter && m_records == 0 ? m_filter->editor() : nullptr;
    (first ? first : m_search)->setFocus();
}

// A preset without a search field of its name still narrows the rows.
QString PickWindow::presetCondition() {
    // Needs m_filter, so statement() calls it only where there is one. A preset with neither a
    // search field nor a grid column of its name has no effect.
    QString condition;
    for (const ScriptStep& preset : presetsOf(Option1, Option2)) {
        const TZyColumn* column = grid().table().ColumnByField(preset.name.trimmed());
        if (column && m_filter->model().indexOf(preset.name.trimmed()) < 0)
            condition += QStringLiteral(" And ") + BuildFieldCondition(*column, preset.params, true);
    }
    return condition;
}

// Builds the query from the source, the caller's option or the search fields, and the condition of
// the search that opened the window. With the source Parts and the option "Kind=3" it is: Select *
// From Parts Where (Kind=3) Order By 1.
QString PickWindow::statement() {
    // Taken out while it is read, so that the next reading is back in the usual order unless
    // OrderBy sets another.
    const QString order = std::exchange(scriptState().PendingOrderBy, {});
    // Where rows are ticked, Option2 stands in for a blank Option1.
    const QString option = Option1.trimmed().isEmpty() && m_kind.ticksRows ? Option2 : Option1;
    // Beside search fields the options are presets, so they are not taken for a statement there.
    const bool givesRows = !m_filter && isStatement(option);
    // Runs as given and so keeps an Order By of its own. Only a pending order makes it the inner
    // part of the query below.
    if (givesRows && order.isEmpty()) return option;
    const QString source = givesRows ? option : FormInfo.ExpandSqlText(FormInfo.TableName, false);
    const QString given = m_filter ? m_filter->model().result().sum : givesRows ? QString() : option.trimmed();
    const QString ofSearch = FormInfo.openedFor.SearchCondition;
    // The brackets keep an Or in the given condition from reaching into the parts added after it,
    // and 1=1 fills them when nothing is given.
    QString condition = sql("(%c)", given.isEmpty() ? "1=1" : given);
    if (m_filter) condition += presetCondition();
    if (!ofSearch.trimmed().isEmpty()) condition += sql(" And (%c)", ofSearch);
    // A statement has to become a derived table, with the name Rows1 that SQL demands, before a
    // Where can follow it; a table's name can stand there directly. Order By 1 sorts by the first
    // field.
    return sql(isStatement(source) ? SqlText<2>("Select * From (%c) Rows1 Where %c") : "Select * From %c Where %c",
               source, condition) +
           QStringLiteral(" Order By ") + (order.isEmpty() ? QStringLiteral("1") : order);
}

// A definition without columns shows the fields of its statement.
void PickWindow::addMissingColumns(const TZyQuery& query) {
    GridTable& table = grid().table();
    const auto add = [&](const QString& field, const QString& title) -> TZyColumn& {
        TZyColumn& added = table.addColumn();
        added.FieldName = added.DisplayName = field;
        added.Title = title;
        added.Alignment = taRightJustify;
        added.Width = 140;
        return added;
    };
    // Column 0 holds no field, so a count of 1 means that the definition has none of its own. At
    // the next reading the columns are there and are not added again.
    if (!formLayout().gridShown && table.columnCount() <= 1)
        for (int field = 0; field < query.fieldCount(); ++field) add(query.fieldName(field), query.fieldName(field));
    // tickedCondition() reads the keys from the grid, so the key needs a column even if the
    // definition shows none; this one is hidden.
    if (m_kind.ticksRows && table.fieldIndex(m_keyField) < 0) add(m_keyField, {}).setVisible(false);
    if (m_kind.ticksRows && table.fieldIndex(tickField) < 0) {
        // The ticks are no field of the query, hence the calculated kind. The column is added at
        // the end and then moved to the front, right after column 0.
        TZyColumn& ticks = add(tickField.toString(), tickCaption);
        ticks.ColumnType = EtBoolean;
        ticks.ColumnModel = EmCheckbox;
        ticks.FieldKind = fkCalculated;
        ticks.Alignment = taCenter;
        ticks.Width = 60;
        table.moveColumn(ticks.index(), 1);
    }
    table.columnsChanged();
    grid().show();
}

void PickWindow::fill() {
    // If the fields can't be taken, the rows of the last search stay on show.
    if (m_filter && !m_filter->take()) return;
    TZyQuery query = sourceQuery(FormInfo);
    // The number of records is also the index of the last row, because the rows of the grid begin
    // at 1; the loops over ticks count on that.
    m_records = query.ExecSQL(statement());
    // The first field is the key, so a statement for ticked rows must select first what the
    // caller's condition is to compare. It has to be known before the columns are completed.
    m_keyField = query.fieldName(0);
    addMissingColumns(query);
    GridTable& table = grid().table();
    table.FillGrid(query, !m_kind.ticksRows);
    // Only the ticks can be edited; the other cells are there to be read.
    for (int index = 1; index < table.columnCount(); ++index)
        table.column(index).ReadOnly = table.column(index).FieldName != tickField;
    narrow();
    // Moves the keyboard from the search fields to the search box, where the arrows and Enter work
    // on the list.
    if (m_records > 0) m_search->setFocus();
}

// Hides the rows that don't contain the typed text and puts the cursor on the best match. A
// smaller NameMatch is a better one, and Other is the worst.
void PickWindow::narrow() {
    GridTable& table = grid().table();
    const QString typed = tidyTyped(m_search->text());
    int first = 0;
    NameMatch best = NameMatch::Other;
    const auto matchOf = [&](int row) {
        NameMatch match = NameMatch::Other;
        for (const int index : table.screenColumns())
            if (index > 0 && !typed.isEmpty()) match = std::min(match, nameMatch(table.cell(index, row), typed));
        return match;
    };
    // Goes upwards and lets an equal match replace the earlier one, so the topmost of the best
    // rows wins. If rows 2 and 5 match equally, 5 is taken first and then 2. With nothing typed
    // all rows are equal and the cursor lands on row 1.
    for (int row = table.rowCount() - 1; row >= 1; --row) {
        // Cells are compared both as shown and as plain numbers, so that 1200 finds "1,200" as
        // well.
        const bool found = typed.isEmpty() || std::ranges::any_of(table.screenColumns(), [&](int index) {
                               return index > 0 && (containsTyped(table.cell(index, row), typed) ||
                                                    containsTyped(plainText(index, row), typed));
                           });
        table.setRowHidden(row, !found);
        const NameMatch match = found ? matchOf(row) : NameMatch::Other;
        if (!found || match > best) continue;
        best = match;
        first = row;
    }
    table.refresh();
    // When nothing matches, the cursor still goes to row 1, which is hidden then. hasRow() checks
    // for that, so Enter can't choose a row the user doesn't see.
    table.placeCursor(1, std::max(first, 1));
    showProblem(first == 0 ? nothingFound.text() : QString());
}

bool PickWindow::hasRow() {
    return m_records > 0 && !grid().table().rowState(grid().table().currentRow()).Hidden;
}

// Answers true for a key it has used up. The order of the cases matters: Ctrl+Enter must be tested
// before Enter alone, or it would choose a row instead of searching.
bool PickWindow::takeKey(const QKeyEvent& key) {
    const bool control = key.modifiers() & Qt::ControlModifier;
    const bool enter = isEnterKey(key.key());
    const bool inList = m_search->hasFocus() || grid().hasKeyboard();
    const bool moves = key.key() == Qt::Key_Up || key.key() == Qt::Key_Down || key.key() == Qt::Key_PageUp ||
                       key.key() == Qt::Key_PageDown;
    if (enter && control && m_filter) {
        runEvent({"Search"});
    } else if (enter && inList) {
        choose();
    } else if (moves && m_search->hasFocus()) {
        // sendEvent delivers at once and doesn't take the event over, so the copy may end with
        // this statement.
        QCoreApplication::sendEvent(&grid(), std::unique_ptr<QKeyEvent>(key.clone()).get());
    } else if (m_kind.ticksRows &&
               (key.key() == Qt::Key_Insert || (key.key() == Qt::Key_Space && m_search->text().isEmpty()))) {
        tick();
    } else if (m_kind.ticksRows && control && key.key() == Qt::Key_A) {
        tickAll();
    } else {
        return false;
    }
    return true;
}

// "-" is a tick and an empty cell is none; tickedCondition() asks only whether the cell is empty.
void PickWindow::tick() {
    GridTable& table = grid().table();
    const int row = table.currentRow();
    if (hasRow()) table.SetByField(tickField, row, table.GetByField(tickField, row).isEmpty() ? "-" : "");
}

// The rows on show get what the current one doesn't have.
void PickWindow::tickAll() {
    GridTable& table = grid().table();
    // Read once before the loop, since the loop changes the current row too.
    const QString mark = table.GetByField(tickField, table.currentRow()).isEmpty() ? "-" : "";
    for (int row = 1; row <= m_records; ++row)
        if (!table.rowState(row).Hidden) table.SetByField(tickField, row, mark);
}

// Without the separators of thousands.
QString PickWindow::plainText(int column, int row) {
    const GridTable& table = grid().table();
    const QString text = table.cell(column, row).trimmed();
    return table.column(column).isNumber() ? StripSeparators(text) : text;
}

// Goes through hidden rows too, so ticks set under one search text still count after another is
// typed. Ticks on 101 and 103 give the key's name, In, and those two values. Without ticks the
// condition is 1=2, which no row meets.
QString PickWindow::tickedCondition() {
    const GridTable& table = grid().table();
    QStringList values;
    for (int row = 1; row <= m_records; ++row)
        if (!table.GetByField(tickField, row).isEmpty())
            values << quotedText(plainText(table.fieldIndex(m_keyField), row));
    return values.isEmpty() ? QStringLiteral(" 1=2") : sql("%i In (%c)", m_keyField, values.join(u','));
}

// The definition's close event says what a row answers; without one it is the first cell on show.
void PickWindow::choose() {
    GridTable& table = grid().table();
    // Ticked rows need no current row and don't run the close event; the condition is also left in
    // the script state.
    if (m_kind.ticksRows) return answer(scriptState().SelectedCondition = tickedCondition());
    if (!hasRow()) return;
    // Set before the event runs, so that the event can use the document's number.
    if (m_kind.hasFilter) FormInfo.SetValue("Variable.RasIdNumVar", table.GetByField(u"RasidNum", table.currentRow()));
    const TEvents event = FormInfo.OnExitForm;
    // Without a close event a document's line opens the document, and this window gives no answer.
    if (event.EventName.trimmed().isEmpty() && m_kind.hasFilter && table.LocateField(u"ObjectNum"))
        return runEvent({"DocumentDetail"});
    QString result = plainText(table.RealToColumn(1), table.currentRow());
    try {
        ActionForm(event.EventName, event.Param1, event.Param2, event.Param3, result);
    } catch (const std::exception& error) {
        // The window stays open after a failed event, so the user can choose again.
        return showError(error);
    }
    if (Answer.isEmpty()) Answer = result;  // the event may have answered itself, and closed the window
    if (isVisible()) closeWindow();
}

void PickWindow::answer(const QString& text) {
    Answer = text;
    closeWindow();
}

// The dialog of free conditions, for the advanced filter (with the saved ones) and the grid filter. Enter walks along a
// row and opens the next; Enter on a row without a value goes to the search button.
#include "dialogs/DialogFrame.h"
#include "pickers/TypedText.h"
#include "pickers/filter/FilterGrid.h"
#include "pickers/filter/FilterPanel.h"
#include "pickers/filter/FilterView.h"
#include "session/Services.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/table/GridTable.h"

#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QShortcut>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

// focusNewRow() stops opening rows at this count and goes to the search button. setRules() doesn't
// look at it, so a saved filter with more rows still loads whole.
constexpr int mostRows = 14;

// One condition as a line of widgets. It keeps no rule of its own: rule() builds one from the
// widgets at every call, and setRule() fills them.
class RuleRow : public QWidget {
public:
    RuleRow(const FilterRules& model, QWidget* parent) : QWidget(parent), m_model(model) {
        // The order matters: rule() takes index 1 for "or", and setRule() uses the bool orBefore
        // as the index.
        join->addItems({Phrase{u"و", u"and", u"و"}, Phrase{u"یا", u"or", u"أو"}});
        QSizePolicy keepsPlace = join->sizePolicy();
        // readRules() hides this box in the first row. By keeping its place, the columns of all
        // rows stay in line.
        keepsPlace.setRetainSizeWhenHidden(true);
        join->setSizePolicy(keepsPlace);
        for (const RuleColumn& each : model.columns()) column->addItem(each.title, each.name);
        // The item index is the number of the comparison, so index and Comparison are cast into
        // each other without a table.
        for (int i = 0; i < comparisonCount; ++i) comparison->addItem(comparisonName(Comparison(i)));
        value->setMinimumWidth(200);
        remove->setIcon(icon(QStringLiteral("x-lg")));
        remove->setAutoRaise(true);
        remove->setFocusPolicy(Qt::NoFocus);
        auto* line = new QHBoxLayout(this);
        line->setContentsMargins({});
        // The second argument is the stretch: 1 for the value, 0 for the other parts, so the value
        // takes the spare width.
        for (QWidget* part : parts()) line->addWidget(part, part == value);
        line->addWidget(remove);
        connect(column, &QComboBox::currentIndexChanged, this, [this] { fitColumn(); });
        // Read-only rather than disabled, so the field can still take the focus. walk() also reads
        // this state, to know that a row is complete without text.
        connect(comparison, &QComboBox::currentIndexChanged, this,
                [this](int index) { value->setReadOnly(!needsValue(Comparison(index))); });
        // Called by hand, because filling the box chose the first column before the signal was
        // connected.
        fitColumn();
        // A new row counts for nothing before anything was chosen in it.
        if (!needsValue(Comparison(comparison->currentIndex()))) comparison->setCurrentIndex(int(Comparison::Equal));
    }

    // Layout, tab order and walk() follow this order. The value must stay last, since walk() takes
    // the next part after any other.
    QList<QWidget*> parts() const { return {join, column, comparison, value}; }
    FilterRule rule() const {
        return {column->currentData().toString(), Comparison(comparison->currentIndex()), value->text(),
                join->currentIndex() == 1};
    }
    void setRule(const FilterRule& rule) {
        join->setCurrentIndex(rule.orBefore);
        // The column goes first: its change runs fitColumn(), which sets a usual comparison and
        // shapes the value field. Set afterwards, the rule's own comparison and value win. The
        // column name is matched regardless of case.
        column->setCurrentIndex(column->findData(rule.column, Qt::UserRole, Qt::MatchFixedString));
        comparison->setCurrentIndex(int(rule.comparison));
        value->setText(rule.value);
    }

    QComboBox *join = new QComboBox(this), *column = new QComboBox(this), *comparison = new QComboBox(this);
    QLineEdit* value = new QLineEdit(this);
    QToolButton* remove = new QToolButton(this);

private:
    // The comparison that is mostly meant for this kind of column.
    void fitColumn() {
        const RuleColumn* chosen = m_model.column(column->currentData().toString());
        // Without a chosen column, as at index -1, comparison and value field stay as they are.
        if (!chosen) return;
        shapeValueEdit(*value, chosen->value);
        // Replaces what the user had chosen: going from a Text column to a Code column sets
        // StartsWith, even over an Equal picked by hand.
        comparison->setCurrentIndex(int(chosen->value == FilterValue::Text   ? Comparison::Contains
                                        : chosen->value == FilterValue::Code ? Comparison::StartsWith
                                        : chosen->value == FilterValue::Flag ? Comparison::NotEmpty
                                                                             : Comparison::Equal));
    }

    const FilterRules& m_model;
};

// Keeps the rows and the caller's model in step. A change in any row runs readRules(), so after
// ask() the caller finds the result in its own model, which must outlive the dialog. Cancelling
// doesn't bring the former rules back, so callers hand in a model made for this one run.
class RulesDialog : public DialogFrame {
public:
    RulesDialog(const QString& title, FilterRules& model)
        : DialogFrame(QStringLiteral("funnel"), title, Phrase{u"جستجو", u"Search", u"بحث"}), m_model(model) {
        m_words->setObjectName(QStringLiteral("Words"));
        m_words->setTextFormat(Qt::RichText);
        m_words->setWordWrap(true);
        m_words->setMinimumHeight(36);
        body().addLayout(m_lines);
        body().addWidget(m_words);
        // Makes the window grow and shrink with its rows.
        layout()->setSizeConstraint(QLayout::SetFixedSize);
        addButton(Phrase{u"شرط تازه", u"New row", u"شرط جديد"}, QStringLiteral("Ins"), [this] { focusNewRow(); });
        addButton(Phrase{u"حذف شرط", u"Remove row", u"حذف الشرط"}, QStringLiteral("Ctrl+Del"), [this] {
            // With the focus outside the rows, the last row goes. The button takes no focus
            // itself; otherwise a click on it would move the focus out of the row that is meant.
            // m_rows has at least one row here, as removeRow() replaces the last one.
            removeRow(rowOf(focusWidget()) ? rowOf(focusWidget()) : m_rows.last());
        })->setFocusPolicy(Qt::NoFocus);
        mayConfirm = [this] { return check(); };
        setRules(model.rules);
    }

    void offerSaved(int objectId);
    bool ask() { return run(m_rows.first()->column); }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    // Knows just the direct children of a row. Other widgets, and null, give null.
    RuleRow* rowOf(QObject* part) const { return part ? dynamic_cast<RuleRow*>(part->parent()) : nullptr; }
    RuleRow* addRow();
    void focusNewRow();
    void removeRow(RuleRow* row);
    void setRules(QList<FilterRule> rules);  // a copy: new rows write the model's
    void readRules();
    bool check();
    void walk(RuleRow& row, QWidget* part);
    void listSaved(const QString& current);
    void saveRules();
    void deleteSaved();

    FilterRules& m_model;
    QList<RuleRow*> m_rows;
    QVBoxLayout* m_lines = new QVBoxLayout;
    QLabel* m_words = fieldLabel({});
    int m_objectId = 0;
    // Stays null in the grid filter. The methods that use it are reached through offerSaved() and
    // the signals and buttons made there.
    QComboBox* m_names = nullptr;
    // In the same order as the entries of m_names, so an index of the box is also an index here.
    QList<SavedFilter> m_saved;
};

RuleRow* RulesDialog::addRow() {
    auto* row = new RuleRow(m_model, this);
    // The tab chain runs on from the last row's value, or from the cancel button for the first
    // row. A second row gives: value of row 1, then join, column, comparison and value of row 2.
    QWidget* before = m_rows.isEmpty() ? static_cast<QWidget*>(&cancelButton()) : m_rows.last()->value;
    for (QWidget* part : row->parts()) {
        part->installEventFilter(this);
        setTabOrder(std::exchange(before, part), part);
        // Connected after the row's own slots, which therefore run first: on a change of column,
        // the fitting comparison is set before this slot reads the row.
        if (auto* combo = qobject_cast<QComboBox*>(part))
            connect(combo, &QComboBox::currentIndexChanged, this, [this] { readRules(); });
    }
    connect(row->value, &QLineEdit::textChanged, this, [this] { readRules(); });
    connect(row->remove, &QToolButton::clicked, this, [this, row] { removeRow(row); });
    m_rows += row;
    m_lines->addWidget(row);
    row->show();
    // Takes the new row into the model and hides its joining word if it is the first.
    readRules();
    return row;
}

void RulesDialog::focusNewRow() {
    if (m_rows.size() < mostRows) return addRow()->column->setFocus();
    okButton().setFocus();
}

// The row leaves m_rows first, so that readRules() no longer reads it. It is deleted later because
// the call can come from the click signal of its own button, which must not die while it is still
// sending.
void RulesDialog::removeRow(RuleRow* row) {
    m_rows.removeOne(row);
    row->hide();
    row->deleteLater();
    // The dialog keeps at least one row; first() and last() are used elsewhere without a test.
    if (m_rows.isEmpty()) addRow();
    m_rows.last()->column->setFocus();
    // Needed even if the focus alone seems to change: the row that is now first must lose its
    // joining word.
    readRules();
}

void RulesDialog::setRules(QList<FilterRule> rules) {
    // The list is emptied before its rows die, so nothing called meanwhile meets a deleted row.
    // Deleting at once is possible because the callers are the constructor and the box of saved
    // names, not a row.
    qDeleteAll(std::exchange(m_rows, {}));
    const QList<FilterRule> known =
        keptRules(rules, [&](const FilterRule& rule) { return m_model.column(rule.column); });
    for (const FilterRule& rule : known) addRow()->setRule(rule);
    if (m_rows.isEmpty()) addRow();
    // Must come last: readRules(), which runs with each added row, clears the message line.
    if (known.size() < rules.size())
        refuse(
            Phrase{u"شرط ستون‌هایی که اکنون دیده نمی‌شوند کنار گذاشته شد",
                   u"Rows for columns that aren't shown now were left out", u"تم ترك شروط الأعمدة غير الظاهرة"});
}

// Rebuilds the model's rules from the widgets and shows them as a sentence. It also takes back the
// marks and the message of an earlier check(), so a complaint lasts until the next change.
void RulesDialog::readRules() {
    m_model.rules.clear();
    for (RuleRow* row : std::as_const(m_rows)) {
        row->join->setVisible(row != m_rows.first());
        setRefused(row->value, false);
        m_model.rules += row->rule();
    }
    const QString words = m_model.words();
    refuse({});
    // The words contain typed text, so they are escaped for the rich-text label: a value such as
    // <5 would otherwise be read as markup.
    m_words->setText(QStringLiteral("<div dir=%1>%2</div>")
                         .arg(isRightToLeft() ? "rtl" : "ltr",
                              words.isEmpty() ? Phrase{u"همهٔ ردیف‌ها", u"All rows", u"كل الأسطر"}.text()
                                              : words.toHtmlEscaped()));
}

// Stops at the first row with a problem, marks it and selects its value for retyping. It asks the
// rows directly and leaves the model alone.
bool RulesDialog::check() {
    for (int i = 0; i < m_rows.size(); ++i) {
        const QString problem = m_model.problem(m_rows[i]->rule());
        if (problem.isEmpty()) continue;
        setRefused(m_rows[i]->value, true);
        m_rows[i]->value->setFocus(Qt::TabFocusReason);
        m_rows[i]->value->selectAll();
        // Rows are counted from 1 for the user. The problem is filled in last, so a percent sign
        // in it isn't taken for a placeholder.
        refuse(Phrase{u"ردیف %1: %2", u"Row %1: %2", u"الصف %1: %2"}.text().arg(i + 1).arg(problem));
        return false;
    }
    return true;
}

// One step of Enter. Within a row it goes to the next part; from a value it goes on only if all
// rows pass check(), to the next row's column or, from the last row, to a new row.
void RulesDialog::walk(RuleRow& row, QWidget* part) {
    if (part != row.value) return row.parts()[row.parts().indexOf(part) + 1]->setFocus(Qt::TabFocusReason);
    if (!check()) return;
    if (&row != m_rows.last()) return m_rows[m_rows.indexOf(&row) + 1]->column->setFocus();
    // An empty value that could be typed means that the user has finished. An empty read-only one
    // belongs to a complete condition, so a further row opens.
    if (row.value->text().isEmpty() && !row.value->isReadOnly()) return okButton().setFocus();
    focusNewRow();
}

bool RulesDialog::eventFilter(QObject* watched, QEvent* event) {
    RuleRow* row = rowOf(watched);
    if (!row || event->type() != QEvent::KeyPress) return DialogFrame::eventFilter(watched, event);
    const auto& key = *static_cast<QKeyEvent*>(event);
    // The result decides whether the field still receives the key.
    if (key.key() == Qt::Key_Delete) return pressButtonOf(key);  // a line edit would keep Ctrl+Del for itself
    if (isEnter(key)) walk(*row, static_cast<QWidget*>(watched));
    // True swallows Enter, which would otherwise reach the dialog and could press its default
    // button.
    return isEnter(key);
}

void RulesDialog::offerSaved(int objectId) {
    m_objectId = objectId;
    m_names = new QComboBox(this);
    m_names->setObjectName(QStringLiteral("FilterName"));
    m_names->setEditable(true);
    // Without this, typing a new name that begins like a saved one would be completed to the saved
    // one.
    m_names->setCompleter(nullptr);
    // Enter would otherwise add the typed name as an entry that has no partner in m_saved.
    m_names->setInsertPolicy(QComboBox::NoInsert);
    m_names->lineEdit()->setMaxLength(100);
    shapeValueEdit(*m_names->lineEdit(), FilterValue::Text);
    // This signal comes from a choice by the user, not from listSaved() filling the box, so
    // refreshing the names doesn't replace the rows.
    connect(m_names, &QComboBox::activated, this, [this](int index) { setRules(m_saved[index].rules); });
    connect(new QShortcut(Qt::Key_F2, this), &QShortcut::activated, this,
            [this] { m_names->setFocus(Qt::TabFocusReason); });

    auto* line = new QHBoxLayout;
    line->addWidget(
        fieldLabel(Phrase{u"فیلتر ذخیره‌شده [F2]", u"Saved filter [F2]", u"تصفية محفوظة [F2]"}));
    line->addWidget(m_names, 1);
    line->addWidget(makeButton(Phrase{u"ذخیره", u"Save", u"حفظ"}, QStringLiteral("F5"), [this] { saveRules(); }));
    line->addWidget(makeButton(Phrase{u"حذف", u"Delete", u"حذف"}, QStringLiteral("F6"), [this] { deleteSaved(); }));
    body().insertLayout(0, line);
    body().insertSpacing(1, 8);
    listSaved({});
}

void RulesDialog::listSaved(const QString& current) {
    m_saved = savedFilters(m_objectId);
    m_names->clear();
    for (const SavedFilter& saved : std::as_const(m_saved)) m_names->addItem(saved.name);
    // Filling the box made its first name current. A name that isn't found gives -1, which leaves
    // none chosen.
    m_names->setCurrentIndex(m_names->findText(current));
}

void RulesDialog::saveRules() {
    const QString name = tidyTyped(m_names->currentText());
    if (!check()) return;
    if (name.isEmpty()) {
        m_names->setFocus();
        return refuse(Phrase{u"نامی برای فیلتر بنویسید", u"Give the filter a name", u"اكتب اسما للتصفية"});
    }
    // The model's rules can be stored as they are, since readRules() ran after the last change in
    // a row.
    saveFilter(m_objectId, name, m_model.rules);
    listSaved(name);
    refuse({});
    ShowAlert(Phrase{u"فیلتر «%1» ذخیره شد", u"The filter \"%1\" was saved", u"تم حفظ التصفية «%1»"}.text().arg(name));
}

void RulesDialog::deleteSaved() {
    // Looked up by text, because the current index of an editable box stays at the former entry
    // while another name is typed.
    const int index = m_names->findText(m_names->currentText());
    if (index < 0) return m_names->setFocus();
    if (!m_saved[index].own)
        return refuse(Phrase{u"این فیلتر از آنِ همهٔ کاربران است", u"This filter belongs to all users",
                             u"هذه التصفية لكل المستخدمين"});
    if (ShowConfirmBox(1) != AnswerYes) return;
    deleteFilter(m_saved[index].id);
    // The rows keep the deleted filter's conditions; just the list of names is read again.
    listSaved({});
}

}  // namespace

// No value means cancelled. A condition that is empty is still a confirmed answer.
std::optional<QString> TfrmFilterView::ShowAdvancedFilter(GridTable& grid, int objectId) {
    FilterRules model(grid, FilterRules::StoredColumns);
    RulesDialog dialog(Phrase{u"فیلتر پیشرفته", u"Advanced filter", u"تصفية متقدمة"}, model);
    dialog.offerSaved(objectId);
    return dialog.ask() ? std::optional(model.condition()) : std::nullopt;
}

bool TFrmFilterGrid::ShowForm(GridTable& grid) {
    FilterRules model(grid, FilterRules::ShownColumns);
    model.rules = m_rules;
    RulesDialog dialog(Phrase{u"فیلتر ردیف‌ها", u"Filter rows", u"تصفية الأسطر"}, model);
    if (!dialog.ask()) return false;
    const bool wasOn = !m_rules.isEmpty();
    // Rows that yield no condition are stored as no rules, so an empty m_rules means that the
    // filter is off.
    m_rules = model.condition().isEmpty() ? QList<FilterRule>() : model.rules;
    // Also runs when the filter was just switched off, to bring the hidden rows back.
    if (wasOn || !m_rules.isEmpty()) hideRows(grid);
    return true;
}

void TFrmFilterGrid::apply(GridTable& grid) const {
    if (!m_rules.isEmpty()) hideRows(grid);
}

QString TFrmFilterGrid::words(const GridTable& grid) const {
    FilterRules model(grid, FilterRules::ShownColumns);
    model.rules = m_rules;
    return model.words();
}

void TFrmFilterGrid::hideRows(GridTable& grid) const {
    FilterRules model(grid, FilterRules::ShownColumns);
    model.rules = m_rules;
    // Indexed by grid row. Row 0 is no data row, so the searches below start at 1.
    const std::vector<bool> passing = model.passing(grid);
    TableFace* face = grid.face();
    grid.setFace(nullptr);  // keeps the widget from arranging its rows anew behind each single change
    for (const int row : grid.dataRows()) grid.setRowHidden(row, !passing[size_t(row)]);
    grid.setFace(face);
    grid.refresh();

    const int current = grid.currentRow();
    // The cursor stays where it is if its row is still visible.
    if (current > 0 && passing[size_t(current)]) return;
    // Looks from the current row downwards, then from the top. With the cursor on row 3 and rows 1
    // and 5 passing, it goes to 5; if only row 1 passes, it goes back to 1.
    auto next = std::find(passing.begin() + std::max(1, current), passing.end(), true);
    if (next == passing.end()) next = std::find(passing.begin() + 1, passing.end(), true);
    if (next != passing.end())
        grid.setCurrentRow(int(next - passing.begin()));
    else
        grid.placeCursor(grid.currentCol(), 0);  // scripts must not find a row that nobody sees
}

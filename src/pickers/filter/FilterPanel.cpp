// Typed names become codes when a field is left by Enter or the filter is taken, never on losing the focus: a picker
// that opens then would stand in the way of Esc and of every click.
#include "pickers/filter/FilterPanel.h"

#include "catalog/FiscalYear.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "pickers/PickList.h"
#include "pickers/TypedText.h"
#include "pickers/filter/FilterCodes.h"
#include "session/Session.h"
#include "toolkit/fields/FarsiCalendar.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/values/Dates.h"

#include <QAction>
#include <QComboBox>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpression>

namespace {

constexpr int editorWidth = 170, mostListRows = 5;
constexpr Phrase everything{u"همه", u"All", u"الكل"};

// The range is a function, so the days are worked out when the button is pressed and not when the
// panel is built.
struct PeriodButton {
    Phrase caption;
    Qt::Key key;
    DayRange (*range)();
};
// monthRange takes -1 for today, 0 for the whole year and 1 to 12 for a month. The table must
// outlive the panels, because the buttons' handlers keep references to its rows.
constexpr PeriodButton periodButtons[] = {
    {{u"امروز", u"Today", u"اليوم"}, Qt::Key_F3, [] { return monthRange(-1); }},
    {{u"این ماه", u"This month", u"هذا الشهر"}, Qt::Key_F5, [] { return monthBefore(0); }},
    {{u"ماه قبل", u"Last month", u"الشهر الماضي"}, Qt::Key_F6, [] { return monthBefore(1); }},
    {{u"همهٔ سال", u"Year", u"السنة"}, Qt::Key_F7, [] { return monthRange(0); }},
};

// Ctrl with a function key takes that month, Ctrl+Down today, as in every date field.
std::optional<DayRange> rangeOfKey(const QKeyEvent& key) {
    // Without Ctrl the function keys are left to the shortcuts of the period buttons: F5 is this
    // month, Ctrl+F5 the fifth month.
    if (!(key.modifiers() & Qt::ControlModifier)) return {};
    if (key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F12) return monthRange(key.key() - Qt::Key_F1 + 1);
    if (key.key() == Qt::Key_Down) return monthRange(-1);
    return {};
}

// Fits a span of days to what the field can hold: UpTo takes the last day, a range both, and
// another field only the first.
FilterEntry entryFor(const FilterField& field, const DayRange& range) {
    if (field.kind == FilterKind::UpTo) return {.to = range.to};
    return {range.from, field.kind == FilterKind::Range ? range.to : QString()};
}

// Splits only where the field takes several values, so a comma in a single value stays part of it.
// "12, 15;;18" gives 12, 15 and 18; blank text gives an empty list.
QStringList valuesIn(const FilterField& field, const QString& text) {
    static const QRegularExpression separator(QStringLiteral("\\s*[,;،؛]\\s*"));
    const QString typed = tidyTyped(text);
    if (typed.isEmpty()) return {};
    return field.takesSeveral() ? typed.split(separator, Qt::SkipEmptyParts) : QStringList{typed};
}

// Makes one of three widgets, and showEntry and readEntries tell them apart by their type. A new
// kind of editor must be added in both, since what they don't recognise is cast to one of these.
QWidget* newEditor(const FilterField& field, QWidget* parent) {
    if (field.choiceNames.isEmpty()) {
        auto* edit = new QLineEdit(parent);
        shapeValueEdit(*edit, field.value);
        return edit;
    }
    if (field.takesSeveral()) {
        auto* list = new PickList(PickList::Ticks, parent);
        for (int i = 0; i < field.choiceNames.size(); ++i) list->add(field.choiceNames[i], field.choiceValues[i]);
        list->showRows(std::min(list->count(), mostListRows));
        return list;
    }
    auto* combo = new QComboBox(parent);
    // The first row carries an empty value, which the model reads as no limit.
    combo->addItem(everything, QString());
    for (int i = 0; i < field.choiceNames.size(); ++i) combo->addItem(field.choiceNames[i], field.choiceValues[i]);
    return combo;
}

bool hasEnds(const FilterField& field) {
    return field.kind == FilterKind::Range || field.kind == FilterKind::UpTo;
}

}  // namespace

void shapeValueEdit(QLineEdit& edit, FilterValue kind) {
    edit.setLayoutDirection(kind == FilterValue::Date || isFigure(kind) ? Qt::LeftToRight : sessionDirection());
    edit.setAlignment(Qt::Alignment(leadingEdge(sessionDirection())));
    edit.setFont(isFigure(kind) && sessionDirection() == Qt::RightToLeft ? amountFont() : sessionFont());
}

// The grid has two halves of a label and an editor each: labels in columns 0 and 2, editors in 1
// and 3. Entries are shown last, when the editors exist.
FilterPanel::FilterPanel(FilterModel model, QWidget* parent)
    : QWidget(parent), m_model(std::move(model)), m_grid(new QGridLayout(this)) {
    setLayoutDirection(sessionDirection());
    m_grid->setContentsMargins({});
    m_grid->setSpacing(8);
    for (const int column : {1, 3}) {
        m_grid->setColumnStretch(column, 1);
        m_grid->setColumnMinimumWidth(column, editorWidth);
    }
    for (int field = 0; field < m_model.fields().size(); ++field) addField(field);
    endLine();
    // The empty row below the last line takes the spare height, so the lines stay together at the
    // top.
    m_grid->setRowStretch(m_cell / 2, 1);
    for (Editor& each : m_editors) showEntry(each);
}

// Moves to the start of a line: cell 3 becomes 4, while 4 stays.
void FilterPanel::endLine() {
    m_cell += m_cell % 2;
}

void FilterPanel::addField(int field) {
    constexpr Phrase from{u"از %1", u"%1 from", u"من %1"}, to{u"تا %1", u"%1 to", u"إلى %1"};
    const FilterField& rule = m_model.fields()[field];
    if (!hasEnds(rule)) return addEditor(field, false, rule.caption);
    // A range begins on a fresh line so that its two ends stand side by side.
    endLine();
    if (rule.kind == FilterKind::Range) addEditor(field, false, from.text().arg(rule.caption));
    addEditor(field, true, to.text().arg(rule.caption));
    if (field == m_model.periodField()) addPeriodButtons(field);
}

// Builds an editor with its label and places it at m_cell. An editor with a code table takes a
// whole line, since the name of its code is shown in the other half.
void FilterPanel::addEditor(int field, bool upperEnd, const QString& caption) {
    const FilterField& rule = m_model.fields()[field];
    Editor added{field, upperEnd, newEditor(rule, this)};
    auto* edit = qobject_cast<QLineEdit*>(added.widget);
    const bool picks = edit && !rule.codeTable.isEmpty();
    added.widget->setObjectName((hasEnds(rule) ? QLatin1String(upperEnd ? "FarTo" : "FarFrom") : QLatin1String()) +
                                rule.column);
    added.widget->setAccessibleName(caption);
    added.widget->installEventFilter(this);
    if (picks) endLine();
    const int line = m_cell / 2, column = m_cell % 2 * 2;
    m_grid->addWidget(fieldLabel(caption), line, column);
    m_grid->addWidget(added.widget, line, column + 1);
    m_cell += picks ? 2 : 1;
    if (picks) {
        added.name = fieldLabel({});
        // A long name, or several joined ones, must not widen the panel; the label takes just the
        // width that is there.
        added.name->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
        m_grid->addWidget(added.name, line, 2, 1, 2);
        // Keeps the place and not a reference, because m_editors may move its items as it grows.
        // The size before the append is the place this editor is about to get.
        connect(edit->addAction(icon(QStringLiteral("three-dots")), QLineEdit::TrailingPosition), &QAction::triggered,
                this, [this, place = m_editors.size()] { pickCode(m_editors[place]); });
    }
    // A change of the text takes back the mark and the message, whether it was typed or set by the
    // code.
    if (edit)
        connect(edit, &QLineEdit::textChanged, this, [this, edit] {
            setRefused(edit, false);
            Q_EMIT refused({});
        });
    m_editors += added;
}

void FilterPanel::addPeriodButtons(int field) {
    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(4);
    for (const PeriodButton& period : periodButtons) {
        const QKeySequence key(period.key);
        auto* button = new QPushButton(key.toString() + u' ' + period.caption.text(), this);
        setHotKeyButton(button);
        button->setShortcut(key);
        // Enter must go on walking through the fields, and a press must leave the focus where it
        // is, so the buttons take neither.
        button->setAutoDefault(false);
        button->setFocusPolicy(Qt::NoFocus);
        connect(button, &QPushButton::pressed, this,
                [this, field, &period] { setEntry(field, entryFor(m_model.fields()[field], period.range())); });
        buttons->addWidget(button);
    }
    buttons->addStretch();
    // The buttons get a line of their own below the range, under the editors and not under the
    // labels.
    endLine();
    m_grid->addLayout(buttons, m_cell / 2, 1, 1, 3);
    m_cell += 2;
}

// Writes the model's entry into one editor. Whatever was typed but not yet read is lost, so
// readEntries goes first where the typed text counts.
void FilterPanel::showEntry(Editor& editor) {
    constexpr Phrase hint{u"کد یا بخشی از نام؛ F2 فهرست", u"Code or part of a name; F2 lists",
                          u"رمز أو جزء من الاسم؛ F2 للقائمة"};
    const FilterField& rule = m_model.fields()[editor.field];
    const FilterEntry& entry = m_model.entry(editor.field);
    const QString text = rule.takesSeveral() ? entry.values.join(QStringLiteral("; "))
                         : editor.upperEnd   ? entry.to
                                             : entry.from;
    if (auto* list = dynamic_cast<PickList*>(editor.widget)) return list->setTickedValues(entry.values);
    if (auto* combo = qobject_cast<QComboBox*>(editor.widget))
        return combo->setCurrentIndex(std::max(0, combo->findData(text)));
    static_cast<QLineEdit*>(editor.widget)->setText(text);
    if (!editor.name) return;
    // Text that comes from the model counts as looked up, so findCodes leaves it alone until
    // somebody changes it.
    editor.lookedUpText = text;
    QStringList names;
    for (const QString& code : valuesIn(rule, text)) names += codeRow(rule.codeTable, code).name;
    editor.name->setText(text.isEmpty() ? hint.text() : names.join(QStringLiteral(" | ")));
}

void FilterPanel::readEntries() {
    for (const Editor& each : std::as_const(m_editors)) {
        const FilterField& rule = m_model.fields()[each.field];
        // Starts from the stored entry because each editor of a range knows only its own end. The
        // "from" editor stores its text first, then the "to" editor reads that entry back and adds
        // the other end.
        FilterEntry entry = m_model.entry(each.field);
        const auto* edit = qobject_cast<QLineEdit*>(each.widget);
        if (const auto* list = dynamic_cast<PickList*>(each.widget))
            entry.values = list->tickedValues();
        else if (!edit)
            entry.from = static_cast<QComboBox*>(each.widget)->currentData().toString();
        else if (rule.takesSeveral())
            entry.values = valuesIn(rule, edit->text());
        else
            (each.upperEnd ? entry.to : entry.from) = edit->text();
        m_model.setEntry(each.field, entry);
    }
}

// A range has two editors for one field, so both are shown again.
void FilterPanel::setEntry(int field, const FilterEntry& entry) {
    m_model.setEntry(field, entry);
    for (Editor& each : m_editors)
        if (each.field == field) showEntry(each);
}

void FilterPanel::clear() {
    m_model.clear();
    for (Editor& each : m_editors) showEntry(each);
}

QWidget* FilterPanel::editor(const QString& fieldName) const {
    const bool upperEnd = fieldName.startsWith(u"AASTo");
    // "AASToSanadDate" means the upper end of SanadDate. An unknown column gives -1, which matches
    // no editor and leads to the first one below.
    const int field = m_model.indexOf(upperEnd || fieldName.startsWith(u"AASFr") ? fieldName.mid(5) : fieldName);
    for (const Editor& each : m_editors)
        if (each.field == field && each.upperEnd == upperEnd) return each.widget;
    return m_editors.value(0).widget;
}

// Marks the editor, brings the user there and sends the reason. Selecting the text lets the next
// key replace it, and that change then clears the mark.
void FilterPanel::refuse(const Editor& editor, const QString& reason) {
    setRefused(editor.widget, true);
    editor.widget->setFocus(Qt::TabFocusReason);
    if (auto* edit = qobject_cast<QLineEdit*>(editor.widget)) edit->selectAll();
    Q_EMIT refused(reason);
}

// Replaces typed names by codes. True means the editor may be left, also when there was nothing to
// look up; false means a name stayed without a code and the editor was refused.
bool FilterPanel::findCodes(Editor& editor) {
    constexpr Phrase notFound{u"%1: برای «%2» کدی انتخاب نشد", u"%1: no code was chosen for \"%2\"",
                              u"%1: لم يتم اختيار رمز لـ «%2»"};
    auto* edit = qobject_cast<QLineEdit*>(editor.widget);
    // Unchanged text isn't looked up again, or a picker could open each time Enter passes the
    // field.
    if (!editor.name || edit->text() == editor.lookedUpText) return true;
    const FilterField& rule = m_model.fields()[editor.field];
    QStringList codes;
    for (const QString& typed : valuesIn(rule, edit->text())) {
        codes += findCode(rule.codeTable, typed);
        // The text is rewritten only after the last name has its code. A refusal halfway leaves it
        // as typed.
        if (!codes.last().isEmpty()) continue;
        refuse(editor, notFound.text().arg(rule.caption, typed));
        return false;
    }
    edit->setText(codes.join(QStringLiteral("; ")));
    // The order matters: showEntry writes the model's entry back, so the codes must be read into
    // the model first, or the old text would return. It also fills in the names and remembers the
    // text as looked up.
    readEntries();
    showEntry(editor);
    return true;
}

void FilterPanel::pickCode(Editor& editor) {
    const FilterField& rule = m_model.fields()[editor.field];
    const QString code = findCode(rule.codeTable, {});
    if (code.isEmpty()) return;
    auto* edit = static_cast<QLineEdit*>(editor.widget);
    // Further codes are added to those already there. In an empty field this gives ";12", and
    // valuesIn skips the empty part.
    edit->setText(rule.takesSeveral() ? edit->text() + u';' + code : code);
    findCodes(editor);
}

// Settles one editor before the focus moves on or the filter is taken. Names become codes first,
// so that the value test sees the code; then the entry is stored and shown in its plain form.
bool FilterPanel::leave(Editor& editor) {
    if (!findCodes(editor)) return false;
    const auto* edit = qobject_cast<QLineEdit*>(editor.widget);
    const FilterField& rule = m_model.fields()[editor.field];
    // A list can't be tested as one value here; FilterModel::check tests its parts one by one.
    const QString problem = edit && !rule.takesSeveral() ? valueProblem(rule.value, edit->text()) : QString();
    if (!problem.isEmpty()) {
        refuse(editor, rule.caption + QStringLiteral(": ") + problem);
        return false;
    }
    readEntries();
    showEntry(editor);
    return true;
}

// Settles the editors in order and stops at the first refusal, so at most one message appears at a
// time.
bool FilterPanel::take() {
    for (Editor& each : m_editors)
        if (!leave(each)) return false;
    // Comes after the loop because it needs whole entries: the order of two ends and the required
    // fields can't be judged from a single editor.
    const auto refusal = m_model.check();
    if (!refusal) return true;
    for (const Editor& each : std::as_const(m_editors))
        if (each.field == refusal->field && each.upperEnd == refusal->upperEnd) refuse(each, refusal->reason);
    return false;
}

// True means the key is used up and the widget doesn't get it.
bool FilterPanel::takeKey(int place, const QKeyEvent& key) {
    Editor& current = m_editors[place];
    const FilterField& rule = m_model.fields()[current.field];
    // Goes before the arrows, or Ctrl+Down would walk to the next field when it should enter
    // today.
    if (const auto range = rule.value == FilterValue::Date ? rangeOfKey(key) : std::nullopt) {
        setEntry(current.field, entryFor(rule, *range));
        return true;
    }
    if (key.key() == Qt::Key_F2 && current.name) {
        pickCode(current);
        return true;
    }
    if (key.key() == Qt::Key_F2 && rule.value == FilterValue::Date) {
        auto* field = static_cast<QLineEdit*>(current.widget);
        // Closing the calendar without a choice leaves the text as it was.
        if (const auto day = pickDate(this, field->text())) field->setText(*day);
        return true;
    }
    // Only one-line editors give up their arrows; a list or a combo box needs them to move among
    // its own rows.
    const bool arrow =
        (key.key() == Qt::Key_Up || key.key() == Qt::Key_Down) && qobject_cast<QLineEdit*>(current.widget);
    if (!arrow && !isEnter(key)) return false;
    const int next = key.key() == Qt::Key_Up ? std::max(0, place - 1) : place + 1;
    // Going forward settles the field first. If it is refused, the key still counts as used, so
    // Enter doesn't reach the dialog. Going up asks nothing, and take looks at the field later.
    if (next > place && !leave(current)) return true;
    if (next < m_editors.size())
        m_editors[next].widget->setFocus(Qt::TabFocusReason);
    else if (!arrow)
        Q_EMIT walkedThrough();
    return true;
}

bool FilterPanel::eventFilter(QObject* watched, QEvent* event) {
    // False hands the event on to the editor, so keys that takeKey doesn't want work as usual.
    if (event->type() != QEvent::KeyPress) return false;
    for (int place = 0; place < m_editors.size(); ++place)
        if (m_editors[place].widget == watched) return takeKey(place, *static_cast<QKeyEvent*>(event));
    return false;
}

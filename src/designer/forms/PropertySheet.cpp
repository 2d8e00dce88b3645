/*
 * Turns a list of property descriptors into rows of label and editor, bound to one record at a
 * time. For each column a maker function connects the editor's change signal to write() and leaves
 * a closure in m_readers that loads the editor again. showRecord() changes the record and runs
 * these closures with m_reading set, so that loading is not mistaken for typing. write() stores a
 * changed text, marks the shared draft as changed and calls edited. The record is held by pointer,
 * so showRecord(nullptr) must come before anything that moves or erases it.
 */
#include "designer/forms/PropertySheet.h"

#include "designer/forms/DesignerParts.h"
#include "designer/forms/EventEditor.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "dialogs/keyboard/KeyLetters.h"
#include "formbuilder/layout/HotKeys.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QCheckBox>
#include <QColorDialog>
#include <QComboBox>
#include <QFormLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QRegularExpressionValidator>
#include <QScopedValueRollback>

namespace {

constexpr int widestEditor = 460, linesHeight = 56;
constexpr Phrase otherColour{u"رنگ دیگر…", u"Another colour…", u"لون آخر…"},
    pressKey{u"کلید را بزنید", u"Press the key", u"اضغط المفتاح"};

// Shows the key that is pressed in it; Backspace takes it away. Tab, Enter and Esc do what they always do, and once it
// has one so do the keys of the window: Ctrl+S saves.
class KeyRecorder : public QLineEdit {
public:
    std::function<void()> recorded;
    // True while the next key belongs to the recorder, which takesEveryKey() reports. A recorded
    // key ends it; Backspace or a new focus starts it again.
    bool awaitsKey = true;

private:
    void focusInEvent(QFocusEvent* event) override {
        awaitsKey = true;
        QLineEdit::focusInEvent(event);
    }
    void keyPressEvent(QKeyEvent* event) override {
        // Without held keys just F1 to F11 count, so F5 is recorded while a plain letter or F12 is
        // passed on. With held keys the name needs a "+", as in "Ctrl+S".
        const bool plain = !heldKeys(*event);
        const QString name = keyText(latinKey(*event), event->modifiers());
        const bool isKey = plain ? event->key() >= Qt::Key_F1 && event->key() <= Qt::Key_F11 : name.contains(u'+');
        if (!isKey && event->key() != Qt::Key_Backspace) return event->ignore();
        setText(isKey ? name : QString());
        awaitsKey = !isKey;
        // Comes after setText(), because the handler reads the new key from text().
        recorded();
    }
};

// Shows an event in short; F2, Space or a double click open it.
class EventLine : public QLineEdit {
public:
    std::function<void()> open;

private:
    void keyPressEvent(QKeyEvent* event) override {
        // The base class gets no key press, so the summary can't be typed over.
        event->key() == Qt::Key_F2 || event->key() == Qt::Key_Space ? open() : event->ignore();
    }
    void mouseDoubleClickEvent(QMouseEvent*) override { open(); }
};

QLabel* headingLabel(const QString& text, bool isFirst) {
    QLabel* label = fieldLabel(text);
    label->setFont(sessionDirection() == Qt::RightToLeft ? textFont(10, true) : latinFont(10, true));
    label->setContentsMargins(0, isFirst ? 0 : 10, 0, 0);
    colourText(label, theme().accent);
    return label;
}

QIcon swatch(const QString& stored) {
    QPixmap patch(14, 14);
    patch.fill(stored.isEmpty() ? QColor(Qt::transparent) : storedColor(stored.toInt()));
    return patch;
}

}  // namespace

// The closures copy their descriptor, so the properties may go after construction; the draft is
// kept by reference and must outlive the sheet.
PropertySheet::PropertySheet(Draft& draft, const Properties& properties, Use use) : m_draft(draft) {
    auto* sheet = new QWidget;
    auto* lines = new QFormLayout(sheet);
    lines->setVerticalSpacing(4);
    lines->setFieldGrowthPolicy(QFormLayout::AllNonFixedFieldsGrow);
    for (const Property& property : properties) {
        if (property.editor == Editor::Heading) {
            lines->addRow(headingLabel(property.caption, lines->rowCount() == 0));
            continue;
        }
        QWidget* editor = makeEditor(property);
        editor->setObjectName(property.column);
        editor->setToolTip(property.column);
        editor->setMaximumWidth(widestEditor);
        // Switched off one by one: Qt keeps such a child disabled when showRecord() enables the
        // widget around it.
        editor->setEnabled(use == Use::Edit);
        editor->installEventFilter(this);
        const QString caption = property.caption;
        QLabel* label = caption.isEmpty() ? asCode(fieldLabel(property.column)) : fieldLabel(caption);
        label->setAlignment(label->alignment() | Qt::AlignVCenter);
        lines->addRow(label, editor);
        if (!m_first) m_first = editor;
    }
    setWidget(sheet);
    setWidgetResizable(true);
    // Disabled editors take no focus, so for reading the scroll area takes it and can be scrolled
    // by keys.
    setFocusPolicy(use == Use::Edit ? Qt::NoFocus : Qt::StrongFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    showRecord(nullptr);
}

void PropertySheet::showRecord(TDualList* record) {
    m_record = record;
    // Several editors send their change signal when a program fills them, too. While this is set
    // write() returns at once, and stored values stay as they are.
    const QScopedValueRollback reading(m_reading, true);
    for (const auto& read : std::as_const(m_readers)) read();
    widget()->setEnabled(record != nullptr);
}

void PropertySheet::focusFirst() {
    m_first->setFocus(Qt::TabFocusReason);
    // SetFocus() marks no text if the line had the keyboard already.
    if (auto* line = qobject_cast<QLineEdit*>(m_first)) line->selectAll();
}

bool PropertySheet::takesEveryKey(const QWidget* editor) {
    const auto* recorder = dynamic_cast<const KeyRecorder*>(editor);
    return recorder && recorder->awaitsKey;
}

void PropertySheet::write(const Property& property, const QString& text) {
    if (m_reading || !m_record || text == value(property)) return;
    // Asked before the column is stored, since value() gives the new text afterwards. With
    // FieldName and RowName both "Price", typing "Cost" changes both; had RowName been "P1", it
    // would stay. Two empty columns count as equal, so the follower of a blank record goes along
    // from the first letter.
    const bool follows = !property.follower.isEmpty() && m_record->ByName(property.follower) == value(property);
    setValue(*m_record, property.column, text);
    if (follows) {
        setValue(*m_record, property.follower, text);
        // Tested first, since operator[] would insert an empty function for a follower without an
        // editor, and calling that throws.
        if (m_readers.contains(property.follower)) m_readers[property.follower]();
    }
    m_draft.isChanged = true;
    if (edited) edited();
}

QWidget* PropertySheet::makeEditor(const Property& property) {
    switch (editorOf(property)) {
        case Editor::Lines:
            return linesEditor(property);
        case Editor::Flag:
            return flagEditor(property);
        case Editor::Choice:
        case Editor::Offer:
        case Editor::Colour:
            return listEditor(property);
        case Editor::Key:
            return keyEditor(property);
        case Editor::Event:
            return eventEditor(property);
        default:
            return lineEditor(property);
    }
}

QWidget* PropertySheet::lineEditor(const Property& property) {
    auto* line = new QLineEdit;
    const Editor kind = editorOf(property);
    // A minus and up to nine digits of any script are let in; nine digits always fit a 32-bit int.
    if (kind == Editor::Code)
        writeFromLeft(*line);
    else
        line->setAlignment(Qt::Alignment(leadingEdge(sessionDirection())) | Qt::AlignVCenter);
    if (kind == Editor::Number)
        line->setValidator(new QRegularExpressionValidator(QRegularExpression("-?\\p{Nd}{0,9}"), line));
    connect(line, &QLineEdit::textEdited, this, [=, this](const QString& text) {
        // A lone "-" is a number half typed and is stored as empty; digits of other scripts are
        // stored as Latin ones.
        write(property, kind != Editor::Number ? text : text == u"-" ? QString() : latinDigits(text));
    });
    m_readers[property.column] = [=, this] {
        line->setText(value(property));
        line->setCursorPosition(0);
    };
    return line;
}

QWidget* PropertySheet::linesEditor(const Property& property) {
    QPlainTextEdit* lines = codeLines();
    lines->setFixedHeight(linesHeight);
    lines->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    connect(lines, &QPlainTextEdit::textChanged, this,
            [=, this] { write(property, lines->toPlainText().replace("\n", "\r\n")); });
    // Qt breaks lines with "\n" and the record with "\r\n". Loading fires textChanged as well, but
    // m_reading keeps the text from being written back.
    m_readers[property.column] = [=, this] { lines->setPlainText(value(property)); };
    return lines;
}

QWidget* PropertySheet::flagEditor(const Property& property) {
    auto* tick = new QCheckBox;
    connect(tick, &QCheckBox::toggled, this, [=, this](bool isOn) { write(property, isOn ? "1" : "0"); });
    m_readers[property.column] = [=, this] { tick->setChecked(isTrue(value(property))); };
    return tick;
}

QWidget* PropertySheet::listEditor(const Property& property) {
    auto* list = new QComboBox;
    // Unlike the default policy of a combo box, this one gives no focus for turning the wheel.
    list->setFocusPolicy(Qt::StrongFocus);
    list->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    list->setMaxVisibleItems(18);
    if (editorOf(property) == Editor::Offer) {
        asCode(list)->setEditable(true);
        list->setInsertPolicy(QComboBox::NoInsert);
        list->setCompleter(nullptr);  // "F1" must not become "F10"
        connect(list, &QComboBox::editTextChanged, this, [=, this](const QString& text) { write(property, text); });
    } else {
        // activated comes from the user's choice and not from setCurrentIndex(). The entry for
        // another colour carries no data, which tells it from the real choices.
        connect(list, &QComboBox::activated, this, [=, this] {
            list->currentData().isValid() ? write(property, list->currentData().toString())
                                          : chooseColour(*list, property);
        });
    }
    m_readers[property.column] = [=, this] { fillList(*list, property); };
    return list;
}

// A stored value that isn't among the choices is offered too, so that it can be seen and kept.
void PropertySheet::fillList(QComboBox& list, const Property& property) {
    list.clear();
    if (!m_record) return;
    const bool ofColours = editorOf(property) == Editor::Colour;
    Choices choices = choicesOf(property, m_draft.design, *m_record);
    // The builder takes an empty value for the first choice.
    const bool meansFirst = property.editor == Editor::OfBuilder && value(property).isEmpty();
    const QString stored = meansFirst ? choices.first().value : value(property);
    // With "7" stored and "0", "1" and "2" to choose from, the list gets four entries, with "7" in
    // front and selected.
    if (std::ranges::count(choices, stored, &PropertyChoice::value) == 0)
        choices.prepend({stored, ofColours ? storedColor(stored.toInt()).name() : QString()});
    for (const PropertyChoice& choice : std::as_const(choices)) {
        const QString caption = choice.caption.isEmpty() ? choice.value : choice.caption;
        list.addItem(ofColours ? swatch(choice.value) : QIcon(), caption, choice.value);
    }
    if (ofColours) list.addItem(otherColour);
    // The search succeeds, since a missing value was put in front. Its index fits the list because
    // the entry for another colour stands last.
    list.setCurrentIndex(int(std::ranges::find(choices, stored, &PropertyChoice::value) - choices.begin()));
}

void PropertySheet::chooseColour(QComboBox& list, const Property& property) {
    const QColor chosen = QColorDialog::getColor(storedColor(value(property).toInt()), this, property.caption);
    // Red lies in the lowest byte and blue in the highest: red 255, green 128, blue 0 gives 128 *
    // 256 + 255 = 33023.
    if (chosen.isValid()) write(property, QString::number(chosen.blue() << 16 | chosen.green() << 8 | chosen.red()));
    // Runs after a cancelled dialog too; otherwise the list would stay on the entry for another
    // colour.
    fillList(list, property);
}

QWidget* PropertySheet::keyEditor(const Property& property) {
    auto* recorder = asCode(new KeyRecorder);
    recorder->setPlaceholderText(pressKey);
    // Text pasted from a menu would show in the line without reaching the record, since only key
    // presses call recorded.
    recorder->setContextMenuPolicy(Qt::NoContextMenu);
    recorder->recorded = [=, this] { write(property, recorder->text()); };
    m_readers[property.column] = [=, this] { recorder->setText(value(property)); };
    return recorder;
}

QWidget* PropertySheet::eventEditor(const Property& property) {
    auto* line = asCode(new EventLine);
    line->setPlaceholderText(QStringLiteral("F2"));
    line->setContextMenuPolicy(Qt::NoContextMenu);
    const auto read = m_readers[property.column] = [=, this] {
        line->setText(m_record ? eventSummary(eventOf(*m_record, property.column)) : QString());
        line->setCursorPosition(0);
    };
    line->open = [=, this] {
        // There is a record here: without one showRecord() disables the sheet, and no key or click
        // gets through.
        const auto event = editEvent(property.caption, eventOf(*m_record, property.column), m_draft.vocabulary());
        if (!event) return;
        // One event fills four columns: OnEnter, OnEnterP1, OnEnterP2 and OnEnterP3. Each goes
        // through write() by itself, so parts that stayed the same are not stored again.
        const std::pair<const char*, QString> parts[] = {
            {"", event->EventName}, {"P1", event->Param1}, {"P2", event->Param2}, {"P3", event->Param3}};
        for (const auto& [ending, text] : parts) write({property.column + ending, property.caption}, text);
        read();
    };
    connect(line->addAction(icon(QStringLiteral("three-dots")), QLineEdit::TrailingPosition), &QAction::triggered, this,
            [line] { line->open(); });
    return line;
}

// The wheel scrolls the sheet and leaves the lists alone that pass under it.
bool PropertySheet::eventFilter(QObject* watched, QEvent* event) {
    auto* editor = qobject_cast<QWidget*>(watched);
    // The scroll area also filters the events of its own inner widget, which must not be scrolled
    // to as if it were an editor.
    if (event->type() == QEvent::FocusIn && editor != widget()) ensureWidgetVisible(editor, 0, 40);
    if (event->type() != QEvent::Wheel || !qobject_cast<QComboBox*>(watched))
        return QScrollArea::eventFilter(watched, event);
    event->ignore();
    return true;
}

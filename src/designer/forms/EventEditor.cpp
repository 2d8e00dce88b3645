/*
 * Lets the user edit one event and returns what was typed, or nothing when the window is left
 * without accepting. The constructor fills the fields from the event and the list from the
 * vocabulary; after that, each change of the function or the first parameter sends typed() through
 * the vocabulary's checks. The same typed() builds the result, so what is checked and what is
 * returned have one form. The vocabulary is held by reference and must outlive the editor.
 */
#include "designer/forms/EventEditor.h"

#include "catalog/formulas/Scripts.h"
#include "designer/forms/DesignerParts.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/HelpWindow.h"
#include "dialogs/keyboard/TypedTexts.h"
#include "toolkit/fields/Keys.h"

#include <QFormLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTreeWidget>

namespace {

constexpr Phrase functionLabel{u"تابع", u"Function", u"الدالة"},
    parameterLabel{u"پارامتر %1", u"Parameter %1", u"المعامل %1"}, commandTitle{u"فرمان", u"Command", u"الأمر"},
    parametersTitle{u"پارامترها", u"Parameters", u"المعاملات"}, effectTitle{u"کار", u"Effect", u"الأثر"},
    commandHint{u"جستجوی فرمان (Ctrl+F)؛ Enter آن را درج می‌کند",
                u"Search the commands (Ctrl+F); Enter inserts one", u"ابحث عن أمر (Ctrl+F)؛ Enter يدرجه"};

class EventEditor : public DialogFrame {
public:
    EventEditor(const QString& title, const TEvents& event, const Vocabulary& vocabulary)
        : DialogFrame(QStringLiteral("pencil-square"), title), m_before(event), m_vocabulary(vocabulary) {
        addHelp(*this, QStringLiteral("FrmReference"));  // F1 opens the page on shared scripts
        buildFields();
        buildCommands();
        m_first->setPlainText(takesScript(event.EventName) ? stepByLine(event.Param1) : event.Param1);
        m_first->moveCursor(QTextCursor::End);
        // Read back from the widget, not taken from the event, because the layout by steps and the
        // widget's own line breaks may differ from the stored text. typed() compares with this.
        m_shown = m_first->toPlainText();
        connect(m_function, &QLineEdit::textChanged, this, [this] { showProblems(); });
        connect(m_first, &QPlainTextEdit::textChanged, this, [this] { showProblems(); });
        // The signals were connected after the filling, so the initial state needs this call of
        // its own.
        showProblems();
        m_typed.watch({m_function, m_first, m_second, m_third});
        fitToScreen(*this, {900, 680});
        (event.EventName.isEmpty() ? static_cast<QWidget*>(m_search) : m_first)->setFocus();
    }

    TEvents typed() const {
        QString first = m_first->toPlainText();
        // An untouched parameter goes back exactly as it was stored, so merely opening and
        // accepting doesn't reformat a script. A changed one gets "\r\n" for each "\n" of the
        // widget.
        first = first == m_shown ? m_before.Param1 : first.replace("\n", "\r\n");
        return {m_function->text().trimmed(), first, m_second->text(), m_third->text()};
    }

    void reject() override {
        if (m_typed.mayBeLost()) DialogFrame::reject();
    }

private:
    void buildFields() {
        auto* fields = new QFormLayout;
        fields->addRow(fieldLabel(functionLabel), m_function = asCode(new QLineEdit(m_before.EventName)));
        fields->addRow(fieldLabel(parameterLabel.text().arg(1)), m_first = codeLines());
        fields->addRow(fieldLabel(parameterLabel.text().arg(2)), m_second = asCode(new QLineEdit(m_before.Param2)));
        fields->addRow(fieldLabel(parameterLabel.text().arg(3)), m_third = asCode(new QLineEdit(m_before.Param3)));
        body().addLayout(fields, 1);
    }

    void buildCommands() {
        m_commands = asCode(recordList({commandTitle, parametersTitle, effectTitle}));
        for (const Command* command : m_vocabulary.commands()) {
            auto* item = new QTreeWidgetItem(m_commands, {command->name, command->parameters, command->effect});
            for (const int column : {1, 2}) item->setToolTip(column, item->text(column));
        }
        m_commands->setColumnWidth(0, 170);
        m_commands->setColumnWidth(1, 250);
        body().addWidget(m_search = searchBox(*m_commands, commandHint));
        body().addWidget(m_commands, 1);
        connect(m_commands, &QTreeWidget::itemDoubleClicked, this, [this] { insertCommand(); });
    }

    // Into a script as its next step, with the caret among the parameters; else it becomes the function.
    void insertCommand() {
        const QTreeWidgetItem* chosen = m_commands->currentItem();
        // A search without a match leaves no current row; then nothing is inserted.
        if (!chosen || chosen->isHidden()) return;
        m_first->setFocus();
        if (!takesScript(m_function->text())) return m_function->setText(chosen->text(0));
        // Going to the end of the line first keeps a step from being split by the new one.
        m_first->moveCursor(QTextCursor::EndOfBlock);
        // At the end of a line, atBlockStart() holds only if the line is empty; then the step
        // fills that line instead of starting another.
        m_first->insertPlainText((m_first->textCursor().atBlockStart() ? "" : "\n") + chosen->text(0) + "#;;#");
        // Three steps back from the end of "Name#;;#" put the caret right behind the first "#",
        // where the first parameter begins.
        for (int back = 0; back < 3; ++back) m_first->moveCursor(QTextCursor::PreviousCharacter);
    }

    // At most three problems are shown; without any, the text is empty.
    void showProblems() { refuse(m_vocabulary.problems(typed()).mid(0, 3).join(u'\n')); }

    void keyPressEvent(QKeyEvent* event) override {
        if (isControlKey(*event, Qt::Key_F)) return m_search->setFocus(Qt::ShortcutFocusReason);
        // This must precede the test for a QLineEdit, since the search box is one too and Enter
        // there would only move the focus on.
        if (isEnter(*event) && (m_search->hasFocus() || m_commands->hasFocus())) return insertCommand();
        if (isEnter(*event) && qobject_cast<QLineEdit*>(focusWidget())) return void(focusNextChild());
        DialogFrame::keyPressEvent(event);
    }

    TEvents m_before;
    const Vocabulary& m_vocabulary;
    QString m_shown;
    QLineEdit *m_function, *m_second, *m_third, *m_search;
    QPlainTextEdit* m_first;
    QTreeWidget* m_commands;
    TypedTexts m_typed;
};

}  // namespace

std::optional<TEvents> editEvent(const QString& title, const TEvents& event, const Vocabulary& vocabulary) {
    EventEditor editor(title, event, vocabulary);
    return editor.run(nullptr) ? std::optional(editor.typed()) : std::nullopt;
}

QString eventSummary(const TEvents& event) {
    // simplified() turns line breaks and runs of blanks into single spaces, so a parameter of
    // several lines still gives one line.
    if (!takesScript(event.EventName)) return (event.EventName + u' ' + event.Param1).simplified();
    QStringList names;
    // A script is summed up by the names of its steps, without their parameters, as in "First,
    // Second".
    for (const ScriptStep& step : ParseActionScript(event.Param1)) names += step.name.trimmed();
    return names.join(QStringLiteral(", "));
}

// The editor of a grid's current cell. The grid paints frame and background, so that only the caret appears when the
// editor opens. Keys that move, end or undo the entry are left to the grid, its parent.
#pragma once

#include "toolkit/fields/ClickedEdit.h"
#include "toolkit/table/ZyColumn.h"
#include "toolkit/values/TypingRules.h"

class TGridInplaceEdit : public ClickedEdit {
    Q_OBJECT

public:
    explicit TGridInplaceEdit(QWidget* parent);

    // Typing: the next key replaces the text, and arrows leave the cell. Clicking: the click that opened the editor
    // counts as the first click in it.
    enum class Start { Typing, Clicking, Editing };
    void bind(const TZyColumn& column, const QString& text, Qt::LayoutDirection formDirection, Start start);
    void typeText(const QString& text);  // as if typed or pasted: follows the rules of the column
    void pasteCopied();
    void setShownText(const QString& text);
    bool isChanged() const { return text() != m_boundText; }
    bool isUntouchedList() const { return m_column && m_column->isCombo() && !isChanged(); }
    void keepArrows() { m_arrowsLeave = false; }  // from now on they move the caret
    void undoAll() { setText(m_boundText); }
    void enterAnew();                      // what is typed next replaces the text, as when the cursor has just come
    void goToEnd();                        // what is typed next joins the text
    void refuse() { m_isRefused = true; }  // a message tells why the text can't stand there; typing replaces it

    std::optional<bool> modifiedBefore;  // the table's mark before the first key; empty: nothing was typed
    bool refusedCommand = false;         // the cell refused its text when the key that is being pressed came

Q_SIGNALS:
    void typed();
    void messageWanted(const QString& text);
    void controlTapped();  // Ctrl pressed and released without another key
    void commandKey();     // a key that may start a command of the window
    void focusGained();
    void focusLost(Qt::FocusReason reason);

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    bool holdsFigure() const override { return m_field.has_value(); }

private:
    bool isForGrid(const QKeyEvent& event) const;
    bool applyRule(const std::function<bool(TypedField, FieldText&)>& rule);
    void startDate();
    bool isNoDate() const;
    void dropRefused();
    void completeFromList();
    FieldText fieldText() const;

    const TZyColumn* m_column = nullptr;  // the editor is closed before a column goes
    std::optional<TypedField> m_field;
    QStringList m_completions;
    QString m_boundText;
    int m_most = 0;  // characters of the column, separators not counted
    DigitRun m_run;
    bool m_clearFirst = false, m_arrowsLeave = false, m_controlAlone = false, m_english = false, m_isRefused = false;
};

// The one-line editor of a field on a panel. Its column's type decides which keys it takes and how it shows dates,
// times and amounts; Down and Up move to the next and previous field.
#pragma once

#include "formbuilder/editors/ColumnEditor.h"
#include "toolkit/fields/ClickedEdit.h"
#include "toolkit/values/TypingRules.h"

class TZyMultiEdit : public ClickedEdit, public ColumnEditor {
    Q_OBJECT

public:
    TZyMultiEdit(TZyColumn& column, QWidget* parent);

    void setMultiType(TVelmoraEditorType type);  // for fields whose type a dialog changes
    void RunButtonColumn();
    void RunClickColumn();
    bool isRefused() const { return !m_refusal.isEmpty(); }
    void UpdateDate(const QString& text);          // "" takes the column's default
    void countAsEntered() { m_entered = text(); }  // what a date field shows now isn't taken for typed
    void setBeside(const QString& text);  // small text beside an amount, such as the percentage that it was typed as

    QWidget* widget() override { return this; }
    QString shownText() const override { return text(); }
    void refresh() override;
    void loadFromGrid(const GridTable& grid) override;
    void storeValue() override;

Q_SIGNALS:
    void refused(const QString& reason);  // "" once the text is accepted again

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    bool event(QEvent* event) override;
    bool holdsFigure() const override { return m_field.has_value(); }

private:
    void applyType();
    void limitTyping(const QString& shown);
    void fitFigures();
    int room() const;  // for the text
    QString paintedText() const;
    void paintText(QPaintEvent* event);
    void textWasChanged(const QString& text);
    bool isTypedNumber() const;
    QString fault() const;  // of what was typed
    bool waitsToBeMended() const;
    void refuse(const QString& reason);
    void dropRefused();
    void showValue(const QString& value) override;
    void enter();
    void enterAnew();
    void leave();
    void takePreset();
    void checkDate();
    void takeFocusBack(bool pressEnter);
    bool isDate() const { return column().isDate(); }

    void takeTypingBack();
    bool ownKey(const QKeyEvent& event);
    bool fillMonth(const QKeyEvent& event);
    void typeText(const QString& typed);
    void pasteCopied();
    FieldText fieldText() const;
    bool applyRule(const std::function<bool(TypedField, FieldText&)>& rule);

    std::optional<TypedField> m_field;
    QString m_refusal, m_beside;
    QString m_entered;  // the date with which the cursor came
    int m_lastKey = 0;
    DigitRun m_run;
    bool m_isTyped = false;   // not written by a script or a load
    bool m_firstKey = false;  // nothing typed yet: the first digit replaces an amount
};

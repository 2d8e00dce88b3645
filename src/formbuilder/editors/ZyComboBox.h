// Drop-down editors of fields on a panel: one that shows names and stores codes for number columns, and one whose items
// are ticked.
#pragma once

#include "formbuilder/editors/ColumnEditor.h"

#include <QComboBox>

class TZyComboBox : public QComboBox, public ColumnEditor {
    Q_OBJECT

public:
    TZyComboBox(TZyColumn& column, QWidget* parent);

    void setShownText(const QString& text);    // also shows a text that isn't in the list
    void chooseItemWith(const QString& part);  // chooses the first item that contains `part`, else the first item

    QWidget* widget() override { return this; }
    QString shownText() const override;
    void refresh() override;
    void loadFromGrid(const GridTable& grid) override;
    void storeValue() override;
    void showPopup() override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    void fill();
    void showValue(const QString& value) override;

    bool m_filling = false;
};

class TZyCheckComboBox : public QComboBox, public ColumnEditor {
    Q_OBJECT

public:
    TZyCheckComboBox(TZyColumn& column, QWidget* parent);

    QStringList ListCode;  // codes of the items, in their order
    void AddItems(const QString& name, const QString& code);
    QString Code() const;  // "0" without items
    void setCode(const QString& code);
    bool isSelected(int index) const;
    void setSelected(int index, bool selected);

    QWidget* widget() override { return this; }
    QString shownText() const override { return currentText(); }
    void refresh() override {}
    void loadFromGrid(const GridTable&) override {}
    void storeValue() override {}

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void showValue(const QString&) override {}
};

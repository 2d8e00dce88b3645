// The tick of a header field. Its column holds "1" or "0".
#pragma once

#include "formbuilder/editors/ColumnEditor.h"

#include <QCheckBox>

class FieldCheckBox : public QCheckBox, public ColumnEditor {
    Q_OBJECT

public:
    FieldCheckBox(TZyColumn& column, QWidget* parent);

    QWidget* widget() override { return this; }
    QString shownText() const override { return isChecked() ? QStringLiteral("1") : QStringLiteral("0"); }
    void refresh() override;
    void loadFromGrid(const GridTable& grid) override;
    // While ColumnEditor shows a value that was written to the column from elsewhere, keepValue
    // returns early. A written "True" therefore sets the tick but stays "True"; after a user's
    // click the column holds "1" or "0".
    void storeValue() override { keepValue(shownText()); }

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    void showValue(const QString& value) override;
};

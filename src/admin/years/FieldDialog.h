// Small window of labelled fields. Enter goes from field to field, and then to the button that confirms.
#pragma once

#include "dialogs/DialogFrame.h"

class QComboBox;
class QGridLayout;
class QLineEdit;

class FieldDialog : public DialogFrame {
public:
    FieldDialog(const QString& iconName, const QString& heading, const QString& confirmCaption = okCaption);

    QLineEdit* addText(const QString& caption, const QString& text = {});
    QLineEdit* addNumber(const QString& caption, const QString& text, int digits);
    QComboBox* addMonthChoice(const QString& caption, int month);  // month: 1 to 12, or 0 for none
    void addField(const QString& caption, QWidget* field);
    void addNote(const QString& text);
    bool refuseAt(QWidget* field, const QString& reason);  // shows why the field is refused; returns false

private:
    QGridLayout* m_grid;
};

QString typedText(const QLineEdit* edit);  // the field's text, trimmed and with Latin digits

// A small window of labelled fields. Enter moves from field to field, and ends on the first button.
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
    QComboBox* addMonthChoice(const QString& caption, int month);  // month 0: none is picked
    void addField(const QString& caption, QWidget* field);
    void addNote(const QString& text);
    bool refuseAt(QWidget* field, const QString& reason);  // always false, for mayConfirm

private:
    QGridLayout* m_grid;
};

QString typedText(const QLineEdit* edit);  // the field's text, trimmed and with Latin digits

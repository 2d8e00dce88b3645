// A calculator with a tape. Enter works the line out and leaves the result in it: a sign goes on from there, a digit
// begins anew. The tape is kept until the program ends.
#pragma once

#include "dialogs/DialogFrame.h"

class QLineEdit;
class QListWidget;

void showCalculator();

class Calculator : public DialogFrame {
public:
    explicit Calculator(QWidget* parent = nullptr);

    QString line() const;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void addKeys();
    void type(const QString& text);
    bool workOut();
    void addToTape(const QString& text);

    QListWidget* m_tape;
    QLineEdit* m_line;
    QString m_result;  // while the line still shows it
};

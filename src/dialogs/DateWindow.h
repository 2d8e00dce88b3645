// Asks for a day: typed, or chosen in the month below. Also says which calendar the program's dates follow.
#pragma once

#include "toolkit/values/Dates.h"

#include <QDialog>

class MonthDays;
class QComboBox;
class QLabel;
class QPushButton;
class RURDateEdit;

class DateWindow : public QDialog {
public:
    explicit DateWindow(QWidget* parent = nullptr);

    // The chosen date text, "" when the window was left. Sets the session's calendar kind.
    QString ShowForm(const QString& date, bool yearVisible);
    RURDateEdit* dateEdit() const { return m_date; }

protected:
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void showMonth();
    void choose(const CalendarDay& day);
    void take();

    RURDateEdit* m_date;
    QLabel* m_monthName;
    MonthDays* m_month;
    QComboBox* m_calendar;
    QPushButton* m_ok;
    QPushButton* m_exit;
};

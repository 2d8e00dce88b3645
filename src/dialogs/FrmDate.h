// Asks for a day: typed, or chosen in the month below. Also says which calendar the program's dates follow.
#pragma once

#include "dialogs/DialogFrame.h"
#include "toolkit/values/Dates.h"

class MonthDays;
class QComboBox;
class QSpinBox;
class RURDateEdit;

class TFrmDate : public DialogFrame {
public:
    explicit TFrmDate(QWidget* parent = nullptr);

    // The chosen date text, "" when the window was left. Sets the session's calendar kind.
    QString ShowForm(const QString& Text, bool YVisible);  // YVisible: with a box that turns the years
    void accept() override;

private:
    void showMonth();
    void choose(const CalendarDay& day);
    void turn(int months);  // keeps the day where that month has it

    RURDateEdit* m_date;
    QComboBox* m_calendar;
    QLabel* m_monthName;
    QSpinBox* m_year;
    MonthDays* m_month;
};

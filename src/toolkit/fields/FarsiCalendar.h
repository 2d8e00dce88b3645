// The month calendar, which begins with today each time it is opened, or with the day that its field has. FarsiDate()
// returns the chosen day, also after the calendar was closed.
#pragma once

#include "toolkit/values/Dates.h"

#include <QDialog>

#include <functional>

class QComboBox;
class QLabel;
class QPushButton;
class QSpinBox;
class QToolButton;

// The days of one month under the seven weekdays, Saturday first: on the right in a window that is read from there.
// Arrows walk on into the neighbouring months.
class MonthDays : public QWidget {
    Q_OBJECT

public:
    explicit MonthDays(QWidget* parent);
    void setDays(const CalendarDay& chosenDay, const CalendarDay& today);
    QSize sizeHint() const override;
    QRect cellOf(int day) const;

Q_SIGNALS:
    void chosen(int day);
    void stepped(int days);
    void accepted();

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    QRect cell(int column, int row) const;

    CalendarDay m_chosen{1385, 1, 1}, m_today;
};

class TfrmFarsiCalendar : public QDialog {
    Q_OBJECT

public:
    explicit TfrmFarsiCalendar(QWidget* parent = nullptr);

    QString FarsiToday(QDate today = QDate::currentDate());  // moves there; without padding: "1403/1/5"
    void beginWith(const QString& day) { m_first = day; }    // of either calendar; no valid day: today
    QString FarsiDate() const { return dateText(m_day); }
    int Year() const { return m_day.year; }
    int Month() const { return m_day.month; }
    int Day() const { return m_day.day; }
    void setYear(int year);  // impossible years and months are ignored
    void setMonth(int month);
    void setDay(int day);
    int DayOfWeek() const;  // of the chosen day: 1 Saturday to 7 Friday
    int DayPerMonth() const { return daysInMonth(Calendar::SolarHijri, m_day.year, m_day.month); }

protected:
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void moveDays(int days);
    void moveMonths(int months);
    void refresh();

    CalendarDay m_day{1385, 1, 1}, m_today;
    QString m_first;
    QLabel* m_label;
    MonthDays* m_days;
    QComboBox* m_months;
    QSpinBox* m_years;
    QPushButton* m_todayButton;
};

QString solarMonthName(int month);  // 1 to 12, in the language of the session

// Beside the name of a month: leads to the one before it (-1) or behind it (1).
QToolButton* monthArrow(int months, QWidget* parent, const std::function<void()>& turn);

// Day that the user picks from the calendar, as F2 in a date field offers. `present`: what the field holds. The text is
// as the books store it; nothing if he left by Esc.
std::optional<QString> pickDate(QWidget* field, const QString& present);

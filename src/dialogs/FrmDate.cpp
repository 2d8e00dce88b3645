/*
 * Asks for a solar day, with the text of m_date as the only place where the day is held. Clicks in
 * the month, its arrows and the year box all work out a new day from that text and write it back
 * through choose(). The change of text then calls showMonth(), which brings the month's name, the
 * year box and the days into line. accept() checks the text once more before the window may close,
 * and ShowForm() returns it.
 */
#include "dialogs/FrmDate.h"

#include "session/Session.h"
#include "toolkit/fields/DateEdit.h"
#include "toolkit/fields/FarsiCalendar.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/values/TypingRules.h"

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QSpinBox>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

constexpr Phrase noSuchDay{u"چنین روزی در تقویم نیست", u"There is no such day", u"لا يوجد هذا اليوم في التقويم"};
constexpr Phrase calendars[] = {  // in the order of their stored numbers
    {u"شمسی", u"Solar", u"شمسي"},
    {u"میلادی", u"Gregorian", u"ميلادي"},
    {u"قمری", u"Lunar", u"قمري"}};

}  // namespace

TFrmDate::TFrmDate(QWidget* parent)
    : DialogFrame(QStringLiteral("calendar3"), parent),
      m_date(new RURDateEdit(this)),
      m_calendar(new QComboBox(this)),
      m_monthName(new QLabel(this)),
      m_year(new QSpinBox(this)),
      m_month(new MonthDays(this)) {
    for (const Phrase& name : calendars) m_calendar->addItem(name);
    m_monthName->setFont(readsFromLeft() ? latinFont(10.5, true) : textFont(10.5, true));
    m_monthName->setAlignment(Qt::AlignCenter);
    m_year->setLocale(QLocale::c());
    m_year->setRange(1300, 1499);
    // The date follows when a typed year is finished, not at each value passed through on the way.
    m_year->setKeyboardTracking(false);
    connect(m_year, &QSpinBox::valueChanged, this, [this](int year) {
        // A change of year is a turn by whole years, so 1403 to 1405 turns by 24 months and the
        // day is fitted as for the arrows.
        if (const auto shown = readDateText(m_date->text())) turn((year - shown->year) * 12);
    });
    connect(m_date, &QLineEdit::textChanged, this, [this] { showMonth(); });
    connect(m_month, &MonthDays::accepted, this, [this] { accept(); });
    connect(m_month, &MonthDays::chosen, this, [this](int day) {
        if (auto shown = readDateText(m_date->text())) choose({shown->year, shown->month, day});
    });
    connect(m_month, &MonthDays::stepped, this, [this](int days) {
        if (auto shown = readDateText(m_date->text())) {
            // Counting is done on a real date, so a step past the end of a month or year lands on
            // the right day.
            choose(shamsiDay(EncodeShamsiDate(shown->year, shown->month, shown->day).addDays(days)));
        }
    });

    auto* fields = new QHBoxLayout;
    fields->addWidget(m_date, 1);
    fields->addWidget(m_calendar);
    auto* month = new QHBoxLayout;
    month->addWidget(monthArrow(-1, this, [this] { turn(-1); }));
    month->addWidget(m_monthName, 1);
    month->addWidget(monthArrow(1, this, [this] { turn(1); }));
    month->addWidget(m_year);
    body().addLayout(fields);
    body().addLayout(month);
    body().addWidget(m_month, 0, Qt::AlignHCenter);
    body().addStrut(320);
    addOkAndCancel();
    cancelButton().setText(Phrase{u"خروج", u"Exit", u"خروج"});  // no day, no program
    // The window takes the size its contents ask for, also when ShowForm() hides the year box.
    layout()->setSizeConstraint(QLayout::SetFixedSize);
}

QString TFrmDate::ShowForm(const QString& Text, bool YVisible) {
    m_year->setVisible(YVisible);
    m_date->setText(Text);
    m_calendar->setCurrentIndex(session().CalendarKind.toInt());
    // Needed besides the signal, since setText() with an unchanged text sends none.
    showMonth();
    m_date->setFocus();
    if (exec() != QDialog::Accepted) return {};
    // The index is the stored number of the calendar. It is kept only on acceptance; leaving the
    // window changes nothing in the session.
    session().CalendarKind = QString::number(m_calendar->currentIndex());
    return m_date->text();
}

void TFrmDate::choose(const CalendarDay& day) {
    m_date->setText(dateText(day));
}

void TFrmDate::turn(int months) {
    const auto shown = readDateText(m_date->text());
    if (!shown || !isValidDay(Calendar::SolarHijri, *shown)) return;
    // Months are counted through from year 0 with the month from 0. For 1403/12 and one month on,
    // 1403 * 12 + 11 + 1 = 16848, which gives year 1404 and month 1. The day is then cut to the
    // length of the new month: 31 in month 6 becomes 30 in month 7.
    const int count = shown->year * 12 + shown->month - 1 + months, year = count / 12, month = count % 12 + 1;
    choose({year, month, std::min(shown->day, daysInMonth(Calendar::SolarHijri, year, month))});
}

void TFrmDate::showMonth() {
    const auto day = readDateText(m_date->text());
    // While a date is half typed, the month shown last stays.
    if (!day || !isValidDay(Calendar::SolarHijri, *day)) return;
    m_monthName->setText(solarMonthName(day->month) + u' ' + QString::number(day->year));
    // The box cuts a year to its range of 1300 to 1499. If its signal got through, the cut year
    // would be written back into the date the user typed.
    const QSignalBlocker onlyShows(m_year);
    m_year->setValue(day->year);
    m_month->setDays(*day, shamsiDay(QDate::currentDate()));
}

void TFrmDate::accept() {
    // The text is rewritten first, so that what is checked, shown and returned is one and the
    // same.
    m_date->setText(dayOfTheBooks(m_date->text()));
    const auto day = readDateText(m_date->text());
    const bool valid = day && isValidDay(Calendar::SolarHijri, *day);
    // Called for a valid day too, to take away the mark of an earlier refusal.
    setRefused(m_date, !valid);
    if (valid) return DialogFrame::accept();
    refuse(noSuchDay);
    m_date->setFocus();
}

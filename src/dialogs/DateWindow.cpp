/*
 * Lets the user type a solar date or pick it in a month view, and gives back its text. The text of
 * m_date is the only place where the day is kept: clicks and steps in the month write it through
 * choose(), and its textChanged signal makes showMonth() draw the month anew. Confirming by
 * button, Enter or the month itself ends in take(), which lets only a valid day through.
 */
#include "dialogs/DateWindow.h"

#include "dialogs/DialogLook.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/fields/DateEdit.h"
#include "toolkit/fields/FarsiCalendar.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace {

constexpr int headHeight = 40;
constexpr Phrase okCaption{u"تائید", u"OK", u"موافق"}, exitCaption{u"خروج", u"Exit", u"خروج"};
constexpr Phrase calendars[] = {  // in the order of their stored numbers
    {u"شمسی", u"Solar", u"شمسي"},
    {u"میلادی", u"Gregorian", u"ميلادي"},
    {u"قمری", u"Lunar", u"قمري"}};

}  // namespace

DateWindow::DateWindow(QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      m_date(new RURDateEdit(this)),
      m_monthName(new QLabel(this)),
      m_month(new MonthDays(this)),
      m_calendar(new QComboBox(this)),
      m_ok(new QPushButton(okCaption, this)),
      m_exit(new QPushButton(exitCaption, this)) {
    setLayoutDirection(session().BiDiModeText == QLatin1String("LeftToRight") ? Qt::LeftToRight : Qt::RightToLeft);
    for (const Phrase& name : calendars) m_calendar->addItem(name);
    m_monthName->setFont(textFont(10.5, true));
    m_monthName->setAlignment(Qt::AlignCenter);
    setFirstAction(m_ok);
    setKeyName(m_ok, QStringLiteral("Enter"));
    setKeyName(m_exit, QStringLiteral("Esc"));
    for (QPushButton* button : {m_ok, m_exit}) button->setAutoDefault(false);
    connect(m_ok, &QPushButton::clicked, this, [this] { take(); });
    connect(m_exit, &QPushButton::clicked, this, &QDialog::reject);
    connect(m_date, &QLineEdit::textChanged, this, [this] { showMonth(); });
    connect(m_month, &MonthDays::accepted, this, [this] { take(); });
    // The month view gives only a day number; year and month come from the text.
    connect(m_month, &MonthDays::chosen, this, [this](int day) {
        if (auto shown = readDateText(m_date->text())) choose({shown->year, shown->month, day});
    });
    connect(m_month, &MonthDays::stepped, this, [this](int days) {
        if (auto shown = readDateText(m_date->text())) {
            // Goes through a real date, so steps cross the ends of months and years: one day after
            // 1403/1/31 is 1403/2/1.
            choose(shamsiDay(EncodeShamsiDate(shown->year, shown->month, shown->day).addDays(days)));
        }
    });

    auto* fields = new QHBoxLayout;
    fields->addWidget(m_date, 1);
    fields->addWidget(m_calendar);
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(m_ok);
    buttons->addWidget(m_exit);
    buttons->addStretch();
    auto* all = new QVBoxLayout(this);
    // The top margin keeps the fields below the strip that paintEvent() draws.
    all->setContentsMargins(16, headHeight + 12, 16, 12);
    all->setSpacing(10);
    all->addLayout(fields);
    all->addWidget(m_monthName);
    all->addWidget(m_month);
    all->addLayout(buttons);
    all->setSizeConstraint(QLayout::SetFixedSize);
}

// The calendar's place in the list is its stored number, so "1" selects the Gregorian one. It is
// written back only on acceptance; leaving the window changes nothing in the session.
QString DateWindow::ShowForm(const QString& date, bool) {
    m_date->setText(date);
    m_calendar->setCurrentIndex(session().CalendarKind.toInt());
    // Needed besides the signal: setText() with the text already there emits no textChanged.
    showMonth();
    m_date->setFocus();
    if (exec() != QDialog::Accepted) return {};
    session().CalendarKind = QString::number(m_calendar->currentIndex());
    return m_date->text();
}

void DateWindow::choose(const CalendarDay& day) {
    m_date->setText(dateText(day));
}

// While a date is half typed, the month shown last stays. The day is checked as a solar one
// whatever calendar is selected in the box.
void DateWindow::showMonth() {
    const auto day = readDateText(m_date->text());
    if (!day || !isValidDay(Calendar::SolarHijri, *day)) return;
    m_monthName->setText(solarMonthName(day->month) + u' ' + QString::number(day->year));
    m_month->setDays(*day, shamsiDay(QDate::currentDate()));
}

void DateWindow::take() {
    const auto day = readDateText(m_date->text());
    const bool valid = day && isValidDay(Calendar::SolarHijri, *day);
    // Set on each try, so a mended date also loses its mark.
    setRefused(m_date, !valid);
    if (valid) accept();
}

void DateWindow::keyPressEvent(QKeyEvent* event) {
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!enter) return QDialog::keyPressEvent(event);
    // The buttons aren't auto-default and pass Enter up to the window, so the focused exit button
    // has to be honoured here; from elsewhere Enter means OK.
    if (m_exit->hasFocus()) return reject();
    take();
}

void DateWindow::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    painter.fillRect(rect(), theme().surface);
    const QRect head(0, 0, width(), headHeight);
    drawHeadStrip(painter, head);
    painter.setFont(textFont(10.5, true));
    const int lead = layoutDirection() == Qt::RightToLeft ? Qt::AlignRight : Qt::AlignLeft;
    painter.drawText(head.adjusted(16, 0, -16, 0), lead | Qt::AlignAbsolute | Qt::AlignVCenter, windowTitle());
}

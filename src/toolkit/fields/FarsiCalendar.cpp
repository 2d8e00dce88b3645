// Everything is counted on the calendar core, so the picker, typed dates and the books agree on every day.
#include "toolkit/fields/FarsiCalendar.h"

#include "session/Direction.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/CellPainter.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QSpinBox>
#include <QToolButton>

namespace {

// Six rows are the most that a month needs: 31 days from a Friday on fill places 6 to 36, and 36 /
// 7 is the sixth row, counted from 0. Friday's number is also that of the last column.
constexpr int cellWidth = 45, cellHeight = 32, weeks = 6, friday = 6;
constexpr int lastYear = 3000;  // later years can be computed, but nobody needs them

int weekday(const CalendarDay& day) {  // 0 Saturday to 6 Friday
    // QDate counts from Monday 1 to Sunday 7, so Saturday 6 becomes 0, Sunday 1 and Friday 6.
    return (EncodeShamsiDate(day.year, day.month, day.day).dayOfWeek() + 1) % 7;
}

QString todayCaption(const CalendarDay& today) {
    // In the order of weekday(), whose result is the index here.
    static constexpr Phrase days[] = {{u"شنبه", u"Saturday", u"السبت"},
                                      {u"يك شنبه", u"Sunday", u"الأحد"},
                                      {u"دو شنبه", u"Monday", u"الاثنين"},
                                      {u"سه شنبه", u"Tuesday", u"الثلاثاء"},
                                      {u"چهار شنبه", u"Wednesday", u"الأربعاء"},
                                      {u"پنج شنبه", u"Thursday", u"الخميس"},
                                      {u"جمعه", u"Friday", u"الجمعة"}};
    return Phrase{u"تاریخ امروز: %1 %2 %3 %4", u"Today: %1 %2 %3 %4", u"اليوم: %1 %2 %3 %4"}
        .text()
        .arg(days[weekday(today)].text())
        .arg(today.day)
        .arg(solarMonthName(today.month))
        .arg(today.year);
}

}  // namespace

QString solarMonthName(int month) {
    static constexpr Phrase names[] = {{u"فروردين", u"Farvardin"}, {u"ارديبهشت", u"Ordibehesht"},
                                       {u"خرداد", u"Khordad"},     {u"تير", u"Tir"},
                                       {u"مرداد", u"Mordad"},      {u"شهريور", u"Shahrivar"},
                                       {u"مهر", u"Mehr"},          {u"آبان", u"Aban"},
                                       {u"آذر", u"Azar"},          {u"دي", u"Dey"},
                                       {u"بهمن", u"Bahman"},       {u"اسفند", u"Esfand"}};
    // The clamp keeps the index inside the table: month 0 gives the first name, 13 the last.
    return names[std::clamp(month, 1, 12) - 1];
}

QToolButton* monthArrow(int months, QWidget* parent, const std::function<void()>& turn) {
    auto* button = new QToolButton(parent);
    // Back points left only where reading starts from the left. From right to left both arrows
    // turn round, so back points right.
    const bool pointsLeft = (months < 0) == readsFromLeft();
    button->setAutoRaise(true);
    button->setIcon(icon(pointsLeft ? QStringLiteral("chevron-left") : QStringLiteral("chevron-right")));
    button->setToolTip(months < 0 ? Phrase{u"ماه قبلي", u"Previous month", u"الشهر السابق"}
                                  : Phrase{u"ماه بعدي", u"Next month", u"الشهر التالي"});
    // A click leaves the focus where it was, so the arrow keys go on working in the days.
    button->setFocusPolicy(Qt::NoFocus);
    QObject::connect(button, &QToolButton::clicked, parent, turn);
    return button;
}

// ---- the days

MonthDays::MonthDays(QWidget* parent) : QWidget(parent) {
    setFocusPolicy(Qt::StrongFocus);
    // The cells are counted from the constants, not from the widget's size, so it has to stay 315
    // by 224.
    setFixedSize(sizeHint());
}

QSize MonthDays::sizeHint() const {
    return {7 * cellWidth, (weeks + 1) * cellHeight};
}

void MonthDays::setDays(const CalendarDay& chosenDay, const CalendarDay& today) {
    m_chosen = chosenDay;
    m_today = today;
    update();
}

QRect MonthDays::cell(int column, int row) const {
    // Columns are counted from Saturday in both directions; only the place on the screen is
    // mirrored. From right to left column 0 stands at 6 * 45 = 270.
    const int place = layoutDirection() == Qt::RightToLeft ? friday - column : column;
    return {place * cellWidth, row * cellHeight, cellWidth, cellHeight};
}

QRect MonthDays::cellOf(int day) const {
    // The weekday of the 1st is the number of empty places before it. If that is a Monday (2), day
    // 1 has place 2 in row 1, and day 6 has place 7, which is column 0 of row 2. Row 0 belongs to
    // the names of the weekdays.
    const int place = weekday({m_chosen.year, m_chosen.month, 1}) + day - 1;
    return cell(place % 7, place / 7 + 1);
}

void MonthDays::paintEvent(QPaintEvent*) {
    static constexpr Phrase days[] = {{u"شنبه", u"Sat", u"سبت"},     {u"1شنبه", u"Sun", u"أحد"},
                                      {u"2شنبه", u"Mon", u"اثنين"},  {u"3شنبه", u"Tue", u"ثلاثاء"},
                                      {u"4شنبه", u"Wed", u"أربعاء"}, {u"5شنبه", u"Thu", u"خميس"},
                                      {u"جمعه", u"Fri", u"جمعة"}};
    const Theme& colours = theme();
    QPainter painter(this);
    // Concerns the text alone, such as a digit before a Persian word. The order of the columns
    // comes from cell(), by the widget's own direction.
    painter.setLayoutDirection(Qt::RightToLeft);
    painter.fillRect(rect(), colours.surface);
    painter.fillRect(QRect(0, 0, width(), cellHeight), colours.alt);
    const auto write = [&](const QRect& place, const QString& text, const QFont& font, const QColor& colour) {
        painter.setFont(font);
        // Friday is known by its left edge, after mirroring, so its name and its days turn red
        // without the caller passing a column.
        painter.setPen(place.left() == cell(friday, 0).left() ? colours.danger : colour);
        painter.drawText(place, Qt::AlignCenter, text);
    };
    for (int column = 0; column < 7; ++column) write(cell(column, 0), days[column], textFont(9, true), colours.text2);
    for (int day = 1; day <= daysInMonth(Calendar::SolarHijri, m_chosen.year, m_chosen.month); ++day) {
        const QRect place = cellOf(day);
        const bool isChosen = day == m_chosen.day;
        if (isChosen && hasFocus())
            drawEditorBox(&painter, place.adjusted(1, 1, -1, -1), EditorState::Focused);
        else if (isChosen)
            drawBox(&painter, place.adjusted(1, 1, -1, -1), colours.soft, colours.foot);
        // Compared with year and month, so the ring shows only in the month that today belongs to.
        // It may lie over the box of the chosen day; the number is written last, above both.
        if (m_today == CalendarDay{m_chosen.year, m_chosen.month, day})
            drawBox(&painter, QRect(place.center().x() - 11, place.center().y() - 11, 24, 24), {}, colours.danger, 2,
                    12);
        write(place, QString::number(day), textFont(10, isChosen), colours.text);
    }
    drawBox(&painter, rect(), {}, colours.edge, 1, 0);
}

void MonthDays::mousePressEvent(QMouseEvent* event) {
    const int days = daysInMonth(Calendar::SolarHijri, m_chosen.year, m_chosen.month);
    // Asks the same cells that were painted, so a click hits what is seen. The weekday names and
    // empty places belong to no day and do nothing.
    for (int day = 1; day <= days; ++day) {
        if (!cellOf(day).contains(event->position().toPoint())) continue;
        Q_EMIT chosen(day);
        return;
    }
}

void MonthDays::mouseDoubleClickEvent(QMouseEvent* event) {
    // The first press of the double click has already chosen the day through mousePressEvent(), so
    // only the place has to be compared. On an empty place nothing is accepted.
    if (cellOf(m_chosen.day).contains(event->position().toPoint())) Q_EMIT accepted();
}

void MonthDays::keyPressEvent(QKeyEvent* event) {
    // Days run leftwards in a window read from the right, so there the right arrow leads from day
    // 5 to day 4, otherwise to day 6.
    const int rightwards = layoutDirection() == Qt::RightToLeft ? -1 : 1;
    switch (event->key()) {
        case Qt::Key_Right:
            Q_EMIT stepped(rightwards);
            return;
        case Qt::Key_Left:
            Q_EMIT stepped(-rightwards);
            return;
        case Qt::Key_Up:
            Q_EMIT stepped(-7);
            return;
        case Qt::Key_Down:
            Q_EMIT stepped(7);
            return;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            Q_EMIT accepted();
            return;
        default:
            // QWidget ignores the key, which passes it on to the dialog: Esc closes it from here,
            // too.
            QWidget::keyPressEvent(event);
    }
}

// ---- the window

TfrmFarsiCalendar::TfrmFarsiCalendar(QWidget* parent)
    : QDialog(parent),
      m_label(new QLabel(this)),
      m_days(new MonthDays(this)),
      m_months(new QComboBox(this)),
      m_years(new QSpinBox(this)),
      m_todayButton(new QPushButton(Phrase{u"تاريخ امروز :", u"Today:", u"اليوم:"}, this)) {
    setWindowTitle(Phrase{u"تقويم", u"Calendar", u"التقويم"});
    setLayoutDirection(readingDirection(windowTitle()));
    m_label->setFont(textFont(12.5, true));
    m_label->setAlignment(Qt::AlignCenter);
    m_label->setLayoutDirection(Qt::LeftToRight);
    for (int month = 1; month <= 12; ++month) m_months->addItem(solarMonthName(month));
    m_years->setRange(1, lastYear);
    // Push buttons in a dialog may answer to Enter by default. Here Enter takes the chosen day and
    // must not jump to today.
    m_todayButton->setAutoDefault(false);

    auto* choice = new QHBoxLayout;
    choice->addWidget(monthArrow(-1, this, [this] { moveMonths(-1); }));
    choice->addWidget(m_months, 1);
    choice->addWidget(monthArrow(1, this, [this] { moveMonths(1); }));
    choice->addWidget(m_years, 1);
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(12, 12, 12, 12);
    all->addWidget(m_label);
    all->addLayout(choice);
    all->addWidget(m_days);
    all->addWidget(m_todayButton);
    all->setSizeConstraint(QLayout::SetFixedSize);

    // Connected only after the boxes are filled: setRange() alone moves the spin box from 0 to 1,
    // and setYear() would take that for a choice.
    connect(m_days, &MonthDays::chosen, this, &TfrmFarsiCalendar::setDay);
    connect(m_days, &MonthDays::stepped, this, &TfrmFarsiCalendar::moveDays);
    connect(m_days, &MonthDays::accepted, this, &QDialog::accept);
    // activated comes only from the user, not from setCurrentIndex() in refresh(), so this box
    // needs no blocker there.
    connect(m_months, &QComboBox::activated, this, [this](int index) { setMonth(index + 1); });
    connect(m_years, &QSpinBox::valueChanged, this, &TfrmFarsiCalendar::setYear);
    connect(m_todayButton, &QPushButton::clicked, this, [this] {
        FarsiToday();
        m_days->setFocus();
    });
    refresh();
}

QString TfrmFarsiCalendar::FarsiToday(QDate today) {
    // Both change together: the ring moves to this day and the choice with it.
    m_day = m_today = shamsiDay(today);
    refresh();
    return QStringLiteral("%1/%2/%3").arg(m_day.year).arg(m_day.month).arg(m_day.day);
}

void TfrmFarsiCalendar::setYear(int year) {
    if (year < 1 || year > lastYear) return;
    // The day may not exist in the new year; refresh() shortens it. setMonth() relies on the same.
    m_day.year = year;
    refresh();
}

void TfrmFarsiCalendar::setMonth(int month) {
    if (month < 1 || month > 12) return;
    m_day.month = month;
    refresh();
}

void TfrmFarsiCalendar::setDay(int day) {
    // Taken unchecked, since refresh() brings it into the month: 0 becomes 1, and 40 the month's
    // last day.
    m_day.day = day;
    refresh();
}

int TfrmFarsiCalendar::DayOfWeek() const {
    return weekday(m_day) + 1;
}

void TfrmFarsiCalendar::moveDays(int days) {
    // Counting on real dates carries over months and years: a day after 1403/6/31 is 1403/7/1. A
    // step out of the years 1 to 3000 is dropped whole, and the choice stays.
    const CalendarDay moved = shamsiDay(EncodeShamsiDate(m_day.year, m_day.month, m_day.day).addDays(days));
    if (moved.year < 1 || moved.year > lastYear) return;
    m_day = moved;
    refresh();
}

void TfrmFarsiCalendar::moveMonths(int months) {
    // Months are counted in a row from year 0, so that the year turns by itself: 1403/12 is 16847,
    // one more is 16848, which is 1404 * 12 and so month 1 of 1404. Less than 12 would be year 0.
    // From 1403/6/31 one month on, refresh() makes it 1403/7/30, and the way back then leads to
    // 6/30.
    const int count = m_day.year * 12 + m_day.month - 1 + months;
    if (count < 12 || count / 12 > lastYear) return;
    m_day.year = count / 12;
    m_day.month = count % 12 + 1;
    refresh();
}

// A month that is too short for the chosen day takes its own last one.
void TfrmFarsiCalendar::refresh() {
    // Must come first: the label and the days below are filled from m_day and expect a day that
    // exists.
    m_day.day = std::clamp(m_day.day, 1, DayPerMonth());
    // setValue() would otherwise report the new year to setYear(), which calls refresh() again
    // from within.
    const QSignalBlocker quiet(m_years);
    m_years->setValue(m_day.year);
    m_months->setCurrentIndex(m_day.month - 1);
    m_label->setText(FarsiDate());
    m_days->setDays(m_day, m_today);
}

void TfrmFarsiCalendar::showEvent(QShowEvent* event) {
    // Sets today's ring and the fallback in one; a valid date of the field then replaces the
    // choice, but not the ring.
    FarsiToday();
    // Compared as text: "1403/01/05" sorts before "17" and is Solar Hijri, "2024/03/24" sorts
    // behind it and is converted first.
    const bool isGregorian = m_first >= u"17";
    if (IsValidDateText(m_first)) m_day = *readDateText(isGregorian ? MiladiTextToShamsiText(m_first) : m_first);
    refresh();
    m_todayButton->setText(todayCaption(m_today));
    m_days->setFocus();
    QDialog::showEvent(event);
}

void TfrmFarsiCalendar::keyPressEvent(QKeyEvent* event) {
    // Enter also accepts when the month or year box has the focus and lets the key through. Esc
    // stays with QDialog, which rejects.
    isEnterKey(event->key()) ? accept() : QDialog::keyPressEvent(event);
}

std::optional<QString> pickDate(QWidget* field, const QString& present) {
    TfrmFarsiCalendar calendar(field->window());
    // Before exec(), since showEvent() reads it. The calendar lives on the stack, so its date is
    // fetched before the function returns.
    calendar.beginWith(present);
    if (calendar.exec() != QDialog::Accepted) return {};
    // The answer has the calendar of the books.
    const bool isGregorian = session().GregorianDateMode || session().WorkingDate.startsWith(u'2');
    return isGregorian ? ShamsiTextToMiladiText(calendar.FarsiDate()) : calendar.FarsiDate();
}

/*
 * Builds the strip of buttons and labels and keeps its texts up to date. refresh() takes user,
 * year and date from the session, a timer sets the clock, and the other setters show what the
 * owner hands in. Searching and a double click on the date go out through `search` and
 * `dateClicked`. The owner has to set both, since calling an empty std::function throws.
 */
#include "shell/window/BottomBar.h"

#include "catalog/DmLocal.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Theme.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPainter>
#include <QPushButton>
#include <QTextDocument>
#include <QTime>

namespace {

constexpr int barHeight = 42;
constexpr Phrase startMenuCaption{u"شروع", u"Start", u"ابدأ"},
    yearCaption{u"سال مالی %1", u"Fiscal year %1", u"السنة المالية %1"},
    searchHint{u"جستجوی شرکت", u"Find a company", u"بحث عن شركة"},
    periodCaption{u"دورهٔ %1 سال %2", u"Period %1 of %2", u"الدورة %1 من %2"},
    chooseYear{u"انتخاب سال مالی", u"Choose a fiscal year", u"اختر السنة المالية"};

}  // namespace

BottomBar::BottomBar(QWidget* parent)
    : QWidget(parent),
      m_start(new QPushButton(startMenuCaption, this)),
      m_year(new QPushButton(this)),
      m_recent(new QPushButton(this)),
      m_search(new QLineEdit(this)),
      m_period(new QLabel(this)),
      m_note(new QLabel(this)),
      m_user(new QLabel(this)),
      m_date(new QLabel(this)),
      m_clock(new QLabel(this)) {
    setFixedHeight(barHeight);
    setFirstAction(m_start);
    // MainWindow::keyPressEvent answers F9 and F4, so the names given here have to agree with it.
    setKeyName(m_start, QStringLiteral("F9"));
    setKeyName(m_year, QStringLiteral("F4"));
    m_start->setIcon(icon(QStringLiteral("list")));
    m_year->setIcon(icon(QStringLiteral("calendar3")));
    m_recent->setIcon(icon(QStringLiteral("clock-history")));
    m_recent->setFlat(true);
    m_recent->hide();
    m_search->setPlaceholderText(searchHint);
    m_search->setFixedWidth(180);
    m_search->setVisible(isSet(Marker::MaintenanceOffDrive));
    const auto find = [this] { search(m_search->text().trimmed()); };
    // Queued, so the field is done with the key press before the search starts.
    connect(m_search, &QLineEdit::returnPressed, this, find, Qt::QueuedConnection);
    connect(m_search->addAction(icon(QStringLiteral("search")), QLineEdit::TrailingPosition), &QAction::triggered, this,
            find);
    // Names and notes come from outside the program's own texts; a label left to guess would take
    // a "<b>" in them for markup.
    for (QLabel* label : {m_period, m_note, m_user, m_date}) label->setTextFormat(Qt::PlainText);
    m_period->setFont(textFont(9, true));
    m_period->hide();
    m_note->setFont(textFont(9));
    m_user->setFont(textFont(9));
    m_date->setFont(textFont(9));
    m_clock->setFont(textFont(10, true));

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(12, 7, 12, 6);
    row->setSpacing(8);
    row->addWidget(m_start);
    row->addWidget(m_year);
    row->addWidget(m_search);
    row->addWidget(m_period);
    row->addWidget(m_recent);
    row->addSpacing(12);
    // The only part that stretches: it takes all spare width and so pushes user, date and clock to
    // the far end.
    row->addWidget(m_note, 1);
    for (QLabel* fact : {m_user, m_date, m_clock}) {
        if (fact != m_user) {
            auto* line = new QFrame(this);
            line->setFrameShape(QFrame::VLine);
            line->setFixedHeight(18);
            row->addWidget(line);
        }
        row->addWidget(fact);
    }
    // Asked every second though only minutes are shown, so the clock is about a second late at
    // most. The call of tick() below fills the label before the timer first fires.
    const auto tick = [this] { m_clock->setText(QTime::currentTime().toString(QStringLiteral("HH:mm"))); };
    connect(&m_tick, &QTimer::timeout, this, tick);
    m_tick.start(1000);
    tick();
    refresh();
}

void BottomBar::refresh() {
    const QString year = session().ActiveYear;
    m_year->setText(year.isEmpty() ? chooseYear.text() : yearCaption.text().arg(year));
    m_user->setText(session().CurrentUserFullName.trimmed());
    const QPixmap face(mappedPath(session().CurrentUserPicture));
    // The name was set just before and stays when there is no picture or it can't be read. A
    // pixmap replaces the label's text, so the name moves to the tooltip, converted because
    // tooltips guess at markup too.
    if (!session().CurrentUserPicture.isEmpty() && !face.isNull()) {
        m_user->setPixmap(face.scaled(28, 28, Qt::KeepAspectRatio, Qt::SmoothTransformation));
        m_user->setToolTip(Qt::convertFromPlainText(session().CurrentUserFullName.trimmed()));
    }
    m_date->setText(session().WorkingDate);
}

void BottomBar::showTelephone(bool listens) {
    // Built from the caption each time, so calling it twice doesn't add a second plus.
    m_start->setText(startMenuCaption.text() + (listens ? " +" : ""));
}

void BottomBar::setRecent(const QString& caption) {
    m_recent->setText(caption);
    m_recent->setVisible(!caption.isEmpty());
}

void BottomBar::setPeriod(const QString& period) {
    // Both values go in with one call: with two, a "%2" within the period would be taken for the
    // place of the year.
    m_period->setText(periodCaption.text().arg(period, session().ActiveYear));
    m_period->setVisible(!period.isEmpty());
}

void BottomBar::setNote(const QString& text) {
    m_note->setText(text);
}

// The date leads to the upkeep of the database, the clock tells where it lies.
void BottomBar::mouseDoubleClickEvent(QMouseEvent* event) {
    // Labels pass a double click on to their parent, so childAt finds out which one was hit.
    // Without an open company neither date nor clock answers.
    const Session& now = session();
    if (now.ActiveAppPath.isEmpty()) return;
    if (childAt(event->pos()) == m_date) dateClicked();
    if (childAt(event->pos()) != m_clock) return;
    // Where no data folder is known, the box shows the name of the server in its place.
    const QString folder = DmLocal().server().dataFolder();
    ShowInfoBox(QStringLiteral("[ %1 , %2 ]\n%3")
                    .arg(now.StartFormName, now.ActiveAppPath.trimmed(), folder.isEmpty() ? now.ServerName : folder));
}

void BottomBar::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), theme().surface);
    painter.fillRect(0, 0, width(), 1, theme().edge);
}

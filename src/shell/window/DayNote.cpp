// The note of a day on the main window, kept in the main catalog for everybody.
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/window/DayBanner.h"
#include "shell/window/TileBoard.h"
#include "sqlserver/Error.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTextOption>
#include <QToolButton>

namespace {

constexpr Phrase noteTitle{u"یادداشت روز برای همه", u"Today's note for all", u"ملاحظة اليوم للجميع"},
    noteHint{u"آنچه امروز همه باید بدانند: یک قرار، یک تحویل، یک تلفن",
             u"What everybody should know today: a visit, a delivery, a call",
             u"ما ينبغي أن يعرفه الجميع اليوم: زيارة أو تسليم أو مكالمة"},
    saveCaption{u"ذخیره", u"Save", u"حفظ"}, saved{u"يادداشت ذخيره گرديد.", u"The note was saved.", u"تم حفظ الملاحظة."},
    bothStand{u"%1 این یادداشت را در این میان تغییر داد؛ هر دو متن ماند.",
              u"%1 changed this note meanwhile; both texts are in it.",
              u"غيّر %1 هذه الملاحظة في هذه الأثناء، وبقي النصان."};

// Line ends are made those of the editor, "\n" alone. Otherwise joined() would not find a stored
// note of several lines at the start of the typed one.
QString noteIn(const TZyQuery& row) {
    return row.text(u"Tozihat").trimmed().remove(u'\r');
}

QString noteOf(const QString& day) {
    return sql("Select Tozihat,UserName From Tozihat Where ShamsiDate=%s", day);
}

// What a colleague wrote since `before` came on show stays, and ours stands below it.
QString joined(const QString& before, const QString& theirs, const QString& ours) {
    // With "A" on show, "A\nB" stored meanwhile and "A\nC" typed, only "C" counts as added and the
    // result is "A\nB\nC". If the beginning was changed as well, the whole typed text goes below
    // theirs.
    if (theirs == before || theirs == ours) return ours;
    const QString added = ours.startsWith(before) ? ours.mid(before.size()) : ours;
    return (theirs + u'\n' + added.trimmed()).trimmed();
}

QToolButton* arrow(const QString& name, const Phrase& hint, QWidget* parent) {
    auto* button = new QToolButton(parent);
    button->setIcon(icon(name));
    button->setToolTip(hint);
    button->setAutoRaise(true);
    // A click on an arrow leaves the focus where it is; the Tab key still reaches it.
    button->setFocusPolicy(Qt::TabFocus);
    return button;
}

}  // namespace

DayNote::DayNote(QWidget* parent)
    : QWidget(parent), m_title(new QLabel(noteTitle, this)), m_text(new QPlainTextEdit(this)) {
    m_title->setFont(textFont(10.5, true));
    m_text->setFrameShape(QFrame::NoFrame);
    m_text->setTabChangesFocus(true);
    m_text->setPlaceholderText(noteHint);
    const bool rightToLeft = QApplication::layoutDirection() == Qt::RightToLeft;
    QTextOption reading = m_text->document()->defaultTextOption();
    reading.setTextDirection(QApplication::layoutDirection());  // an empty note would begin at the left
    reading.setAlignment(rightToLeft ? Qt::AlignRight : Qt::AlignLeft);
    m_text->document()->setDefaultTextOption(reading);
    // The frame drawn in paintEvent shows whether the text has the focus, but a change of focus
    // repaints only the text itself.
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget* before, QWidget* now) {
        if (before == m_text || now == m_text) update();
    });
    const QString left = QStringLiteral("chevron-left"), right = QStringLiteral("chevron-right");
    QToolButton* earlier = arrow(rightToLeft ? right : left, {u"روز قبل", u"Day before", u"اليوم السابق"}, this);
    QToolButton* later = arrow(rightToLeft ? left : right, {u"روز بعد", u"Next day", u"اليوم التالي"}, this);
    connect(earlier, &QToolButton::clicked, this, [this] { showDay(m_day.addDays(-1)); });
    connect(later, &QToolButton::clicked, this, [this] { showDay(m_day.addDays(1)); });
    auto* save = new QPushButton(saveCaption, this);
    connect(save, &QPushButton::clicked, this, [this] {
        // `this->` is needed because the button of the same name hides the method. A false result
        // means there was nothing to store, and then no message appears.
        if (this->save()) ShowAlert(saved);
    });

    auto* top = new QHBoxLayout;
    top->addWidget(m_title);
    top->addStretch();
    top->addWidget(earlier);
    top->addWidget(later);
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(12, 8, 12, 12);
    all->addLayout(top);
    all->addWidget(m_text);
    all->addWidget(save, 0, Qt::AlignRight);
}

void DayNote::showDay(QDate day) {
    // Before m_day changes, because save() writes to the day in m_day. If saving throws, the old
    // day and its text stay on show.
    keepTyped();
    m_day = day;
    m_title->setText(day == QDate::currentDate() ? noteTitle.text() : DateToCalendarText(day));
    TZyQuery note = mainQuery();
    note.ExecSQL(noteOf(DateToCalendarText(day)));
    // m_stored remembers the note as it came on show; save() compares the table with it to notice
    // a colleague's change.
    m_text->setPlainText(m_stored = noteIn(note));
}

bool DayNote::save() {
    const QString ours = m_text->toPlainText().trimmed(), day = DateToCalendarText(m_day);
    TZyQuery notes = mainQuery();
    // Read again just before writing, to find what was stored since the note came on show and
    // whether the day has a row already.
    const bool exists = notes.ExecSQL(noteOf(day)) > 0;
    const QString text = joined(m_stored, noteIn(notes), ours), colleague = notes.text(u"UserName").trimmed();
    // An empty note makes no new row, but it does empty one that exists: this is how a note is
    // removed.
    if (text.isEmpty() && !exists) return false;
    if (exists) {
        notes.RunSQL(sql("Update Tozihat Set Tozihat=%u, UserName=%u Where ShamsiDate=%s", text,
                         session().CurrentUserFullName, day));
    } else {
        // The day is stored in both calendars, the weekday once in the language of the session and
        // once in English. noteOf() finds the row by ShamsiDate, so that has to be written just as
        // it is looked up.
        notes.RunSQL(
            sql("Insert Into Tozihat(ShamsiDate,ShamsiDay,MiladiDate,MiladiDay,UserName,Tozihat) "
                "Values(%s,%u,%s,%s,%u,%u)",
                day, weekdayName(m_day), m_day.toString(QStringLiteral("yyyy/MM/dd")),
                QLocale::c().dayName(m_day.dayOfWeek()), session().CurrentUserFullName, text));
    }
    // What was written is the base for the next save. With the old base, our own text would count
    // as a colleague's, and what was added to it would be stored twice.
    m_stored = text;
    if (text != ours) {
        m_text->setPlainText(text);
        ShowAlert(bothStand.text().arg(colleague));
    }
    // Otherwise keepTyped() would write the same text again at the next change of day or when the
    // note is hidden.
    m_text->document()->setModified(false);
    return true;
}

void DayNote::keepTyped() {
    if (m_text->document()->isModified()) save();
}

// Whatever hides the note saves what was typed, as the arrows do. The error is caught here because
// exceptions must not pass through Qt's event handling.
void DayNote::hideEvent(QHideEvent*) {
    try {
        keepTyped();
    } catch (const sqlserver::Error& error) {  // an unsaved note doesn't keep the window open
        ShowAlertErr(reasonOf(error));
    }
}

void DayNote::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const bool typing = m_text->hasFocus();  // the text has no frame of its own
    drawBox(&painter, rect(), theme().surface, typing ? theme().accent : theme().edge, typing ? 2 : 1,
            Measure::floatRadius);
}

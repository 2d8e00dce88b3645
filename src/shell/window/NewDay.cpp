/*
 * Holds back the user's input once the date on the wall has changed, asks which date new documents
 * shall carry, then hands the input on. A filter on the whole application puts keys and clicks
 * into m_kept, and each one restarts a short silence. When that silence ends, ask() puts the
 * question, updates the session's dates and calls handOn(). m_day remembers the day already dealt
 * with, so nothing is held until the date changes again.
 */
#include "shell/window/NewDay.h"

#include "catalog/DmHesab.h"
#include "dialogs/keyboard/InputHold.h"
#include "dialogs/keyboard/TypedAhead.h"
#include "dialogs/prompts/ErrorWindow.h"
#include "forms/document/DocumentWindow.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/company/Companies.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"

#include <QApplication>
#include <QMouseEvent>

namespace {

constexpr int silenceMs = 250;  // within a scan keys are far closer

constexpr Phrase whichDate{
    u"روز تازه‌ای آغاز شده است: %1.\rبرگه‌های تازه از این پس این تاریخ را بگیرند؟ با «خیر» تاریخ آن‌ها %2 می‌ماند.",
    u"A new day has begun: %1.\rShall new documents have this date from now on? With \"No\" they go on with %2.",
    u"بدأ يوم جديد: %1.\rهل تأخذ المستندات الجديدة هذا التاريخ من الآن؟ مع «لا» يبقى تاريخها %2."};

// In that one's calendar.
QString dateLike(const QString& date, const QDate& day) {
    // A date that starts with 2 is taken as Gregorian, any other as Shamsi: "2024/03/20" leads to
    // the first form, "1403/01/01" to the second.
    return date.startsWith(u'2') ? day.toString(QStringLiteral("yyyy/MM/dd")) : dateText(shamsiDay(day));
}

bool isPress(const QEvent& event) {
    return event.type() == QEvent::KeyPress || event.type() == QEvent::MouseButtonPress;
}

bool isOfMouse(const QEvent& event) {
    return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonRelease ||
           event.type() == QEvent::MouseButtonDblClick;
}

}  // namespace

NewDay::NewDay() : m_day(dayOnWall()) {
    qApp->installEventFilter(this);
}

// What was begun keeps its date, and nobody is interrupted in it: the next document asks.
bool NewDay::mayAsk() const {
    if (!DmHesab().isOpen() || InputHold::isAny() || QApplication::activePopupWidget()) return false;
    const QWidget* modal = QApplication::activeModalWidget();
    const QWidget* window = modal ? modal : QApplication::activeWindow();
    if (tellsUser(window)) return false;
    const auto* form = dynamic_cast<const FormFrame*>(window);
    if (!form) return !modal;
    const auto* document = dynamic_cast<const DocumentWindow*>(form);
    return !form->isBusy() && !(document ? document->hasUnsavedWork() : form->grid().table().Modify);
}

bool NewDay::eventFilter(QObject* receiver, QEvent* event) {
    // This filter must see the keys before the filters of the active window.
    if (event->type() == QEvent::WindowActivate) qApp->installEventFilter(this);
    if (m_asks) return false;
    // Only a press can begin the holding; once something is kept, the keys and mouse events after
    // it follow without another look at mayAsk().
    if (m_kept.empty() && (!isPress(*event) || m_day == dayOnWall() || !mayAsk())) return false;
    // Accepting it keeps a shortcut from firing ahead of the held input; the key then arrives as a
    // KeyPress and is kept below.
    if (event->type() == QEvent::ShortcutOverride) return event->accept(), true;
    if (!isOfMouse(*event) && !TypedAhead::isKey(*event)) return false;
    m_kept.push_back({receiver, std::unique_ptr<QEvent>(event->clone())});
    m_silence.start(silenceMs);
    return true;
}

void NewDay::ask() {
    if (QGuiApplication::mouseButtons() != Qt::NoButton) return m_silence.start(silenceMs);  // a click is whole or none
    QString &before = session().WorkingDate, &ofNextBooks = session().StartWorkingDate;
    // Has to be worked out while m_day is still the old day: with 20 March 2024 in it,
    // "2024/03/20" gives true.
    const bool wasToday = ofNextBooks == dateLike(ofNextBooks, m_day);  // false: the user chose another date himself
    // Set before the question, so that a failure below does not bring the question back on the
    // same day.
    m_day = dayOnWall();
    m_asks = true;
    const QString now = dateLike(before, m_day);
    session().TodayPersianDate = dateText(shamsiDay(m_day));
    try {
        tellOfOtherYear(now);
        if (!isInFiscalYear(now)) {  // the open books keep their date; books that open later begin with today
            if (wasToday) ofNextBooks = dateLike(ofNextBooks, m_day);
        } else if (now != before && confirmUsual(whichDate.text().arg(now, before))) {
            workOn(now);
            dateChanged();
        }
        begun();
    } catch (const std::exception& error) {
        showError(error);
    }
    m_asks = false;
    handOn();
}

// m_kept is emptied first, because sendEvent() passes through eventFilter() again, which would
// otherwise keep the same events once more.
void NewDay::handOn() {
    for (Input& input : std::exchange(m_kept, {})) {
        if (TypedAhead::isKey(*input.event))
            TypedAhead::keys().keep(*input.event);
        else if (input.receiver)
            QCoreApplication::sendEvent(input.receiver, input.event.get());
    }
}

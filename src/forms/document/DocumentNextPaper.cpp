// Behind a save the next paper may begin by typing: what was typed leaves the saved one, which keeps what it had.
#include "actions/engines/rows/ProposedRow.h"
#include "catalog/menus/Menus.h"
#include "forms/document/DocumentWindow.h"
#include "forms/document/NextParty.h"
#include "forms/frame/Typist.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QKeyEvent>
#include <QPointer>
#include <QScopedValueRollback>

namespace {

// Behind a question the desktop gives a window its keyboard back after a moment. Before that no field hears that it is
// entered or left.
void awaitKeyboard(QWidget& window) {
    constexpr int patienceMs = 1000;
    window.activateWindow();
    for (const QDeadlineTimer patience(patienceMs); !window.isActiveWindow() && !patience.hasExpired();)
        QApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 20);
}

void press(const QWidget& window, int key, const QString& text = {}) {
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
    if (window.focusWidget()) QApplication::sendEvent(window.focusWidget(), &event);
}

}  // namespace

// Counts and transfers are saved on the way, and typing goes on in their rows.
bool DocumentWindow::hasNextPaper() {
    return mayBeFollowed(FormInfo, typist()) && hasParty(FormInfo);
}

bool DocumentWindow::beginNextPaper(const TZyColumn& column) {
    static constexpr Phrase question{
        u"این برگه ذخیره شده است.\rآیا «%1» آغاز برگه بعدی است؟ «خیر» یعنی اصلاح همین برگه.",
        u"This document is saved.\rDoes \"%1\" begin the next one? \"No\" corrects this one.",
        u"تم حفظ هذا المستند.\rهل يبدأ «%1» المستند التالي؟ «لا» يعني تصحيح هذا المستند."};
    if (m_scanning || !mayBeFollowed(FormInfo, typist())) return false;
    const bool isInRows = column.Grid() == &grid().table();
    const QString typed = typedKeys().isMisread ? typedKeys().text : column.Value().trimmed(),
                  before = isInRows ? leftCell().value_or(LeftCell{}).before : savedHeader(column);
    if (partyFields(FormInfo).contains(&column)) {  // it may be picked, too
        if (typedKeys().text.isEmpty() && typed == before.trimmed()) return false;
        typist().hadChanges = hasUnsavedWork(column.FieldName);
    }
    const Meant meant = paperMeant(FormInfo, typist(), column, typed);
    if (meant == Meant::ThisPaper) return false;
    const QString keys = typedKeys().text.isEmpty() ? StripSeparators(typed) : typedKeys().text;
    const bool lookedForSomething = column.FieldKind != fkData,
               wentToParty = !isInRows && (lookedForSomething || !typist().isLed()),
               byEnter = scriptState().LastKey == enterKey;
    const int enters = wentToParty ? 0 : typist().entersBefore();
    const QPointer<QWidget> clicked = isInRows || byEnter ? nullptr : focusWidget();
    typist().went();
    const QString text = question.text().arg(keys);
    typist().corrects = !(meant == Meant::NextPaper ? confirmUsual(text) : confirm(text));
    if (typist().corrects) return false;

    if (isInRows)
        grid().table().setCell(column.index(), grid().table().currentRow(), before);
    else
        FormInfo.SetValue("Master." + column.FieldName, before);
    awaitKeyboard(*this);
    startNextPaper();
    if (typist().isSaved()) {  // there are changes that he goes back to save
        keepCursor();
        if (!isInRows) focusField(column.FieldName);
        return true;
    }
    if (wentToParty) focusField((lookedForSomething ? partyFields(FormInfo)[0] : &column)->FieldName);
    for (int enter = 0; enter < enters && !(isInRows && grid().hasKeyboard()); ++enter) press(*this, Qt::Key_Return);
    press(*this, 0, keys);
    if (byEnter) press(*this, Qt::Key_Return);
    if (clicked)  // once it has had the click
        QMetaObject::invokeMethod(
            clicked, [clicked] { clicked->setFocus(Qt::TabFocusReason); }, Qt::QueuedConnection);
    refreshEditors();
    typedKeys().taken = isInRows;
    typedKeys().isMisread = false;
    if (isInRows) keepCursor();  // a save that waits for the cell has lost its document
    return true;
}

// Enter in the empty cell of a new row has opened a list. What he took there may be the next customer's, too.
bool DocumentWindow::beginsWithPick(const TZyColumn& column) {
    const bool isPicked = &column == namingColumn(grid().table()) && leftCell() && !leftCell()->changed &&
                          leftCell()->before.isEmpty() && !column.Value().isEmpty();
    if (!isPicked || typist().hadChanges || !typist().isLed()) return false;
    typedKeys().text.clear();  // those of the list
    leftCell()->changed = true;
    return beginNextPaper(column);
}

void DocumentWindow::startNextPaper() {
    static constexpr Phrase begun{u"برگه %1 آغاز شد؛ برگه %2 به نام %3 می‌ماند",
                                  u"Document %1 has begun; %2 stays with %3", u"بدأ المستند %1؛ ويبقى %2 باسم %3"},
        begunWithoutParty{u"برگه %1 آغاز شد؛ برگه %2 ذخیره شده است", u"Document %1 has begun; %2 is saved",
                          u"بدأ المستند %1؛ والمستند %2 محفوظ"};
    // The cursor goes into the header, and no Enter is due in the cell that it leaves.
    const QScopedValueRollback options(grid().table().AdvOptions, grid().table().AdvOptions & ~TAdvOptions(EnterNext));
    const std::optional<MenuEvent> event = keyEvent(FormInfo, QStringLiteral("Ctrl+N"));
    if (!event) return;
    grid().table().Modify = typist().hadChanges;  // what was typed last belongs to the next one
    const QString last = QString::number(m_state.MasterNum), party = FormInfo.GetValue(u"Master.SubjectName").trimmed();
    QString ignored;
    ActionForm(event->name, event->param1, event->param2, event->param3, ignored);
    refreshEditors();
    if (typist().isSaved()) return;  // there are changes that he goes back to save
    const QString number = QString::number(m_state.MasterNum);
    m_state.begunBehind =
        party.isEmpty() ? begunWithoutParty.text().arg(number, last) : begun.text().arg(number, last, party);
    ShowAlert(m_state.begunBehind);
}

bool DocumentWindow::isBegunBehind() const {
    return !m_state.begunBehind.isEmpty() && m_state.FactorMode == FmNewMode;
}

// Who has only typed another party behind a save may have meant to correct that one.
void DocumentWindow::remindOfLastPaper(const QString& script) {
    if (!isBegunBehind() || !holdsOnlyProposals(grid().table(), 1)) return;
    const std::optional<MenuEvent> save = keyEvent(FormInfo, QStringLiteral("Ctrl+S"));
    if (save && save->param1 == script) ShowAlert(m_state.begunBehind);
}

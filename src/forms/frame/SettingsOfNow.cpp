#include "forms/frame/SettingsOfNow.h"

#include "catalog/Definition.h"
#include "catalog/FormInfo.h"
#include "catalog/NewOptions.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/table/GridTable.h"

#include <QKeyEvent>
#include <QWidget>

namespace {

constexpr Phrase outdated{
    u"این فرم پس از باز شدن پنجره تغییر کرده است. برای کار با فرم تازه، پنجره را ببندید و دوباره باز کنید.",
    u"This form was changed after its window was opened. To work with the new one, close the window and open it again.",
    u"تغير هذا النموذج بعد فتح النافذة. للعمل بالنموذج الجديد أغلق النافذة وافتحها من جديد."};

}  // namespace

void SettingsOfNow::read(TFormInfo& form) {
    m_form = &form;
    m_presets.read(form);
    noteTime();
}

bool SettingsOfNow::areDue(const QWidget& window, const QObject* watched, const QEvent& event) const {
    constexpr int newEnough = 1000;  // ms
    const bool mayBegin = event.type() == QEvent::MouseButtonPress ||
                          (event.type() == QEvent::KeyPress && watched == window.focusWidget() &&
                           static_cast<const QKeyEvent&>(event).key() != Qt::Key_Escape);
    return mayBegin && (m_sinceTaken.hasExpired(newEnough) || m_workingDate != session().WorkingDate);
}

bool SettingsOfNow::take(int firstRow) {
    sayIfOutdated();
    takeNewOptions(Taken::Values);
    useDecimals(decimalsOfOptions());
    noteTime();
    return m_presets.renew(firstRow);
}

// While it opens it can't be.
void SettingsOfNow::sayIfOutdated() {
    if (m_saidOutdated || !m_form->Grid->FirstShow || !isOutdated(*m_form)) return;
    m_saidOutdated = true;
    ShowInfoBox(outdated);
}

void SettingsOfNow::noteTime() {
    m_sinceTaken.start();
    m_workingDate = session().WorkingDate;
}

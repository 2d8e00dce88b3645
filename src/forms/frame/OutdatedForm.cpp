/*
 * Tells the user, once for each changed design, that the open window still works with an older
 * form.
 */
#include "forms/frame/OutdatedForm.h"

#include "catalog/Definition.h"
#include "catalog/FormInfo.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/table/GridTable.h"

namespace {

constexpr Phrase outdated{
    u"این فرم پس از باز شدن پنجره تغییر کرده است. برای کار با فرم تازه، پنجره را ببندید و دوباره باز کنید.",
    u"This form was changed after its window was opened. To work with the new one, close the window and open it again.",
    u"تغير هذا النموذج بعد فتح النافذة. للعمل بالنموذج الجديد أغلق النافذة وافتحها من جديد."};

}  // namespace

bool OutdatedForm::tell(const TFormInfo& form) {
    const bool isOpening = !form.Grid->FirstShow;
    // A grid not yet shown is still opening, so nothing is told or remembered. A further change
    // gives another design and brings a new message.
    if (isOpening || m_told == designOf(form) || !isOutdated(form)) return false;
    m_told = designOf(form);
    ShowInfoBox(outdated);
    return true;
}

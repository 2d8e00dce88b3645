/*
 * Decides what happens when the number typed into a document's number field differs from its own.
 * In edit mode the field's button loads the stored document of that number, or the old number is
 * put back with a reason. In the other modes the typed number stays, and a card may tell whose it
 * is. Both ways ask `storedAs`, which searches only among the documents that the window's
 * condition admits.
 */
#include "forms/document/TypedNumber.h"

#include "actions/engines/messages/PaperName.h"
#include "forms/document/DocumentLoading.h"
#include "session/Services.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Texts.h"

namespace {

// %1 is the typed number and %2 the document's own, so a translation may put them in either order.
constexpr Phrase noSuchNumber{
    u"برگه‌ای با شماره %1 نیست. شماره این برگه %2 می‌ماند.",
    u"There is no document number %1. This one keeps its number %2.",
    u"لا يوجد مستند برقم %1. يبقى رقم هذا المستند %2."},
    isNotOpened{
        u"برگه شماره %1 هست، ولی این خانه آن را باز نمی‌کند. شماره این برگه %2 می‌ماند.",
        u"Document number %1 exists, but this field doesn't open it. This one keeps its number %2.",
        u"المستند رقم %1 موجود، لكن هذا الحقل لا يفتحه. يبقى رقم هذا المستند %2."},
    isUnsaved{
        u"این برگه تغییرات ذخیره‌نشده دارد و شماره آن %2 می‌ماند. پس از ذخیره، شماره %1 را بنویسید.",
        u"This document has unsaved changes and keeps its number %2. Save it, then type %1 to see that one.",
        u"في هذا المستند تغييرات غير محفوظة ويبقى رقمه %2. احفظه ثم اكتب %1."},
    isTaken{u"این برگه ذخیره شده است. برای باز کردن آن روی شماره کلیک کنید و F2 بزنید.",
            u"This one is stored already. To open it, click its number and press F2.",
            u"هذا المستند محفوظ من قبل. لفتحه انقر رقمه واضغط F2."};

TZyQuery storedAs(const DocumentCall& call, const QString& number) {
    const TFormInfo& form = call.form;
    const QString& loaded = call.state.CondFactor;
    // The condition in `CondFactor` goes first; the form's kinds count only if it is empty.
    const QString documents =
        loaded.isEmpty() ? documentCondition(call, kindCondition(form.SType, form.AType, form.VType)) : loaded;
    TZyQuery header = call.query();
    // Without a number above 0 no query runs. Callers rely on `atEnd()` to see that nothing was
    // found.
    if (CleanTextToInt64(number) > 0)
        header.ExecSQL(sql("Select Top 1 * From %c Where (%c=%n) And %c", form.BaseTable, call.state.numberField,
                           number, documents));
    return header;
}

// Whoever looks for an older paper in a new window would think that he sees it, and type it anew. It isn't opened
// unasked, since others only go on typing, and a save gives their paper a free number.
void tellWhoseItIs(const TZyQuery& header, const QString& number) {
    if (header.atEnd()) return;
    const auto stored = [&](QStringView field) {
        return header.hasField(field) ? header.text(field).trimmed() : QString();
    };
    ShowAlert(paperName(number, stored(u"FactorDate"), stored(u"SubjectName")).trimmed());
    ShowAlert(isTaken);  // joins it on the card
}

}  // namespace

void followTypedNumber(DocumentCall& call, const TZyColumn& numberField) {
    const QString typed = call.header(call.state.numberField), own = QString::number(call.state.MasterNum);
    const TEvents button = numberField.OnButton;
    // Compares numbers, not texts, so that the same number written differently changes nothing.
    if (CleanTextToInt64(typed) == call.state.MasterNum) return;
    if (call.state.FactorMode != FmEditMode) {
        if (!button.EventName.isEmpty()) tellWhoseItIs(storedAs(call, typed), typed);
        return;
    }
    // The cursor stays, since the user may type the next number there, too.
    if (scriptState().LastKey == enterKey) call.view.keepCursor();
    // Unsaved work is tested first: `isStored` is then false without a query, and the button can't
    // load another document over it.
    const bool unsaved = call.view.hasUnsavedWork(), isStored = !unsaved && !storedAs(call, typed).atEnd();
    if (isStored && !button.EventName.isEmpty()) {
        call.run(button.EventName, button.Param1, button.Param2, button.Param3);
        // Must return here, or the old number would be written into the header of the document
        // just loaded.
        return;
    }
    call.setHeader(call.state.numberField, own);
    // `unsaved` has to be asked first, since `isStored` is false then and the user would read that
    // there is no such document.
    const Phrase& reason = unsaved ? isUnsaved : isStored ? isNotOpened : noSuchNumber;
    // If the field was just emptied, its number comes back without a message.
    if (!typed.isEmpty()) ShowInfoBox(reason.text().arg(typed, own));
}

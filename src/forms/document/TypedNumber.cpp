#include "forms/document/TypedNumber.h"

#include "forms/document/DocumentLoading.h"
#include "session/Services.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Texts.h"

namespace {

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
        u"في هذا المستند تغييرات غير محفوظة ويبقى رقمه %2. احفظه ثم اكتب %1."};

bool exists(const DocumentCall& call, const QString& number) {
    const TFormInfo& form = call.form;
    const QString& loaded = call.state.CondFactor;
    const QString documents =
        loaded.isEmpty() ? documentCondition(call, kindCondition(form.SType, form.AType, form.VType)) : loaded;
    return CleanTextToInt64(number) > 0 &&
           call.query().ExecSQL(sql("Select Top 1 %c From %c Where (%c=%n) And %c", call.state.numberField,
                                    form.BaseTable, call.state.numberField, number, documents)) > 0;
}

}  // namespace

void followTypedNumber(DocumentCall& call, const TZyColumn& numberField) {
    const QString typed = call.header(call.state.numberField), own = QString::number(call.state.MasterNum);
    const TEvents button = numberField.OnButton;
    if (call.state.FactorMode != FmEditMode || CleanTextToInt64(typed) == call.state.MasterNum) return;
    // The cursor stays, since the user may type the next number there, too.
    if (scriptState().LastKey == enterKey) call.view.keepCursor();
    const bool unsaved = call.view.hasUnsavedWork(), isStored = !unsaved && exists(call, typed);
    if (isStored && !button.EventName.isEmpty()) {
        call.run(button.EventName, button.Param1, button.Param2, button.Param3);
        return;
    }
    call.setHeader(call.state.numberField, own);
    const Phrase& reason = unsaved ? isUnsaved : isStored ? isNotOpened : noSuchNumber;
    if (!typed.isEmpty()) ShowInfoBox(reason.text().arg(typed, own));
}

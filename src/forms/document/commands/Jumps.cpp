// From a document to its voucher, or to another definition.
#include "actions/Command.h"
#include "forms/document/DocumentCall.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase voucherIsOpen{u"منوی مربوط به اسناد باز می باشد.", u"The voucher window is open already.",
                               u"نافذة القيود مفتوحة."},
    voucherIsHeld{u"امکان مشاهده سند وجود ندارد.\rکاربر دیگری در حال بررسی سند شماره %1 می باشد.",
                  u"The voucher can't be shown.\rAnother user is working on number %1.",
                  u"لا يمكن عرض القيد.\rمستخدم آخر يعمل على القيد رقم %1."};

void showVoucher(DocumentCall& call) {
    if (call.p1.isEmpty()) return;
    if (services().vouchers->Visible()) return ShowInfoBox(voucherIsOpen);
    const Items line = itemsOf(call.p2, u"-"), mode = itemsOf(call.p3, u"-");
    const QString number = call.value(line[0]);
    const qint64 voucher = CleanTextToInt64(number);
    if (inNetwork() && voucher != 0 && StateLock("Sanads", "SanadNum", QString::number(voucher))) {
        ShowInfoBox(voucherIsHeld.text().arg(voucher));
        return call.stop();
    }
    const QString ofMenu = session().MenuVoucherFormName.trimmed();
    const QString note = call.header(u"FactorNum") + u' ' + call.form.ATypeText + u' ' + call.header(u"FactorNote");
    services().vouchers->ShowForm({.FormName = ofMenu.isEmpty() ? call.p1 : ofMenu,
                                   .SanadNum = number,
                                   .DocCode = line.size() > 1 ? call.value(line[1]) : note,
                                   .CanEdit = mode[0] == u"True",
                                   .Sal = mode.size() > 1 ? call.value(mode[1]) : QString()});
}

void openDefinition(Call& call) {
    const bool isWord = call.p2 == u"New" || call.p2 == u"Last";
    call.result = ShowObject(call.p1, isWord ? call.p2 : call.value(call.p2), call.p3);
}

const Command commands[] = {
    {"GoToArtikl", In::Documents, "voucher form; voucher number[-line code]; True to edit[-year]",
     "Opens the voucher at the document's line", showVoucher},
    {"ShowSanad", In::Documents, "definition; New, Last or a value; second option",
     "Opens a definition; the result is its answer", openDefinition},
    {"LoadSanadNum", In::Documents, "value", "Takes the value as the voucher of the last save",
     [](DocumentCall& call) { call.view.LastSanadNum() = int(CleanTextToInt64(call.value(call.p1))); }},
};

}  // namespace

CommandFamily documentJumpCommands() {
    return {"From a document to its voucher", commands};
}

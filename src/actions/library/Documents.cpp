// Functions that lead from a document to its voucher and back, and reach the document window on show.
#include "actions/Command.h"
#include "catalog/OwnQueries.h"
#include "posting/OldLines.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase voucherIsOpen{u"منوی مربوط به اسناد باز می باشد.", u"The voucher window is open already.",
                               u"نافذة القيود مفتوحة."},
    noVoucher{u"برای این مورد سندی صادر نشده است.", u"There is no voucher for this.", u"لا يوجد قيد لهذا البند."},
    voucherIsHeld{u"امکان مشاهده سند وجود ندارد.\nکاربر دیگری در حال بررسی سند شماره %1 می باشد.",
                  u"The voucher cannot be shown.\nAnother user is working on voucher %1.",
                  u"لا يمكن عرض القيد.\nمستخدم آخر يراجع القيد رقم %1."};

// Lines that a correction has cancelled may lie in an earlier voucher: they count last.
void findVoucher(Call& call) {
    const Items number = itemsOf(call.p1, u"-");
    const qint64 document = CleanTextToInt64(call.value(number[0]));
    const auto kind = [&](const char* name, int own) {
        return number.size() > 1 ? CleanTextToInt64(call.value(name)) : own;
    };
    const bool isOnShow = sameName(number[0], u"Master.FactorNum") && number.size() == 1;
    TZyQuery line = companyQuery();
    const bool found =
        document != 0 &&
        line.ExecSQL(sql("Select Top 1 DocCode, SanadNum From Documents d Where MadrakNo=%n And SType=%n And AType=%n "
                         "And VType=%n And SanadYear=%n And Not %c Order By Case When NotUse='1' Then 1 Else 0 "
                         "End,DocCode",
                         document, kind("SType", call.form.SType), kind("AType", call.form.AType),
                         kind("VType", call.form.VType), session().ActiveYear,
                         isOnShow ? linesOfOthers(call.form) : QStringLiteral("1=0"))) > 0;
    call.setValue(call.p2, found ? line.text(u"SanadNum") : QStringLiteral("0"));
    if (found && !call.p3.isEmpty()) call.setValue(call.p3, line.text(u"DocCode"));
}

// A document knows its lines by the note that posting gave them, a list by their code.
QString ownLine(const Call& call) {
    if (!call.form.MasterColumn.ColumnByName(u"FactorNum")) return call.value("Main.DocCode");
    return call.value("Master.FactorNum") + u' ' + call.form.ATypeText + u' ' + call.value("Master.FactorNote");
}

bool isHeld(qint64 number, const QString& year) {
    return StateLock({.year = year.toInt() == 0 ? session().ActiveYear : year}, int(number));
}

void showVoucher(Call& call) {
    if (call.p1.isEmpty()) return;
    if (services().vouchers->Visible()) return ShowInfoBox(voucherIsOpen);
    const Items place = itemsOf(call.p2, u"-"), mode = itemsOf(call.p3, u"-");
    const QString number = call.value(place[0]).trimmed();
    const QString year = mode.size() > 1 ? call.value(mode[1]).trimmed() : QString();
    if (!place[0].isEmpty() && CleanTextToInt64(number) == 0) return ShowInfoBox(noVoucher);
    if (isHeld(CleanTextToInt64(number), year)) {
        ShowInfoBox(voucherIsHeld.text().arg(number));
        return call.stop();
    }
    const QString ofMenu = session().MenuVoucherFormName.trimmed();
    services().vouchers->ShowForm({.FormName = ofMenu.isEmpty() ? call.p1 : ofMenu,
                                   .SanadNum = number,
                                   .DocCode = place.size() > 1 ? call.value(place[1]) : ownLine(call),
                                   .CanEdit = mode[0] == u"True",
                                   .Sal = year});
}

void showDocument(Call& call) {
    GridTable& grid = call.grid();
    services().vouchers->DocumentDetail({.Grid = &grid,
                                         .Row = grid.currentRow(),
                                         .SanadFound = call.window.profile() == In::Voucher,
                                         .Sal = grid.GetByName(u"SanadYear", grid.currentRow())});
}

}  // namespace

extern const Commands documentFunctions = {
    {"ControlSanad", In::Library, "number[-]; voucher number; line code",
     "Finds the voucher of a document, 0 without one; with \"-\" the row names the document's kind", findVoucher},
    {"GoToArtikl", In::Library, "voucher form; number[-line code]; \"True\"[-year]",
     "Opens a voucher at a line; \"True\" lets the user change it", showVoucher, twoOrThreePacked},
    {"DocumentDetail", In::Library, "(unused)", "Opens the document that the current row came from", showDocument},
    {"SaveToMaster", In::Library, "", "Saves the document on show; the result is OK, Busy or mrCancel",
     [](Call& call) { call.result = services().documents->SaveToMaster(); }},
    {"RefreshMaster", In::Library, "", "The header of the document on show shows its values again",
     [](Call&) { services().documents->RefreshTop(); }},
    {"LoadNumber", In::Library, "number", "Nothing: the load event was given the number already", [](Call&) {}},
};

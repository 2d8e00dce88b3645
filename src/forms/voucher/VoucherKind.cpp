// The ways from other windows to a voucher, and from a voucher line to the document that posted it.
#include "forms/voucher/VoucherKind.h"

#include "actions/engines/handover/EntryFromLine.h"
#include "catalog/Definition.h"
#include "catalog/OwnKinds.h"
#include "catalog/OwnQueries.h"
#include "forms/FormRegistry.h"
#include "forms/voucher/StandIn.h"
#include "forms/voucher/VoucherWindow.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

constexpr int dataEntryType = 0;
constexpr Phrase mayNotEdit{u"کاربر محترم شما مجوز اصلاح ندارید !", u"You have no right to edit this document.",
                            u"ليس لديك صلاحية تعديل هذا المستند."},
    typedByHand{u"برای این ثبت فرمی تعریف نشده است.          ثبت دستی می باشد.",
                u"This line was entered by hand; no document stands behind it.", u"هذا السطر يدوي وليس له مستند."},
    noEntryForm{u"فرمی که این برگه را باز کند پیدا نشد.", u"There is no form that opens this document.",
                u"لا يوجد نموذج يفتح هذا المستند."};

// A blank Sal and the word sanadyear both mean the session's active year; other text is taken as
// the year itself, trimmed.
QString yearOf(const QString& Sal) {
    return Sal.trimmed().isEmpty() || sameName(Sal.trimmed(), u"sanadyear") ? session().ActiveYear : Sal.trimmed();
}

// Definition for the voucher window: the wanted one, else the company's, else the usual "Sanad", else the window's own.
int voucherForm(const QString& wanted) {
    for (const QString& name : {wanted.trimmed(), session().MenuVoucherFormName.trimmed(), QStringLiteral("Sanad")})
        if (const int id = name.isEmpty() ? 0 : definitionId(name)) return id;
    return standInId;
}

// Reads the document's identity from the cells of the line. With SanadFound the voucher number
// comes from postingState() instead, so that value has to be set before the call.
DocumentToShow documentOf(const VoucherLine& line) {
    const auto number = [&](QStringView name) { return int(CleanTextToInt64(line.Grid->GetByName(name, line.Row))); };
    return {.ObjectId = number(u"ObjectNum"),
            .SanadNum = line.SanadFound ? postingState().DocumentDetailSanadNum : number(u"SanadNum"),
            .RasidNum = number(u"RasidNum"),
            .Grid = line.Grid,
            .AType = number(u"AType"),
            .VType = number(u"VType"),
            .SType = number(u"SType"),
            .MadrakNo = line.Grid->GetByName(u"MadrakNo", line.Row).trimmed(),
            .SanadFound = line.SanadFound};
}

class VoucherWindows : public Vouchers {
public:
    void ShowForm(const VoucherToShow& voucher) override {
        // yearOf() runs before the year is swapped, so it still sees the old ActiveYear. The
        // window is a temporary that dies with the next statement, while the swapped year is in
        // force; leaving the function, also by an exception, restores the old one.
        const QScopedValueRollback year(session().ActiveYear, yearOf(voucher.Sal));
        VoucherWindow().showVoucher(voucherForm(voucher.FormName), voucher);
    }

    void DocumentDetail(const VoucherLine& line) override {
        const QScopedValueRollback year(session().ActiveYear, yearOf(line.Sal));
        DocumentToShow document = documentOf(line);
        // ObjectNum 0 alone doesn't make a line typed. With IDCheck 7 the lookup below is skipped
        // and the user gets noEntryForm; with IDCheck 0 formOfDocument() may still find a form
        // from the three types, and typedByHand is shown only if it answers 0.
        const bool isTyped =
            document.ObjectId == 0 && CleanTextToInt64(line.Grid->GetByName(u"IDCheck", line.Row)) == 0;
        if (document.ObjectId != 0 || isTyped)
            document.ObjectId = formOfDocument(document.ObjectId, document.SType, document.AType, document.VType);
        if (document.ObjectId == 0) return ShowInfoBox(isTyped ? typedByHand : noEntryForm);
        // Rights and type belong to the form that was found, so both tests have to follow the
        // lookup and its test for 0.
        if (!DmLocal().GetUserAccess(document.ObjectId).CanEdit) return ShowInfoBox(mayNotEdit);
        if (definition(document.ObjectId)->object.ByName(u"Type").toInt() != dataEntryType)
            return services().documents->ShowFromSanad(document);
        showEntryFromVoucher(
            {.ObjectId = document.ObjectId, .SanadNum = document.SanadNum, .Grid = line.Grid, .Row = line.Row});
    }

    bool Visible() const override { return VoucherWindow::onShow() != nullptr; }

    // Without the leading :: the name would find this member, which takes a single argument.
    int NewSanad(int number) override { return ::NewSanad(activeVouchers(), number, {}); }

    int RecoverSanad(int number, const QString& saveDate, const QString& saveTime) override {
        int lines = 0;
        // The count leaves through the captured variable, which stays 0 if the step is never
        // reached. Answering false for 0 lines also keeps a window that was opened just for the
        // recovery from being shown.
        const auto recover = [&](VoucherCall& call) {
            lines = recoverVoucher(call, number, {saveDate, saveTime});
            return lines > 0;
        };
        if (VoucherWindow* window = VoucherWindow::onShow())
            window->run(recover);
        else
            VoucherWindow().showVoucher(voucherForm({}), {}, recover);
        return lines;
    }
};

}  // namespace

void registerVoucherWindow(FormRegistry& registry) {
    // Static because services() keeps a bare pointer to it after this function has returned.
    static VoucherWindows windows;
    registry.add(QStringLiteral("FrmSanad"), [] { return new VoucherWindow; });
    services().vouchers = &windows;
}

/*
 * Adds up the worth of services in the opening stock that a carry-over wrote into the active year,
 * and tells a supervisor if it isn't zero. A row in the company's Dictionary then silences the
 * message, unless he chose to carry the opening over again.
 */
#include "admin/years/CarriedServices.h"

#include "admin/years/CarriedStock.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase stillThere{
    u"خدمات دیگر در موجودی نیستند، ولی موجودی اول دورهٔ این سال هنوز خدماتی به ارزش %1 دارد که زیان نشان می‌دهد. با تکرار «سال "
    u"مالی جدید» در سال قبل درست می‌شود.",
    u"Services are in no stock any more, but this year's opening stock still holds some, worth %1, which show as a loss. "
    u"\"New fiscal year\", repeated in the year before, puts it right.",
    u"لم تعد الخدمات في المخزون، لكن رصيد أول المدة لهذه السنة ما زال فيه خدمات قيمتها %1 تظهر خسارة. يصححه تكرار «سنة مالية "
    u"جديدة» في السنة السابقة."},
    now{u"همین حالا انجام شود؟", u"Do that now?", u"هل يتم ذلك الآن؟"};

// Services.Codes is used as a Like pattern, so one entry may cover many item codes.
QString worthOfServices() {
    return companyQuery().ExecSQLScaler(
        sql("Select Sum(Price) As Worth From FactorRow Join Services s On MaterialCode Like s.Codes Where FactorId In "
            "(Select FactorId From Factor Where %c)",
            isCarriedStock(session().ActiveYear)),
        "Worth");
}

}  // namespace

bool tellOfCarriedServices(bool canCarryAgain) {
    if (session().CurrentUserSupervisor != 1) return false;
    const QString worth = worthOfServices();
    // The note names no user: once one supervisor has been told, the others no longer are.
    if (worth.toDouble() == 0 ||
        companyQuery().ExecSQL("Select DicCode From Dictionary Where DicName='ServicesTold'") > 0)
        return false;
    const QString text = stillThere.text().arg(FormatThousands(worth));
    // Without `canCarryAgain` nothing is asked: the box below only informs, the note is written
    // and the result is false.
    const bool carriesAgain = canCarryAgain && confirmUsual(text + u'\n' + now.text());
    if (!canCarryAgain) ShowInfoBox(text);
    // The message comes only once. But whoever wants the opening carried over again may still break that off, so he
    // isn't noted as told.
    if (!carriesAgain) companyQuery().RunSQL("Insert Into Dictionary(DicName,DicValue) Values('ServicesTold','yes')");
    return carriesAgain;
}

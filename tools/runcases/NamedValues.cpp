/*
 * Reads and writes values by the names that a case uses. Names that start with "State." are looked
 * up by placeOf() in a table of pointers into the session, the script, posting and print states,
 * the last opening and the filter of the form; other names go to the form itself. The pointer's
 * type carries the kind of the value, by which readValue() and writeValue() turn it into text and
 * back.
 */
#include "NamedValues.h"

#include "CaseFile.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

using Place = std::variant<QString*, int*, bool*>;

// Gives the address of the value, so the caller reads and writes the program's own variable.
// Addresses in the filter hold only as long as the form lives.
Place placeOf(TFormInfo& form, const QString& name) {
    FilterAnswer& filter = form.filter;
    // Built anew at each call, because the filter entries point into the form that was passed. A
    // static table would go on pointing into the form of the first call.
    const QHash<QString, Place> places{
        {"ActiveYear", &session().ActiveYear},
        {"NewYearValue", &session().NewYearValue},
        {"PostingYearMode", &postingState().PostingYearMode},
        {"ActiveMonth", &session().ActiveMonth},
        {"WorkingDate", &session().WorkingDate},
        {"MasterDateFrom", &session().MasterDateFrom},
        {"MasterDateTo", &session().MasterDateTo},
        {"ActiveDorehCode", &session().ActiveDorehCode},
        {"CurrentLanguageId", &session().CurrentLanguageId},
        {"CurrentUserId", &session().CurrentUserId},
        {"CurrentUserSupervisor", &session().CurrentUserSupervisor},
        {"CurrentUserVoucherLevel", &session().CurrentUserVoucherLevel},
        {"ChkWarningFlag", &session().ChkWarningFlag},
        {"SetFlagState", &scriptState().SetFlagState},
        {"ItemChangedFlag", &scriptState().ItemChangedFlag},
        {"ListTableEmptyFlag", &scriptState().ListTableEmptyFlag},
        {"GoToLastRowOnShow", &scriptState().GoToLastRowOnShow},
        {"JumpCellText", &scriptState().JumpCellText},
        {"PickedCode", &scriptState().PickedCode},
        {"LoadDataSwitch", &scriptState().LoadDataSwitch},
        {"SavedObjectId", &scriptState().SavedObjectId},
        {"PageSettingsSaved", &scriptState().PageSettingsSaved},
        {"PrintLineSpacing", &printState().PrintLineSpacing},
        {"PrintHeightObjectId", &printState().PrintHeightObjectId},
        {"NewSqlText", &scriptState().NewSqlText},
        {"LastKey", &scriptState().LastKey},
        {"SubjectSearchActive", &toldToWindow().SubjectSearchActive},
        {"SearchTextGiven", &toldToWindow().SearchTextGiven},
        {"LoadDataKey", &scriptState().LoadDataKey},
        {"ChartKeyList", &toldToWindow().ChartKeyList},
        {"PendingOrderBy", &scriptState().PendingOrderBy},
        {"FilterHideZeroBalance", &filter.FilterHideZeroBalance},
        {"NoBroughtForward", &filter.NoBroughtForward},
        {"FilterUpperDate", &filter.FilterUpperDate},
        {"FilterDateTo", &filter.FilterDateTo},
        {"FilterDateFrom", &filter.FilterDateFrom},
        {"FilterDate1", &filter.FilterDate1},
        {"FilterDate2", &filter.FilterDate2},
        {"FilterStartDate", &filter.FilterStartDate},
        {"FilterBeforeCondition", &filter.FilterBeforeCondition},
        {"FilterSumCondition", &filter.FilterSumCondition},
        {"FilterLastValue", &filter.FilterLastValue},
        {"PageSqlCommand", &filter.PageSqlCommand},
        {"FilterCheckedCodes", &filter.FilterCheckedCodes},
        {"FilterExchangeName", &filter.FilterExchangeName},
        {"ActiveDay", &session().ActiveDay},
        {"ShowDateOnReports", &printState().ShowDateOnReports},
        {"FilterStoreCode", &filter.FilterStoreCode},
        {"PrintCounter", &printState().PrintCounter},
        {"PrintModeText", &printState().PrintModeText},
    };
    // Takes all after the first dot: "State.ActiveYear" looks up "ActiveYear". Upper and lower
    // case count.
    const auto found = places.constFind(name.section(u'.', 1));
    // An unknown name fails the case instead of reading as empty, so a misspelled expectation
    // can't pass. A new value needs its entry in the table above.
    if (found == places.constEnd()) throw CaseFailure(name + " is not listed in " __FILE__);
    return *found;
}

}  // namespace

// One record for the whole process, made at the first call. Listener::open() replaces it as a
// whole with what the window is told, so a field set by a case lasts until the next opening at
// most.
OpenedFor& toldToWindow() {
    static OpenedFor told;
    return told;
}

QString readValue(TFormInfo& form, const QString& name) {
    if (!name.startsWith(u"State.")) return form.GetValue(name);
    const Place place = placeOf(form, name);
    if (const auto* text = std::get_if<QString*>(&place)) return **text;
    if (const auto* number = std::get_if<int*>(&place)) return QString::number(**number);
    // Only the flag is left here. With a fourth kind in Place this would throw, while writeValue()
    // would do nothing, so both need a branch for it.
    return *std::get<bool*>(place) ? "True" : "False";
}

void writeValue(TFormInfo& form, const QString& name, const QString& value) {
    if (!name.startsWith(u"State.")) return form.SetValue(name, value);
    const Place place = placeOf(form, name);
    if (const auto* text = std::get_if<QString*>(&place)) **text = value;
    // A text that is no number is written as 0.
    if (const auto* number = std::get_if<int*>(&place)) **number = value.toInt();
    if (const auto* flag = std::get_if<bool*>(&place)) **flag = isTrue(value);
}

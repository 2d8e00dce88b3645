#include "NamedValues.h"

#include "CaseFile.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

using Place = std::variant<QString*, int*, bool*>;

Place placeOf(const QString& name) {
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
        {"ListTableEmptyFlag", &filterState().ListTableEmptyFlag},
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
        {"SubjectSearchActive", &scriptState().SubjectSearchActive},
        {"SearchTextGiven", &scriptState().SearchTextGiven},
        {"LoadDataKey", &scriptState().LoadDataKey},
        {"ChartKeyList", &scriptState().ChartKeyList},
        {"PendingOrderBy", &scriptState().PendingOrderBy},
        {"CurrentMaterialCode", &scriptState().CurrentMaterialCode},
        {"CurrentSubjectCode", &scriptState().CurrentSubjectCode},
        {"FilterHideZeroBalance", &filterState().FilterHideZeroBalance},
        {"NoBroughtForward", &filterState().NoBroughtForward},
        {"FilterUpperDate", &filterState().FilterUpperDate},
        {"FilterDateTo", &filterState().FilterDateTo},
        {"FilterDateFrom", &filterState().FilterDateFrom},
        {"FilterDate1", &filterState().FilterDate1},
        {"FilterDate2", &filterState().FilterDate2},
        {"FilterStartDate", &filterState().FilterStartDate},
        {"FilterBeforeCondition", &filterState().FilterBeforeCondition},
        {"FilterSumCondition", &filterState().FilterSumCondition},
        {"FilterLastValue", &filterState().FilterLastValue},
        {"PageSqlCommand", &filterState().PageSqlCommand},
        {"FilterCheckedCodes", &filterState().FilterCheckedCodes},
        {"PageSqlCommand", &filterState().PageSqlCommand},
        {"FilterExchangeName", &filterState().FilterExchangeName},
        {"ActiveDay", &session().ActiveDay},
        {"ShowDateOnReports", &printState().ShowDateOnReports},
        {"FilterStoreCode", &filterState().FilterStoreCode},
        {"PrintCounter", &printState().PrintCounter},
        {"PrintModeText", &printState().PrintModeText},
    };
    const auto found = places.constFind(name.section(u'.', 1));
    if (found == places.constEnd()) throw CaseFailure(name + " is not listed in " __FILE__);
    return *found;
}

}  // namespace

QString readValue(TFormInfo& form, const QString& name) {
    if (!name.startsWith(u"State.")) return form.GetValue(name);
    const Place place = placeOf(name);
    if (const auto* text = std::get_if<QString*>(&place)) return **text;
    if (const auto* number = std::get_if<int*>(&place)) return QString::number(**number);
    return *std::get<bool*>(place) ? "True" : "False";
}

void writeValue(TFormInfo& form, const QString& name, const QString& value) {
    if (!name.startsWith(u"State.")) return form.SetValue(name, value);
    const Place place = placeOf(name);
    if (const auto* text = std::get_if<QString*>(&place)) **text = value;
    if (const auto* number = std::get_if<int*>(&place)) **number = value.toInt();
    if (const auto* flag = std::get_if<bool*>(&place)) **flag = isTrue(value);
}

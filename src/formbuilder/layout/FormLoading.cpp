/*
 * Copies one stored definition row into a TFormInfo. Three tables pair a column name with a member
 * pointer, so one loop for each kind of value does the copying. LoadFormInfo() then settles what
 * depends on several values: events without a name, the title, and the table names of the active
 * year. That part has to follow the loops, because it reads ObjectId, VType, VTypeText and TypeVar
 * as the row has just set them.
 */
#include "formbuilder/layout/FormLoading.h"

#include "catalog/Definition.h"
#include "catalog/Languages.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int yearlyTables = 12;  // Objects.Type of accounts that have a table for each year

struct NumberColumn {
    QStringView name;
    int TFormInfo::* field;
    // Stands in for a 0 in the row: a RowHeight of 0 is loaded as 34 and a PrintHeight of 0 as 25,
    // while the other numbers stay 0.
    int whenZero = 0;
};
struct TextColumn {
    QStringView name;
    QString TFormInfo::* field;
    bool trimmed = false;
};
struct EventColumn {
    QStringView name;
    TEvents TFormInfo::* field;
};

constexpr NumberColumn numberColumns[] = {
    {u"Model", &TFormInfo::ModelVar},
    {u"Type", &TFormInfo::TypeVar},
    {u"ObjectID", &TFormInfo::ObjectId},
    {u"AType", &TFormInfo::AType},
    {u"SType", &TFormInfo::SType},
    {u"VType", &TFormInfo::VType},
    {u"ASType", &TFormInfo::ASType},
    {u"VSType", &TFormInfo::VSType},
    {u"VVType", &TFormInfo::VVType},
    {u"BackgroundKind", &TFormInfo::BackgroundKind},
    {u"PrintHeight", &TFormInfo::PrintRowHeight, 25},
    {u"RowHeight", &TFormInfo::RowHeight, 34},
    {u"Source", &TFormInfo::SourceType},
    {u"DetailBand", &TFormInfo::DetailBand},
};

constexpr TextColumn textColumns[] = {
    {u"SqlField", &TFormInfo::SqlField},         {u"SqlFieldGrp", &TFormInfo::SqlFieldGrp},
    {u"ATypeText", &TFormInfo::ATypeText},       {u"STypeText", &TFormInfo::STypeText},
    {u"VTypeText", &TFormInfo::VTypeText},       {u"SkinName", &TFormInfo::SkinName, true},
    {u"Caption", &TFormInfo::Caption},           {u"Pelan", &TFormInfo::Pelan},
    {u"Background", &TFormInfo::Background},     {u"Name", &TFormInfo::Name},
    {u"PrintName", &TFormInfo::PrintName},       {u"PrintM", &TFormInfo::PrintNameM, true},
    {u"PrintBM", &TFormInfo::PrintNameBM, true}, {u"OnlineSaveField", &TFormInfo::OnlineSaveField, true},
    {u"DataSet", &TFormInfo::TableName},         {u"BaseTable", &TFormInfo::BaseTable},
    {u"DataType", &TFormInfo::DataType},
};

constexpr EventColumn eventColumns[] = {
    {u"LoadEvent", &TFormInfo::OnLoadForm},
    {u"CloseEvent", &TFormInfo::OnExitForm},
    {u"InsertRow", &TFormInfo::OnDetail},
    {u"EditRow", &TFormInfo::OnEdit},
};

// Four columns share one stem: "EditRow" is read with "EditRowP1", "EditRowP2" and "EditRowP3".
TEvents readEvent(const TDualList& row, QStringView name) {
    const auto column = [&](const char* suffix) { return row.ByName(name.toString() + QLatin1String(suffix)); };
    return {column(""), column("P1"), column("P2"), column("P3")};
}

// "فاکتور+vtypetext" shows the variant in the title.
QString captionOf(const TFormInfo& form) {
    // Only the second part counts, in any case of letters. With VType 3, "Title+vtype" becomes
    // "Title (3)"; an unknown suffix leaves the caption whole, plus sign included.
    const QStringList parts = SplitText(form.Caption, u"+");
    const QString suffix = parts.size() > 1 ? parts[1].toLower() : QString();
    if (suffix == u"vtypetext") return parts[0] + u' ' + form.VTypeText;
    if (suffix == u"vtype") return QStringLiteral("%1 (%2)").arg(parts[0]).arg(form.VType);
    return form.Caption;
}

}  // namespace

void LoadFormInfo(TFormInfo& form) {
    // A definition found now is handed to the form before designOf() is asked. If none is found,
    // designOf() alone decides whether there is anything to load.
    if (auto now = definition(form.ObjectId)) takeDesign(form, std::move(now));
    const std::shared_ptr<const Definition> found = designOf(form);
    if (!found) return;
    const TDualList& row = found->object;
    for (const NumberColumn& column : numberColumns) {
        const int number = int(CleanTextToInt64(row.ByName(column.name)));
        form.*column.field = number == 0 ? column.whenZero : number;
    }
    for (const TextColumn& column : textColumns) {
        const QString text = row.ByName(column.name);
        form.*column.field = column.trimmed ? text.trimmed() : text;
    }
    for (const EventColumn& column : eventColumns) form.*column.field = readEvent(row, column.name);
    // Parameters without an event name are dropped as well. OnDetail and OnEdit keep theirs.
    if (form.OnLoadForm.EventName.isEmpty()) form.OnLoadForm = {};
    if (form.OnExitForm.EventName.isEmpty()) form.OnExitForm = {};

    form.Alignment = session().BiDiModeText;
    // The shown caption replaces the stored one before captionOf() runs, so a suffix takes effect
    // only if the shown text carries it.
    form.Caption = CaptionTable(u"Objects", sql("RowKey=%n", form.ObjectId)).shown(form.ObjectId, form.Caption);
    form.Caption = captionOf(form);
    // The loop above has just overwritten both names from the row, so loading the same form again
    // doesn't append the year twice.
    if (form.TypeVar == yearlyTables) {
        form.TableName += session().ActiveYear;
        form.BaseTable += session().ActiveYear;
    }
}

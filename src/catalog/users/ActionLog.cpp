/*
 * Adds one row to Log for an action on a definition, provided that the definition has a name and
 * the log's marker is set.
 */
#include "catalog/users/ActionLog.h"

#include "catalog/OwnQueries.h"
#include "catalog/tokens/DateParts.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"

void WriteActionLog(TFormInfo& form, const QString& action) {
    if (form.Name.trimmed().isEmpty() || !isSet(Marker::ActionLog)) return;
    QString text = action;
    // Param3 is a name to look up: GetValue() supplies what follows the action, and returns a name
    // it can't place as it is.
    if (!form.OnEdit.Param3.trimmed().isEmpty()) text += u' ' + form.GetValue(form.OnEdit.Param3);

    TDualList row;
    row.AddItem("ObjectId", QString::number(form.ObjectId), ftInteger);
    row.AddItem("Name", form.Name);
    row.AddItem("Caption", form.Caption.trimmed().isEmpty() ? form.Name : form.Caption);
    row.AddItem("UserName", session().CurrentUserFullName);
    row.AddItem("DateLog", dateText(shamsiDay(QDate::currentDate())));
    row.AddItem("TimeLog", timeText());
    row.AddItem("ActionLog", text.trimmed());
    mainQuery().ProInsert(session().CharsetText, "Log", row, {});
}

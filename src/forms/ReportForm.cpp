/*
 * Shows a report if mayOpenWindow() allows it; the result text is always empty.
 */
#include "forms/ReportForm.h"

#include "admin/users/Users.h"
#include "reports/FrmReports.h"

QString ReportForm::showForm(int objectId, const QString& condition, const QString& state) {
    if (mayOpenWindow(objectId)) frmReports().ShowReport(condition, objectId, state);
    return {};
}

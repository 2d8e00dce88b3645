#include "forms/ReportForm.h"

#include "catalog/DmLocal.h"
#include "reports/FrmReports.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"

QString ReportForm::showForm(int objectId, const QString& condition, const QString& state) {
    if (DmLocal().GetUserAccess(objectId).CanView)
        frmReports().ShowReport(condition, objectId, state);
    else
        ShowInfoBox(messageText(messages::noRight));
    return {};
}

// Functions that open the update client. Updates change every company of the installation, so all are for supervisors.
#include "actions/Command.h"
#include "actions/library/Supervisor.h"
#include "admin/update/UpdateSettings.h"
#include "admin/update/UpdateWindow.h"
#include "admin/update/UploadWindow.h"

namespace {

// The supervisor check comes first, so another user hears about the missing right and nothing
// about the service.
bool mayReachService(const Call& call) {
    if (!askedBySupervisor(call)) return false;
    if (!UpdateService::isSetUp()) refuse(call, {UpdateService::notSetUp});
    // Read from isSetUp itself: should refuse come back, the caller still gets false and opens
    // nothing.
    return UpdateService::isSetUp();
}

void updateFromServer(Call& call) {
    if (!mayReachService(call)) return;
    UpdateRequest request{.alsoOldOnes = call.p2.trimmed() == u"1", .onlyLists = call.p3.trimmed() == u"1"};
    // Without a list the request keeps the kinds it starts with. Otherwise a kind stays only if
    // its name occurs in the list, in upper or lower case: "SQL,exe" drops xml.
    if (!call.p1.trimmed().isEmpty())
        request.kinds.removeIf([&](UpdateKind kind) { return !call.p1.contains(typeName(kind), Qt::CaseInsensitive); });
    TfrmXml(request).ShowForm();
}

}  // namespace

extern const Commands updateFunctions = {
    {"UpdateFromServer", In::Library, "[sql,xml,exe]; [1: also older ones]; [1: only list them]",
     "Fetches, checks and applies the scripts, packages and program files that the update service offers",
     updateFromServer},
    {"UpdateFromFiles", In::Library, "", "Imports packages of forms that the user picks from disk",
     [](Call& call) {
         // Files from disk need no service, so the supervisor check is enough.
         if (askedBySupervisor(call)) TfrmXml().ShowForm();
     }},
    {"UpdateUpload", In::Library, "", "Sends signed files to the update service",
     [](Call& call) {
         if (mayReachService(call)) UploadWindow().exec();
     }},
    {"SettingUpdate", In::Library, "", "Asks for the update service's address and public key",
     [](Call& call) {
         // Not mayReachService: it would refuse the window in which the service is set up for the
         // first time.
         if (askedBySupervisor(call)) showUpdateSettings();
     }},
};

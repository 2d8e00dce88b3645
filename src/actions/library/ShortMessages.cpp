// Functions that open the windows of short messages.
#include "actions/engines/messages/Refusals.h"
#include "catalog/menus/Menus.h"
#include "comm/sms/windows/BulkSender.h"
#include "comm/sms/windows/Composer.h"
#include "comm/sms/windows/Console.h"
#include "comm/sms/windows/SettingsWindow.h"
#include "toolkit/values/Texts.h"

namespace {

void compose(Call& call) {
    TFrmSetMessage window;
    window.FlagMsg = sameName(call.p1.trimmed(), u"question");
    window.exec();
}

void openConsole(Call& call) {
    TFrmSMS({.grid = call.form.Grid,
             .SmsNumberList = call.p2,
             .SmsRowList = call.p3,
             .SmsMessageField = call.p1.trimmed(),
             .onlySends = !isOfferedToUser("SettingSMS")})
        .exec();
}

}  // namespace

extern const Commands shortMessageFunctions = {
    {"SettingSMS", In::Library, "", "Opens the settings of the modem and the message services",
     [](Call&) { TFrmSettingSMS().exec(); }},
    {"SetMessage", In::Library, "[question]", "Edits the common text of messages, with \"question\" also the survey's",
     needs(Right::Edit, compose)},
    {"SmsConsole", In::Library, "[message column or NameSend]; [numbers]; [their rows]",
     "Opens the console of the SMS device, which can send to the window's ticked rows", openConsole},
    {"SmsBulkSender", In::Library, "", "Opens the window that sends one text to a typed list of numbers",
     [](Call&) { TFrmNewSMS().exec(); }},
};

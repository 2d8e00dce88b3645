// The start form switches the SMS device on.
#include "comm/sms/modem/SmsDevice.h"
#include "forms/FormRegistry.h"
#include "shell/company/MenuForm.h"
#include "shell/window/MainWindow.h"
#include "support/ModemPeer.h"
#include "support/OpenCompany.h"

#include <gtest/gtest.h>

TEST(SmsSwitch, TheStartFormTurnsReceptionOn) {
    OpenCompany company;
    ModemPeer modem("COM4");
    FormRegistry registry;
    MainWindow window(registry);
    MenuForm form(window);
    // As stored, the start form names no ReciveSMS, so the device stays off.
    form.showForm(5002, {}, {});
    EXPECT_FALSE(smsDevice().isConnected());

    mainQuery().RunSQL("Update Objects Set AsnadPName='ChequesPayable-ReciveSMS' Where ObjectID=5002");
    form.showForm(5002, {}, {});
    // The answer has to be ready before the modem announces message 1, because the device then
    // asks for it.
    modem.answers["AT+CMGR=1"] = "+CMGR: 0,,36\r\n" + greetingPdu + "\r\n\r\nOK";
    modem.say("\r\n+CMTI: \"SM\",1\r\n");
    // The message arrives through events, so the table is asked until the row is there.
    EXPECT_TRUE(eventually([] { return companyQuery().ExecSQL("Select * From SMS_pasokh Where id Is Null") == 1; }));
    smsDevice().Disconnect();
}

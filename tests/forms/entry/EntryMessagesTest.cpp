// Short messages about the rows of a data-entry window, against a web service that stands in.
#include "forms/entry/EntryWindow.h"
#include "session/SettingsFile.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "support/WebPeer.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <gtest/gtest.h>

namespace {

TEST(EntryMessages, ARefusedNumberLetsTheOtherRowsGoUpToOneWithoutAnAmount) {
    OpenCompany company;
    company.books.connection().run("Update Subject Set SendSMS=1,Mobile='0912'");
    company.local.OptionList.SetByName(u"SmsFactor", "no");
    WebPeer service;
    service.answers = {WebPeer::result("-6"), WebPeer::result("881")};
    setSetting("smsProvider", "address", service.address());
    setSetting("smsProvider", "domain", "shop");

    EntryWindow window(entryProfile);
    GridTable& grid = window.grid().table();
    if (grid.columnCount() == 0) grid.addColumn();
    for (const char* field : {"Code", "Price"}) {
        TZyColumn& column = grid.addColumn();
        column.FieldName = column.DisplayName = field;
    }
    grid.columnsChanged();
    grid.setRowCount(5);
    for (int row = 0; const char* price : {"5", "7", "0", "9"}) {
        grid.SetByField(u"Code", ++row, "103001");
        grid.SetByField(u"Price", row, price);
    }
    window.FormInfo.Grid = &grid;
    window.FormInfo.ActionActive = true;
    window.runEvent({"SendSmsWebFast", "Code", "got [Price]", "Price"});

    EXPECT_EQ(company.windows.alerts.size(), 1) << company.windows.messages.join(u'|').toStdString();
    TZyQuery noted(&company.books.connection());
    EXPECT_EQ(noted.ExecSQL("Select MsgText From SMS Order By Id", "MsgText"), QStringList({"got 5", "got 7"}));
    EXPECT_EQ(noted.ExecSQL("Select MsgText From SMS Where TS3=1", "MsgText"), QStringList{"got 7"});
}

}  // namespace

// Short messages about the rows of a data-entry window, against a web service and a modem that stand in.
#include "forms/entry/EntryWindow.h"
#include "session/NumberFormat.h"
#include "session/SettingsFile.h"
#include "support/ModemPeer.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "support/WebPeer.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QScopedValueRollback>

#include <gtest/gtest.h>

namespace {

class EntryMessages : public testing::Test {
protected:
    EntryMessages() {
        company.books.connection().run("Update Subject Set SendSMS=1,Mobile='0912'");
        company.local.OptionList.SetByName(u"SmsFactor", "no");
        if (grid.columnCount() == 0) grid.addColumn();
        for (const char* field : {"Code", "Price", "TS3", "Selected"}) {
            TZyColumn& column = grid.addColumn();
            column.FieldName = column.DisplayName = field;
        }
        grid.columnsChanged();
        window.FormInfo.Grid = &grid;
        window.FormInfo.ActionActive = true;
    }
    void fill(const QStringList& prices) {
        grid.setRowCount(int(prices.size()) + 1);
        for (int row = 1; row <= prices.size(); ++row) {
            grid.SetByField(u"Code", row, "103001");
            grid.SetByField(u"Price", row, prices[row - 1]);
        }
    }
    QStringList stored(const QString& field, const QString& tableAndCondition) {
        return TZyQuery(&company.books.connection())
            .ExecSQL("Select " + field + " From " + tableAndCondition + " Order By Id", field);
    }

    OpenCompany company;
    EntryWindow window{entryProfile};
    GridTable& grid = window.grid().table();
};

TEST_F(EntryMessages, ARefusedNumberLetsTheOtherRowsGoUpToOneWithoutAnAmount) {
    WebPeer service;
    service.answers = {WebPeer::result("-6"), WebPeer::result("881")};
    setSetting("smsProvider", "address", service.address());
    setSetting("smsProvider", "domain", "shop");
    fill({"5", "7", "0", "9"});
    window.runEvent({"SendSmsWebFast", "Code", "got [Price]", "Price"});

    EXPECT_TRUE(company.windows.messages.last().contains(u"1 پیام ارسال نشد"));
    EXPECT_EQ(stored("MsgText", "SMS"), QStringList({"got 5", "got 7"}));
    EXPECT_EQ(stored("MsgText", "SMS Where TS3=1"), QStringList{"got 7"});
}

TEST_F(EntryMessages, RowsThatHadTheirsAreNamedWhenTheServiceIsBack) {
    WebPeer service;
    service.answers = {WebPeer::result("881"), WebPeer::http("", 503), WebPeer::result("882")};
    setSetting("smsProvider", "address", service.address());
    setSetting("smsProvider", "domain", "shop");
    fill({"5", "7"});
    const auto press = [&] { window.runEvent({"SendSmsWebFast", "Code", "got [Price]", "Price"}); };
    press();
    EXPECT_EQ(service.requests.size(), 2);
    company.windows.answers = {AnswerYes, AnswerNo};
    press();
    EXPECT_EQ(service.requests.size(), 3);
    EXPECT_TRUE(service.requests.last().body.contains("got 7"));
}

TEST_F(EntryMessages, TheRowTellsWhatTheModemTook) {
    fill({"5"});
    const auto marksAfterSending = [this] {
        grid.SetByField(u"Selected", 1, "-");
        window.runEvent({"SendSmsPersonalFast", "Code", "got [Price],,own", "Price"});
        return grid.GetByField(u"TS3", 1) + u'|' + grid.GetByField(u"Selected", 1);
    };
    {
        ModemPeer modem("COM4");
        EXPECT_EQ(marksAfterSending(), "*|");
        modem.verdict = [](const QByteArray&) { return QByteArray("ERROR"); };
        EXPECT_EQ(marksAfterSending(), "|-");
    }
    grid.SetByField(u"TS3", 1, "*");
    EXPECT_EQ(marksAfterSending(), "*|-") << "nothing was tried without a modem";
    EXPECT_EQ(stored("Ersal", "HistorySMS"), QStringList({"True", "False"}));
}

TEST_F(EntryMessages, ABalanceIsToldToThePenny) {
    WebPeer service;
    service.lastingAnswer = WebPeer::result("881");
    setSetting("smsProvider", "address", service.address());
    setSetting("smsProvider", "domain", "shop");
    company.books.connection().run(
        "Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar,Bestankar) Values "
        "(1405,1,'1405/01/05','103001',10.45,0)");
    const QScopedValueRollback decimals(numberFormat().roundSanad, 2);
    fill({"5"});
    company.windows.answers = {AnswerYes};
    window.runEvent({"SendSmsWebFastMandeh", "Code", "", "Price"});
    EXPECT_TRUE(stored("MsgText", "SMS").value(0).contains(u"10.45"));
}

TEST_F(EntryMessages, ASecondPressNamesWhoHadTheMessage) {
    ModemPeer modem("COM4");
    WebPeer service;
    service.lastingAnswer = WebPeer::result("881");
    setSetting("smsProvider", "address", service.address());
    setSetting("smsProvider", "domain", "shop");
    fill({"5"});
    for (const char* command : {"SendSmsPersonalFast", "SendSmsWebFastMandeh"}) {
        SCOPED_TRACE(command);
        const auto press = [&](const QList<int>& answers) {
            company.windows.answers = answers;
            window.runEvent({command, "Code", "got [Price],,own", "Price"});
            return modem.messages.size() + service.requests.size();
        };
        const qsizetype first = press({AnswerYes});
        EXPECT_EQ(press({AnswerYes, AnswerNo}), first);
        EXPECT_EQ(press({AnswerYes, AnswerYes}), first + 1);
    }
    EXPECT_EQ(stored("MsgText", "SMS").size(), 4) << "none is noted that wasn't sent";
}

}  // namespace

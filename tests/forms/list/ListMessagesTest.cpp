// Short messages to the ticked rows of a list, against a modem and web services that stand in.
#include "actions/engines/accounts/AccountMessages.h"
#include "comm/sms/SmsSettings.h"
#include "forms/list/ListWindow.h"
#include "session/SettingsFile.h"
#include "support/ModemPeer.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "support/WebPeer.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <gtest/gtest.h>
#include <QApplication>
#include <QKeyEvent>

namespace {

// The order of the members matters: the window is made once the company is open, and `grid` refers
// to a table inside the window.
struct ListMessages : testing::Test {
    OpenCompany company;
    ListWindow window{listProfile};
    GridTable& grid = window.grid().table();

    ListMessages() {
        const QStringList fields{"Selected", "SubjectFreeName", "Mobile", "Other", "TS3"};
        // Rows 1 and 3 are ticked with a dash, Bo in row 2 is not. Bo and Cy have no second
        // number; value() gives an empty text for what a row leaves out.
        const QList<QStringList> rows{{"-", "Ali", "0911", "0921"}, {"", "Bo", "0912"}, {"-", "Cy", "0913"}};
        if (grid.columnCount() == 0) grid.addColumn();
        for (const QString& field : fields) {
            TZyColumn& column = grid.addColumn();
            column.FieldName = column.DisplayName = field;
        }
        grid.columnsChanged();
        grid.setRowCount(4);
        window.FormInfo.Grid = &grid;
        window.FormInfo.ActionActive = true;
        // TS3 is not filled, as the commands put their mark there.
        for (int row = 0; row < 3; ++row)
            for (int field = 0; field < 4; ++field) grid.SetByField(fields[field], row + 1, rows[row].value(field));
        // This text is sent when a command names none of its own.
        setCommonSmsText("hello");
    }

    // The second parameter stays empty here. A test that needs it, for a tick column other than
    // Selected, calls runEvent itself.
    void run(const QString& name, const QString& p1 = {}, const QString& p3 = {}) {
        window.runEvent({name, p1, {}, p3});
    }

    // Ersal closes the line: 1 for a message that went out, 0 for one refused. Where it is Null,
    // SQL Server makes the whole line Null.
    QStringList history() {
        return TZyQuery(&company.books.connection())
            .ExecSQL(
                "Select Mobile+' '+RTrim(Cast(Message As nvarchar(50)))+' '+Cast(Ersal As nvarchar) As Line "
                "From HistorySMS Order By Mobile",
                "Line");
    }

    // Shows rows 1 and 3, the two ticked at the start: "-|-" while both are ticked, "|" when
    // neither is.
    QString ticks() { return grid.GetByField(u"Selected", 1) + u'|' + grid.GetByField(u"Selected", 3); }
};

TEST_F(ListMessages, TheModemSendsToBothNumbersOfTickedRows) {
    ModemPeer modem("COM4");
    run("SendNewSMSDual", "Mobile|Other");
    // Two numbers of Ali and one of Cy; the empty second number of Cy counts for nothing.
    EXPECT_EQ(modem.messages.size(), 3);
    EXPECT_EQ(history().size(), 3);
    EXPECT_EQ(ticks(), "|");
}

TEST_F(ListMessages, TheProviderGetsEachRowsOwnTextAndARefusedRowKeepsItsTick) {
    WebPeer service;
    // The answers are used in turn: -4 refuses Ali, whose tick stays for another try, and 881
    // accepts Cy.
    service.answers = {WebPeer::result("-4"), WebPeer::result("881")};
    setSetting("smsProvider", "address", service.address());
    setSetting("smsProvider", "domain", "shop");
    run("SendNewPayaSMS", "Mobile", "dear [SubjectFreeName]");
    EXPECT_EQ(history(), QStringList({"0911 dear Ali 0", "0913 dear Cy 1"}));
    EXPECT_EQ(ticks(), "-|");
}

TEST_F(ListMessages, TheBatchServiceTakesOneRowACall) {
    WebPeer service;
    service.lastingAnswer = WebPeer::http("CHECK_OK");
    setSetting("smsBatch", "address", service.address());
    run("SendNewWebSMS", "Mobile");
    // The first call served Ali and left Cy ticked, so it takes a second one to finish.
    EXPECT_EQ(ticks(), "|-");
    run("SendNewWebSMS", "Mobile");
    EXPECT_EQ(ticks(), "|");
}

// Keys that shops keep from before run these commands once for each ticked row.
TEST_F(ListMessages, OneKeyPressTriesEachRowOnceAndBeginsNothingBehindAFailure) {
    // Ticks both rows again and answers how many messages came up in this one press. A failure
    // reported for each row would count 2.
    const auto press = [&](const QString& script) {
        company.windows.messages.clear();
        for (const int row : {1, 3}) grid.SetByField(u"Selected", row, "-");
        run("FunctionsSelect", script);
        return company.windows.messages.size();
    };
    // Nothing listens on COM4 until the peer below is made. The two presses without a modem leave
    // no history, as the later count of one line a person shows.
    EXPECT_EQ(press("SendNewSMS#Mobile;Selected;#"), 1) << "no modem";
    EXPECT_EQ(press("SendAdvSMS#Mobile;;#"), 1);
    ModemPeer modem("COM4");
    modem.verdict = [](const QByteArray&) { return QByteArray("ERROR"); };
    EXPECT_EQ(press("SendNewSMS#Mobile;Selected;#"), 1);
    EXPECT_EQ(history(), QStringList({"0911 hello 0", "0913 hello 0"}));
    EXPECT_EQ(ticks(), "-|-");

    QWidget key;
    modem.messages.clear();
    // Esc arrives while the first message is being sent. That message is still completed and Ali
    // loses his tick, but Cy is not begun.
    modem.verdict = [&](const QByteArray&) {
        QApplication::postEvent(&key, new QKeyEvent(QEvent::KeyPress, Qt::Key_Escape, {}));
        return QByteArray();
    };
    EXPECT_EQ(press("SendNewSMS#Mobile;Selected;#"), 0);
    EXPECT_EQ(modem.messages.size(), 1) << "Esc ends it all";
    EXPECT_EQ(ticks(), "|-");

    WebPeer service;  // which takes one row a key press else
    service.lastingAnswer = WebPeer::http("no credit");
    setSetting("smsBatch", "address", service.address());
    press("SendNewWebSMS#Mobile;;#");
    // Two ticked rows make two requests in one press, although a single command takes one row.
    EXPECT_EQ(service.requests.size(), 2);
    // The rows were tried just before, so the next press asks first. A single Yes covers both rows
    // and brings the requests from 2 to 4.
    company.windows.answers = {AnswerYes};
    EXPECT_EQ(press("SendNewWebSMS#Mobile;;#"), 2) << "one question for both, and what became of them";
    EXPECT_EQ(service.requests.size(), 4);
}

TEST_F(ListMessages, WhatTheGridsFilterHidesGetsNone) {
    ModemPeer modem("COM4");
    // Row 1 is ticked but hidden: it is passed over and keeps its tick.
    grid.setRowHidden(1, true);
    run("SendNewSMS", "Mobile");
    EXPECT_EQ(history(), QStringList{"0913 hello 1"});
    EXPECT_EQ(ticks(), "-|");
}

TEST_F(ListMessages, WhoHadTheMessageIsNamedBeforeHeGetsItAgain) {
    ModemPeer modem("COM4");
    run("SendNewSMS", "Mobile");
    company.books.connection().run("Update HistorySMS Set Ersal=Null Where Mobile='0913'");  // the program ended there
    // Cancel sends nothing and leaves the ticks. No sends just to Bo, who has not had the message.
    // Yes sends to all three.
    for (const int answer : {AnswerCancel, AnswerNo, AnswerYes}) {
        SCOPED_TRACE(answer);
        modem.messages.clear();
        company.windows.messages.clear();
        company.windows.answers = {answer};
        for (int row = 1; row <= 3; ++row) {
            grid.SetByField(u"Selected", row, "-");
            grid.SetByField(u"TS3", row, "");
        }
        // Bo got his message in the round before. His line is removed so that the question names
        // Ali and Cy again without him.
        if (answer == AnswerYes) company.books.connection().run("Delete From HistorySMS Where Mobile='0912'");
        run("SendNewSMS", "Mobile");
        EXPECT_TRUE(company.windows.messages.value(0).contains("Ali، Cy"));
        EXPECT_EQ(modem.messages.size(), answer == AnswerCancel ? 0 : answer == AnswerNo ? 1 : 3);
        EXPECT_EQ(ticks(), answer == AnswerCancel ? "-|-" : "|");
        // A star marks a message known to have gone out, a question mark one whose outcome was not
        // recorded, as with the Null of Cy. After Yes both were sent anew and both get a star.
        EXPECT_EQ(grid.GetByField(u"TS3", 1) + grid.GetByField(u"TS3", 3), answer == AnswerCancel ? ""
                                                                           : answer == AnswerNo   ? "*?"
                                                                                                  : "**");
    }
    grid.SetByField(u"Selected", 1, "-");
    grid.SetByField(u"Mobile", 1, "0098911");
    company.windows.answers = {AnswerNo};
    run("SendNewSMS", "Mobile");
    // The 3 are those of the round with Yes; this run added none.
    EXPECT_EQ(modem.messages.size(), 3) << "the same telephone, written otherwise";
    run("SendNewSMS", "Mobile");  // nobody is ticked
    EXPECT_TRUE(company.windows.messages.last().contains("هیچ گزینه ای"));
}

TEST_F(ListMessages, AFamilyWithOneTelephoneIsToldOfEachMember) {
    ModemPeer modem("COM4");
    const auto sends = [&](const char* ali, const char* cy) {
        modem.messages.clear();
        company.windows.messages.clear();
        company.windows.answers = {AnswerNo};
        for (const int row : {1, 3}) {
            grid.SetByField(u"Selected", row, "-");
            grid.SetByField(u"Mobile", row, row == 1 ? "0911" : "+98 911");
            grid.SetByField(u"Other", row, row == 1 ? ali : cy);
        }
        run("SendNewSMS", "Mobile", "Other");
        return modem.messages.size();
    };
    // One telephone but two texts, so both go out and nobody is asked about.
    EXPECT_EQ(sends("Ali owes 500", "Cy owes 500"), 2);
    // Ali has the same text as before and is named; Cy owes another sum, so his is a new message.
    // No leaves Ali out and sends the one to Cy.
    EXPECT_EQ(sends("Ali owes 500", "Cy owes 700"), 1);
    EXPECT_TRUE(company.windows.messages.value(0).contains(": Ali."));
    EXPECT_EQ(ticks(), "|");
}

// The sending was given up, and a comma in the text mended.
TEST_F(ListMessages, ATextWithOtherCommasIsStillTheSame) {
    ModemPeer modem("COM4");
    const auto sends = [&](const char* text) {
        setCommonSmsText(text);
        company.windows.messages.clear();
        company.windows.answers = {AnswerNo};
        for (const int row : {1, 3}) grid.SetByField(u"Selected", row, "-");
        run("SendNewSMS", "Mobile");
        return company.windows.messages.size();
    };
    EXPECT_EQ(sends("Dear customer you owe 1,250,000 since 1405/01/12"), 0);
    // Commas and the full stop at the end do not count, so this is the first text again and the
    // question comes up.
    EXPECT_EQ(sends("Dear customer, you owe 1250000, since 1405/01/12."), 1);
    // Another sum makes another message, however the commas stand. In the next text a space inside
    // the date is enough to make it a new one.
    EXPECT_EQ(sends("Dear customer, you owe 125,000 since 1405/01/12"), 0);
    EXPECT_EQ(sends("Dear customer, you owe 125,000 since 1405/01/1 2"), 0);
    // Three of the four texts went to two people each; the one that was asked about went to
    // nobody.
    EXPECT_EQ(modem.messages.size(), 6);
}

TEST_F(ListMessages, WhatAnotherProgramOrRowSendsMeanwhileIsNotSentAgain) {
    ModemPeer modem("COM4");
    grid.SetByField(u"Selected", 2, "-");
    grid.SetByField(u"Mobile", 3, "+98 911");  // two customers with one telephone
    // While the message to Ali is under way, a line for the number of Bo appears in the history.
    // One message in all shows that the history is looked at again after the sending has begun.
    modem.verdict = [&](const QByteArray&) {
        company.books.connection().run(
            "Insert Into HistorySMS (Mobile,Message,Ersal,Tarikh) Values ('0912','hello',Null,'1405/01/31')");
        return QByteArray();
    };
    run("SendNewSMS", "Mobile");
    EXPECT_EQ(modem.messages.size(), 1);
    // Bo gets a question mark because the line of the other program has no outcome. Cy shares the
    // telephone of Ali and gets his star without a second message.
    EXPECT_EQ(grid.GetByField(u"TS3", 1) + grid.GetByField(u"TS3", 2) + grid.GetByField(u"TS3", 3), "*?*");
    EXPECT_EQ(ticks(), "|");
}

TEST_F(ListMessages, AColumnOfItsOwnLosesItsTicksToo) {
    ModemPeer modem("COM4");
    for (int row = 1; row <= 3; ++row) grid.SetByField(u"Other", row, row == 2 ? "-" : "");
    // Here Other holds the ticks, and just Bo has one. Those in Selected are neither followed nor
    // cleared.
    window.runEvent({"SendNewSMS", "Mobile", "Other"});
    EXPECT_EQ(modem.messages.size(), 1);
    EXPECT_EQ(grid.GetByField(u"Other", 2), "");
    EXPECT_EQ(ticks(), "-|-");
}

TEST_F(ListMessages, TheQueuedModemAndThePanelServiceSendTheCommonText) {
    ModemPeer modem("COM4");
    run("SendAdvSMS", "Mobile");
    EXPECT_EQ(modem.messages.size(), 2);
    WebPeer service;
    service.lastingAnswer = WebPeer::result("881");
    setSetting("smsPanel", "address", service.address());
    // The modem has cleared rows 1 and 3, so the panel service gets Bo alone, and each number is
    // in the history once.
    grid.SetByField(u"Selected", 2, "-");
    run("SendNewMeliSMS", "Mobile");
    EXPECT_EQ(history(), QStringList({"0911 hello 1", "0912 hello 1", "0913 hello 1"}));
}

TEST_F(ListMessages, AnInvoiceMessageGoesToItsAccountAndMarksNoRow) {
    ModemPeer modem("COM4");
    company.books.connection().run("Update Subject Set Mobile='0999' Where SubjectCode='103001'");
    // The message names an account and a text; the number is read from the Mobile of that account,
    // not from the grid.
    invoiceMessage() = {"103001", "thanks"};
    run("SendNewSMSFactor");
    EXPECT_EQ(history(), QStringList{"0999 thanks 1"});
    EXPECT_EQ(ticks(), "-|-");

    // The same text to the same account is asked about: No leaves the count at 1. The Yes is kept
    // for the key press, which sends once although two rows are ticked.
    company.windows.answers = {AnswerNo, AnswerYes};
    run("SendNewSMSFactor");
    EXPECT_EQ(modem.messages.size(), 1);
    run("FunctionsSelect", "SendNewSMSFactor#;;#");
    EXPECT_EQ(modem.messages.size(), 2) << "once, not once a ticked row";
}

}  // namespace

// Telephone, card terminal, handheld and the remote copy in the whole program, each against a stand-in.
#include "actions/library/Library.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "comm/serial/PortDialog.h"
#include "dialogs/MessageWindow.h"
#include "forms/document/DocumentWindow.h"
#include "posting/StatementMirror.h"
#include "shell/phone/CallCard.h"
#include "shell/window/MainWindow.h"
#include "sqlserver/Collation.h"
#include "support/FakeServices.h"
#include "support/HandheldPeer.h"
#include "support/ModalAnswers.h"
#include "support/Mutations.h"
#include "support/TestTerminal.h"
#include "support/WebPeer.h"
#include "support/WholeProgram.h"
#include "support/Widgets.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/table/RamTable.h"
#include "toolkit/values/Texts.h"

#include <QLineEdit>
#include <QPushButton>
#include <QTextEdit>

#include <gmock/gmock.h>

using namespace testing;

namespace {

// Runs a batch on the company's database. Tables of the other database therefore carry their
// VOK.dbo prefix in the statements, and one string may hold several statements.
void run(const QString& statement) {
    companyQuery().RunSQL(statement);
}

// Gives one row as text, each field trimmed and joined by a bar, so that a test compares a whole
// row at once. An empty field leaves nothing between two bars: number, name, no balance and code
// read as "09125550199|108001 [Mina]||108001".
std::string value(const QString& select) {
    TZyQuery query = companyQuery();
    query.ExecSQL(select);
    QStringList fields;
    for (int field = 0; field < query.fieldCount(); ++field) fields << query.text(field).trimmed();
    return fields.join(u'|').toStdString();
}

void setOption(const QString& name, const QString& text) {
    DmLocal().OptionList.SetByName(name, text);
}

// Starts a menu function by its name with no parameters. The result text is dropped, so the
// callers judge by what the function left behind: rows, messages, settings or requests.
void runFunction(const QString& name) {
    QString result;
    RunMenuEvent(name, {}, {}, {}, result);
}

// allWidgets() has no useful order, so the visible cards are sorted by height on the screen and
// index 0 is the uppermost. Hidden cards don't count, which lets a test wait for an empty list
// after closing them.
QList<CallCard*> cards() {
    QList<CallCard*> shown;
    for (QWidget* widget : QApplication::allWidgets())
        if (auto* card = dynamic_cast<CallCard*>(widget); card && card->isVisible()) shown << card;
    std::ranges::sort(shown, {}, &CallCard::y);
    return shown;
}

// Finds a button of one card by its exact caption, which depends on the language in use. It gives
// nullptr when the card offers no such button, and tests use that as the sign that an action isn't
// offered. The card itself must exist, as at() doesn't accept an index out of range.
QPushButton* link(const QString& caption, int card = 0) {
    for (QPushButton* button : cards().at(card)->findChildren<QPushButton*>())
        if (button->text() == caption) return button;
    return nullptr;
}

// The company is opened in the constructor's body, when the member program already exists.
// Fixtures derived from this one find the company open before their own members and body run.
struct Devices : Test {
    Devices() { program.openCompany(); }
    WholeProgram program;
};

// A program with a telephone line. The base opens the company, then the member modem takes COM7,
// and only then does the body write the settings and open TradeMenu. From there a test rings,
// reads the newest CallerID row or the cards on the screen, and answers the windows that follow
// through the queue in windows.
struct Telephone : Devices {
    Telephone() {
        run("Update VOK.dbo.Objects Set OnlineSaveField='CallerID', AsnadDName='', AsnadPName='' Where Name='TradeMenu'");
        // The old rows go first, so that COM7, the name the modem answers to, is the only port
        // left in the table.
        run("Delete From VOK.dbo.Port Insert Into VOK.dbo.Port (PortName) Values ('COM7')");
        // The mobile number is stored with a space, while the tests ring with 09125550101 or
        // 00989125550101, so a caller is found only if the way of writing doesn't matter. S12 and
        // Address come back joined as the address on the card.
        run("Update Subject Set Mobile='0912 5550101', S12=N'یزد', Address=N'خیابان بهار' Where SubjectCode='103001'");
        ShowObject("TradeMenu");
        session().AddCallIDOn = true;
        activate(program.opening().window());
    }
    // Sends one call in the modem's form, for example "L1:777@" and a line end, and returns once
    // the count of CallerID rows has changed. What follows may thus read the record at once. A
    // failed ASSERT leaves only this helper; the test itself goes on.
    void ring(const QByteArray& text) {
        const std::string before = value("Select Count(*) From CallerID");
        modem.say("L1:" + text + "@\r\n");
        ASSERT_TRUE(eventually([&] { return value("Select Count(*) From CallerID") != before; }));
    }
    static std::string lastCall() {  // a server in the network keeps one kind of Yeh
        // The highest Id is the newest call. The four fields are number, name, balance and account
        // code, in that order, and the expected texts of the tests follow it.
        const std::string call =
            value("Select Top 1 ContactNum,ContactName,ContactMondeh,ContactSubjectID From CallerID Order By Id Desc");
        return sqlserver::withPersianLetters(QString::fromStdString(call)).toStdString();
    }
    // Presses a call's shortcut in the main window. In the tests below F4 leads to registering the
    // caller and F5 to his invoice.
    void answerCall(int key) {
        activate(program.opening().window());  // without a window manager the call's card may have the keyboard
        typeKey(key);
    }
    // Only queues what to do with the next window, so it must be called before the step that opens
    // the invoice. The handler keeps the bare pointer to the code, hence the string must live
    // until the window appears, as a literal does. Any other kind of window makes the cast to a
    // reference throw.
    void expectInvoiceFor(const char* code) {
        windows.then("the invoice", [this, code](QWidget& window) {
            EXPECT_EQ(dynamic_cast<DocumentWindow&>(window).FormInfo.GetValue(u"Master.SubjectCode"), code);
            window.close();
            done = true;
        });
    }
    // Clears the flag after the wait. Otherwise the second wait in the same test would end at once
    // on the first window's mark.
    void waitUntilDone() {
        EXPECT_TRUE(eventually([this] { return done; }));
        done = false;
    }

    SerialPeer modem{"COM7"};
    ModalAnswers windows;
    bool done = false;
};

}  // namespace

// The account has a credit of 1,250,000, but the user may not view Ledger. The call still gets its
// name and code, while the balance field stays empty, not even 0, which would already be a
// statement about the account.
TEST_F(Telephone, ToWhomTheLedgerIsClosedACallTellsNobodysWages) {
    run("Insert Into Subject (SubjectCode,SubjectName,ParentCode,Mobile) Values ('108001','Mina','108','09125550199')");
    run("Insert Into Documents (SanadYear,SanadNum,SubjectCode,Bestankar) Values (1405,1,'108001',1250000)");
    run("Insert Into VOK.dbo.UserRules (ParentCode,ObjectID,CanView) Select 101,ObjectID,0 From VOK.dbo.Objects Where "
        "Name='Ledger'");
    // The session is no longer a supervisor's, so the rule inserted above for Ledger applies to
    // it.
    session().CurrentUserSupervisor = 0;
    ring("09125550199");
    EXPECT_EQ(lastCall(), "09125550199|108001 [Mina]||108001");
}

TEST_F(Telephone, AKnownCallerIsShownAndRecorded) {
    run("Insert Into Documents (SanadYear,SanadNum,SubjectCode,Bedehkar,Bestankar) Values (1405,1,'103001',0,1250000)");
    // The call now arrives split up, so the reader has to gather the parts until the closing sign
    // and mustn't take a part for a whole call.
    modem.sayInPieces(3);
    ring("00989125550101");
    // The number is recorded as it was sent, with 0098 in front, though the account has it as 0912
    // 5550101. The balance is debit less credit: 0 - 1,250,000 gives -1,250,000.
    EXPECT_EQ(lastCall(), "00989125550101|103001 [مشتری متفرقه]|-1,250,000 ریال|103001");
    ASSERT_EQ(cards().size(), 1);
    EXPECT_EQ(cards()[0]->caller().address, "یزد خیابان بهار");
    // A caller who already has an account isn't offered to be registered again.
    EXPECT_FALSE(link("ثبت مخاطب"));
    // The card may not take the keyboard from the window in which the user works.
    EXPECT_EQ(QApplication::activeWindow(), program.opening().window());

    // With this option off, each call gets a card of its own and the earlier one stays above it.
    // In the test in English, which leaves the option alone, the second call replaces the first
    // card.
    setOption("CallIdOneLine", "Off");
    ring("Dialed:02188");
    // "Dialed:" marks a call that went out. It is kept as a Persian prefix before the number; the
    // caller is unknown, the balance is 0 and the code is empty.
    EXPECT_EQ(lastCall(), "تماس ارسالی :02188|تماس نامشخص|0|");
    ASSERT_EQ(cards().size(), 2);
    EXPECT_EQ(cards()[0]->caller().code, "103001");
    savePicture(cards()[0]->window(), "call-window");

    link("ليست تماسها")->click();
    QTextEdit* list = nullptr;
    // The list counts as open when the active window holds a text field. The condition also stores
    // that field, which the lines below use.
    ASSERT_TRUE(eventually([&] {
        return QApplication::activeWindow() && (list = QApplication::activeWindow()->findChild<QTextEdit*>());
    }));
    // The third call comes while the list is open, and the list must grow by it without being
    // opened again: known caller, dialled number and 777 make three lines.
    ring("777");
    EXPECT_EQ(list->toPlainText().split(u'\n'), markerLines(Marker::CallLog));
    EXPECT_EQ(markerLines(Marker::CallLog).size(), 3);
    savePicture(list->window(), "call-list");
    // The last button empties the list. Afterwards the CallLog marker is gone, while PhoneList
    // still exists but has no lines.
    list->window()->findChildren<QPushButton*>().last()->click();
    list->window()->close();
    EXPECT_FALSE(isSet(Marker::CallLog));
    EXPECT_TRUE(isSet(Marker::PhoneList) && markerLines(Marker::PhoneList).isEmpty());
    // The button is pressed on the second card only, yet no card may stay visible.
    link("بستن", 1)->click();
    EXPECT_TRUE(eventually([] { return cards().isEmpty(); }));
}

TEST_F(Telephone, InEnglishAndWithoutContactCapture) {
    useLanguage(programLanguages().at(1));
    // Switched off after TradeMenu was opened, so the setting has to be read when a call comes.
    // The card then keeps the list of calls but offers neither invoice nor contact.
    session().AddCallIDOn = false;
    ring("09125550101");
    EXPECT_THAT(lastCall(), HasSubstr("|0 Rials|"));
    savePicture(cards().at(0)->window(), "call-window-english");
    ring("02144");
    ASSERT_EQ(cards().size(), 1);
    EXPECT_TRUE(link("Calls"));
    EXPECT_FALSE(link("Invoice") || link("New contact") || link("Add to a contact"));
}

TEST_F(Telephone, AnUnknownNumberStaysUnknownWhereTheUserMayAddNoCustomers) {
    // Takes away the right to insert on both objects through which customers are added. F4 must
    // then end in a message, and no account may carry the number afterwards.
    mainQuery().RunSQL(
        "Update UserRules Set CanInsert=0 Where ObjectID In (Select ObjectID From Objects Where Name In "
        "('subject','SubjectView1'))");
    ring("09357770001");
    windows.then("no right", [this](QWidget&) {
        typeKey(Qt::Key_Return);
        done = true;
    });
    answerCall(Qt::Key_F4);
    waitUntilDone();
    EXPECT_EQ(value("Select Count(*) From Subject Where Mobile='09357770001'"), "0");
}

TEST_F(Telephone, AnUnknownNumberBecomesAContactAndIsKnownNextTime) {
    // The parent account gets another name, so the new customer has to be placed under 103 by its
    // code and not by what the account is called.
    run("Update Subject Set SubjectName='Our customers' Where SubjectCode='103'");
    ring("09357770001");
    windows
        .then("the contact",
              [](QWidget& window) {
                  typeText("نسرین امیدی");
                  savePicture(&window, "call-contact");
                  typeKey(Qt::Key_S, Qt::ControlModifier);
              })
        .then("added", [this](QWidget&) {
            typeKey(Qt::Key_Return);
            done = true;
        });
    answerCall(Qt::Key_F4);
    waitUntilDone();
    // 103001 is taken, so the next code is 103002, and its levels are the same code cut up: 1, 03
    // and 002. A number that begins with 09 goes to Mobile and Tel stays empty. The last field is
    // empty too: registering leaves no CallIDTick.
    EXPECT_EQ(value("Select SubjectName,Mobile,Tel,ParentCode,Level0,Level1,Level2,CallIDTick From Subject "
                    "Where SubjectCode='103002'"),
              "نسرین امیدی|09357770001||103|1|03|002|");
    ring("09357770001");
    expectInvoiceFor("103002");
    link("صدور فاکتور")->click();
    waitUntilDone();
    expectInvoiceFor("103001");  // the mark is used up
    ShowObject("SaleInvoice");
}

// The caller is handed to the next sale, whichever of the three windows SellFormMode chooses, and
// to that sale only. A window that doesn't ask for him mustn't leave him waiting: the SaleInvoice
// opened at the end has 103001 again and not 103002.
TEST_F(Telephone, ACallerIsTheCustomerOfOneSaleWhateverItsWindow) {
    run("Insert Into Subject (SubjectCode,SubjectName,ParentCode,SubjectType,Mobile) Values ('103002','Sara','103',2,'09357770001')");
    for (const char* sale : {"saleinvoice", "touchsale", "listsale"}) {
        SCOPED_TRACE(sale);
        session().SellFormMode = sale;
        ring("09357770001");
        expectInvoiceFor("103002");
        link("صدور فاکتور")->click();
        waitUntilDone();
    }
    session().SellFormMode = "purchaseinvoice";  // which doesn't ask who called
    ring("09357770001");
    // The flag takes the result of close(), so the wait succeeds only if the window really let
    // itself be closed.
    windows.then("another window", [this](QWidget& window) { done = window.close(); });
    link("صدور فاکتور")->click();
    waitUntilDone();
    expectInvoiceFor("103001");
    ShowObject("SaleInvoice");
}

TEST_F(Telephone, AnInvoiceForAStrangerRegistersHimFirstAndRefusesATakenCode) {
    // Takes the codes 103002 to 103999, so that no code of digits is left under 103. Row 57
    // becomes '0057', of which the last three characters give 103057. ObjectRows serves only as a
    // source of enough rows to number.
    run("Insert Into Subject (SubjectCode,ParentCode,SubjectName) Select '103'+Right('00'+Cast(n As varchar(9)),3),'103',"
        "'x' From (Select Top 999 Row_Number() Over(Order By FieldName) As n From VOK.dbo.ObjectRows) r Where n>1");
    ring("02144556677");
    windows
        .then("the contact",
              [](QWidget&) {
                  // Another user is quicker: 103A00 is taken while the contact window is already
                  // open, so saving is refused. The window comes back, Up leads from the name to
                  // the code, and 103A09 is accepted.
                  run("Insert Into Subject (SubjectCode,ParentCode,SubjectName) Values ('103A00','103','quicker')");
                  typeText("Omid");
                  typeKey(Qt::Key_S, Qt::ControlModifier);
              })
        .then("the refusal", [](QWidget&) { typeKey(Qt::Key_Return); })
        .then("the contact again", [](QWidget&) {
            typeKey(Qt::Key_Up);
            typeText("103A09");
            typeKey(Qt::Key_S, Qt::ControlModifier);
        });
    // Queued after the three windows above, because F5 for an unknown caller registers him first
    // and opens the invoice afterwards, already with the new code.
    expectInvoiceFor("103A09");
    answerCall(Qt::Key_F5);
    waitUntilDone();
    EXPECT_EQ(value("Select SubjectName,Tel,CallIDTick From Subject Where SubjectCode='103A09'"), "Omid|02144556677|");
}

TEST_F(Telephone, ANumberIsAddedToAContact) {
    ring("09357770001");
    windows.then("the accounts", [this](QWidget& window) {
        savePicture(&window, "call-accounts");
        typeKey(Qt::Key_F4);
        window.close();
        done = true;
    });
    link("افزودن به مخاطب")->click();
    waitUntilDone();
    // The new number is put behind the old one with the Persian word for "and", and without its
    // leading zero: 09357770001 becomes 9357770001.
    EXPECT_EQ(value("Select Mobile From Subject Where SubjectCode='103001'"), "0912 5550101 و 9357770001");
}

// A call that comes during a modal invoice hangs its card on that invoice, as windows below it
// can't be reached. When the invoice closes, the card has to outlive it and go back to the main
// window. Only there does its button name F5, and Esc closes the card.
TEST_F(Telephone, ACallStaysWithinReachAndNamesOnlyKeysThatItTakes) {
    const QString invoice = "صدور فاکتور";
    windows.then("the invoice", [&](QWidget& window) {
        ring("5550101");
        EXPECT_EQ(cards().at(0)->window()->parentWidget(), &window);
        EXPECT_EQ(QApplication::activeWindow(), &window);
        EXPECT_EQ(keyNameOf(link(invoice)), "");  // F5 is the invoice's own key
        savePicture(cards().at(0)->window(), "call-over-invoice");
        window.close();
    });
    ShowObject("SaleInvoice");
    EXPECT_TRUE(eventually([] { return cards().size() == 1; }));
    activate(program.opening().window());
    EXPECT_EQ(keyNameOf(link(invoice)), "F5");
    typeKey(Qt::Key_Escape);
    EXPECT_TRUE(eventually([] { return cards().isEmpty(); }));
}

TEST_F(Telephone, TheWholeNumberTellsWhoCallsHoweverItIsWritten) {
    // A and B share their last seven digits, 6682945. C has two numbers in one field and Persian
    // digits, D a short extension and a mobile that ends in 2031, E a mobile in the Tel field.
    // 103002 repeats C's mobile, but only 103013 has an entry in Documents, and it is the one
    // expected.
    run("Insert Into Subject (SubjectCode,ParentCode,SubjectName,Tel,Mobile) Values "
        "('103011','103','A','021-3668 2945',''),('103012','103','B','','0912-668 2945'),"
        "('103013','103','C',N'۳۶۲۲۳۳۴۴ - 36223345','+98 (935) 777.0001'),('103014','103','D','203','0912 1112031'),"
        "('103015','103','E',N'۰۹۱۲ ۶۶۸ ۱۰۰۱، 021 8877 6655',''),('103002','103','C, merged','','09357770001')\n"
        "Insert Into Documents (SanadYear,SanadNum,SubjectCode,Bedehkar) Values (1405,1,'103013',5)");
    // 00982136682945 is 021 3668 2945 with the country code, and 03536223344 is C's 36223344 with
    // an area code. 9996682945 shares just seven digits with both A and B, and A is expected. 203
    // is a whole stored number, whereas 2031 is only the tail of D's mobile and finds nobody.
    for (const auto& [number, code] : {std::pair{"09126682945", "103012"},
                                       {"00982136682945", "103011"},
                                       {"36682945", "103011"},
                                       {"9996682945", "103011"},
                                       {"03536223344", "103013"},
                                       {"36223345", "103013"},
                                       {"09357770001", "103013"},
                                       {"09126681001", "103015"},
                                       {"203", "103014"},
                                       {"2031", ""}}) {
        ring(number);
        EXPECT_EQ(cards().at(0)->caller().code, code) << number;
    }
    for (const auto& [number, isMobile] : {std::pair{"+989357770002", true}, {"0982144556677", false}})
        EXPECT_EQ(findCaller(number).isMobile(), isMobile) << number;
}

TEST_F(Telephone, ACallerOwesHisBouncedChequesToo) {
    // The second row is booked on 104002 and names the customer only in F4. His own 5 and the
    // cheque's 700 make the 705.
    run("Insert Into Documents (SanadYear,SanadNum,SanadDate,SType,AType,SubjectCode,F4,Bedehkar) Values "
        "(1405,1,'1405/01/05',1,9,'103001','',5),(1405,1,'1405/01/05',3,8,'104002','103001',700)");
    EXPECT_THAT(findCaller("09125550101").balance.toStdString(), StartsWith("705 "));
}

TEST_F(Telephone, ListensAgainWhenItsCableIsBack) {
    FakeServices told;
    modem.unplug();
    ASSERT_TRUE(eventually([&] { return told.alerts.size() == 1; }));
    SerialPeer back("COM7");
    // The call is repeated within the wait, since nothing tells when the program has opened the
    // port again and what is sent earlier may be lost.
    EXPECT_TRUE(eventually([&] {
        back.say("L1:5550101@");
        return lastCall().starts_with("5550101|");
    }));
}

TEST_F(Telephone, WhatTheModemSendsIsNeverAPatternOrAStatement) {
    FakeServices told;
    // As a pattern, % or ______ would fit stored numbers, and the quote would end a text in a
    // statement. Each must be recorded letter for letter as an unknown caller. The empty number
    // and 000 are calls too and find nobody.
    for (const char* text : {"%", "______", "[0-9]", "' Or 1=1--", "", "000"}) {
        ring(text);
        EXPECT_EQ(lastCall(), std::string(text) + "|تماس نامشخص|0|");
    }
    // The fixed seed makes the same hundred damaged calls in every run, so a failure can be
    // repeated.
    QRandomGenerator random(2);
    for (int round = 0; round < 100; ++round) modem.say(mutated("L1:Dialed:00989125550101@", random));
    // The leading @ ends whatever the damaged calls left half open; otherwise "L1:last" could be
    // taken as the rest of it. The wait is long, as the calls before it have to be worked through
    // first.
    modem.say("@L1:last@");
    EXPECT_TRUE(eventually([] { return lastCall().starts_with("last|"); }, 30000));
    EXPECT_THAT(told.alerts, IsEmpty());
    modem.unplug();
    EXPECT_TRUE(eventually([&] { return told.alerts.size() == 1; }));
}

TEST_F(Telephone, OnlyAPortThatOpensIsStored) {
    // Makes the handler for the port window. The old name is selected first, so that typing
    // replaces it instead of adding to it.
    const auto choose = [](const char* name) {
        return [name](QWidget& window) {
            savePicture(&window, "port-dialog");
            window.findChild<QLineEdit*>()->selectAll();
            typeText(name);
            typeKey(Qt::Key_Return);
        };
    };
    windows.then("the port", choose("/dev/none")).then("the refusal", [](QWidget&) { typeKey(Qt::Key_Return); });
    runFunction("SettingPort");
    EXPECT_EQ(value("Select PortName From VOK.dbo.Port"), "COM7");
    // After the refusal the old port must still be listened to, not just still be stored.
    ring("1");

    SerialPeer other("COM8");
    // With an empty table the name has to be inserted, as there is no row to update. The call on
    // COM8 then shows that the new port is heard at once.
    run("Delete From VOK.dbo.Port");
    windows.then("the port", choose("COM8"));
    runFunction("SettingPort");
    EXPECT_EQ(value("Select PortName From VOK.dbo.Port"), "COM8");
    other.say("L1:2@");
    EXPECT_TRUE(eventually([] { return lastCall().starts_with("2|"); }));
}

TEST_F(Devices, TheStartFormOrTheSettingsSwitchTheTelephoneOn) {
    // Each row holds the form's setting, the NoCallerId marker, whether the port is tried, and the
    // option. CallerID and -CallerID win over the marker, -CallerID? gives way to it, and with no
    // setting the option ShowCallers decides.
    for (const auto& [daily, marker, tried, option] : {std::tuple{"", false, false, "no"},
                                                       {"", false, true, "yes"},
                                                       {"CallerID", true, true, "no"},
                                                       {"-CallerID", true, true, "no"},
                                                       {"-CallerID?", false, true, "no"},
                                                       {"-CallerID?", true, false, "no"}}) {
        setOption("ShowCallers", option);
        run(sql("Update VOK.dbo.Objects Set AsnadDName=%s, AsnadPName='' Where Name='TradeMenu'", daily));
        // A device that can't be opened turns each attempt into a message. The count of such
        // messages is compared with tried, where false is 0 and true is 1.
        setPortDevice("COM1", "/dev/none");
        marker ? setMarker(Marker::NoCallerId) : clearMarker(Marker::NoCallerId);
        FakeServices told;
        program.opening().window()->open("TradeMenu", {}, {}, noFilter);
        EXPECT_EQ(told.messages.filter("کالر آی دی").size(), tried) << daily << marker;
    }
}

TEST_F(Devices, AScriptGoesOnOnlyAfterAConfirmedPayment) {
    // Each case gives the amount, the terminal's answer, the user's replies, the number of boxes,
    // and whether the next step runs. A refusal in the first box leaves it at one. Code 51 stops
    // the script even if the user says yes. 4294992296 is 4294967296 + 25000: cut to 32 bits it
    // would pass for the 25000 that the terminal confirms.
    const struct {
        const char *amount, *answer;
        QList<int> replies;
        qsizetype boxes;
        bool goesOn;
    } cases[] = {
        {"25,000", "$POSBUY,0,25000,881", {AnswerYes, AnswerYes}, 2, true},
        {"25000", "$POSBUY,0,25000,881", {AnswerYes, AnswerNo}, 2, false},
        {"25000", "$POSBUY,51", {AnswerYes, AnswerYes}, 2, false},
        {"25000", "rubbish", {AnswerYes, AnswerNo}, 2, false},
        {"25000", "$POSBUY,0,25000,881", {AnswerNo}, 1, false},
        {"4294992296", "$POSBUY,0,25000,881", {}, 1, false},
    };
    for (const auto& one : cases) {
        FakeServices told;
        told.answers = one.replies;
        useTestTerminal(one.answer);
        QString result;
        RunMenuEvent(
            "Functions",
            QString("SetVariable#Variable.Due;%1;*#PcPosBeh#Variable.Due;;#ShowObject#Next;;#").arg(one.amount), {}, {},
            result);
        EXPECT_EQ(told.messages.size(), one.boxes) << one.answer;
        EXPECT_EQ(told.opened.size(), one.goesOn) << one.answer;
        EXPECT_EQ(told.alerts.size(), one.goesOn) << one.answer;
    }
}

TEST_F(Devices, ChosenRowsGoToHandheldAndReader) {
    FakeServices told;
    TRamTable grid;
    for (const char* field : {"", "Code", "Name", "Selected"}) grid.addColumn().FieldName = field;
    grid.columnsChanged();
    TZyQuery rows = companyQuery();
    rows.ExecSQL(
        "Select '7' Code,'Ali, Jr' Name,'*' Selected Union All Select '8','Sara','' Union All Select '9','Mina','*'");
    grid.FillGrid(rows, false);
    CommandWindow window;
    window.FormInfo.Grid = &grid;
    setOption("CommPort", "COM4");
    QString result;
    {
        HandheldPeer handheld("COM4");
        // The numbers are widths: "7" is filled up to three characters and "Ali, Jr" cut to four,
        // giving "7  Ali,". The column Selected leaves out row 8. The handheld lives in its own
        // block, so that COM4 is free again for the reader below.
        RunAction(window, "ExportTextFile", "Code-3,Name-4", "Selected", {}, result);
        EXPECT_TRUE(handheld.gotAll(4));
        EXPECT_EQ(handheld.text(1) + '|' + handheld.text(2), "7  Ali,|9  Mina");
    }
    HandheldPeer reader("COM4");
    // No column of choice is given here, so all three rows go out. The comma ends a row, therefore
    // the one inside "Ali, Jr" has to be dropped.
    RunAction(window, "ExportReader", "Code-90,Name", {}, {}, result);
    EXPECT_TRUE(reader.gotAll(3));
    EXPECT_EQ(reader.text(0).simplified() + '|' + reader.text(1).simplified(), "7 Ali Jr,8 Sara,|9 Mina,");
}

TEST_F(Devices, TheRemoteCopyIsFilledAndCompared) {
    FakeServices told;
    WebPeer service;
    service.lastingAnswer = WebPeer::result("1");
    setMarker(Marker::WebService, "wsdl\n" + service.address() + "\nservice\nport\n");
    run("Insert Into Sanads (SanadYear,SanadNum) Values (1405,1) Insert Into Sanads (SanadYear,SanadNum) Values (1404,1)");
    run("Insert Into Documents (SanadYear,SanadNum,SubjectCode,Bedehkar) Values (1405,1,'it''s',12.5)");
    // The marker alone isn't enough: until the option WSModel is on, nothing may be sent.
    runFunction("BackupWS");
    EXPECT_THAT(service.requests, IsEmpty());

    setOption("WSModel", "on");
    runFunction("BackupWS");
    ASSERT_EQ(service.requests.size(), 4);
    // Each statement is cut out of the request's body and run here, which shows that it is valid
    // and rebuilds the same rows. The inserts carry the identity values along, which the server
    // accepts only with Identity_Insert on, and it allows that for one table at a time, hence the
    // Off.
    for (const WebPeer::Request& request : service.requests) {  // this server plays the remote one
        EXPECT_TRUE(request.head.contains("#RunSqlExec\""));
        const QString statement = QString::fromUtf8(request.body).section("xsd:string\">", 1).section("</sql>", 0, 0);
        const QString table = statement.contains("[Sanads]") ? "Sanads" : "Documents";
        run(statement.startsWith("Insert")
                ? "Set Identity_Insert " + table + " On " + statement + " Set Identity_Insert " + table + " Off"
                : statement);
    }
    // The quote in it's and the fraction 12.5 survive the way there, and the count of 2 shows that
    // no row of Sanads was lost or doubled, though the two belong to different years.
    EXPECT_EQ(value("Select SubjectCode,Bedehkar,(Select Count(*) From Sanads) From Documents"), "it's|12.5|2");

    runFunction("VerifyWS");
    EXPECT_TRUE(told.messages.last().contains("برابر است"));
    // The lasting answer "1" made the comparison above succeed. A single "0" among the answers is
    // enough for the message that the copies differ.
    service.answers = {WebPeer::result("1"), WebPeer::result("0")};
    runFunction("VerifyWS");
    EXPECT_TRUE(told.messages.last().contains("یکی نیست"));
    mirrorStatement([] { return "Delete From Documents Where 1=0"; });
    EXPECT_TRUE(service.requests.last().body.contains("Where 1=0</sql>"));
    EXPECT_TRUE(service.requests.last().head.contains("#RunSqlExec\""));

    // The third request fails after two that succeeded. The message has to say how far the copy
    // got, here one row, so that a half-filled copy isn't taken for a whole one.
    service.answers = {WebPeer::result("1"), WebPeer::result("1"), WebPeer::http({}, 500)};
    runFunction("BackupWS");
    EXPECT_TRUE(told.messages.last().contains("پس از 1 سطر نیمه‌کاره"));
}

TEST_F(Devices, TheTerminalsSettingsTakePersianDigits) {
    ModalAnswers windows;
    windows.then("the settings", [](QWidget& window) {
        typeText("/opt/pos.so");
        // The port is entered in Persian digits and must be stored as 1024 in Latin ones.
        window.findChildren<QLineEdit*>().at(2)->setText("۱۰۲۴");
        savePicture(&window, "device-settings");
        typeKey(Qt::Key_Return);
    });
    runFunction("SettingDevices");
    EXPECT_EQ(setting("libraries", "PcPos.dll"), "/opt/pos.so");
    EXPECT_EQ(setting("cardTerminal", "port"), "1024");
}

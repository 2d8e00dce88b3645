// Which lines a document gives, to the last digit, and that none is lost without a word.
#include "catalog/Definition.h"
#include "posting/Books.h"
#include "posting/VoucherPosting.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

// Members are made in the order written: books first, then rowFields, which both documents need
// for their columns.
struct LineWriterTest : testing::Test {
    Books books;
    const QStringList rowFields{"SubjectCode", "Price", "FC3", "DocCode", "CellEdit", "RasIdNum", "ColumnNum"};
    Document cash{cashList, 6, 2, {"RasidNum", "SanadNum"}, rowFields};
    Document transfer{transferList, 6, 2, {"RasidNum", "SanadNum"}, rowFields};

    // Runs after each test, so even those that expect a refusal also prove that the vouchers left
    // behind balance and have no gaps.
    ~LineWriterTest() override { EXPECT_EQ(books.faults(), QStringList()); }

    static QString save(Document& document) { return document.post({{}, {}, "5-MadrakNo"}); }
    static QString repost(Document& document) { return document.repost({{}, {}, "5"}); }
    // Marks this row alone as edited and clears the marks of the others. The overload below posts
    // with whatever marks the rows already carry.
    static QString saveEdited(Document& document, int row, const QString& field, const QString& value) {
        for (int i = 1; i < document.rows.rowCount(); ++i)
            document.rows.SetByField(u"CellEdit", i, i == row ? "*" : "");
        document.rows.SetByField(field, row, value);
        return saveEdited(document);
    }
    static QString saveEdited(Document& document) {
        PostingRequest request({}, {}, "5-MadrakNo");
        request.EditedRowsMark = true;
        return document.post(request);
    }
    QString totals() { return books.ask("Select Sum(Bedehkar),Sum(Bestankar) From Documents"); }
    bool told(QStringView text) { return books.services.messages.join(u' ').contains(text); }
};

// This list sets one line for each row against one for their sum, so rounding could pull the two
// sides apart. Three rows of 10.555 must come to 31 on both.
TEST_F(LineWriterTest, ARoundedSumStillMeetsItsRows) {
    const struct {
        int roundNumber, roundSanad;
        QStringList prices;
        const char* totals;
    } cases[] = {
        {2, 0, {"10.555", "10.555", "10.555"}, "31|31"}, {0, 2, {"12.5"}, "12.5|12.5"}, {0, 2, {"0.4"}, "0.4|0.4"}};
    for (const auto& test : cases) {
        numberFormat().roundNumber = test.roundNumber;
        numberFormat().roundSanad = test.roundSanad;
        // Leaves only the heading. Each save replaces the lines of the one before, as all use the
        // same mark, so totals() covers the current case alone.
        cash.rows.setRowCount(1);
        for (const QString& price : test.prices) cash.addRow({"803", price, "rent"});
        EXPECT_EQ(save(cash), u"Ok");
        EXPECT_EQ(totals(), test.totals);
    }
}

// The row without an account gives no line, which leaves 10.25 against a sum of 15.25. A gap of 5
// must not pass as a rounding difference.
TEST_F(LineWriterTest, ARoundedSumHidesNoMissingRow) {
    numberFormat().roundNumber = 0;
    cash.addRow({"803", "10.25", "rent"});
    cash.addRow({"", "5", "no account"});
    EXPECT_EQ(save(cash), u"Busy");
}

// Sixteen digits are more than a double printed with fifteen would show. The second row adds 0.01,
// so the sum line has to end in 57, and it must still do so after the repost.
TEST_F(LineWriterTest, LargeAmountsKeepTheirLastDigit) {
    numberFormat().roundNumber = numberFormat().roundSanad = 2;
    cash.addRow({"803", "12345678901234.56", "rent"});
    cash.addRow({"803", "0.01", "rest"});
    ASSERT_EQ(save(cash), u"Ok");
    ASSERT_EQ(repost(cash), u"Ok");
    EXPECT_EQ(books.ask("Select Max(Bedehkar),Max(Bestankar) From Documents"), u"12345678901234.56|12345678901234.57");
    EXPECT_EQ(Amount(12345678901234.56).text(), u"12345678901234.56");
}

// The rule puts -500 in Bestankar for 110001; it has to arrive as 500 in Bedehkar, with the flag
// that fits that side.
TEST_F(LineWriterTest, ACreditBelowZeroIsNotFlaggedAsACredit) {
    transfer.addRow({"803", "-500", "rent"});
    ASSERT_EQ(save(transfer), u"Ok");
    EXPECT_EQ(books.ask("Select Bedehkar,BedFlag From Documents Where SubjectCode='110001'"), u"500|0");
}

TEST_F(LineWriterTest, ANewRowFindsItsLinesWhenItIsEdited) {
    transfer.addRow({"803", "", "rent"});
    ASSERT_EQ(saveEdited(transfer, 1, "Price", "10"), u"Ok");
    // The second edit must find the lines that the first one wrote; had it added new ones, the
    // totals would be 25.
    ASSERT_EQ(saveEdited(transfer, 1, "Price", "15"), u"Ok");
    EXPECT_EQ(totals(), u"15|15");
}

TEST_F(LineWriterTest, AnEditedRowThatIsIncompleteKeepsItsLines) {
    // These fields may no longer be empty, which is what makes row 1 incomplete once its price is
    // removed.
    for (const char* field : {"Price", "FC3"}) transfer.rows.ColumnByField(QString(field))->IsNull = false;
    for (const char* price : {"10", "20"}) transfer.addRow({"803", price, "rent"});
    ASSERT_EQ(save(transfer), u"Ok");
    EXPECT_EQ(saveEdited(transfer, 1, "Price", ""), u"Busy");
    EXPECT_EQ(totals(), u"30|30");

    // From here told() hears only the second save. Row 1 still has its mark and its empty price,
    // so both rows count as edited: row 2 goes from 20 to 25, row 1 keeps its old 10, and the
    // total is 35.
    books.services.messages.clear();
    transfer.rows.SetByField(u"Price", 2, "25");
    transfer.rows.SetByField(u"CellEdit", 2, "*");
    EXPECT_EQ(saveEdited(transfer), u"Ok");  // the other row is posted
    EXPECT_EQ(totals(), u"35|35");
    EXPECT_TRUE(told(u"ردیف 1"));
}

TEST_F(LineWriterTest, ARepostUsesTheRulesOfTheRowsPage) {
    // The existing rules are named first and copied afterwards; the other way round, the copies
    // would be renamed too. If both sets were applied, the row would be posted twice and give 20.
    DmLocal().connection().run(sql(
        "Update ObjectDoc Set TabName='cash' Where ObjectID=%n "
        "Insert Into ObjectDoc (ObjectID,ObjectDocPro,SubjectCode,Bedehkar,Bestankar,DocNote,TabName) "
        "Select ObjectID,ObjectDocPro,SubjectCode,Bedehkar,Bestankar,DocNote,'cheque' From ObjectDoc Where ObjectID=%n",
        transferList, transferList));
    transfer.form.SType = 987;  // without a caption of its own
    transfer.form.STypeText = "Cash";
    transfer.form.HelpKeyword = "Cash^987^2^0";
    transfer.addRow({"803", "10", "rent"});
    ASSERT_EQ(repost(transfer), u"Ok");
    EXPECT_EQ(totals(), u"10|10");
}

TEST_F(LineWriterTest, RowsThatNameALostLineFailThePosting) {
    cash.form.TypeVar = 11;
    cash.addRow({"803", "1000", "rent"});
    ASSERT_EQ(repost(cash), u"Ok");
    // The first repost left the row tied to its line, which is now gone. The next one has to
    // refuse rather than write nothing and answer Ok.
    books.run("Delete From Documents");
    EXPECT_EQ(repost(cash), u"Busy");
    EXPECT_TRUE(told(u"ردیف 1"));
    EXPECT_EQ(books.ask("Select Count(*) From Documents"), u"0");
}

TEST_F(LineWriterTest, WhenEveryLineIsRefusedTheOldOnesStay) {
    transfer.addRow({"803", "10", "rent"});
    ASSERT_EQ(save(transfer), u"Ok");
    transfer.rows.SetByField(u"SubjectCode", 1, "");
    EXPECT_EQ(save(transfer), u"Busy");
    EXPECT_TRUE(told(u"حساب مشخص نیست"));
    transfer.rows.SetByField(u"SubjectCode", 1, "803");
    // The second refusal comes from the rule instead of the row: with the account back in place,
    // it is the note that is missing. The form takes the design again so that it posts by the
    // changed rule.
    DmLocal().connection().run(sql("Update ObjectDoc Set DocNote='' Where ObjectID=%n", transferList));
    takeDesign(transfer.form, definition(transferList));
    EXPECT_EQ(save(transfer), u"Busy");
    EXPECT_TRUE(told(u"شرح سند مشخص نیست"));
    EXPECT_EQ(totals(), u"10|10");
}

TEST_F(LineWriterTest, AnOpenWaitBoxShowsTheRows) {
    // Records the number of rows announced and then each row reached, so two rows give 2, 1, 2.
    struct Gauge : WaitBoxes {
        QList<int> shown;
        void open(int) override {}
        void step(int, const QString&) override {}
        void close() override {}
        void startRows(int count) override { shown << count; }
        void stepRows(int row) override { shown << row; }
    } gauge;
    services().waiting = &gauge;
    cash.form.TypeVar = 11;
    for (const char* price : {"10", "20"}) cash.addRow({"803", price, "rent"});
    EXPECT_EQ(save(cash), u"Ok");
    EXPECT_EQ(gauge.shown, QList<int>({2, 1, 2}));
    // gauge lives only as long as this test, so the global pointer must be moved off it before the
    // end.
    services().waiting = silentServices().waiting;
}

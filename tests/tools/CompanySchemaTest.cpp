// Views, triggers and procedures of a company, on the purchase and the sale of the handbook's example.
#include "sqlserver/Embedded.h"
#include "support/StarterData.h"

#include <QRegularExpression>

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

// Enters two items, a purchase and a sale into a new company database and checks what its views,
// triggers and procedures make of them. Each test gets its own fixture and may change the data
// freely. The helpers document and row write the head and the lines of a paper, while run, select
// and number send statements over one connection. LargeLedger adds many ledger lines and looks at
// how SQLite would read them.
class CompanySchema : public testing::Test {
protected:
    CompanySchema() {
        run("INSERT INTO Material (MaterialCode, MaterialName, M1, M3) VALUES "
            "('200001', N'کاغذ', N'بسته', 1900000), ('200002', N'خودکار', N'عدد', 110000)");
        // The total is that of the two rows below: 100 * 1500000 + 200 * 80000 = 166000000. The
        // sale has 30 * 1900000 = 57000000.
        document(1, 11, "301001", 166000000);
        row(1, 11, 1, "200001", 100, 1500000);
        row(1, 11, 1, "200002", 200, 80000);
        document(2, 9, "103002", 57000000);
        row(2, 9, -1, "200001", 30, 1900000);
    }

    // The id becomes the number and, added to 14, the day: document 1 is of 1405/01/15, document 2
    // of 1405/01/16. FactorId is not set here, yet tests find the first two heads by 1 and 2, so
    // these must be entered first and in this order.
    void document(int id, int kind, const char* party, qint64 total) {
        run(QStringLiteral(
                "INSERT INTO Factor (SanadYear, FactorNum, FactorDate, SType, AType, SubjectCode, SumFactor) VALUES "
                "(1405, %1, '1405/01/%2', 1, %3, '%4', %5)")
                .arg(id)
                .arg(14 + id)
                .arg(kind)
                .arg(QLatin1String(party))
                .arg(total));
    }
    // The sign says what the row does to the stock: 1 adds, -1 takes away, 0 leaves it as it is.
    // The sale of 30 is stored with FCount 30 and FCountSign -30. Fi holds the price of one piece,
    // Price that of the whole row.
    void row(int id, int kind, int sign, const char* item, int count, qint64 price) {
        run(QStringLiteral("INSERT INTO FactorRow (FactorId, SanadYear, FactorNum, FactorDate, SType, AType, "
                           "AnbarColCode, MaterialCode, "
                           "FCount, Fi, Price, FCountSign) VALUES (%1, 1405, %1, '1405/01/%2', 1, %3, '101', '%4', %5, "
                           "%6, %7, %8)")
                .arg(id)
                .arg(14 + id)
                .arg(kind)
                .arg(QLatin1String(item))
                .arg(count)
                .arg(price)
                .arg(count * price)
                .arg(sign * count));
    }
    void run(const QString& statement) { m_company->run(statement); }
    // The statements hold Persian names, so their bytes must be read as UTF-8.
    void run(const char* statement) { run(QString::fromUtf8(statement)); }
    sqlserver::ResultSet select(const char* statement) { return m_company->select(QString::fromUtf8(statement)); }
    double number(const char* statement) { return select(statement).number(0, 0); }

    StarterData m_data{{QStringLiteral("VOKSimple")}};
    // Declared after m_data, from which it comes, so it is made later and closed earlier.
    std::unique_ptr<sqlserver::Connection> m_company = m_data.connect(QStringLiteral("VOKSimple"));
};

TEST_F(CompanySchema, ValuesStockFirstInFirstOut) {
    auto stock = select("exec SPMojodiFifo '1405','1405/12/29',1,''");
    ASSERT_EQ(stock.rowCount(), 2);
    // Of the 100 that were bought, 30 were sold. The remaining 70 have the price of the one
    // purchase.
    EXPECT_EQ(stock.number(0, stock.columnIndex(u"sell")), 70);
    EXPECT_EQ(stock.number(0, stock.columnIndex(u"price")), 1500000);

    document(3, 11, "301001", 80000000);
    row(3, 11, 1, "200001", 50, 1600000);  // 120 on hand: these 50 and 70 of the older ones
    stock = select("exec SPMojodiFifo '1405','1405/12/29',1,'101'");
    EXPECT_EQ(stock.number(0, stock.columnIndex(u"sell")), 120);
    // (50 * 1600000 + 70 * 1500000) / 120 = 1541666.67, rounded to two digits.
    EXPECT_DOUBLE_EQ(stock.number(0, stock.columnIndex(u"price")), 1541666.67);
    // The rows are all in store 101, so store 102 has nothing to value.
    EXPECT_EQ(select("exec SPMojodiFifo '1405','1405/12/29',1,'102'").rowCount(), 0);
    // The day before the first purchase.
    EXPECT_EQ(select("exec SPMojodiFifo '1405','1405/01/14',1,''").rowCount(), 0);
}

TEST_F(CompanySchema, ReckonsTheProfitOfAnItem) {
    run("UPDATE Factor SET Takhfif = 1660000 WHERE FactorId = 1");  // 1 % off every purchased item
    const auto profit = select("exec SPSoodFactorAvM '1405','1405/12/29',1,''");
    // The second item was bought but not sold, so it has no row here.
    ASSERT_EQ(profit.rowCount(), 1);
    EXPECT_EQ(profit.number(0, profit.columnIndex(u"T1")), 30);
    EXPECT_EQ(profit.number(0, profit.columnIndex(u"FF1")), 1900000);
    // 1500000 less the discount of 1 %, which was given on the whole document and must be spread
    // over its rows.
    EXPECT_EQ(profit.number(0, profit.columnIndex(u"KK1")), 1485000);
    // 30 pieces with a gain of 1900000 - 1485000 = 415000 each.
    EXPECT_EQ(profit.number(0, profit.columnIndex(u"F1")) - profit.number(0, profit.columnIndex(u"K1")), 12450000);
}

TEST_F(CompanySchema, ListsOpenOrders) {
    // Which kind of document is an order is a setting. It must be there before the procedure runs.
    run("UPDATE Dictionary SET DicValue = '5' WHERE DicName = 'SefareshAtype'");
    document(7, 5, "301001", 0);
    row(7, 5, 0, "200001", 10, 1000);
    run("UPDATE FactorRow SET FC17 = '7' WHERE FactorId = 2");  // a delivery of 30 on an order of 10
    run("exec  sp_sefaresh @materialCode= '' ,@SubjectCode= '',@UserID ='7'");
    // More was delivered than ordered. The surplus must not appear as a negative rest.
    EXPECT_EQ(number("SELECT COUNT(*) FROM tmpsefaresh"), 0);
    run("UPDATE FactorRow SET FCount = 4 WHERE FactorId = 2");
    run("exec  sp_sefaresh @materialCode= '' ,@SubjectCode= '',@UserID ='7'");
    // Now 4 of the 10 have come, so 6 are open at 1000 each.
    EXPECT_EQ(number("SELECT SUM(Price) FROM tmpsefaresh WHERE UserID = 7"), 6000);
}

TEST_F(CompanySchema, MaintenanceCallsRunOn) {
    // The calls follow one another in one database, and the test just asks that none of them
    // fails.
    for (const char* call : {"exec CreateFactor", "exec Enteghal_VOK 1", "exec insertTable", "Exec DelField selectsale",
                             "exec DropTable8 selectsale", "exec View11", "exec AnbarColDetailOrder"})
        EXPECT_NO_THROW(run(call)) << call;
}

TEST_F(CompanySchema, ChangedRowsMarkTheirWholeItem) {
    run("INSERT INTO TmpRep (spname, MaterialCode) VALUES ('Sood', '200001'), ('Sood', '200002')");
    // The trigger is off while the marks are cleared, since clearing them is itself an update of
    // the table that it watches.
    run("ALTER TABLE factorrow DISABLE TRIGGER flagchange update factorrow set flagch=0 update TmpRep set flagchRep=0 "
        "ALTER TABLE factorrow ENABLE TRIGGER flagchange");
    EXPECT_EQ(number("SELECT SUM(flagch) FROM FactorRow"), 0);

    run("UPDATE FactorRow SET Fi = 1 WHERE FactorId = 2");
    // One row was changed, but the purchase and the sale of the item are both marked. The other
    // item's row, checked next, stays as it was.
    EXPECT_EQ(number("SELECT COUNT(*) FROM FactorRow WHERE flagch = 1 AND MaterialCode = '200001'"), 2);
    EXPECT_EQ(number("SELECT COUNT(*) FROM FactorRow WHERE flagch = 1 AND MaterialCode = '200002'"), 0);
    // In the stored report both items are marked, also the one whose rows were not touched.
    EXPECT_EQ(number("SELECT COUNT(*) FROM TmpRep WHERE flagchRep = 1"), 2);

    run("DELETE FROM FactorRow WHERE MaterialCode = '200002'");
    // With its last row gone, the item leaves the stored report, too.
    EXPECT_EQ(number("SELECT COUNT(*) FROM TmpRep WHERE MaterialCode = '200002'"), 0);
}

TEST_F(CompanySchema, ItemBrowserWritesThroughItsView) {
    run("UPDATE MaterialMojodi SET Nsub=5 WHERE MaterialMojodiCode='200001'");
    // The update names the view, and the value must arrive in the table behind it.
    EXPECT_EQ(number("SELECT Nsub FROM Material WHERE MaterialCode = '200001'"), 5);
    EXPECT_EQ(number("SELECT Mojodi FROM MaterialMojodi WHERE MaterialMojodiCode = '200001'"), 70);
}

TEST_F(CompanySchema, DeletedDocumentsMoveByPosition) {
    // INSERT with SELECT * goes by the position of the columns, not by their names. Both tables of
    // each pair must therefore keep the same order, or values land in a wrong column.
    run("INSERT INTO FactorDel SELECT * FROM Factor WHERE FactorId=2 INSERT INTO FactorRowDel SELECT * FROM FactorRow "
        "WHERE FactorId=2");
    EXPECT_EQ(number("SELECT SumFactor FROM FactorDel WHERE FactorId = 2"), 57000000);
    EXPECT_EQ(number("SELECT FCount FROM FactorRowDel WHERE FactorId = 2"), 30);
}

TEST_F(CompanySchema, ReadsLinesWhoseNumbersAServerCannotConvert) {
    run("INSERT INTO Documents (SanadYear, SubjectCode, F1, F30) VALUES (1405, 'x1', '1,000', '-'), "
        "(1405, 'x2', '1.5', ' -2e3 '), (1405, 'x3', NULL, '')");
    const sqlserver::ResultSet lines =
        select("SELECT F1, F30 FROM DocumentsInfo WHERE SubjectCode LIKE 'x_' ORDER BY SubjectCode");
    // Text that is no plain number gives 0 in place of an error: "1,000", "-", an empty text and
    // NULL. Spaces and an exponent are read, so " -2e3 " is -2000.
    const double expected[][2] = {{0, 0}, {1.5, -2000}, {0, 0}};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 2; ++column) EXPECT_EQ(lines.number(row, column), expected[row][column]);
}

namespace {

// As many opened as closed before a place means that it stands in no parenthesis.
bool isOutsideOfParentheses(QStringView before) {
    return before.count(u'(') == before.count(u')');
}

// Cuts the statement at the first UNION of its outermost level. One within a subselect has an open
// parenthesis before it and is passed over. Without any, the whole text comes back.
QString withoutUnion(const QString& select) {
    for (qsizetype end = select.indexOf(u"UNION"); end >= 0; end = select.indexOf(u"UNION", end + 1))
        if (isOutsideOfParentheses(QStringView(select).left(end))) return select.left(end);
    return select;
}

}  // namespace

// Each CAST costs a call for each row of a long list. Every column is made without its own, and must get another type;
// only constants need one, since their type ends with their last letter.
TEST_F(CompanySchema, ViewsCastNothingToTheTypeThatItHas) {
    // Finds "CAST(a.X AS int) AS Y". The first group is the parenthesis with all that is nested in
    // it, the second calls itself for the inner ones, the third is the column's name. The
    // look-ahead passes over text constants.
    static const QRegularExpression item(
        QStringLiteral(R"(CAST(\((?!N?')(?:[^()]++|(\((?:[^()]++|(?2))*\)))*\)) AS (\w+))"));
    // Makes a view of the statement, asks the catalog for the column's type and length, and drops
    // the view, since the next call needs the same name. With the length, two text columns of
    // different size count as different types.
    const auto typeOf = [&](const QString& column, const QString& select) {
        run(QStringLiteral("CREATE VIEW Tried ") + select);
        const auto type = m_company->select(
            QStringLiteral("SELECT DATA_TYPE, CHARACTER_MAXIMUM_LENGTH FROM INFORMATION_SCHEMA.COLUMNS "
                           "WHERE TABLE_NAME='Tried' AND COLUMN_NAME='%1'")
                .arg(column));
        run("DROP VIEW Tried");
        return (type.text(0, 0) + u' ' + type.text(0, 1)).toStdString();
    };
    int casts = 0;
    const auto views = select(
        "SELECT o.name, m.definition FROM sysobjects o JOIN sys.sql_modules m ON m.object_id=o.id "
        "WHERE o.xtype='V'");
    for (int row = 0; row < views.rowCount(); ++row) {
        // What is left begins with the AS of the definition, so typeOf can put another name before
        // it.
        const QString text = views.text(row, 1), select = withoutUnion(text.sliced(text.indexOf(u" AS") + 1));
        for (const auto& cast : item.globalMatch(select)) {
            // A cast within a subselect is no column of the view, so there is no type to look up.
            if (!isOutsideOfParentheses(QStringView(select).left(cast.capturedStart()))) continue;
            // Cuts at the last AS, so a value with a cast of its own stays whole: "(a.X AS int)"
            // becomes "(a.X", and the parenthesis is closed again below.
            const QString column = cast.captured(3), value = cast.captured(1).section(QStringLiteral(" AS "), 0, -2);
            QString uncast = select;
            uncast.replace(QStringLiteral("CAST") + cast.captured(1), value + u')');
            EXPECT_NE(typeOf(column, uncast), typeOf(column, select))
                << views.text(row, 0).toStdString() << ": " << cast.captured(0).toStdString();
            ++casts;
        }
    }
    // If the pattern found nothing, the loop would pass without having compared anything.
    EXPECT_GT(casts, 0);
}

// What SQLite reads for the statement in a year with many lines.
class LargeLedger : public CompanySchema {
protected:
    // Every account is paired with every account, so 100 accounts would give 10000 lines. The
    // statistics tell the planner about them; without these it would choose its plan blindly.
    LargeLedger() {
        run("INSERT INTO Documents (SanadYear, SanadNum, SanadDate, SubjectCode, Bedehkar, AType) "
            "SELECT 1405, 1, '1405/01/15', a.SubjectCode, 1000, 9 FROM Subject a CROSS JOIN Subject b; "
            "UPDATE STATISTICS Documents");
    }
    std::string planOf(const char* statement) {
        // The plan comes from SQLite itself, so the statement goes past the server to the engine.
        // If the server had another backend, the cast would throw.
        auto& engine = dynamic_cast<sqlserver::Embedded&>(m_company->server().backend()).engine();
        const auto steps = engine.prepare(QStringLiteral("EXPLAIN QUERY PLAN ") + QLatin1String(statement)).readAll();
        QStringList texts;
        // The fourth column of a query plan is the text of the step.
        for (int row = 0; row < steps.rowCount(); ++row) texts << steps.text(row, 3);
        return texts.join(u'\n').toStdString();
    }
};

TEST_F(LargeLedger, SettlingOneCustomerReadsHisLinesAlone) {
    ASSERT_GT(number("SELECT COUNT(*) FROM Documents"), 5000);
    // SQLite writes AUTOMATIC where it builds an index for this one query, for which it must read
    // the whole table first.
    EXPECT_THAT(planOf("SELECT * FROM VOKSimple.SettlingLines WHERE SubjectCode = '103002'"),
                Not(HasSubstr("AUTOMATIC")));
}

TEST_F(LargeLedger, AllAccountsComeInTheOrderOfAnIndex) {
    // A step "USE TEMP B-TREE FOR ORDER BY" would mean that all lines are collected and sorted
    // before the first one is shown.
    EXPECT_THAT(planOf("SELECT * FROM VOKSimple.AccLine WHERE SanadYear = 1405 "
                       "ORDER BY SanadDate, SanadNum, SanadOrder"),
                Not(HasSubstr("ORDER BY")));
}

// Written forms and the rows that they become.
#include "support/StarterData.h"

#include <gtest/gtest.h>

// Reads the catalog that is made from the written forms and compares single cells, counts and
// orders with what the forms say. Most tests go through value, which turns a query into one text,
// and field, which asks value for one property of one field. The sale and the purchase are the
// examples: the second is written as a variant of the first, so the tests look at what it takes
// over and what it replaces. A separate test at the end holds the company's own list of forms
// against the catalog.
class Forms : public testing::Test {
protected:
    // Anything but exactly one row comes back as a text such as "0 rows". This differs from a
    // count of "0", so a query that finds nothing cannot pass for one that counts nothing.
    QString value(const QString& statement) {
        const auto rows = m_catalog->select(statement);
        return rows.rowCount() == 1 ? rows.text(0, 0) : QStringLiteral("%1 rows").arg(rows.rowCount());
    }
    // The name must occur once in the form. If two sections had it, the answer would be "2 rows".
    QString field(int form, const char* name, const char* column) {
        return value(QStringLiteral("SELECT %1 FROM ObjectRows WHERE ObjectID = %2 AND FieldName = '%3'")
                         .arg(QLatin1String(column))
                         .arg(form)
                         .arg(QLatin1String(name)));
    }

    StarterData m_data{{QStringLiteral("VOK")}};
    // Needs m_data, so it stands behind it.
    std::unique_ptr<sqlserver::Connection> m_catalog = m_data.connect(QStringLiteral("VOK"));
    static constexpr int sale = 5101, purchase = 5102;
};

TEST_F(Forms, FieldsHaveWhatTheirWordsSay) {
    // The columns are compared as text, also numbers and truth values.
    const struct {
        const char* field;
        const char* column;
        const char* value;
    } expected[] = {
        {"FCount", "ClassName", "Row"},
        {"FCount", "IsNull1", "False"},
        {"FCount", "Footer", "fkSum"},
        {"FCount", "RowType", "EtNumber"},
        {"FCount", "RowWidth", "85"},
        {"FCount", "OnExit", "Functions"},
        {"MaterialCode", "SetFocusGrid", "True"},
        {"SubjectCode", "SetFocusItem", "True"},
        {"SubjectCode", "RowTops", "1"},
        {"SubjectCode", "DefaultRow", "[CashCustomer]"},
        {"SubjectCode", "RowCaption2", "Customer"},
        {"SubjectCode", "RowWidth", "150"},
        {"SumFactor", "RowTops", "2"},
        {"SumFactor", "RowCaption3", "المجموع"},
        {"FactorId", "RowVisible", "False"},
        {"FactorKind", "RowVisible", "True"},
        {"Mojodi", "Frame", "fkCalculated"},
        {"AnbarColCode", "TitleName", "[MultiAnbar]"},
        {"MaterialName", "Alignment", "taright"},
    };
    // Some captions are Arabic, so the expected bytes are read as UTF-8. The message names field
    // and column, since all rows share this line.
    for (const auto& row : expected)
        EXPECT_EQ(field(sale, row.field, row.column), QString::fromUtf8(row.value)) << row.field << "." << row.column;
    EXPECT_TRUE(field(sale, "FactorNum", "OnButtonP1").contains("(AType=[Forminfo.AType])"));
    // Both steps stand in one cell, each on its own line, in the order in which they are written.
    EXPECT_EQ(field(sale, "ArzeshAfzoode", "OnExitP1"),
              QStringLiteral("ReferenceGo#Reference;2;Master.ArzeshAfzoode#\nReference#Master.ArzeshAfzoode;;#"));
}

TEST_F(Forms, LikeAnotherFormButForWhatIsReplaced) {
    EXPECT_EQ(field(purchase, "SubjectCode", "RowCaption2"), QStringLiteral("Supplier"));
    // The sale has [CashCustomer] here. The replaced field must not keep it.
    EXPECT_EQ(field(purchase, "SubjectCode", "DefaultRow"), QString());
    EXPECT_EQ(field(purchase, "MaterialName", "RowCaption2"), QStringLiteral("Item name"));
    // Of two fields that both forms have, the one that comes first in the sale does so in the purchase, also if it was
    // replaced.
    const QString order = QStringLiteral(
        "SELECT COUNT(*) FROM ObjectRows s INNER JOIN ObjectRows t ON t.ObjectID = s.ObjectID AND "
        "t.ClassName = s.ClassName AND t.RowTops = s.RowTops AND t.OrderRow > s.OrderRow "
        "INNER JOIN ObjectRows p ON p.ObjectID = 5102 AND p.ClassName = s.ClassName AND p.FieldName = s.FieldName "
        "INNER JOIN ObjectRows q ON q.ObjectID = 5102 AND q.ClassName = t.ClassName AND q.FieldName = t.FieldName AND "
        "q.RowTops = p.RowTops AND q.OrderRow <= p.OrderRow WHERE s.ObjectID = 5101");
    // The query counts pairs that changed places: s before t in the sale, but their counterparts p
    // and q the other way round in the purchase. Pairs that no longer share a RowTops value there
    // are not compared.
    EXPECT_EQ(value(order), QStringLiteral("0"));
    const QString receipt =
        QStringLiteral("SELECT COUNT(*) FROM MenuDesign WHERE ShortCut = 'Ctrl+T' AND ObjectID = %1");
    EXPECT_EQ(value(receipt.arg(sale)), QStringLiteral("1"));
    // A form can also drop a key of the one that it follows.
    EXPECT_EQ(value(receipt.arg(purchase)), QStringLiteral("0"));
    EXPECT_TRUE(
        value(QStringLiteral("SELECT MenuEventP1 FROM MenuDesign WHERE ShortCut = 'Ctrl+S' AND ObjectID = 5102"))
            .contains(QStringLiteral("AskGoodsAgain#122,221;;#\nNoteItems#;;#")));
}

TEST_F(Forms, PostingRulesStandInTheirOrder) {
    const auto rules =
        m_catalog->select(QStringLiteral("SELECT ObjectDocPro, SubjectCode, Bedehkar, Bestankar FROM ObjectDoc WHERE "
                                         "ObjectID = 5102 ORDER BY ObjectDocId"));
    // Stops here if the number is wrong, as the lines below read rows by position.
    ASSERT_EQ(rules.rowCount(), 8);
    EXPECT_EQ(rules.text(0, 0), QStringLiteral("SumToSanad"));
    EXPECT_EQ(rules.text(2, 1), QStringLiteral("Master.F42"));
    // The third rule posts a credit. Its debit is NULL, not an empty text or a zero.
    EXPECT_TRUE(rules.isNull(2, 2));
    EXPECT_EQ(rules.text(2, 3), QStringLiteral("Master.T0"));
}

TEST_F(Forms, ADigitReachesEveryEntryOfTheStartMenu) {
    // Nine digits serve nine entries, so a menu with ten is a mistake. Separators, whose caption
    // is "-", take no digit and are left out.
    EXPECT_EQ(value(QStringLiteral("SELECT COUNT(*) FROM (SELECT ParentCode FROM MenuDesign WHERE MenuCaption <> '-' "
                                   "AND ParentCode BETWEEN 6100 AND 6999 GROUP BY ParentCode HAVING COUNT(*) > 9) x")),
              QStringLiteral("0"));
}

TEST_F(Forms, MenusHangTogether) {
    EXPECT_EQ(value(QStringLiteral("SELECT ParentCode FROM MenuDesign WHERE MenuCode = 6407")), QStringLiteral("6405"));
    EXPECT_EQ(value(QStringLiteral("SELECT MenuEventP3 FROM MenuDesign WHERE MenuCode = 6407")), QStringLiteral("1"));
    // Each entry hangs below one that exists. Zero stands for no parent.
    EXPECT_EQ(value(QStringLiteral("SELECT COUNT(*) FROM MenuDesign m WHERE m.ParentCode <> 0 AND NOT EXISTS "
                                   "(SELECT * FROM MenuDesign p WHERE p.MenuCode = m.ParentCode)")),
              QStringLiteral("0"));
    // Each form needs a rule with the right to edit under parent 6; a new form without one is
    // found here.
    EXPECT_EQ(value(QStringLiteral("SELECT COUNT(*) FROM Objects o WHERE NOT EXISTS (SELECT * FROM UserRules r WHERE "
                                   "r.ObjectID = o.ObjectID AND r.ParentCode = 6 AND r.CanEdit = 1)")),
              QStringLiteral("0"));
}

// Lists open the document behind a row through this view, which knows the forms only by number.
TEST(FormKinds, AgreeWithTheViewThatFindsTheForm) {
    StarterData data;
    // The kinds are part of the join condition, so a form that has the number but another SType or
    // AType is reported like a number that does not exist.
    const auto wrong = data.connect(QStringLiteral("VOKSimple"))
                           ->select(QStringLiteral(
                               "SELECT k.ObjectNum FROM KindForm k LEFT JOIN VOK.dbo.Objects o ON o.ObjectID = "
                               "k.ObjectNum AND o.SType = k.SType AND o.AType = k.AType WHERE o.ObjectID IS NULL"));
    EXPECT_EQ(wrong.rowCount(), 0) << wrong.text(0, 0).toStdString();
}

// Where a posting rule takes the values of a voucher line from.
#include "posting/PostingRules.h"

#include "posting/Books.h"

namespace {

struct Source {
    const char* text;
    const char* ofRow;       // null: only documents know it
    const char* ofDocument;  // "-": the line has no such item
};

// TabName belongs to the rule and must not reach the line. SubjectName is empty, so the name has
// to come from the account, 601.
TDualList rule(const char* text) {
    TDualList rule;
    rule.AddItem("ObjectDocId", "12");
    rule.AddItem("TabName", "cheques");
    rule.AddItem("SubjectCode", "601");
    rule.AddItem("SubjectName", "");
    rule.AddItem("Bedehkar", text);
    rule.AddItem("DocNote", "no. [Price]{ of [Master.Code]}{, cheque [Cheque]}");
    return rule;
}

QString shown(const TDualList& line) {
    return line.ItemByName(u"Bedehkar") ? line.ByName(u"Bedehkar") : QStringLiteral("-");
}

}  // namespace

TEST(PostingRules, FindTheirValues) {
    Books books;
    Document document(cashList, 1, 9, {"Code", "Total"}, {"Price", "Count", "Cheque", "Returned"});
    document.set("Code", "1030021234");
    document.set("Total", "77");
    document.addRow({"1200400", "2", "0", "-1200400"});
    document.addRow({"5300", "3", "8", "-5300"});
    // RowToSanad is told its row, but SumToSanad is not: for it, Price and Count come from the
    // current row.
    document.rows.setCurrentRow(2);
    // The + joins texts, so 77 and 3 make 773. The sum is rounded, not the rows: 1205700 with 3
    // gives 1206000, where rounded rows would give 1205000. With 4 the line gets no such item at
    // all. Kol and Moein give the first three and the first six digits of the code.
    const Source sources[] = {
        {"Price", "5300", "5300"},
        {"250", "250", "250"},
        {"Master.Total", "77", "77"},
        {"[KharidCode]", "701", "701"},
        {"Master.Total+Count", "773", "773"},
        {"Sum(Price)", nullptr, "1205700"},
        {"Sum(Price,3)", nullptr, "1206000"},
        {"Sum(Returned,3)", nullptr, "-1206000"},
        {"Sum(Price,4)", nullptr, "-"},
        {"Kol(Master.Code)", nullptr, "103"},
        {"Moein(Master.Code)", nullptr, "103002"},
    };
    CodeNames names;
    for (const Source& source : sources) {
        const TDualList ofRow = RowToSanad(document.form, 2, rule(source.text), "1", names);
        const TDualList ofDocument = SumToSanad(document.form, rule(source.text), names).record;
        if (source.ofRow) {
            EXPECT_EQ(shown(ofRow), source.ofRow) << source.text;
        }
        EXPECT_EQ(shown(ofDocument), source.ofDocument) << source.text;
        EXPECT_EQ(ofRow.ByName(u"SubjectName"), QStringLiteral("فروش"));
        // A group in braces loses the blank that opens it, hence 5300of.
        EXPECT_EQ(ofRow.ByName(u"DocNote"), u"no. 5300of 1030021234, cheque 8");
        EXPECT_FALSE(ofRow.ItemByName(u"TabName"));
    }
}

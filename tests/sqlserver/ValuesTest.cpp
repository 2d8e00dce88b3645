// How texts compare and match, how numbers become texts and add up, and what each function gives.
#include "support/QtPrinters.h"

#include "sqlserver/Collation.h"
#include "sqlserver/Number.h"
#include "sqlserver/engine/Functions.h"
#include "sqlserver/engine/Like.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

using namespace sqlserver;

namespace {

// Checks comparison, LIKE, number texts and SQL functions one by one, without a server.
// compareTexts, LikePattern and formatNumber are called directly; the SQL functions and aggregates
// are reached through value, which evaluates an expression in an in-memory SQLite database that
// the constructor opens and equips. Since value turns rows, nulls and failures alike into a
// string, most tests are tables of an expression and its expected text.
class Values : public testing::Test {
protected:
    Values() {
        sqlite3_open(":memory:", &m_database);
        // Must come before any call of value: functions and the collation named server belong to
        // this one connection.
        registerFunctions(m_database);
    }
    ~Values() override { sqlite3_close(m_database); }

    // Puts SELECT in front, so an expression may bring its own FROM and give several rows. Their
    // first columns are joined without a separator. SQL that can't be prepared gives SQLite's
    // message, a failure while running gives "error".
    std::string value(const std::string& expression) {
        sqlite3_stmt* statement = nullptr;
        if (sqlite3_prepare_v2(m_database, ("SELECT " + expression).c_str(), -1, &statement, nullptr) != SQLITE_OK) {
            return sqlite3_errmsg(m_database);
        }
        std::string result;
        while (sqlite3_step(statement) == SQLITE_ROW) {
            const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, 0));
            result += text ? text : "NULL";
        }
        // Stepping ends the loop on failure just as on the last row; finalize reports which it
        // was, and rows gathered before a failure are dropped.
        if (sqlite3_finalize(statement) != SQLITE_OK) return "error";
        return result;
    }

private:
    sqlite3* m_database = nullptr;
};

}  // namespace

TEST_F(Values, TextsCompareAsOne) {
    // Arabic and Persian forms of yeh and kaf are equal, as are the digits of both scripts and the
    // Latin ones. The zero-width non-joiner and trailing blanks don't count.
    const std::pair<const char*, const char*> equal[] = {
        {"Factor", "FACTOR  "},     {"علي", "علی"}, {"كتاب", "کتاب"}, {"۱۴۰۳", "1403"}, {"١٢", "12"},
        {"می‌رود", "میرود"}, {"", "   "},    {"a ", "a‌"},
    };
    for (const auto& [a, b] : equal) EXPECT_EQ(compareTexts(a, b), 0) << a << " = " << b;

    // Each is below the next one.
    const char* const ascending[] = {"",    "a\tb", "ab", "b",   "z",   "آب",  "اب",  "بار", "پار",
                                     "تار", "جا",   "چا", "حال", "زن",  "ژن",  "سال", "کار", "کاری",
                                     "گاز", "لب",   "من", "نان", "وام", "هوا", "یاد"};
    // Compares every pair, not just neighbours, in both directions, so an order that is not
    // transitive is caught.
    for (size_t i = 0; i < std::size(ascending); ++i)
        for (size_t j = i + 1; j < std::size(ascending); ++j) {
            EXPECT_LT(compareTexts(ascending[i], ascending[j]), 0) << ascending[i] << " < " << ascending[j];
            EXPECT_GT(compareTexts(ascending[j], ascending[i]), 0) << ascending[j] << " > " << ascending[i];
        }
}

TEST_F(Values, BrokenBytesStillHaveAnOrder) {
    // Cut-off and stray UTF-8 bytes, such as a lead byte at the end. An index over such texts
    // still needs one consistent order.
    const std::string_view broken[] = {"\xD9", "a\xF0\x9F", "\x80\x80", "\xFF", "ی\xDB"};
    for (std::string_view a : broken) {
        EXPECT_EQ(compareTexts(a, a), 0);
        // Asks for exact negation, so not only the sign but the size of the result must mirror.
        for (std::string_view b : broken) EXPECT_EQ(compareTexts(a, b), -compareTexts(b, a));
    }
}

TEST_F(Values, LikeFollowsTheCollation) {
    struct Case {
        const char* text;
        const char* pattern;
        bool matches;
    };
    // A bracket makes % literal, a ] right after [ belongs to the set, and a [ that is never
    // closed stands for itself. In 'aXbXc' LIKE '%x_' the first X leaves too much text behind, so
    // the matcher must go back and try the second.
    const Case cases[] = {
        {"103001", "103%", true},
        {"103001", "%30_1", true},
        {"103001", "103", false},
        {"فاكتور", "%کتو%", true},
        {"می‌رود", "میر%", true},
        {"abc", "ABC  ", true},
        {"abc  ", "abc", true},
        {"abc", "a[a-c]c", true},
        {"adc", "a[^a-c]c", true},
        {"a]c", "a[]]c", true},
        {"50%", "50[%]", true},
        {"505", "50[%]", false},
        {"a[b", "a[b", true},
        {"", "%", true},
        {"", "_", false},
        {"aaab", "%a%a%b", true},
        {"12", "[0-9][0-9]", true},
        {"a b ", "a%b", true},
        {"ab", "%ab%", true},
        {"aab", "%ab", true},
        {"ab", "%b_", false},
        {"۱۲", "1%", true},
        {"a-b", "a[x-]b", true},
        {"aXbXc", "%x_", true},
    };
    for (const Case& c : cases)
        EXPECT_EQ(LikePattern(c.pattern).matches(c.text), c.matches) << c.text << " LIKE " << c.pattern;
    EXPECT_TRUE(LikePattern("50!%", '!').matches("50%"));
    EXPECT_FALSE(LikePattern("50!%", '!').matches("505"));
}

// Wherever a pattern matches, the text lies in the range that an index is asked for.
TEST_F(Values, LikeIsARange) {
    // '104' lies above the range and '10' below it; the five others begin with 103.
    EXPECT_EQ(value("count(*) FROM (VALUES ('103'), ('103 '), ('1030'), ('103ی'), ('104'), ('10'), ('103‌9')) "
                    "WHERE column1 COLLATE server >= like_from('103%') AND column1 COLLATE server < like_to('103%')"),
              "5");
}

TEST_F(Values, NumbersAreShownAsPeopleWriteThem) {
    // 0.1 + 0.2 is 0.30000000000000004 as a double and must read 0.3. Cutting to fifteen digits
    // isn't enough of a rule: 12345678901234.56 has sixteen and keeps them all.
    const std::pair<double, const char*> cases[] = {
        {0.1 + 0.2, "0.3"},
        {1.1 * 1.1, "1.21"},
        {-0.0, "0"},
        {1e15, "1000000000000000"},
        {0.000001, "0.000001"},
        {1234567.891, "1234567.891"},
        {1.0 / 3, "0.333333333333333"},
        {100, "100"},
        {-2.50, "-2.5"},
        {1e30, "1e+30"},
        {12345678901234.56, "12345678901234.56"},
        {1.1 * 1e14, "110000000000000"},
        {123456789012340.25, "123456789012340"},
    };
    NumberBuffer buffer;
    for (const auto& [number, text] : cases) EXPECT_EQ(formatNumber(number, buffer), text);
}

TEST_F(Values, FunctionsGiveWhatTransactSqlGives) {
    // These are the raw SQLite values, so a rounded real still shows its ".0", while to_text(5.0)
    // gives 5. left and right are quoted because they are SQLite keywords. Substring from 0 for 3
    // covers the places 0, 1 and 2, of which only two exist. Text with a fraction fails in to_int,
    // but the number 12.9 is cut to 12.
    const std::pair<const char*, const char*> cases[] = {
        {"len('ab  ')", "2"},
        {"len('سلام')", "4"},
        {"\"left\"('سلام', 2)", "سل"},
        {"\"right\"('سلام', 2)", "ام"},
        {"substring('abcdef', 2, 3)", "bcd"},
        {"substring('abcdef', 0, 3)", "ab"},
        {"charindex('B', 'abcb')", "2"},
        {"charindex('b', 'abcb', 3)", "4"},
        {"charindex('x', 'abc')", "0"},
        {"\"replace\"('aXbx', 'x', '-')", "a-b-"},
        {"stuff('abcdef', 2, 3, 'X')", "aXef"},
        {"patindex('%[0-9]%', 'ab3d')", "3"},
        {"ltrim('  a ') || '|'", "a |"},
        {"str(3.147, 6, 2)", "  3.15"},
        {"concat('a', NULL, 1)", "a1"},
        {"round(2.675, 2)", "2.68"},
        {"round(-2.5, 0)", "-3.0"},
        {"round(1234, -2)", "1200"},
        {"round(2.679, 2, 1)", "2.67"},
        {"round(1.005, 2)", "1.01"},
        {"round(645373850.0, 6)", "645373850.0"},  // an amount in rials, as balances round it
        {"round(3456789012.0, 6, 1)", "3456789012.0"},
        {"to_int('')", "0"},
        {"to_int(' 12 ')", "12"},
        {"to_int('۱۲')", "12"},
        {"to_int(12.9)", "12"},
        {"to_int('abc')", "error"},
        {"to_int('12.5')", "error"},
        {"to_int(3000000000)", "error"},
        {"to_float('1e3')", "1000.0"},
        {"to_float('1,5')", "error"},
        {"to_bit('True')", "1"},
        {"to_bit('')", "0"},
        {"to_text(5.0)", "5"},
        {"to_text('سلام', 2)", "سل"},
        {"to_int(NULL)", "NULL"},
        {"isnumeric('12.5') || isnumeric('') || isnumeric('a') || isnumeric(NULL) || isnumeric('-')", "10000"},
        {"as_number('0114') = 114", "1"},
        {"as_number('') = 0", "1"},
        {"as_number('ab') = 0", "0"},
        {"number_text(114.0)", "114"},
        {"divide(7, 2)", "3"},
        {"divide(7, 2.0)", "3.5"},
        {"divide(7, 0)", "error"},
        {"datediff('year', '2023-12-31', '2024-01-01')", "1"},
        {"datediff('dd', '2024-02-28 23:59', '2024-03-01 00:01')", "2"},
        {"datediff('hh', '2024-01-01 10:59', '2024-01-01 11:01')", "1"},
        {"datediff('week', '2024-01-06', '2024-01-07')", "1"},
        {"datediff('minute', '10:05', '12:00')", "115"},
        {"to_text(dateadd('month', 1, '2024-01-31'), 10, 111)", "2024/02/29"},
        {"to_text('2024-03-20 13:45:10', 30, 0)", "Mar 20 2024  1:45PM"},
        {"to_text('2024-03-01 10:45', 30, 100)", "Mar  1 2024 10:45AM"},
        {"str(1234.567, 5, 2) || str(123456, 5, 2)", " 1235*****"},
        {"space(-1)", "NULL"},
        {"to_text('2024-03-20 13:45:10', 30, 108)", "13:45:10"},
        {"to_text('2024-03-20', 30, 3)", "20/03/24"},
        {"datepart('dw', '2024-01-07')", "1"},
        {"datename('month', '2024-01-07')", "January"},
        {"isdate('2024-02-30') || isdate('2024-02-29')", "01"},
    };
    for (const auto& [expression, expected] : cases) EXPECT_EQ(value(expression), expected) << expression;
}

TEST_F(Values, SumsAreExact) {
    EXPECT_EQ(value("sum(column1) = 0.3 FROM (VALUES (0.1), (0.2))"), "1");
    // Added as doubles, 1e15 and 0.1 make 1000000000000000.125, and 0.125 would remain instead of
    // 0.1.
    EXPECT_EQ(value("sum(column1) FROM (VALUES (1e15), (0.1), (-1e15))"), "0.1");
    // Large amounts with a fraction, in a state of several groups: each lies at another place of SQLite's memory.
    EXPECT_EQ(value("sum(column1) FROM (VALUES (10000000000.1), (10000000000.1), (10000000000.1), (-30000000000.3))"),
              "0.0");
    // Two amounts times three rows make six groups of one row each; every sum must equal its only
    // amount, hence six ones.
    EXPECT_EQ(value("sum(x.column1) = x.column1 FROM (VALUES (123456789012345.67), (0.25)) x, (VALUES (1), (2), (3)) y "
                    "GROUP BY x.column1, y.column1"),
              "111111");
    EXPECT_EQ(value("sum(x) = 0 FROM (WITH RECURSIVE n(i) AS (VALUES(1) UNION ALL SELECT i + 1 FROM n WHERE i < 30000) "
                    "SELECT 1234.01 AS x FROM n UNION ALL SELECT -1234.01 FROM n)"),
              "1");
    EXPECT_EQ(value("sum(column1) FROM (VALUES (1)) WHERE 0"), "NULL");
    // Integers average as an integer, 3/2 being 1; the reals below give 1.5, with the null left
    // out of the count.
    EXPECT_EQ(value("avg(column1) FROM (VALUES (1), (2))"), "1");
    EXPECT_EQ(value("avg(column1) FROM (VALUES (1.0), (2.0), (NULL))"), "1.5");
    EXPECT_EQ(value("sum(column1) FROM (VALUES ('2'), (''), ('1.5'))"), "3.5");
    // The frame holds the row and the one before it, so at 0.3 the leaving 0.1 must be taken out
    // again without a trace: 0.2 and 0.3 give 0.5.
    EXPECT_EQ(value("sum(column1) OVER (ORDER BY column1 ROWS 1 PRECEDING) || ' ' FROM (VALUES (0.1), (0.2), (0.3))"),
              "0.1 0.3 0.5 ");
}

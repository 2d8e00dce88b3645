// Rounding and balance of the lines of one posting.
#include "posting/PostedLine.h"

#include "posting/RecordItems.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

namespace {

// Keeps the exact amounts beside their rounded texts. The texts depend on numberFormat(), so the
// decimals have to be set before a line is built.
PostedLine line(double debit, double credit) {
    PostedLine result;
    result.debit = Amount(debit);
    result.credit = Amount(credit);
    setItem(result.record, QStringLiteral("Bedehkar"), FormatRoundSanad(WithDecimals, debit), ftInteger);
    setItem(result.record, QStringLiteral("Bestankar"), FormatRoundSanad(WithDecimals, credit), ftInteger);
    return result;
}

}  // namespace

TEST(PostedLine, RoundingNeverUnbalancesAVoucher) {
    std::mt19937 random(5);
    for (const int decimals : {0, 2}) {
        numberFormat().roundSanad = decimals;
        for (int round = 0; round < 500; ++round) {
            PostedLines lines;
            Amount total;
            for (int i = 0; i < 9; ++i) {
                const double part = std::uniform_int_distribution<>(1, 1'000'000)(random) / 1000.0;
                lines.push_back(line(part, 0));
                total += Amount(part);
            }
            lines.push_back(line(0, total.toDouble()));
            // Rounded one by one, the parts need not add up to the rounded total: three times 0.4
            // gives 0, but 1.2 gives 1.
            spreadRounding(lines, decimals);
            ASSERT_TRUE(writtenTotals(lines).balanced()) << "round " << round;
            for (const PostedLine& posted : lines) {
                const double written = CleanTextToReal(posted.record.ByName(u"Bedehkar"));
                // A line may carry a rounding difference, 0.4 written as 1 for example, but less
                // than one step: 1 without decimals, 0.01 with two.
                ASSERT_LT(std::abs(written - posted.debit.toDouble()), std::pow(10, -decimals) + 1e-9);
            }
        }
    }
    // The format is shared, so the default has to come back for the tests that follow.
    numberFormat() = {};
}

TEST(PostedLine, RoundingDoesNotHideAMissingLine) {
    PostedLines lines{line(60, 0), line(40, 0), line(0, 100)};
    lines[1].state = LineState::Refused;
    // The missing 40 must not be spread over the other lines as if it came from rounding.
    spreadRounding(lines, 0);
    EXPECT_TRUE(ruleTotals(lines).balanced());
    EXPECT_FALSE(writtenTotals(lines).balanced());
    EXPECT_EQ(lines[0].record.ByName(u"Bedehkar"), QStringLiteral("60"));
}

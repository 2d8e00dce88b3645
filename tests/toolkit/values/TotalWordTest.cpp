/*
 * Checks that whole words in several languages mark a total, so that "Totally", "Sumac" and "Total
 * 5W-30 oil" still count as goods.
 */
#include "toolkit/values/TotalWord.h"

#include <gtest/gtest.h>

namespace {

TEST(TotalWord, NamesNoGoods) {
    for (const char* text : {"Total", "GRAND TOTAL:", "Sub-total", "جمع", "جمع کل:", "جمع كل", "جمع گروه", "مجموع",
                             "الإجمالي", "المجموع الكلي"})
        EXPECT_TRUE(namesTotal(text)) << text;
    for (const char* text : {"", "Total 5W-30 oil", "Totally", "Summit", "جمعه", "چای جمع", "Sumac"})
        EXPECT_FALSE(namesTotal(text)) << text;
}

}  // namespace

/*
 * Computes expressions whose operands stand in brackets, each a number or a name.
 * EvalRamTableExpression takes names from one grid row, EvalMasterExpression from the master
 * fields, and EvalFormValueExpression from any place a prefix can name. The fixture supplies one
 * grid and one form for all three, and the tests show where they differ in what they accept.
 */
#include "catalog/formulas/Formula.h"

#include "catalog/FormInfo.h"
#include "toolkit/values/ConversionError.h"

#include <gtest/gtest.h>

namespace {

class Formulas : public testing::Test {
protected:
    Formulas() {
        for (const char* name : {"", "Qty", "Price", "Note"}) {
            TZyColumn& column = grid.addColumn();
            column.FieldName = name;
            column.DisplayName = name;
        }
        grid.columnsChanged();
        grid.setRowCount(2);
        grid.setCell(1, 1, "3");
        grid.setCell(2, 1, "1/250");
        grid.setCell(3, 1, "abc");
        grid.placeCursor(1, 1);
        form.Grid = &grid;
        form.MasterColumn.AddItem("Sum", "Sum", "0.1", EtNumber).DisplayName = "Sum";
        form.MasterColumn.AddItem("Text", "Text", "abc", EtText).DisplayName = "Text";
        form.MasterColumn.columnsChanged();
        GlobalVariables().Clear();
        GlobalVariables().AddItem("Rate", "2");
    }
    GridTable grid{TableKind::RecordGrid};
    TFormInfo form;
};

TEST_F(Formulas, ComputeOverOneRow) {
    // Multiplication binds first and equal operators run from the left, so 8-3-2 is 3. The price
    // 1/250 is read as 1250, hence 3750. Division by zero, the unknown operator ^ and blanks
    // around an operator give 0, while a text, a missing name or 1402Sales counts as 0 within a
    // sum.
    const std::pair<const char*, double> cases[] = {
        {"[2]+[3]*[4]", 14},
        {"([2]+[3])*[4]", 20},
        {"[8]-[3]-[2]", 3},
        {"[Qty]*[Price]", 3750},
        {"[Qty]/[0]", 0},
        {"[3]^[2]", 0},
        {"[0.1]+[0.2]", 0.3},
        {"[Note]+[1]", 1},
        {"[Missing]+[1]", 1},
        {"[5]", 5},
        {"-[5]", -5},
        {"[Qty]*-[2]+[1]", -5},
        {"[6]/-([1]+[1])-[1]", -4},
        {"[2] + [3]", 0},
        {"", 0},
        {"[1402Sales]+[1]", 1},
    };
    for (const auto& [expression, value] : cases) {
        // The comparison is exact: adding 0.1 and 0.2 as binary doubles would give slightly more
        // than 0.3 and fail.
        EXPECT_EQ(EvalRamTableExpression(expression, 1, grid), value) << expression;
    }
    // A name standing alone is refused, though the number in [5] alone is accepted.
    EXPECT_THROW(EvalRamTableExpression("[Qty]", 1, grid), ConversionError);
    EXPECT_THROW(EvalRamTableExpression("[1]+[2])", 1, grid), ConversionError);
}

TEST_F(Formulas, TakeTheirOperandsFromDifferentPlaces) {
    EXPECT_EQ(EvalMasterExpression("[Sum]*[1.09]", form), 0.109);
    EXPECT_EQ(EvalMasterExpression("[None]+[1]", form), 1);
    // Master fields are stricter than a grid row, where a text counts as 0 and a leading minus is
    // allowed.
    EXPECT_THROW(EvalMasterExpression("[Text]+[1]", form), ConversionError);
    EXPECT_THROW(EvalMasterExpression("-[5]", form), ConversionError);
    // 0.1 + 2 * 3 = 6.1, with one operand each from master field, variable and grid.
    EXPECT_EQ(EvalFormValueExpression("[Master.Sum]+[Variable.Rate]*[Qty]", form).text(), "6.1");
    // The third argument is the prefix for names that have none, so Sum is read as Master.Sum.
    EXPECT_EQ(EvalFormValueExpression("[Sum]", form, "Master.").text(), "0.1");
}

}  // namespace

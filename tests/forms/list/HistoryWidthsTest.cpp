// The tabbed list opens with the widths that its history was closed with.
#include "catalog/Definition.h"
#include "forms/list/tabbed/TabbedWindow.h"
#include "support/OpenCompany.h"
#include "toolkit/values/Texts.h"

#include <QTimer>

#include <gtest/gtest.h>

namespace {

constexpr int chequeRegister = 5241, chequeList = 5242;

// Answers the width that the history's column F28 had at the opening.
int widthBefore(int newWidth) {
    TabbedWindow window;
    int width = 0;
    // Queued before the form is shown, because showForm is still running when the width is read
    // and changed. If F28 is missing the answer stays 0.
    QTimer::singleShot(0, &window, [&] {
        if (TZyColumn* column = window.history().grid().ColumnByField(u"F28"))
            width = std::exchange(column->Width, newWidth);
        window.closeWindow();
    });
    window.showForm(chequeRegister, {}, {});
    return width;
}

TEST(HistoryWidths, OfChequesAreRemembered) {
    const OpenCompany company;
    const int usual = widthBefore(234);
    // This second opening must find 234, and in turn leaves the usual width behind.
    EXPECT_EQ(widthBefore(usual), 234);
}

TEST(HistoryWidths, OfADefinitionGoIntoItsRowsAlone) {
    const OpenCompany company;
    TZyQuery catalog = mainQuery();
    const auto widthInList = [&] {
        catalog.ExecSQL(sql("Select RowWidth From ObjectRows Where ObjectID=%n And ClassName='Row' And FieldName='F28'",
                            chequeList));
        return catalog.text(0).toInt();
    };
    // Row F7 of the list becomes a history row for F28. The definition now has two rows of that
    // field, told apart by ClassName: RowH with width 77, and Row with the width of the list
    // itself.
    catalog.RunSQL(
        sql("Update Objects Set LoadEventP1='FillHSGrid=',SqlField='Select * From HCheck' Where ObjectID=%n\n"
            "Update ObjectRows Set ClassName='RowH',FieldName='F28',RowWidth=77 Where ObjectID=%n And FieldName='F7'",
            chequeList, chequeList));
    const int inList = widthInList();

    EXPECT_EQ(widthBefore(234), 77);
    EXPECT_EQ(widthBefore(234), 234);
    // The new width went into the RowH row; the Row of the same field must be as before.
    EXPECT_EQ(widthInList(), inList);
}

}  // namespace

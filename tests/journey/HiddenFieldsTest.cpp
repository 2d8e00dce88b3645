// Whatever a shop doesn't show in the header of a document, new ones begin with it as with what is shown.
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "forms/document/DocumentWindow.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

namespace {

// "SaleInvoice ArzeshAfzoode = 10", of each field with a default.
QStringList beginningsOf(Bookkeeper& she) {
    QStringList beginnings;
    for (const QString& form : documentForms(she)) {
        opensForm(she, form);
        she.looks([&] {
            // The values come from the columns of the open window, not from what is drawn, so
            // hidden fields are listed as well.
            const GridTable& header = documentOnTop()->FormInfo.MasterColumn;
            for (int index = 0; index < header.columnCount(); ++index)
                if (const TZyColumn& field = header.column(index); !field.Default.isEmpty())
                    beginnings << form + u' ' + field.FieldName + " = " + field.Value();
        });
        leavesAll(she);
    }
    return beginnings;
}

TEST(HiddenFields, BeginAsTheyDoWhereTheyAreShown) {
    // The folder outlives both programs: the first one stores the kinds of business and the tax
    // rate, and the second starts with them in place.
    const QTemporaryDir folder;
    Bookkeeper::works({.folder = folder.path(), .language = 2}, [](Bookkeeper& she) {
        hasAllKindsOfBusiness(she);
        she.books("Update Dictionary Set DicValue='10' Where DicName='VatPercent'");
    });
    Bookkeeper::works({.folder = folder.path(), .language = 2}, [](Bookkeeper& she) {
        const QStringList shown = beginningsOf(she);
        // Two empty lists would be equal too, so one default that is known must be among them.
        EXPECT_TRUE(shown.contains("SaleInvoice ArzeshAfzoode = 10"));
        // From here on the header fields with a default are hidden, except those whose names begin
        // with Subject. The forms are opened anew afterwards and must give the same values in the
        // same order.
        she.books(
            "Update VOK.dbo.ObjectRows Set RowVisible=0 Where ClassName='MainRow' And DefaultRow>'' And "
            "FieldName Not Like 'Subject%'");
        EXPECT_EQ(beginningsOf(she).join('\n').toStdString(), shown.join('\n').toStdString());
    });
}

}  // namespace

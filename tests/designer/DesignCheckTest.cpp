#include "designer/forms/DesignCheck.h"

#include "actions/library/Library.h"
#include "forms/FormKinds.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"

#include <gmock/gmock.h>

namespace {

Vocabulary vocabularyOf(const Design& design) {
    std::vector<const CommandTable*> tables = formCommandTables();
    tables.push_back(&libraryCommands());
    return {tables, design};
}

TEST(DesignCheck, NamesUnknownCommandsAndMissingMarks) {
    OpenCompany company;
    session().CurrentLanguageId = 2;
    const struct {
        const char *form, *function, *script, *problem;
    } cases[] = {
        {"SaleInvoice", "Functions", "SaveToMaster#a;;#\r\nCal##Reference#a;;#", ""},
        {"SaleInvoice", "Functions", "Close#", ""},
        {"SaleInvoice", "Functions", "saveToMaster#;;#", "no command \"saveToMaster\""},
        {"SaleInvoice", "Function", "", "no command \"Function\""},
        {"Ledger", "Functions", "NewMaster#;;#", "no command \"NewMaster\""},
        {"Ledger", "Execute", "Cal=\r\nCall=1", "no command \"Call\""},
        {"SaleInvoice", "Functions", "Cal#a;;", "# is missing near \"a;;\""},
        {"SaleInvoice", "Functions", "Cal#;;\r\nMath#a;b;#\r\nCal#;;#", "# is missing near \"a;b;\""},
        {"SaleInvoice", "Functions", "Cal#;;\r\nClose##", "# is missing"},
    };
    for (const auto& row : cases) {
        const QStringList found = vocabularyOf(*loadDesign(row.form)).problems({row.function, row.script, {}, {}});
        EXPECT_EQ(found.size(), *row.problem ? 1 : 0) << row.script;
        EXPECT_THAT(found.value(0).toStdString(), testing::HasSubstr(row.problem)) << row.script;
    }
}

TEST(DesignCheck, FindsNothingInTheStarterFormsButAFieldWithoutAColumnOfItsOwn) {
    OpenCompany company;
    for (const QString& name :
         mainQuery().ExecSQL("Select Name From Objects Where Model=1 And Type Not In (1,2,7)", "Name")) {
        const Design design = *loadDesign(name);
        EXPECT_EQ(designProblems(design, vocabularyOf(design)), QStringList()) << qPrintable(name);
    }
    Design invoice = *loadDesign("SaleInvoice");
    TDualList& field = invoice.rows.emplace_back(newRecord("ObjectRows"));
    setValue(field, "ClassName", "MainRow");
    setValue(field, "FieldName", "FCount");  // a column of the rows
    EXPECT_EQ(designProblems(invoice, vocabularyOf(invoice)).size(), 1);
    setValue(field, "FieldName", "subjectcode");  // which the header has already
    EXPECT_EQ(designProblems(invoice, vocabularyOf(invoice)).size(), 1);
}

}  // namespace

/*
 * Runs the designer's check over the menus stored in the starter database and expects no problem
 * in them as delivered. Each design is then changed in memory, step by step, and checked again
 * after each step. A new Vocabulary is built for each check from the command tables and the design
 * as it then stands.
 */
#include "actions/library/Library.h"
#include "catalog/OwnQueries.h"
#include "designer/forms/DesignCheck.h"
#include "forms/FormKinds.h"
#include "shell/ShellCommands.h"
#include "support/OpenCompany.h"

#include <gmock/gmock.h>

namespace {

TEST(MenuDesign, TheDesignerFindsNothingInTheStarterMenusButAFormThatIsntThere) {
    OpenCompany company;
    session().CurrentLanguageId = 2;
    std::vector<const CommandTable*> tables = formCommandTables();
    tables.insert(tables.end(), {&libraryCommands(), &shellCommands()});
    const QStringList menus = mainQuery().ExecSQL("Select Name From Objects Where Type In (1,2,7)", "Name");
    EXPECT_GE(menus.size(), 2);
    for (const QString& name : menus) {
        Design design = *loadDesign(name);
        EXPECT_EQ(designProblems(design, Vocabulary(tables, design)), QStringList()) << qPrintable(name);
        TDualList& entry = design.menus.emplace_back();  // as the designer adds one
        setValue(entry, "MenuCode", "-1");
        setValue(entry, "MenuCaption", "Rents");
        setValue(entry, "MenuEvent", "ShowObject");
        // ShowObject without its first parameter is the single problem; naming SaleInvoice in
        // MenuEventP1 clears it.
        EXPECT_EQ(designProblems(design, Vocabulary(tables, design)).size(), 1);
        setValue(entry, "MenuEventP1", "SaleInvoice");
        EXPECT_EQ(designProblems(design, Vocabulary(tables, design)), QStringList()) << qPrintable(name);
        // The problem text has to quote the misspelt name.
        setValue(design.object, "FFrosh", "SaleInvoce");  // behind an everyday button
        EXPECT_THAT(designProblems(design, Vocabulary(tables, design)).join('\n').toStdString(),
                    testing::HasSubstr("\"SaleInvoce\""));
    }
}

}  // namespace

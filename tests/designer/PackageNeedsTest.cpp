/*
 * Checks what missingHere says of a package when the open company lacks something that its designs
 * name. The company's own designs come first and must give an empty list, so a line in the later
 * cases points to what was added there. Those cases copy a design through withRecord, add a record
 * and compare the lines that come back.
 */
#include "designer/forms/pages/PackageNeeds.h"

#include "catalog/OwnQueries.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"

#include <gtest/gtest.h>

namespace {

// Of the form that a package brings, with one record more.
Package withRecord(const char* form, std::vector<TDualList> Design::* records,
                   const std::vector<std::pair<const char*, const char*>>& values) {
    // The result of loadDesign is used unchecked, so the form has to exist in the open company.
    // The record goes into a copy.
    Design design = *loadDesign(form);
    TDualList& record = (design.*records).emplace_back();
    for (const auto& [column, value] : values) setValue(record, column, value);
    return {{design}};
}

TEST(PackageNeeds, NameColumnsPicturesScriptsAndFormsThatAreMissingHere) {
    OpenCompany company;
    session().CurrentLanguageId = 2;
    Package all;
    for (const QString& name : mainQuery().ExecSQL("Select Name From Objects", "Name"))
        all.designs.push_back(*loadDesign(name));
    EXPECT_EQ(missingHere(all, false), QStringList());

    EXPECT_EQ(
        missingHere(
            withRecord("SaleInvoice", &Design::rows,
                       {{"ClassName", "Row"}, {"FieldName", "Distance"}, {"OnExit", "Reference"}, {"OnExitP1", "77"}}),
            false),
        QStringList({"SaleInvoice: the table \"FactorRow\" lacks the columns Distance",
                     "SaleInvoice: there is no shared script \"77\""}));
    Package menu = withRecord("TradeMenu", &Design::menus,
                              {{"ThumbnailImage", "Bin\\rent.png"}, {"MenuEventP1", "ReferenceGo#Reference;78;a#"}});
    // The package brings reference 78 itself. With true that is enough, and the picture alone is
    // missed; with false there are two lines.
    menu.references.emplace().emplace_back().AddItem("ReferenceName", "78");
    EXPECT_EQ(missingHere(menu, true), QStringList{"TradeMenu: there is no picture \"Bin\\rent.png\""});
    EXPECT_EQ(missingHere(menu, false).size(), 2);

    Package printed =
        withRecord("SaleInvoice", &Design::menus, {{"MenuEvent", "ShowObject"}, {"MenuEventP1", "Rents"}});
    setValue(printed.designs.front().object, "PrintName", "RentPaper");
    EXPECT_EQ(missingHere(printed, false), QStringList({"SaleInvoice: there is no form or report \"RentPaper\"",
                                                        "SaleInvoice: there is no form or report \"Rents\""}));
    // A second design of that name in the package meets the need, so one of the two lines goes.
    setValue(printed.designs.emplace_back().object, "Name", "RentPaper");
    EXPECT_EQ(missingHere(printed, false).size(), 1);
}

}  // namespace

/*
 * Tests two checkers of form designs: one for commands, their marks and the columns of fields, the
 * other for the names used in formulas, posting rules, captions and keys. Each test opens a
 * company and loads its stored designs. The starter forms have to come through without a problem,
 * and that is what lets the other cases work: they put one mistake into a loaded design and expect
 * one problem with a certain text. Changes are made to the loaded copy in memory.
 */
#include "designer/forms/DesignCheck.h"

#include "actions/library/Library.h"
#include "admin/definitions/NameCheck.h"
#include "forms/FormKinds.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"

#include <gmock/gmock.h>

namespace {

Vocabulary vocabularyOf(const Design& design) {
    // The list holds addresses only, so the tables must outlive the vocabulary.
    std::vector<const CommandTable*> tables = formCommandTables();
    tables.push_back(&libraryCommands());
    return {tables, design};
}

TEST(DesignCheck, NamesUnknownCommandsAndMissingMarks) {
    OpenCompany company;
    // The problems are compared with English texts, so the language is set before any is worded.
    session().CurrentLanguageId = 2;
    // Upper and lower case count: SaveToMaster passes and saveToMaster doesn't. A script for
    // Execute has lines of the form name=value, where Cal is known and Call isn't.
    const struct {
        const char *form, *function, *script, *problem;
    } cases[] = {
        {"SaleInvoice", "Functions", "SaveToMaster#a;;#\r\nCal##Reference#a;;#", ""},
        {"SaleInvoice", "Functions", "Close#", ""},
        {"SaleInvoice", "Functions", "saveToMaster#;;#", "no command \"saveToMaster\""},
        {"SaleInvoice", "Function", "", "no command \"Function\""},
        {"Ledger", "Functions", "NewMaster#;;#", "no command \"NewMaster\""},
        {"Ledger", "Execute", "Cal=\r\nCall=1", "no command \"Call\""},
        {"SaleInvoice", "ShowObject", "SaleInvoce", "no form or report is named \"SaleInvoce\""},
        {"SaleInvoice", "Functions", "ShowObject#kala;;#ShowObject#Variable.Form;;#", ""},
        {"SaleInvoice", "Functions", "Cal#a;;", "# is missing near \"a;;\""},
        {"SaleInvoice", "Functions", "Cal#;;\r\nMath#a;b;#\r\nCal#;;#", "# is missing near \"a;b;\""},
        {"SaleInvoice", "Functions", "Cal#;;\r\nClose##", "# is missing"},
    };
    for (const auto& row : cases) {
        // The design and its vocabulary are temporaries that last to the end of this statement, so
        // only the texts found are kept.
        const QStringList found = vocabularyOf(*loadDesign(row.form)).problems({row.function, row.script, {}, {}});
        // An empty problem text starts with the zero character, so such a row expects no problem
        // at all.
        EXPECT_EQ(found.size(), *row.problem ? 1 : 0) << row.script;
        // value(0) gives an empty text when nothing was found, and every text contains the empty
        // one, so rows without a problem pass here too.
        EXPECT_THAT(found.value(0).toStdString(), testing::HasSubstr(row.problem)) << row.script;
    }
}

TEST(DesignCheck, FindsNothingInTheStarterFormsButAFieldWithoutAColumnOfItsOwn) {
    OpenCompany company;
    for (const QString& name :
         mainQuery().ExecSQL("Select Name From Objects Where Model=1 And Type Not In (1,2,7)", "Name")) {
        const Design design = *loadDesign(name);
        // Compared with an empty list and not by size, so that a failure prints the problems.
        EXPECT_EQ(designProblems(design, vocabularyOf(design)), QStringList()) << qPrintable(name);
        // A copy under a new name has to pass as well, against a vocabulary built from the copy
        // itself.
        const Design copy = copyOfDesign(design, name + "2");
        EXPECT_EQ(designProblems(copy, vocabularyOf(copy)), QStringList()) << "copy of " << qPrintable(name);
    }
    Design invoice = *loadDesign("SaleInvoice");
    // The reference holds only while no further row is added. The same record is changed in place
    // below, so each check sees one wrong field and not two.
    TDualList& field = invoice.rows.emplace_back(newRecord("ObjectRows"));
    setValue(field, "ClassName", "MainRow");
    setValue(field, "FieldName", "FCount");  // a column of the rows
    EXPECT_EQ(designProblems(invoice, vocabularyOf(invoice)).size(), 1);
    setValue(field, "FieldName", "subjectcode");  // which the header has already
    EXPECT_EQ(designProblems(invoice, vocabularyOf(invoice)).size(), 1);
    Design list = *loadDesign("MonthlySales");
    setValue(list.object, "DataSet", "FactorHeads9");  // has the year, and none of the list's amounts
    // More than one column may be missing from that data set, so one line of the result is looked
    // for and no count is expected.
    EXPECT_THAT(designProblems(list, vocabularyOf(list)).join('\n').toStdString(), testing::HasSubstr("NetSales: "));
    Design totals = *loadDesign("AgentSales");  // which loads into the memory table
    TDualList& column = totals.rows.emplace_back(newRecord("ObjectRows"));
    setValue(column, "ClassName", "Row");
    setValue(column, "FieldName", "Colour");
    EXPECT_EQ(designProblems(totals, vocabularyOf(totals)).size(), 1);
}

// Gives the first match as a reference into the design, so that setValue on it changes the design
// itself. It holds until the list grows. A missing record throws, or a row of the table could pass
// without testing anything.
TDualList& recordWith(std::vector<TDualList>& records, const QString& column, const QString& value) {
    for (TDualList& record : records)
        if (record.ByName(column) == value) return record;
    throw std::runtime_error("no such record");
}

TEST(NameCheck, FindsNothingInTheStarter) {
    OpenCompany company;
    // All objects are taken here, also the types that the test of the starter forms above leaves
    // out.
    for (const QString& name : mainQuery().ExecSQL("Select Name From Objects", "Name"))
        EXPECT_EQ(nameProblems(QStringList(name)), QStringList()) << qPrintable(name);
    // The numbers are gathered first, because each shared script is checked against the whole list
    // of them.
    const QStringList numbers = mainQuery().ExecSQL("Select ReferenceName From Reference", "ReferenceName");
    for (const QString& script : mainQuery().ExecSQL("Select OnExitParam1 From Reference", "OnExitParam1"))
        EXPECT_EQ(nameProblemsOfShared(script, numbers), QStringList()) << qPrintable(script);
}

TEST(NameCheck, TellsOfEachWrongNameWithItsPlace) {
    OpenCompany company;
    session().CurrentLanguageId = 2;
    const auto field = [](const char* name) {
        // The return type has to be spelled out: without it the lambda would return a copy, and
        // the mistake would be put into that copy instead of the design. The same goes for the
        // lambdas below.
        return [=](Design& design) -> TDualList& { return recordWith(design.rows, "FieldName", name); };
    };
    // The first rule of the form; the messages call it by its account, Master.SubjectCode.
    const auto rule = [](Design& design) -> TDualList& { return design.rules.front(); };
    const auto key = [](Design& design) -> TDualList& { return recordWith(design.menus, "ShortCut", "F4"); };
    const auto object = [](Design& design) -> TDualList& { return design.object; };
    const auto title = [](Design& design) -> TDualList& { return recordWith(design.rows, "RowName", "Number"); };
    // Many rows come in pairs that mark a border. [SumFactor] is wrong in Math and right in
    // MathMaster. CashCustomer without its prefix is a problem in Math but passes in IfNext. A
    // number may stand with or without brackets, as in [0.5] and *2, while a blank beside the *
    // makes the formula give 0. [Option.Rate] is accepted once an earlier command of the same
    // script has set it, but [Option.FCount] is unknown.
    const struct {
        const char* form;
        // Picks the record to spoil. The lambdas are of different types and some carry a name, so
        // a plain function pointer wouldn't do.
        std::function<TDualList&(Design&)> record;
        // The text replaces what the column held before. For a rule's SubjectCode, 114 passes,
        // 401099 fails because there is no such account, and 103 fails because it has accounts
        // below it.
        const char *column, *text, *problem;  // "": none
    } cases[] = {
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Master.C1;[RentDayz]*[Fi];#",
         "T0 (OnExit): nothing is named \"RentDayz\""},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Master.C1;([FCount]-[0.5])*[Master.T0];#", ""},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Master.C1;[FCount] * [Fi];#", "always gives 0: it has a blank"},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Master.C1;[Fi]*2;#", ""},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Master.C1;[Fi]*[CashCustomer];#",
         "read as [Option.CashCustomer]"},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Master.C1;[Fi]*[SumFactor];#", "\"SumFactor\""},
        {"SaleInvoice", field("T0"), "OnExitP1", "MathMaster#Master.C1;[SumFactor]-[T0];#", ""},
        {"SaleInvoice", field("T0"), "OnExitP1", "IfNext#Master.Subject;;#", "\"Master.Subject\""},
        {"SaleInvoice", field("T0"), "OnExitP1", "SetVariable#Variable.New;1;#", ""},
        {"SaleInvoice", field("T0"), "OnExitP1", "IfNext#Master.SubjectCode;[CashCustomr];#", "\"CashCustomr\""},
        {"SaleInvoice", field("T0"), "OnExitP1", "IfNext#Master.SubjectCode;[CashCustomer];#", ""},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Price;[FCount] * [Fi];#", "always gives 0: it has a blank"},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Price;FCount*Fi;#", "always gives 0: names stand in [ ]"},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Price;[FCount]×[Fi];#", "there is no ×"},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Price;[FCount]*([Fi]+[2];#", "a round bracket is missing"},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Price;[Fi]*[VatPercent]/100;#", "read as [Option.VatPercent]"},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Price;[Fi]*[Option.VatPercent]/100;#", ""},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#FC30;[Fi]*[Price];#", "\"FC30\""},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Price\n[Fi]*[Price];;#", "Math has no formula"},
        {"SaleInvoice", field("T0"), "OnExitP1", "ShowReport#FormChap1;;MaterialCode='[MaterialCode]'#",
         "the window's row is [Main.MaterialCode]"},
        {"SaleInvoice", field("T0"), "OnExitP1", "ShowReport#FormChap1;;MaterialCode='[Main.MaterialCode]'#", ""},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Price;[Fi]*[Option.VatPercnt]/[100];#", "\"Option.VatPercnt\""},
        {"SaleInvoice", field("T0"), "OnExitP1", "ReferenceGo#Reference;77;T0#", "no shared script \"77\""},
        {"SaleInvoice", field("T0"), "OnExit", "", "T0 (OnExit): the function is empty"},
        {"SaleInvoice", object, "DataSet", "FactorRows", "there is no table \"FactorRows\""},
        {"SaleInvoice", field("F46"), "LookupTable", "Rates", "F46: there is no table \"Rates\""},
        {"FormChap1", object, "DataSet", "Materials", "there is no table \"Materials\""},
        {"SaleInvoice", object, "ATypeText", "Repair", "9 is the kind"},
        {"SaleInvoice", rule, "Bedehkar", "Master.SumFactr",
         "Posting rule for Master.SubjectCode: nothing is named \"Master.SumFactr\""},
        {"SaleInvoice", rule, "Bedehkar", "Sum(Pryce,3)", "\"Pryce\""},
        {"SaleInvoice", rule, "Bedehkar", "Sum(Price,3)", ""},
        {"SaleInvoice", rule, "SubjectCode", "[FroushCod]", "\"[FroushCod]\""},
        {"SaleInvoice", rule, "SubjectCode", "114", ""},
        {"SaleInvoice", rule, "AnbarColCode", "AnbarCode", "\"AnbarCode\""},
        {"SaleInvoice", rule, "SubjectCode", "401099", "Account 401099 doesn't exist"},
        {"SaleInvoice", rule, "SubjectCode", "103", "has accounts below it"},
        {"SaleInvoice", rule, "Bestankar", "Master.C1", "a debit or a credit, not both"},
        {"SaleInvoice", field("SubjectCode"), "RowVisible", "0", "SubjectCode: it must be filled, but isn't shown"},
        {"SaleInvoice", field("T0"), "TitleName", "UseBatchez", "T0: nothing is named \"UseBatchez\""},
        {"SaleInvoice", field("T0"), "TitleName", "UseBatches", "is written [UseBatches]"},
        {"SaleInvoice", field("T0"), "TitleName", "[UseBatches]", ""},
        {"SaleInvoice", rule, "DocNote", "", "won't be booked"},
        {"SaleInvoice", rule, "DocNote", "Fee", "[Master.FactorNum]"},
        {"SaleInvoice", rule, "DocNote", "No. [Master.FactorNumber]", "\"Master.FactorNumber\""},
        {"SaleInvoice", key, "ShortCut", "F5", "the key F5"},
        {"SaleInvoice", key, "ShortCut", "F8", "the key F8 is that of \"T0\""},
        {"SaleInvoice", key, "MenuName", "[MultiStor]", "\"[MultiStor]\""},
        {"FormChap1", title, "RowCaption", "No. [FactorNumber]", "Number: nothing is named \"FactorNumber\""},
        {"FormChap1", title, "RowCaption", "No. [Master.FactorNumber]", "\"Master.FactorNumber\""},
        {"FormChap1", title, "FieldName", "FactorNumber", "\"FactorNumber\""},
        {"StockValue", [](Design& design) -> TDualList& { return design.object; }, "LoadEventP1",
         "Math#Worth,[Fii]*[Worth];;#Math#Half,[Worth]/[2];;#", "\"Fii\""},
        {"StockValue", [](Design& design) -> TDualList& { return design.object; }, "LoadEventP1",
         "Math#Worth,[Worth]*[Option.VatPercent];;#", "it knows the list's columns"},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Price;[Fi]*[Option.FCount];#", "\"Option.FCount\""},
        {"SaleInvoice", field("T0"), "OnExitP1", "Math#Option.Rate;[Fi]*[2];#Math#Price;[Fi]*[Option.Rate];#", ""},
        {"TouchSale", field("Fi"), "OnExitP1", "Math#Fi;[Price]*[Option.VatPercent];#", ""},
        {"TouchSale", field("Fi"), "OnExitP1", "Math#FC30;[Fi]*[Price];#", "\"FC30\""},
        {"ListSale", field("Fi"), "OnExitP1", "Math#Fi;[Fi]*[SumFactor];#", "\"SumFactor\""},
        {"InstalmentPlan", field("Price"), "OnExitP1", "Math#FC30;[Price]*[2];#", "\"FC30\""},
        {"Sanad", [](Design& design) -> TDualList& { return recordWith(design.menus, "ShortCut", "F7"); },
         "MenuEventP1", "Math#Bedehkar;[Bestankar]*[Option.VatPercent];#", ""},
        {"GoodsPictures", object, "LoadEventP1", "Math#M3;[M3]*[Option.VatPercent];#", ""},
        {"MonthlySales", [](Design& design) -> TDualList& { return recordWith(design.menus, "ShortCut", "F5"); },
         "MenuEventP1", "NetSales,SaleMnth,,,", "\"SaleMnth\""},
    };
    for (const auto& row : cases) {
        // Loaded anew for each row, so that the mistake of one row doesn't show up in the next.
        Design design = *loadDesign(row.form);
        setValue(row.record(design), row.column, row.text);
        const QStringList found = nameProblems(design);
        // Exactly one problem is expected: a single wrong name must not be reported twice or set
        // off further complaints. The problems found are printed when the count is off.
        EXPECT_EQ(found.size(), *row.problem ? 1 : 0) << row.column << ' ' << row.text << qPrintable(found.join('\n'));
        // With nothing found the joined text is empty, and that still contains an empty problem
        // text.
        EXPECT_THAT(found.join('\n').toStdString(), testing::HasSubstr(row.problem)) << row.text;
    }
}

}  // namespace

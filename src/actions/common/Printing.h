// The one routine behind the print commands of all windows. Their parameters are "report; mode; key[-account]", and a
// row says what differs:
//
//     {"PrintM", In::Documents, "report; print; key[-account]", "…",
//      with(printWindow, {.condition = PrintCondition::Key, .subjectTitles = true})}
//
// A command that prints once for each ticked row puts the steps below it together itself.
#pragma once

#include "actions/Call.h"
#include "reports/ReportRequest.h"

enum class PrintSource { OwnData, Grid, GridAndPanels };  // OwnData: the stored report reads its rows itself
enum class PrintCondition {
    None,
    OptionalKey,     // "Master.FactorId" is (FactorId=12)
    Key,             // as OptionalKey; without a value the user is told to save first
    KeyOrExpression  // a key, or a condition with [tokens]
};

struct PrintRule {
    PrintSource source = PrintSource::OwnData;
    PrintCondition condition = PrintCondition::None;
    QString (*ownCondition)(Call&) = nullptr;  // condition in place of the given one; empty: nothing is printed
    bool subjectTitles = false;                // the account is printed below the title
    bool choosesReport = false;                // report and mode are read by chooseReport()
    bool specialTotals = false;                // the report is "name[$totals[$flag]]" and may show header fields
    bool keepsPrintNo = false;                 // the header's PrintNo counts the prints
    bool asksCopies = false;
    bool suppressible = false;                        // PrintModeText "Print Nashe" swallows one print
    void (*adjust)(Call&, ReportRequest&) = nullptr;  // the last word: another title, grid or account
};
void printWindow(Call& call, const PrintRule& rule);

// The first parameter, in this order: [tokens] are filled; "&n" asks for n rows a page; the modes "ctrlchk" and
// "ctrltik" let the ticks of the table TChap choose; "?-[option]-[option]" is the report of the last option that says
// "*", else of the first; "name-anything" isn't counted.
struct ReportChoice {
    QString report = {};
    bool preview = true, counted = true;
    int rowsPerPage = 0;
};
ReportChoice chooseReport(const Call& call);
void takeChoice(ReportRequest& request, const ReportChoice& choice);

// The third parameter, with the values of this moment. The account is Master.SubjectCode unless another or "Null" is
// named; "^text" in its place goes on with the condition.
struct PrintKey {
    QString condition = {}, subjectCode = {};  // no condition: the key has no value
};
PrintKey printKey(const Call& call, PrintCondition kind = PrintCondition::KeyOrExpression);
void sayNotSaved();
int askCopies();

// Report and preview from the parameters; title, lines, grid and panels from the window.
ReportRequest windowRequest(const Call& call, PrintSource source);
// False: the window is printing already, which the user is told. Keeps the window's ReportID.
bool printReport(const Call& call, const ReportRequest& request);
// Prints a document that was printed `before` times. Answers the new count, or nothing when no paper came out.
std::optional<int> printCounted(const Call& call, const ReportRequest& request, int before);
// In a grid with the column PrintNo, each print is counted in the row and in its document.
void countPrints(GridTable& grid, int row, int prints);

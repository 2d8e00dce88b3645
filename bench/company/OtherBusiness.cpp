// Papers that take from others in a book of a million lines, against the least that the database must do: an invoice
// for goods that left with delivery notes, and the walk-in customer's invoices with their payments.
#include "Lists.h"

#include "forms/document/DocumentWindow.h"
#include "session/Services.h"
#include "support/Marks.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"

namespace {

const int rounds = scaled(3);

// The answers are lined up before ShowObject, since the windows come up while it runs. F3 in the
// invoice brings the list of notes, whose own answer marks all and presses Enter, so the lap holds
// that window too. Typing the customer and closing the invoice stay outside.
double invoiceFromNotes() {
    Office office(largeBook);
    Stopwatch invoice, bare;
    for (int round = 0; round < rounds; ++round) {
        timeBareSum(bare);
        // Asked anew in each round: the customer of the last round has no open notes left.
        const QString customer = office.value("Select Top 1 SubjectCode From OpenNotes Where AType=28");
        const QString open = sql("Select Count(*) From OpenNotes Where AType=28 And SubjectCode=%s", customer);
        ModalAnswers windows;
        windows.then("the invoice", [&](QWidget& window) {
            enter(customer);
            invoice.start();
            typeKey(Qt::Key_F3);
            typeKey(Qt::Key_S, Qt::ControlModifier);
            invoice.stop();
            window.close();
        });
        windows.then("the notes", [](QWidget&) {
            typeKey(Qt::Key_A, Qt::ControlModifier);
            typeKey(Qt::Key_Return);
        });
        ShowObject("NoteInvoice");
        // Reaches zero only if all his notes were taken and the invoice was really saved.
        require(office.value(open) == u"0", "the notes weren't billed");
    }
    return compared("an invoice from notes", invoice, bare);
}

double settlingWalkIn() {
    Office office(largeBook);
    Stopwatch settling, bare;
    for (int round = 0; round < rounds; ++round) {
        timeBareSum(bare);
        ModalAnswers windows;
        windows.then("the window", [&](QWidget& window) {
            // Entering the walk-in customer's account is what fills the grid, so this alone is
            // timed.
            settling.time([] { enter("103001"); });
            require(formIn(window).grid().table().rowCount() > scaled(10'000), "his invoices are missing");
            window.close();
        });
        ShowObject("SettleInvoices");
    }
    return compared("settling", settling, bare);
}

// Up to the first hundred goods: who has more of them is asked which hundred.
double sheetToCountBy() {
    Office office(largeBook);
    Stopwatch sheet, bare;
    for (int round = 0; round < rounds; ++round) {
        timeBareSum(bare);
        ModalAnswers windows;
        // F3 fills the sheet and on the way asks for the pack, which the second answer settles
        // with 1, the first hundred. That question is part of the lap.
        windows.then("the count", [&](QWidget& window) {
            sheet.time([] { typeKey(Qt::Key_F3); });
            // Row 0 holds the headings, so a hundred goods make 101 rows.
            require(formIn(window).grid().table().rowCount() > 100, "the sheet has no hundred goods");
            // Nothing was saved. The sheet is marked as if it were, because no answer is lined up
            // for a question at closing. A window of another kind would throw here.
            dynamic_cast<DocumentWindow&>(window).markSaved();
            window.close();
        });
        windows.then("the pack", [](QWidget&) { enter("1"); });
        ShowObject("StockCount");
    }
    return compared("the sheet to count by", sheet, bare);
}

const Mark marks[] = {
    {"an invoice from delivery notes, saved / one bare grouped sum", 5, invoiceFromNotes},
    {"the walk-in customer's invoices to settle / one bare grouped sum", 17, settlingWalkIn},
    {"the sheet to count by / one bare grouped sum", 2.5, sheetToCountBy},
};

}  // namespace

// What a user does in a ledger of 150,000 lines once it is there, against one sum of the whole book.
#include "Lists.h"

#include "forms/frame/FormFrame.h"
#include "session/Services.h"
#include "support/Marks.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"

namespace {

// Goes through a row of steps in one open ledger and times each by itself. `steps` holds the work,
// its limit and the answer to a window that the work may open. `Times` queues the answers, opens
// the ledger and takes the steps while it is open, and `longListMarks` makes a mark of each step.
// The first mark that runs measures them all; the others read their own stopwatch.
const int rounds = scaled(3);

void clickTitle(FormFrame& list, const char16_t* field) {
    GridTable& rows = list.grid().table();
    // The handler is called without a mouse, so the column needn't be in view, but the list must
    // have the field.
    rows.OnTitleClick(*rows.ColumnByField(field), 0, 0);
}

void run(FormFrame& list, const QString& command) {
    QString result;
    list.ActionForm(command, {}, {}, {}, result);
}

struct Step {
    const char* name;
    double limit;
    std::function<void(FormFrame& list)> work;
    ModalAnswers::Step answer = {};  // of the window that opens
};

// The order matters, as each step starts from what the one before it left. The search is undone by
// the step after it, and so is the condition, so that the sheet and the first page are made from
// all rows.
const Step steps[] = {
    {"sorting by texts", 3, [](FormFrame& list) { clickTitle(list, u"DocNote"); }},
    {"sorting by amounts", 0.7, [](FormFrame& list) { clickTitle(list, u"Bedehkar"); }},
    {"the last row", 0.05, [](FormFrame&) { typeKey(Qt::Key_End, Qt::ControlModifier); }},
    {"finding a number of five digits", 8,
     [](FormFrame&) {
         typeKey(Qt::Key_F10);
         typeText("12345");
     }},
    {"all rows again", 1, [](FormFrame&) { typeKey(Qt::Key_Escape); }},
    {"hiding rows by a condition", 1, [](FormFrame& list) { run(list, "SShowFilter"); },
     [](QWidget&) {
         typeKey(Qt::Key_Return);
         typeKey(Qt::Key_Return);
         typeText("1405/06/15");
         typeKey(Qt::Key_Return, Qt::ControlModifier);
     }},
    {"showing them again", 0.7, [](FormFrame& list) { run(list, "SShowFilter"); },
     [](QWidget&) {
         typeKey(Qt::Key_Delete, Qt::ControlModifier);
         typeKey(Qt::Key_Return, Qt::ControlModifier);
     }},
    {"a sheet of all rows", 25, [](FormFrame& list) { run(list, "ExportExcel"); },
     [](QWidget&) { typeKey(Qt::Key_Return); }},
    {"the first page", 5, [](FormFrame&) { typeKey(Qt::Key_P, Qt::ControlModifier); },
     [](QWidget& preview) { preview.close(); }},
};

struct Times {
    Times() {
        Office office(largeBook);
        const QString account = office.value(
            sql("Select Top 1 SubjectCode From Documents Group By SubjectCode Having Count(*)>=%n Order By Count(*)",
                scaled(150'000)));
        Stopwatch unwatched;
        for (int round = 0; round < rounds; ++round) {
            timeBareSum(bare);
            ModalAnswers windows;
            windows.then("the filter", [&](QWidget&) {
                enter(account);
                typeKey(Qt::Key_Return, Qt::ControlModifier);
            });
            windows.then("the ledger", [&](QWidget& window) {
                for (size_t step = 0; step < std::size(steps); ++step) {
                    // A step before may have moved the focus, to a search or to a window of its
                    // own. The grid gets the keys back first, outside the time.
                    activate(&formIn(window).grid());
                    watches[step].time([&] { steps[step].work(formIn(window)); });
                }
                window.close();
            });
            // Queued behind the ledger and in the order of the steps, since their windows open in
            // that order. It has to be done before `ShowObject`, during which all steps run.
            for (const Step& step : steps)
                if (step.answer) windows.then(step.name, step.answer);
            ShowObject("Ledger");
        }
    }

    Stopwatch bare;
    std::array<Stopwatch, std::size(steps)> watches;
};

double timeOf(size_t step) {
    static const Times times;
    return compared(steps[step].name, times.watches[step], times.bare);
}

const std::vector<Mark>& longListMarks() {
    static std::vector<Mark> made;
    made.reserve(std::size(steps));  // each is known by its address
    for (size_t step = 0; step < std::size(steps); ++step)
        made.emplace_back("in a ledger of 150,000 lines: " + std::string(steps[step].name) + " / one bare grouped sum",
                          steps[step].limit, [step] { return timeOf(step); });
    return made;
}
// The reference is there for its initialiser, which makes the marks as the program starts. It must
// stand below `steps`, whose entries are read then.
const std::vector<Mark>& madeMarks = longListMarks();

}  // namespace

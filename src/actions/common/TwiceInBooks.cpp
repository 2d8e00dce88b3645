// The question before a save brings goods or balances into the books that stand there already.
#include "actions/Command.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/saving/Holdings.h"
#include "session/Services.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/Texts.h"

namespace {

// Compares the rows of the grid with what is stored and asks one question about all the rows that
// are there already. Nothing is written here: Yes lets the script go on to its save, while No
// leads the user to the first such row and stops it. A third parameter makes it a question about
// counts, where the new figure replaces the stored one instead of adding to it.
constexpr Phrase isInPaper{u"%1 %2 (برگه %3)", u"%1 %2 (No. %3)", u"%1 %2 (رقم %3)"},
    takeTwice{
        u"این کالاها برای همان انبار در برگهٔ دیگری هستند:\n%1\nاگر اینجا هم بمانند، دو بار به حساب می‌آیند. ذخیره شود؟",
        u"These items stand in another document, for the same store:\n%1\nHere, too, they would count twice. Save them?",
        u"هذه الأصناف في مستند آخر للمخزن نفسه:\n%1\nإن بقيت هنا أيضا حسبت مرتين. هل تحفظ؟"},
    replacesCount{
        u"این کالاها در برگهٔ دیگری برای همان انبار و روز شمرده شده‌اند:\n%1\nشمارش اینجا جای آن را می‌گیرد. اگر قفسهٔ "
        u"دیگری را شمرده‌اید، جمع هر دو را بنویسید. ذخیره شود؟",
        u"These items were counted on another sheet of that store and day:\n%1\nThis count replaces that one. If you "
        u"counted another shelf, type the sum of both. Save them?",
        u"جردت هذه الأصناف في ورقة أخرى للمخزن واليوم نفسيهما:\n%1\nهذا الجرد يحل محل ذاك. إن كنت قد جردت رفا آخر "
        u"فاكتب مجموع الاثنين. هل تحفظ؟"};

// Only what the save would add is asked about: what the document has already was asked before.
void askWhatStandsElsewhere(Call& call) {
    const Holdings rows(call, call.p1);
    const bool isCount = !call.p3.isEmpty();
    StoredHoldings stored(call, rows, call.p2);
    // Only the starting choice: a single row found by its figure switches the question for the
    // whole list, and nothing switches it back.
    const Phrase* question = isCount ? &replacesCount : &takeTwice;
    QStringList twice;
    // 0 means that no row was found, which relies on data rows being numbered from 1.
    int first = 0;
    for (const int row : call.grid().dataRows()) {
        // In a count, a row without a typed quantity is no count yet and isn't asked about.
        if (isCount && call.grid().GetByField(call.p3, row).trimmed().isEmpty()) continue;
        // The item itself is looked for first; the figure is compared only for rows that this
        // doesn't find.
        if (const QString number = stored.paperWith(row); !number.isEmpty()) {
            twice << isInPaper.text().arg(rows.code(row), rows.name(row), number);
        } else if (stored.isNewWithSameFigure(row)) {
            const QString paper = stored.paperWithFigure(row);
            // Reads like "Name 1,500 (12)", or without the brackets when no paper is known.
            twice << rows.name(row) + u' ' + FormatThousands(rows.amount(row).text()) +
                         (paper.isEmpty() ? paper : QStringLiteral(" (%1)").arg(paper));
            question = &phrases::countsTwice;
        } else {
            continue;
        }
        if (first == 0) first = row;
    }
    if (first == 0) return;
    // Two rows with the same code, name and paper give the same line, which is shown once.
    twice.removeDuplicates();
    if (confirm(question->text().arg(shownLines(twice)))) return;
    call.window.focusCell(isCount ? call.p3 : rows.field(Holdings::Code), first);
    call.stop();
}

}  // namespace

extern const Commands twiceInBooksCommands = {
    {"AskStoredElsewhere", In::Documents | In::Entry,
     "code column-store column[-quantity column[-credit column[-view of what has moved since the first day]]]; condition "
     "of the stored rows[; column of a count]",
     "Asks before a document takes an item that another one of these has for the same store; of counts, where one is "
     "typed. With a quantity column also before a new row that a stored one equals, as it is or with what has moved; "
     "without a store column, only then",
     askWhatStandsElsewhere},
};

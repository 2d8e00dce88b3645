/*
 * Asks, for goods that moved around a stock count, what each count is to be compared with.
 * askCountQuestions() picks the open rows and takes a ready answer if one is provided; otherwise
 * it shows a window whose table holds pointers to those rows. Space, a double click or the button
 * for all rows writes straight into the caller's data, so there is no step that copies answers
 * back. The two questions are described in one table of member pointers, from which columns, texts
 * and answers all follow.
 */
#include "dialogs/details/CountQuestions.h"

#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "dialogs/keyboard/TypingGuard.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>

#include <algorithm>

namespace {

constexpr Phrase countTitle{u"شمارش و دفتر", u"The count and the books", u"الجرد والدفاتر"},
    countNote{
        u"این کالاها جابه‌جا شده‌اند. برای هر سطر بگویید که شمارش با چه مقایسه شود: فاصله پاسخ را عوض می‌کند.",
        u"These goods have moved. Say for each row what its count is compared with: Space changes an answer.",
        u"تحركت هذه الأصناف. حدد لكل سطر ما يقارن به الجرد: مفتاح المسافة يغير الجواب."},
    allCaption{u"همه سطرها", u"In all rows", u"في كل الأسطر"};

// Names the quantity that makes a row ask and the flag that holds its answer, so the grid treats
// both questions with the same code. The place in `questions` fixes the columns: the first has 3
// and 4, the second 5 and 6.
struct Question {
    Phrase quantityTitle, answerTitle, yes, no;
    Amount (CountQuestion::*quantity)() const;
    bool CountQuestion::* answer;
};
constexpr Question questions[] = {{{u"بی‌فاکتور", u"Not billed yet", u"بلا فاتورة"},
                                   {u"فاکتور آن", u"Its invoice", u"فاتورته"},
                                   {u"هنوز می‌آید", u"is still to come", u"لم تأت بعد"},
                                   {u"ثبت شده است", u"is in the books", u"مسجلة"},
                                   &CountQuestion::unbilledWhenCounted,
                                   &CountQuestion::billedLater},
                                  {{u"پس از تهیه برگه", u"Since the sheet", u"بعد الورقة"},
                                   {u"زمان آن", u"That was", u"وقته"},
                                   {u"پس از شمارش", u"after the count", u"بعد العد"},
                                   {u"پیش از شمارش", u"before the count", u"قبل العد"},
                                   &CountQuestion::movedInAll,
                                   &CountQuestion::movedAfter}};
constexpr int firstQuantity = 3, mostRowsShown = 12;  // two columns a question

class QuestionGrid : public TZyStringGrid {
public:
    // The rows belong to the caller and must outlive the grid; none of the pointers may be null.
    explicit QuestionGrid(std::vector<CountQuestion*> rows) : m_rows(std::move(rows)) {
        GridTable& sheet = table();
        // Column 0 may exist already and is then used for the row number.
        TZyColumn& number = sheet.columnCount() == 0 ? sheet.addColumn() : sheet.column(0);
        number.Title = Phrase{u"رديف", u"No.", u"رقم"};
        // Adds up all columns for the smallest width: 20 + 45 + 75 + 140 and twice 115 + 120 make
        // 750.
        int width = 20 + (number.Width = 45);
        const auto add = [&](const QString& caption, int columnWidth, TVelmoraEditorType type = EtText) {
            TZyColumn& column = sheet.addColumn();
            column.Title = caption;
            column.ColumnType = type;
            column.ReadOnly = true;
            column.Alignment =
                column.isNumber() || sessionDirection() == Qt::RightToLeft ? taRightJustify : taLeftJustify;
            width += column.Width = columnWidth;
        };
        add(Phrase{u"کد کالا", u"Item code", u"رمز الصنف"}, 75);
        add(Phrase{u"نام کالا", u"Item", u"الصنف"}, 140);
        for (const Question& question : questions) {
            add(question.quantityTitle, 115, EtDecimal);
            add(question.answerTitle, 120);
        }
        sheet.columnsChanged();
        // Stops editing in the cells; answers change through turn() and turnAll().
        sheet.Readonly = true;
        sheet.AdvOptions = DualColor;
        colourRows(sheet);
        setDefaultRowHeight(Measure::row);
        // Two rows still get the height of four, and thirty that of twelve.
        setMinimumSize(width,
                       Measure::columnTitles + std::clamp(int(m_rows.size()), 4, mostRowsShown) * Measure::row + 4);

        // Row 0 holds the titles, so the data begins at 1.
        sheet.setRowCount(int(m_rows.size()) + 1);
        for (const int row : sheet.dataRows()) showRow(row);
        const bool asksOfNotes =
            std::ranges::any_of(m_rows, [](const auto* row) { return !row->unbilledWhenCounted().isZero(); });
        // Starts on an answer: column 4 if any row has an unbilled quantity, else column 6.
        sheet.placeCursor(firstQuantity + (asksOfNotes ? 1 : 3), 1);
        sheet.FirstShow = true;
        connect(this, &TZyVelmoraGrid::doubleClicked, this, [this](int, int row) {
            // The titles have no question behind them, and at(0) would reach outside the rows.
            if (row > 0) turn(row);
        });
    }

    // All rows get the opposite of what the current one says.
    void turnAll() {
        const Question& question = questionAt(table().currentRow());
        // Read before the loop, which overwrites the current row as well. A row that isn't asked
        // this question gets the flag too, but its cell stays blank.
        const bool answer = !(at(table().currentRow()).*question.answer);
        for (const int row : table().dataRows()) {
            at(row).*question.answer = answer;
            showRow(row);
        }
    }

protected:
    bool gridKey(QKeyEvent& event) override {
        // Space with a modifier keeps its usual meaning in the grid.
        if (event.key() != Qt::Key_Space || event.modifiers()) return TZyStringGrid::gridKey(event);
        turn(table().currentRow());
        return true;
    }

private:
    // Question in the cursor's column, or the row's only question.
    const Question& questionAt(int row) const {
        // Columns 5 and 6 choose the second question, all before them the first. If the cursor is
        // in column 6 but nothing has moved since the sheet, the index turns from 1 to 0, so Space
        // still changes an answer the user can see.
        const int chosen = table().currentCol() >= firstQuantity + 2;
        const bool isAsked = !(at(row).*questions[chosen].quantity)().isZero();
        return questions[isAsked ? chosen : 1 - chosen];
    }

    void turn(int row) {
        bool& answer = at(row).*questionAt(row).answer;
        answer = !answer;
        showRow(row);
    }

    void showRow(int row) {
        const CountQuestion& shown = at(row);
        table().setCell(1, row, shown.item);
        table().setCell(2, row, shown.name);
        // Runs through columns 3 to 6 in pairs. A quantity of zero blanks both cells of its pair,
        // which shows that nothing is asked there.
        for (int column = firstQuantity; const Question& question : questions) {
            const Amount quantity = (shown.*question.quantity)();
            const bool isAsked = !quantity.isZero();
            table().setCell(column++, row, isAsked ? quantity.text() : QString());
            table().setCell(column++, row, !isAsked ? QString() : shown.*question.answer ? question.yes : question.no);
        }
    }

    // `row` counts as in the table, from 1: row 1 is m_rows[0].
    CountQuestion& at(int row) const { return *m_rows[size_t(row - 1)]; }

    std::vector<CountQuestion*> m_rows;
};

class QuestionWindow : public DialogFrame {
public:
    explicit QuestionWindow(std::vector<CountQuestion*> rows)
        : DialogFrame(QStringLiteral("box-seam")), grid(new QuestionGrid(std::move(rows))) {
        setHeading(countTitle);
        QLabel* explanation = fieldLabel(countNote);
        explanation->setWordWrap(true);
        body().addWidget(explanation);
        body().addWidget(grid, 1);
        addOkAndCancel();
        addButton(allCaption, QStringLiteral("Ctrl+A"), [this] { grid->turnAll(); });
        // Qt calls the filter installed last first. The guard therefore has to come second: it can
        // then hold back the Enter of someone still typing before the window's own filter makes it
        // press a button.
        grid->installEventFilter(this);
        guardFromTyping({grid});  // the window opens behind Ctrl+S, while the user may type the next count
    }

    QuestionGrid* const grid;

protected:
    // Nothing is typed into the table: its Enter confirms.
    bool eventFilter(QObject*, QEvent* event) override {
        return event->type() == QEvent::KeyPress && pressButtonOf(*static_cast<QKeyEvent*>(event));
    }
};

}  // namespace

// Gives out the function itself, so it can be set from elsewhere. While it is empty, or when it
// answers nothing, the window asks the user.
std::function<std::optional<bool>()>& countQuestionsAnswer() {
    static std::function<std::optional<bool>()> answer;
    return answer;
}

bool askCountQuestions(std::vector<CountQuestion>& rows) {
    // Points into `rows`, which must not grow or shrink while the window is open.
    std::vector<CountQuestion*> open;
    for (CountQuestion& row : rows)
        if (row.isOpen()) open.push_back(&row);
    // Nothing to ask counts as answered.
    if (open.empty()) return true;
    if (const auto given = countQuestionsAnswer() ? countQuestionsAnswer()() : std::nullopt) {
        // One given answer settles both questions of every open row.
        for (CountQuestion* row : open) row->billedLater = row->movedAfter = *given;
        return true;
    }
    QuestionWindow window(std::move(open));
    // False if the user doesn't confirm. Answers he changed before that are already in `rows`, so
    // the caller has to go by this result.
    return window.run(window.grid);
}

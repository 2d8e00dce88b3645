// Months by chance in one or two stores whose goods leave and come before their invoices, and are counted now and then.
// Notes, purchases, sales and counts are typed wrong, late or twice, and corrected or deleted afterwards; some goods
// come back, or come and leave days after the day of their invoice. What the books have, with what is still to be
// billed, is what lies in the store, but for what got lost since the last count.
#include "dialogs/details/CountQuestions.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <algorithm>
#include <vector>

namespace {

// Keeps a model of what lies in each store and checks after every work that the books agree with
// it. Shop draws a work, which drives the windows as the bookkeeper and books the same event in
// its Store: the shelf follows what really moved, while notes, invoices and counts remember both
// the real number and the typed one. compares derives from these what the books should hold,
// mistakes included, so a work has to leave window and model in step by its end, not before. m_at
// says which store the work belongs to, and m_day is the date on which it happens.
struct Direction {
    QString notes, bills;
    int kind, sign;
};
// The sign is -1 where goods leave the store and 1 where they come in. The kind is the number
// under which a saved paper is looked up and opened again. Notes hold their direction as an index
// into this list.
const QList<Direction> directions{{"حواله تحویل", "فاکتور از حواله‌ها", 28, -1},
                                  {"رسید کالا", "خرید از رسید کالا", 40, 1},
                                  {"امانی از دیگران", "خرید کالای امانی", 221, 1}};

// Invoices use the same type, with the window's title in the place of notes and nothing to bill.
// Each Invoice points into this list, which stays unchanged for as long as the tests run.
const QList<Direction> invoices{{"فاکتور خرید", {}, 11, 1}, {"فاکتور فروش", {}, 9, -1}};

// The shelf follows real, the books follow typed. The number is known once the note is saved, and
// the day is that of its last typing.
struct Note {
    int direction, number, real, typed, day;
};
struct Invoice {
    const Direction* way;
    int real, day, moved;  // the day of the paper, and that of its goods
    // A number of 0 means that the paper isn't typed yet.
    int number = 0, typed = 0;

    // How much more the books have than the shelf because of this paper. A sale of 6 typed as 5
    // gives -1 * (5 - 6) = 1. A sale of 4 that isn't typed gives 4, as the books still have all of
    // it.
    int mistake() const { return way->sign * (typed - real); }
};
struct Count {
    int number, day, found, typed;
};
struct Loss {
    int day, pieces;
};

// The shelf is what really lies there. A count waits in late until it is typed, and hasReturns
// tells whether something happened since that would make it wrong to type it.
struct Store {
    QString code, customer, supplier;  // who trade with this one only
    int shelf = 0;
    QList<Note> notes = {};
    QList<Invoice> invoices = {};
    QList<Count> counts = {}, late = {};
    QList<Loss> losses = {};
    bool hasReturns = false;
    int returned = 0;  // the last day on which goods of notes came back
};

class Shop : public WorkByChance {
public:
    // m_stores is declared before m_at and so is filled first. The vector must not grow
    // afterwards, since m_at and the references in the works point into it.
    Shop(Bookkeeper& bookkeeper, unsigned seed, std::vector<Store> stores)
        : WorkByChance(bookkeeper, seed), m_stores(std::move(stores)), m_at(m_stores.data()) {}

    void worksFor(int papers) {
        using Work = void (Shop::*)();
        // A work that stands here several times is drawn more often. Many return without doing
        // anything when the store has nothing fit for them.
        const QList<Work> works{&Shop::hands,
                                &Shop::hands,
                                &Shop::hands,
                                &Shop::counts,
                                &Shop::counts,
                                &Shop::comesBack,
                                &Shop::comesBack,
                                &Shop::rightsNote,
                                &Shop::rightsNote,
                                &Shop::typesNoteAgain,
                                &Shop::dropsNote,
                                &Shop::rightsCount,
                                &Shop::dropsCount,
                                &Shop::typesCountAgain,
                                &Shop::bills,
                                &Shop::buys,
                                &Shop::typesLateCount,
                                &Shop::moves,
                                &Shop::lends,
                                &Shop::countsOverNight,
                                &Shop::trades,
                                &Shop::trades,
                                &Shop::trades,
                                &Shop::trades,
                                &Shop::typesLateInvoice,
                                &Shop::typesLateInvoice,
                                &Shop::rightsInvoice,
                                &Shop::rightsInvoice,
                                &Shop::typesAhead};
        // The first day is 1, and each store starts with 50 pieces, so that the first works have
        // something to take.
        comesNextDay();
        for (Store& store : m_stores) {
            m_at = &store;
            buys();
        }
        for (; papers > 0 && m_day < 180; --papers) {
            // The loss is written down before the work of the same day, and no paper tells the
            // books of it. They find out with the next count.
            if (dice.percent(20)) {
                m_at->losses << Loss{m_day, 1};
                --m_at->shelf;
            }
            (this->*dice.oneOf(works))();
            // Each store is compared, not just the one worked in, because a move changes two and a
            // mistake could land in the wrong one.
            for (Store& store : m_stores) {
                m_at = &store;
                compares();
            }
            m_at = &m_stores[size_t(dice.below(std::ssize(m_stores)))];
        }
    }

private:
    // Day 0 is 1405/01/01, and day 45 gives 45 / 30 + 1 = 2 and 45 % 30 + 1 = 16, so 1405/02/16.
    // The zeros in front let dates be compared as texts, which answers relies on.
    static QString dateOf(int day) {
        return QString("1405/%1/%2").arg(day / 30 + 1, 2, 10, QChar(u'0')).arg(day % 30 + 1, 2, 10, QChar(u'0'));
    }
    void says(const QString& what) { WorkByChance::says(dateOf(m_day) + ' ' + m_at->code + ' ' + what); }

    // With one store nobody is asked for it.
    QStringList inStore(const QString& field) const {
        return m_stores.size() == 1 ? QStringList() : QStringList{field, m_at->code};
    }
    QString partyOf(const Direction& way) const { return way.sign < 0 ? m_at->customer : m_at->supplier; }

    // A count sets the books to what was typed, so only what happened after its day can still make
    // a difference. Say 50 were found and 52 typed, then one got lost and 2 were delivered: the
    // shelf has 47, and the books must have 47 + 2 + 1 = 50.
    void compares() override {
        const double books = amountOrZero(she.books("Select Sum(FCountSign) From FactorRow Where AnbarColCode='" +
                                                    m_at->code + "'")[0])
                                 .toDouble(),
                     beside =
                         amountOrZero(she.books("Select IsNull(Sum(Moved),0) From UnbilledGoods Where AnbarColCode='" +
                                                m_at->code + "'")[0])
                             .toDouble();
        const Count* last = lastCount();
        // Without a count, -1 lets each day pass. With one, things of its own day are left out, as
        // the count had them already.
        const int since = last ? last->day : -1;
        int known = m_at->shelf + (last ? last->typed - last->found : 0);
        for (const Loss& loss : std::as_const(m_at->losses))
            if (loss.day > since) known += loss.pieces;
        for (const Note& note : std::as_const(m_at->notes))
            if (note.day > since) known += directions[note.direction].sign * (note.typed - note.real);
        for (const Invoice& invoice : std::as_const(m_at->invoices))
            if (invoice.moved > since) known += invoice.mistake();
        EXPECT_EQ(books + beside, known) << m_at->code.toStdString() << ", of which beside the books " << beside;
        endsIfTheBooksDiffer();
    }

    // The latest by its day, not by its place in the list, since late counts are added behind
    // newer ones. The pointer holds until counts changes.
    const Count* lastCount() const {
        const auto last = std::ranges::max_element(m_at->counts, {}, &Count::day);
        return last == m_at->counts.end() ? nullptr : &*last;
    }

    void comesNextDay() {
        ++m_day;
        she.looks([&] { session().WorkingDate = dateOf(m_day); });
    }

    // As often as she is asked whether a count was right.
    void answers(bool wasDelivered) {
        // One save may ask about several counts, and each gets the same answer. With no question
        // the loop ends at once.
        for (bool isAsked = true; isAsked;) {
            she.looks([&] { isAsked = wordsIn(topWindow()).contains("شمرده شده"); });
            if (isAsked) she.reads("شمرده شده").presses(wasDelivered ? "Y" : "N");
        }
    }

    // Goods move today, but the paper bears a day up to nine days earlier. It is typed now in half
    // of the cases, and otherwise stays in the list with number 0 for typesLateInvoice.
    void trades() {
        if (m_at->shelf < 20) buys();
        for (int days = dice.below(4); days > 0; --days) comesNextDay();
        Invoice invoice{&invoices[dice.below(invoices.size())], dice.between(2, 6), m_day - dice.between(0, 9), m_day};
        // The paper would be older than the first day. Nothing has moved yet at this point, so the
        // work can simply stop.
        if (invoice.day < 1) return;
        m_at->shelf += invoice.way->sign * invoice.real;
        says(QString("%1 moved, with the day %2").arg(invoice.way->sign * invoice.real).arg(dateOf(invoice.day)));
        if (dice.percent(50)) typesInvoice(invoice);
        m_at->invoices << invoice;
    }

    // The number can be asked for only after saving. Goods that moved after the day of the paper
    // bar a waiting count from being typed, because the books would take them as moved before it.
    void types(Invoice& invoice) {
        she.opens(invoice.way->notes).presses("Up").enters({dateOf(invoice.day), partyOf(*invoice.way)});
        she.enters(QStringList{"@MaterialCode", "100001"} + inStore("@AnbarColCode"));
        she.enters({"@FCount", QString::number(invoice.typed), "@Fi", "70", "@MaterialCode"}).presses("Ctrl+S");
        answers(invoice);
        she.presses("Esc").isInMainWindow();
        invoice.number = lastNumber(invoice.way->kind);
        if (invoice.moved > invoice.day) m_at->hasReturns = true;
    }

    // Whether the goods moved only after the count that she is asked about.
    void answers(const Invoice& invoice) {
        // Several questions may follow each other, each with its own answer, so the window is read
        // anew each time. Goods that moved on day 12 have the date 1405/01/13. Asked about a count
        // of 1405/01/10 she says yes, and about one of 1405/01/13 no, since that count had seen
        // them gone or come.
        for (;;) {
            QString words;
            she.looks([&] { words = wordsIn(topWindow()); });
            if (words.contains("پیش از این ثبت شده")) {  // as many as the same supplier has left here
                she.reads("دو بار").presses("Y");
                continue;
            }
            if (!words.contains("شمرده شده")) return;
            const QString counted = words.mid(words.indexOf("1405/"), 10);
            she.reads("شمرده شده").presses(dateOf(invoice.moved) > counted ? "Y" : "N");
        }
    }

    // Callers have to check for null, when no invoice fits. The pointer leads into the list and
    // holds until something is added or removed.
    Invoice* anyInvoice(bool isTyped, bool isRight) {
        QList<Invoice*> some;
        for (Invoice& invoice : m_at->invoices)
            if ((invoice.number != 0) == isTyped && (invoice.mistake() == 0) == isRight) some << &invoice;
        return dice.oneOf(some);
    }

    void typesLateInvoice() {
        // An invoice that isn't typed has typed 0 and real at least 2, so it never counts as
        // right.
        if (Invoice* invoice = anyInvoice(false, false)) typesInvoice(*invoice);
    }

    // What is typed behind a count of its own day is taken to have moved behind it.
    void typesInvoice(Invoice& invoice) {
        const auto isItsDay = [&](const Count& count) { return count.day == invoice.day; };
        if (std::ranges::any_of(m_at->counts + m_at->late, isItsDay)) return;
        // The typed number is one too few or five too many in some cases. With at least 2 real
        // pieces it can't fall to zero.
        invoice.typed = invoice.real + (dice.percent(30) ? dice.oneOf<int>({-1, 5}) : 0);
        types(invoice);
        says(QString("invoice %1/%2 of %3, typed as %4")
                 .arg(invoice.way->kind)
                 .arg(invoice.number)
                 .arg(invoice.real)
                 .arg(invoice.typed));
        if (dice.percent(30)) return getsItsDay(invoice);
        if (dice.percent(70)) return;
        Invoice twice = invoice;
        types(twice);
        // No goods belong to the second paper, so all that is typed on it is mistake: a purchase
        // of 4 typed twice leaves 4 too many in the books until rightsInvoice deletes the copy.
        twice.real = 0;
        // The invoice may itself lie in this list, which can move its elements when it grows, so
        // nothing below uses it any more.
        m_at->invoices << twice;
        says(QString("typed again as %1").arg(twice.number));
    }

    void getsItsDay(Invoice& invoice) {
        if (invoice.day == invoice.moved) return;
        // moved stays as it is and the paper follows it, so what compares expects doesn't change.
        invoice.day = invoice.moved;
        opens(invoice.way->notes, invoice.way->kind, invoice.number);
        she.presses("Up").enters({dateOf(invoice.day)}).presses("Ctrl+S");
        she.reads("در سند جدید").presses("Y").isIn(invoice.way->notes).presses("Esc").isInMainWindow();
        says("it got the day " + dateOf(invoice.day));
    }

    void rightsInvoice() {
        Invoice* invoice = anyInvoice(true, false);
        if (!invoice) return;
        says(QString("invoice %1/%2 is put right").arg(invoice->way->kind).arg(invoice->number));
        // This has to be asked before typed is overwritten. Of 4 pieces typed as 9, five never
        // moved, and the answer is no for every count. Of 4 typed as 3, one did move, and its day
        // decides.
        const bool neverMoved = invoice->typed > invoice->real;
        opens(invoice->way->notes, invoice->way->kind, invoice->number);
        if (invoice->real == 0)
            she.presses("Shift+Del").reads("حذف").presses("Y");
        else
            she.enters({"@MaterialCode", "@FCount", QString::number(invoice->real)}).presses("Ctrl+S");
        neverMoved ? answers(false) : answers(*invoice);
        she.presses("Esc").isInMainWindow();
        invoice->typed = invoice->real;
        // Only now, since the pointer leads into this list and is used up to here.
        if (invoice->real == 0) m_at->invoices.removeAt(invoice - m_at->invoices.data());
    }

    // Its goods leave only the next day, when they have been counted.
    void typesAhead() {
        if (m_at->shelf < 20) return;
        // With 50 on the shelf, 3 are sold on paper, and the count still finds 50. The next day 47
        // are left, and the invoice gets that day, so the books must take the 3 off after the
        // count. In between model and books may differ, as nothing is compared before the end.
        Invoice invoice{&invoices[1], 3, m_day, m_day + 1, 0, 3};
        types(invoice);
        Count count{0, m_day, m_at->shelf, m_at->shelf};
        types(count);
        comesNextDay();
        m_at->shelf -= invoice.real;
        getsItsDay(invoice);
        m_at->invoices << invoice;
    }

    void buys() {
        she.opens("فاکتور خرید")
            .enters(QStringList{m_at->supplier, "@MaterialCode", "100001"} + inStore("@AnbarColCode"))
            .enters({"@FCount", "50", "@Fi", "70", "@MaterialCode"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        // Typed rightly and on its own day, a purchase needs no entry in invoices: it adds the
        // same to shelf and books.
        m_at->shelf += 50;
        says("bought 50");
    }

    void moves() {
        if (m_stores.size() == 1 || m_at->shelf < 3) return;
        // The other store, which works for two stores and no more.
        Store& there = m_stores[m_at == m_stores.data() ? 1 : 0];
        she.opens("انتقال بین انبارها")
            .enters({m_at->code, there.code, "@MaterialCode", "100001", "@FCount", "3", "@MaterialCode"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        m_at->shelf -= 3;
        there.shelf += 3;
        says("moved 3 to " + there.code);
    }

    // To a fair, from where all but one comes back.
    void lends() {
        if (m_at->shelf < 3) return;
        for (const auto& [entry, count] : {std::pair("حواله انبار", "3"), {"رسید انبار", "2"}}) {
            she.opens(entry).enters(QStringList{"@MaterialCode", "100001"} + inStore("@AnbarColCode"));
            she.enters({"@FCount", count, "@MaterialCode"}).presses("Ctrl+S Esc").isInMainWindow();
        }
        // Three went and two came back, each by a paper with the right number, so the books must
        // also end one lower.
        --m_at->shelf;
        says("lent 3, and 2 came back");
    }

    void types(Note& note) {
        const Direction& way = directions[note.direction];
        she.opens(way.notes)
            .enters(QStringList{partyOf(way), "@MaterialCode", "100001"} + inStore("@AnbarColCode"))
            .enters({"@FCount", QString::number(note.typed), "@MaterialCode"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        note.number = lastNumber(way.kind);
        // A note typed again gets today's date, not that of the first typing.
        note.day = m_day;
    }

    void hands() {
        Note note{dice.below(directions.size()), 0, dice.between(2, 6), 0, 0};
        // A delivery of 4 typed as 5 lowers the shelf by 4 and the books by 5. compares then
        // expects -1 * (5 - 4) = -1 beside the shelf.
        note.typed = note.real + (dice.percent(30) ? dice.oneOf<int>({-1, 1, 3}) : 0);
        types(note);
        m_at->shelf += directions[note.direction].sign * note.real;
        m_at->notes << note;
        says(QString("note %1/%2 of %3, typed as %4")
                 .arg(note.direction)
                 .arg(note.number)
                 .arg(note.real)
                 .arg(note.typed));
    }

    // Gives null when there is no such note. Works that change the number of pieces start from a
    // right note, so that real and typed can go on together.
    Note* anyNote(bool isRight) {
        QList<Note*> notes;
        for (Note& note : m_at->notes)
            if ((note.typed == note.real) == isRight) notes << &note;
        return dice.oneOf(notes);
    }

    // wasDelivered answers the question about counts made since: yes if the goods had really moved
    // before and come back now, no if the difference was just a slip of typing.
    void corrects(const Note& note, bool wasDelivered) {
        const Direction& way = directions[note.direction];
        opens(way.notes, way.kind, note.number);
        she.enters({"@MaterialCode", "@FCount", QString::number(note.typed)}).presses("Ctrl+S");
        answers(wasDelivered);
        she.presses("Esc").isInMainWindow();
    }

    void notesReturn() {
        m_at->hasReturns = true;
        m_at->returned = m_day;
    }

    void comesBack() {
        Note* note = anyNote(true);
        // With a single piece left the note would become empty, which is left to dropsNote.
        if (!note || note->real < 2) return;
        // Goods go back against their direction: for a delivery this is minus -1, so the shelf
        // gains one, and for a receipt it loses one.
        m_at->shelf -= directions[note->direction].sign;
        note->typed = --note->real;
        notesReturn();
        corrects(*note, true);
        says(QString("one back of note %1/%2").arg(note->direction).arg(note->number));
    }

    // The shelf stays untouched, because real was right from the start. If a count came since, the
    // books must stay too.
    void rightsNote() {
        Note* note = anyNote(false);
        if (!note) return;
        note->typed = note->real;
        corrects(*note, false);
        says(QString("note %1/%2 is right now").arg(note->direction).arg(note->number));
    }

    void deletes(const Note& note, bool wasDelivered) {
        const Direction& way = directions[note.direction];
        opens(way.notes, way.kind, note.number);
        she.presses("Shift+Del").reads("حذف").presses("Y");
        answers(wasDelivered);
        she.presses("Esc").isInMainWindow();
    }

    // No goods move. Yet the books see a return and a new delivery today, so it has to be marked
    // as a return, and older counts can't be typed after it.
    void typesNoteAgain() {
        Note* note = anyNote(true);
        if (!note) return;
        deletes(*note, true);
        types(*note);
        notesReturn();
        says(QString("note %1/%2 typed again").arg(note->direction).arg(note->number));
    }

    // All of it came back.
    void dropsNote() {
        Note* note = anyNote(true);
        if (!note) return;
        deletes(*note, true);
        m_at->shelf -= directions[note->direction].sign * note->real;
        notesReturn();
        says(QString("all of note %1/%2 came back").arg(note->direction).arg(note->number));
        // Last, because the note lies in this list and is still read above.
        m_at->notes.removeAt(note - m_at->notes.data());
    }

    void bills() {
        const int direction = dice.below(directions.size());
        const auto isItsNote = [&](const Note& note) { return note.direction == direction; };
        // A wrong number would be carried into the bill, and as billed notes leave the list, no
        // later work could put it right.
        if (std::ranges::none_of(m_at->notes, isItsNote) || std::ranges::any_of(m_at->notes, [&](const Note& note) {
                return isItsNote(note) && note.typed != note.real;
            }))
            return;
        const Direction& way = directions[direction];
        she.opens(way.bills).enters({partyOf(way)}).presses("F3");
        if (way.kind != 221) she.isIn("انتخاب حواله‌ها").presses("Ctrl+A Enter");
        she.isIn(way.bills).presses("Ctrl+S Esc").isInMainWindow();
        // Right notes added nothing to what compares expects, so they can go without a change to
        // the shelf.
        m_at->notes.removeIf(isItsNote);
        says(QString("billed all notes %1").arg(direction));
        if (dice.percent(50)) return;
        if (dice.percent(50)) counts();
        // The last row is cut down to one piece. The shelf stays as it is, so what the bill gives
        // up must turn up again among the goods still to be billed.
        she.opens(way.bills).presses("Ctrl+End").enters({"@FCount", "1"}).presses("Ctrl+S Esc").isInMainWindow();
        says("but for the most of it");
    }

    // Questions of the count are answered with yes by a function instead of a window. The working
    // date is set to that of the count, which may be long past, so callers have to bring it back
    // to today.
    void types(Count& count) {
        she.looks([] { countQuestionsAnswer() = [] { return true; }; });
        she.looks([&] { session().WorkingDate = dateOf(count.day); });
        she.opens("انبارگردانی").enters(inStore("@Master.F1"));
        she.enters({"@MaterialCode", "100001", "@Eini", QString::number(count.typed)});
        she.presses("Ctrl+S Esc").isInMainWindow();
        count.number = lastNumber(126);
        m_at->counts << count;
        says(QString("count %1 of %2: %3, typed as %4")
                 .arg(count.number)
                 .arg(dateOf(count.day))
                 .arg(count.found)
                 .arg(count.typed));
    }

    void counts() {
        Count count{0, m_day, m_at->shelf, m_at->shelf + (dice.percent(20) ? 2 : 0)};
        // One count at most waits at a time. hasReturns starts anew with it, since only returns
        // after this count matter.
        if (dice.percent(25) && m_at->late.isEmpty()) {
            m_at->late << count;
            m_at->hasReturns = false;
        } else {
            types(count);
        }
        // The day ends with a count, typed or not. Otherwise later goods of the same day would
        // seem to be in it.
        comesNextDay();
    }

    // By a sheet that is typed when the shop has gone on working.
    void countsOverNight() {
        // The number found is taken before the night. The sheet is saved empty, other work follows
        // on the next day, and then the number is typed into the old sheet. If 50 were found and
        // one piece net is lent in the morning, the books must end at 49, not at 50.
        Store& here = *m_at;
        Count count{0, m_day, here.shelf, here.shelf};
        she.opens("انبارگردانی").enters(inStore("@Master.F1")).presses("F3 Ctrl+S Esc").isInMainWindow();
        count.number = lastNumber(126);
        comesNextDay();
        using Work = void (Shop::*)();
        (this->*dice.oneOf<Work>({&Shop::buys, &Shop::hands, &Shop::moves, &Shop::lends}))();
        she.looks([] { countQuestionsAnswer() = [] { return true; }; });
        opens("انبارگردانی", 126, count.number);
        she.enters({"@Eini", QString::number(count.typed)}).presses("Ctrl+S Esc").isInMainWindow();
        here.counts << count;
        says(QString("count %1 of the evening before: %2").arg(count.number).arg(count.found));
    }

    // What came back since isn't known as given on that day.
    void typesLateCount() {
        if (m_at->late.isEmpty()) return;
        Count count = m_at->late.takeFirst();
        // A count that can't be typed any more is dropped, and the one before it stays the last in
        // the model.
        if (!m_at->hasReturns) types(count);
        she.looks([&] { session().WorkingDate = dateOf(m_day); });
    }

    void rightsCount() {
        // One wrong count at a time, in the order of typing. If a later one exists, what compares
        // expects doesn't change, because it looks at the last one only.
        for (Count& count : m_at->counts) {
            if (count.typed == count.found) continue;
            count.typed = count.found;
            opens("انبارگردانی", 126, count.number);
            she.enters({"@MaterialCode", "@Eini", QString::number(count.typed)}).presses("Ctrl+S Esc").isInMainWindow();
            return says(QString("count %1 is right now").arg(count.number));
        }
    }

    Count deletesCount() {
        // The list must not be empty, which both callers check. Once the last count is gone,
        // compares goes back to the one before, and losses and mistakes between the two count
        // again.
        const Count count = m_at->counts.takeAt(dice.below(m_at->counts.size()));
        opens("انبارگردانی", 126, count.number);
        she.presses("Shift+Del").reads("حذف").presses("Y").presses("Esc").isInMainWindow();
        says(QString("deleted count %1").arg(count.number));
        return count;
    }

    void dropsCount() {
        if (!m_at->counts.isEmpty()) deletesCount();
    }

    // The books know whose goods came only behind it, but not what of a note had come back by then.
    void typesCountAgain() {
        if (m_at->counts.isEmpty()) return;
        Count count = deletesCount();
        // The count is deleted already and stays so when goods of a note came back on its day or
        // later. returned starts at 0, before the first day, so without returns it bars nothing.
        if (count.day <= m_at->returned) return;
        count.typed = count.found;
        types(count);
        she.looks([&] { session().WorkingDate = dateOf(m_day); });
    }

    std::vector<Store> m_stores;
    Store* m_at = nullptr;  // where she works
    // comesNextDay keeps it equal to the working date, while typing an older count parts them for
    // a time.
    int m_day = 0;
};

class Shelf : public testing::TestWithParam<int> {};

// SUITE_STOCK_PAPERS and SUITE_STOCK_SEED let it go on for longer, and otherwise.
TEST_P(Shelf, IsWhatTheBooksSayWhateverIsCorrected) {
    // Both runs below work on this folder, so the second finds the settings, goods and people that
    // the first put into the books.
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books(
            "Update Dictionary Set DicValue='yes' Where DicName In ('UseStockCount','UseDocumentLinks','UseConsignment')");
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M2,M3,ParentCode) Values ('100001','lamp',70,90,'10')");
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301'),"
            "('103003','Mina','103'),('301002','Omid','301')");
        she.books("Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('102','depot')");
        // This must follow the same rule as the stores below. With two stores the windows ask for
        // one, and inStore gives the answer.
        if (GetParam() % 2 == 0) she.books("Update Dictionary Set DicValue='yes' Where DicName='MultiAnbar'");
    });
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        // Codes of customers and suppliers must be those inserted above. Each store has its own,
        // so that billing in one doesn't take notes of the other.
        std::vector<Store> stores{{"101", "103002", "301001"}};
        if (GetParam() % 2 == 0) stores.push_back({"102", "103003", "301002"});
        Shop(she, unsigned(GetParam()), stores).worksFor(wanted("SUITE_STOCK_PAPERS", 40));
    });
}

const int firstSeed = wanted("SUITE_STOCK_SEED", 1);
// The end isn't included, so this gives two seeds, 1 and 2 by default. One is odd and one even, so
// both a single store and two stores are tried.
INSTANTIATE_TEST_SUITE_P(Seeds, Shelf, testing::Range(firstSeed, firstSeed + 2));

}  // namespace

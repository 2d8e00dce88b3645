// The customers and suppliers of a shop by chance, through a new year: they come from the list of accounts, from a
// pasted block and from the telephone, move into groups, get other names and numbers, also while a colleague corrects
// the same person, and go. Who has which number and address, and who is on the telephone, is reckoned here, too.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "reports/PrintCapture.h"
#include "support/SerialPeer.h"

#include <gtest/gtest.h>
#include <QClipboard>
#include <QGuiApplication>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QWidget>

#include <array>
#include <map>
#include <optional>
#include <set>
#include <thread>

namespace {

// The order is shared by columns, by Person and by the rows that compares() joins, and the values
// serve as indexes into them. A new field has to go to the same place in all of these.
enum Field { Name, Mobile, Tel, City, Address };
const QStringList columns{"SubjectName", "Mobile", "Tel", "S12", "Address"}, groups{"103", "301"};
using Person = std::array<QString, 5>;
using People = std::map<QString, Person>;  // by code

// "+98 912-512 3456" and "۰۹۱۲۵۱۲۳۴۵۶" are 9125123456.
QString inCountry(const QString& written) {
    QString digits;
    for (const QChar letter : written)
        if (letter.isDigit()) digits += QString::number(letter.digitValue());
    // The zeros go first, then 98 if at least ten digits follow it: 00989125107919 becomes
    // 9125107919, but a ten-digit number that itself starts with 98 keeps it.
    return digits.remove(QRegularExpression("^0*(98(?=\\d{10}))?"));
}

// Works at the program's windows and keeps a second set of books in m_people and m_booked. A work
// picks people from that reckoning, does its task by keys, and then changes the reckoning as the
// program should have changed its own. compares() holds both against each other, so a work that
// forgets its part of the reckoning shows up as a difference there.
class Shop {
public:
    Shop(Bookkeeper& bookkeeper, SerialPeer& telephone, unsigned seed)
        : she(bookkeeper), m_telephone(telephone), dice(seed) {
        // These two are in the books before the first step, the second one by the test's own
        // insert. Their other fields start empty.
        m_people["103001"][Name] = "مشتری متفرقه";
        m_people["1030050001"][Name] = "Village shop";
    }

    void worksFor(int steps) {
        using Work = void (Shop::*)();
        // A work is as likely as it is often in the list: a call comes in 3 of 14 steps, a
        // deletion in 1 of 14.
        static const QList<Work> works{
            &Shop::adds,          &Shop::adds,      &Shop::pastesNew, &Shop::keepsContacts, &Shop::keepsContacts,
            &Shop::pastesNumbers, &Shop::corrects,  &Shop::moves,     &Shop::deletes,       &Shop::takesCash,
            &Shop::merges,        &Shop::takesCall, &Shop::takesCall, &Shop::takesCall};
        // After a failure the reckoning and the books may have parted, and further steps would
        // only report that again.
        for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
            m_done.clear();
            (this->*dice.oneOf(works))();
            // The trace can't be made earlier, as the work itself fills m_done.
            SCOPED_TRACE(QString("step %1: %2").arg(step).arg(m_done).toStdString());
            // With 16 steps it compares after the steps 2, 5, 8, 11, 14 and 15, counted from 0.
            // The last one is always compared.
            if (step % 3 == 2 || step + 1 == steps) compares();
        }
    }

private:
    // Some share a number with somebody else.
    QString number(bool isMobile) {
        // The number taken again may be of the other kind, so a mobile can also turn up as
        // somebody's telephone.
        if (!m_numbers.isEmpty() && dice.percent(15)) return dice.oneOf(m_numbers);
        // Kept without the leading zero. The first mobile is 9125100000; the second number ends in
        // 107919. The list grows with each new number, so none is made twice.
        m_numbers << (isMobile ? "9125" : "2188") + QString::number(100000 + 7919 * m_numbers.size());
        return m_numbers.last();
    }
    // One number in the ways people write it. 9125107919 may become 0912-510 7919 or
    // +989125107919, and the plain form is in the list twice to come up more often.
    QString written(const QString& number) {
        QString persian = '0' + number;
        for (QChar& digit : persian) digit = QChar(0x06F0 + digit.digitValue());
        return dice.oneOf(QStringList{'0' + number, '0' + number, persian, "+98" + number, "0098 " + number,
                                      '0' + number.left(3) + '-' + number.mid(3, 3) + ' ' + number.mid(6)});
    }
    // What she types for a field, as yet unchanged by the program; stored() gives what is expected
    // in the books. Names are counted and so differ from each other, which pastesNew() needs to
    // find its people again.
    QString typed(Field field) {
        // The apostrophe in a street is there on purpose: it has to survive both her typing and
        // the colleague's statement.
        static const QStringList cities{"Yazd", "کرج", "Tehran"},
            streets{"Bahar 5", "خیابان بهار", "King's Road 7, Depot"};
        return field == Mobile || field == Tel ? written(number(field == Mobile))
               : field == City                 ? dice.oneOf(cities)
               : field == Address              ? dice.oneOf(streets)
                                               : QString("Person %1").arg(++m_named);
    }
    // Digits of other scripts become Latin ones, and all else stays as typed: ۰۹۱۲ is kept as
    // 0912, but dashes, blanks and +98 remain.
    static QString stored(QString text) {
        for (QChar& letter : text)
            if (letter.isDigit()) letter = QChar('0' + letter.digitValue());
        return text;
    }

    // Those whom a work may choose, by code. Without a group that is everybody but the accounts in
    // stays, since each text starts with an empty one.
    QStringList codes(const QString& group = {}) {
        QStringList codes;
        for (const auto& [code, person] : m_people)
            if (code.startsWith(group) && !stays.contains(code)) codes << code;
        return codes;
    }
    QString newest() { return she.books("Select Top 1 SubjectCode From Subject Order By SubjectId Desc").first(); }

    // Goes down the tree of accounts level by level: for 103005 through 1, 103 and 103005, for 103
    // through the first two. The list of the group's members is then open.
    Bookkeeper& opensGroup(const QString& group) {
        she.opens("حساب‌ها").presses("Enter");
        for (const int length : {1, 3, 6})
            if (length <= group.size()) she.goesTo("SubjectCode", group.left(length)).presses("Enter");
        return she;
    }
    // 1030055001 lies in 103005, and 103501 lies directly in 103.
    static QString groupOf(const QString& code) { return code.left(code.size() > 6 ? 6 : 3); }
    void leaves() { she.presses("Esc").isInMainWindow(); }

    void adds() {
        const QString group = dice.oneOf(groups + QStringList{village});
        Person person;
        opensGroup(group).presses("Ins").isIn("");
        // The order of the form, in which the address comes before the city, and not that of
        // Field.
        for (const Field field : {Name, Mobile, Tel, Address, City}) {
            const QString text = typed(field);
            she.enters({text});
            person[field] = stored(text);
        }
        she.presses("Ctrl+S").isIn("حساب‌ها");
        leaves();
        // The program chooses the code itself, so it is read from the books after saving.
        m_people[newest()] = person;
        m_done = "adds " + newest();
    }

    void pastesNew() {
        QStringList lines;
        QList<Person> added;
        const QString group = dice.oneOf(groups);
        for (int count = dice.between(1, 3); count > 0; --count) {
            // Braces evaluate from left to right, so one seed gives the same people each time.
            // Arguments in round brackets would leave that order open.
            const Person person{typed(Name), typed(Mobile), typed(Tel), typed(City), typed(Address)};
            lines << QStringList{person[Name], group, person[Mobile], person[Tel], person[City], person[Address]}.join(
                '\t');
            added << person;
        }
        she.opens("مشتری و فروشنده از فایل اکسل").clicks("SubjectName", 1);
        pastes(lines);
        she.presses("Ctrl+S");
        leaves();
        for (const Person& person : added) {
            // The rows don't tell which codes they got. The name finds them, as no two typed names
            // are alike.
            const QString code =
                she.books(QString("Select SubjectCode From Subject Where SubjectName='%1'").arg(person[Name])).value(0);
            for (const Field field : {Name, Mobile, Tel, City, Address}) m_people[code][field] = stored(person[field]);
            m_done += " pastes " + code;
        }
    }

    void pastes(const QStringList& lines) {
        she.looks([&] { QGuiApplication::clipboard()->setText(lines.join('\n')); });
        she.presses("Ctrl+V");
        takesList(she);
        she.isIn({});
    }

    // The suppliers are on the second tab, the customers on the one that opens.
    Bookkeeper& opensContacts(const QString& group) {
        she.chooses("تلفن و نشانی اشخاص").isIn("تلفن و نشانی");
        if (group == "301") she.presses("Ctrl+Tab");
        return she;
    }

    // A colleague corrects another field of the same person before she saves.
    void keepsContacts() {
        const QString group = dice.oneOf(groups);
        const QStringList listed = codes(group);
        if (listed.isEmpty()) return;
        opensContacts(group);
        for (const QString& code : dice.shuffled(listed).first(std::min<qsizetype>(listed.size(), 3))) {
            QList<Field> fields = dice.shuffled(QList<Field>{Mobile, Tel, City, Address});
            // Two different fields, so that neither change may undo the other: her saving has to
            // leave alone what she didn't type.
            const Field hers = fields.takeFirst(), his = fields.takeFirst();
            const QString text = typed(hers);
            int row = 0;
            // The row is looked up on the screen, whose order needn't be that of the codes.
            // clicks() counts from 1, indexOf() from 0.
            she.looks([&] { row = int(rowsOnTop({"SubjectCode"}).indexOf(code)) + 1; });
            she.goesTo("SubjectCode", code).clicks(columns[hers], row).enters({text});
            m_people[code][hers] = stored(text);
            m_done += " types " + columns[hers] + " of " + code;
            if (dice.percent(50)) continue;
            const QString other = stored(typed(his));
            // Written straight into the books while her window still shows the old value.
            // Apostrophes are doubled for the statement, but the reckoning keeps the text as it
            // is.
            she.books(QString("Update Subject Set %1=N'%2' Where SubjectCode='%3'")
                          .arg(columns[his], QString(other).replace("'", "''"), code));
            m_people[code][his] = other;
        }
        // One saving for up to three people, after all the colleague's changes.
        she.presses("Ctrl+S");
        leaves();
    }

    // A column of numbers from somewhere else, perhaps longer than the list.
    void pastesNumbers() {
        const QString group = dice.oneOf(groups);
        QStringList listed, numbers;
        // The codes as the screen has them, as a pasted column runs down these rows. The accounts
        // in stays are among them and may get numbers here.
        opensContacts(group).looks([&] { listed = rowsOnTop({"SubjectCode"}); });
        if (listed.isEmpty()) return leaves();
        const int first = dice.below(listed.size()), count = dice.between(1, 4);
        for (int line = 0; line < count; ++line) {
            numbers << typed(Mobile);
            // With 5 rows, a start at index 3 and 4 numbers, two find a row and two are left over.
            // The program must then say that not all were pasted.
            if (first + line < listed.size()) m_people[listed[first + line]][Mobile] = stored(numbers.last());
        }
        she.goesTo("SubjectCode", listed[first]).clicks("Mobile", first + 1);
        pastes(numbers);
        if (first + count > listed.size()) she.reads("همه ردیف‌ها چسبانده نشد").presses("Enter");
        she.presses("Ctrl+S");
        leaves();
        m_done = QString("pastes %1 numbers from %2 on").arg(count).arg(listed.value(first));
    }

    void corrects() {
        const QString code = dice.oneOf(codes());
        if (code.isEmpty()) return;
        const QString name = typed(Name);
        opensGroup(groupOf(code)).goesTo("SubjectCode", code).presses("Ctrl+E").isIn("").enters({name});
        she.presses("Ctrl+S").isIn("حساب‌ها");
        leaves();
        m_people[code][Name] = name;
        m_done = "renames " + code;
    }

    // Into a group or out of it.
    void moves() {
        const QString code = dice.oneOf(codes("103"));
        if (code.isEmpty()) return;
        QString to;
        // 103501 and the like for somebody who leaves the village, 1030055001 and the like for
        // somebody who comes in. The counter goes on until the code is free, because a taken one
        // would bring up the question that merges() is about.
        do to = code.size() > 6 ? QString::number(103500 + ++m_moved) : village + QString::number(5000 + ++m_moved);
        while (m_people.contains(to));
        opensGroup(groupOf(code)).goesTo("SubjectCode", code).presses("F9 Up Up Enter").isIn("انتقال").enters({to});
        she.isIn("حساب‌ها");
        leaves();
        m_people[to] = m_people[code];
        m_people.erase(code);
        // The entries go along with the account, so the mark has to move to the new code as well.
        if (m_booked.erase(code)) m_booked.insert(to);
        m_done = code + " becomes " + to;
    }

    void takesCash() {
        const QString code = dice.oneOf(codes());
        if (code.isEmpty()) return;
        she.opens("دریافت نقد").enters({code, "@Price", "500"}).presses("Ctrl+S");
        leaves();
        // From now on the account can't be deleted, and a call from a shared number prefers it.
        m_booked.insert(code);
        m_done = code + " pays";
    }

    // Somebody was entered twice. The account that loses its entries stays, with its numbers.
    void merges() {
        const QStringList both = dice.shuffled(codes("103"));
        if (both.size() < 2) return;
        opensGroup(groupOf(both[0])).goesTo("SubjectCode", both[0]).presses("F9 Up Up Enter").isIn("انتقال");
        // The code typed is another person's, so the program asks about the duplicate. Y hands
        // over the entries.
        she.enters({both[1]}).reads("تکراری").presses("Y").isIn("حساب‌ها");
        leaves();
        // Only the mark moves. The first account stays in m_people and, now without entries, may
        // be deleted by a later step.
        if (m_booked.erase(both[0])) m_booked.insert(both[1]);
        m_done = both[0] + " was " + both[1];
    }

    void deletes() {
        const QString code = dice.oneOf(codes());
        if (code.isEmpty()) return;
        opensGroup(groupOf(code)).goesTo("SubjectCode", code).presses("Ctrl+Del").reads("حذف");
        // Somebody with entries must stay: the message is just closed with Enter. Otherwise it is
        // a question, and Y deletes.
        she.presses(m_booked.contains(code) ? "Enter" : "Y").isIn("حساب‌ها");
        leaves();
        if (!m_booked.contains(code)) m_people.erase(code);
        m_done = "deletes " + code;
    }

    void takesCall() {
        // Even a new one may be a number in use, as number() takes up an old one at times. Who is
        // expected is therefore reckoned from m_people and not from isNew.
        const bool isNew = m_numbers.isEmpty() || dice.percent(40);
        const QString number = isNew ? this->number(dice.percent(50)) : dice.oneOf(m_numbers),
                      calls = "Select Count(*) From CallerID",
                      called = dice.oneOf(QStringList{'0' + number, "0098" + number, number});
        const QStringList before = she.books(calls);
        she.looks([&] { m_telephone.say("L1:" + called.toLatin1() + "@\r\n"); });
        // The call comes in by the serial line while the test goes on, so it waits for a further
        // row, for 2000 pauses of 5 ms or about ten seconds at the least.
        for (int waits = 0; waits < 2000 && she.books(calls) == before; ++waits)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        const QString caller = she.books("Select Top 1 ContactSubjectID From CallerID Order By Id Desc").value(0);
        // The map runs by code. If 103004 without entries and 103501 with some share the number,
        // 103501 is expected; if both or neither have entries, it is 103004. Nobody gives an empty
        // text.
        QString known;  // of several the first one with entries
        for (const auto& [code, person] : m_people)
            if (inCountry(person[Mobile]) == number || inCountry(person[Tel]) == number)
                if (known.isEmpty() || (m_booked.contains(code) && !m_booked.contains(known))) known = code;
        m_done = called + " calls";
        EXPECT_EQ(caller.toStdString(), known.toStdString()) << qPrintable(called);
        she.looks([] {  // without a window manager the call's card takes the keyboard
            if (QWidget* main = topWindow().parentWidget()) main->activateWindow();
        });
        she.isInMainWindow();
        if (!known.isEmpty() && dice.percent(50)) {
            she.presses("F5").isIn("فاکتور فروش").sees("Master.SubjectCode", caller).presses("Esc").isInMainWindow();
        } else if (known.isEmpty() && dice.percent(50)) {
            const QString name = typed(Name);
            // She types just the name; the number has to come from the call.
            she.presses("F4").isIn("مخاطب").enters({name}).presses("Ctrl+S").reads("افزوده شد").presses("Enter");
            m_people[newest()][Name] = name;
            // Kept as the line sent it, perhaps with 0098. The mobiles made here start with 9, the
            // others with 2.
            m_people[newest()][number.startsWith('9') ? Mobile : Tel] = called;
        } else {
            she.presses("Esc");
        }
        she.isInMainWindow();
    }

    void compares() {
        for (const QString& group : groups) {
            QStringList reckoned, listed;
            for (const auto& [code, person] : m_people)
                if (code.startsWith(group))
                    reckoned << code + " | " + QStringList(person.begin(), person.end()).join(" | ");
            // Has to be there before Ctrl+P and to last until the paper is read, which are two
            // separate looks. It is made and dropped inside them, anew for each group.
            std::optional<PrintCapture> capture;
            opensContacts(group).looks([&] {
                capture.emplace();
                listed = rowsOnTop(QStringList{"SubjectCode"} + columns);
            });
            she.presses("Ctrl+P").looks([&] {
                const QString paper = capture->last().text();
                // On paper empty cells leave no gap, so a copy of the row is drawn together: "a |
                // |  | b" becomes "a | b", and a separator at the end is cut off. The row itself
                // stays whole for the comparison with the screen.
                for (QString line : std::as_const(reckoned)) {
                    while (line.contains(" |  | ")) line.replace(" |  | ", " | ");
                    if (line.endsWith(" | ")) line.chop(3);
                    EXPECT_TRUE(paper.contains(line)) << qPrintable(line + "\nisn't on\n" + paper);
                }
                capture.reset();
            });
            leaves();
            // The order on the screen isn't what is tested here.
            listed.sort();
            reckoned.sort();
            EXPECT_EQ(listed.join('\n').toStdString(), reckoned.join('\n').toStdString());
        }
    }

    Bookkeeper& she;
    SerialPeer& m_telephone;
    Dice dice;
    const QString village = "103005";  // a group of customers
    // The works that choose by codes() never rename, move or delete these.
    const QStringList stays{"103001", "1030050001"};
    People m_people;
    std::set<QString> m_booked;  // who has entries
    // Ten digits without zero or country code, the form that inCountry() gives. Calls and shared
    // numbers are drawn from here.
    QStringList m_numbers;
    // They only go up, so names aren't repeated and codes given up by a move aren't tried again.
    int m_named = 0, m_moved = 0;
    QString m_done;
};

// SUITE_PEOPLE_STEPS and SUITE_PEOPLE_SEED let it go on for longer, and otherwise.
TEST(People, NumbersAddressesAndCallersAreAsReckoned) {
    const int steps = wanted("SUITE_PEOPLE_STEPS", 16), seed = wanted("SUITE_PEOPLE_SEED", 1);
    const QTemporaryDir folder;
    SerialPeer telephone;
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='yes' Where DicName In ('ShowCallers','AddCallID')");
        she.books("Delete From VOK.dbo.Port");
        // The one port left is the test's own end of a line, over which takesCall() speaks.
        she.books(QString("Insert Into VOK.dbo.Port (PortName) Values ('%1')").arg(telephone.device()));
        // A group with one customer in it. Code and name must be those that Shop starts its
        // reckoning with.
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode,SubjectType,Nsub,Level0,Level1,Level2) Values "
            "('103005','Village','103',2,1,'1','03','005'),('1030050001','Village shop','103005',3,0,'1','03','005')");
    });
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        Shop shop(she, telephone, unsigned(seed));
        shop.worksFor(steps);
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        // The same Shop goes on in the new year, so whoever was lost or changed on the way over is
        // missed at the next comparison.
        shop.worksFor(steps);
    });
}

}  // namespace

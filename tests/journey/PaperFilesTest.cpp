// A shop sends its papers by e-mail: invoices of one row and of many, corrected and sent again, and each customer's
// statement of account, on any paper. The files are read as their receivers do, by another program: rows, sums, pages
// and the amount in words are those that were typed, whatever was printed before.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "reports/PrintCapture.h"

#include <gtest/gtest.h>
#include <QLocale>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <optional>

namespace {

constexpr int sale = 9;
// A place in this list gives the end of an item's code, and `reads` looks for no name from place 4
// on, so a name that should be checked belongs before the last one.
const QStringList goods{"Office file", "Lamp", "Flat fan belt for an affluent mill that stands far from any other one",
                        "Chair, fifty-five cm", "نصب"};

struct Line {
    int item = 0;  // among the goods
    qint64 count = 1, price = 0;

    // 64 bits are needed: 12 pieces at 987654321 cost 11,851,851,852.
    qint64 amount() const { return count * price; }
};

struct Invoice {
    int customer = 0, number = 0;
    qint64 discount = 0;
    QList<Line> lines;

    qint64 sum() const {
        qint64 sum = 0;
        for (const Line& line : lines) sum += line.amount();
        return sum;
    }
    // The largest discount, 15, equals the smallest possible sum, one piece at 15, so this never
    // falls below 0.
    qint64 due() const { return sum() - discount; }
};

// The codes run from 99001 to 99005. `reads` knows a row of the table by a code of 99 and three
// digits, so they must keep that form.
QString code(int item) {
    return QString::number(99001 + item);
}
QString customerCode(int customer) {
    return QString::number(103011 + customer);
}

constexpr int earlierSales = 60;  // to each customer
// The amounts of a customer all differ, so a row that is missing or printed twice changes the
// sums. The third sale to customer 2 is 3,002, and all sixty make 1,830,120.
qint64 earlierSale(int customer, int number) {
    return 1000 * number + customer;
}

// Figures are compared as text, so the commas must not depend on the machine's locale: 1250000
// becomes 1,250,000.
QString grouped(qint64 amount) {
    return QLocale(QLocale::English).toString(amount);
}

// Says how many of the largest fitting unit there are, then the unit, then the rest, calling
// itself for both numbers. 45500 is 45 thousand and 500, so "forty-five thousand five hundred".
QString inWords(qint64 amount) {
    static const QStringList
        small =
            QString(
                "zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen "
                "seventeen eighteen nineteen")
                .split(' '),
        tens = QString("twenty thirty forty fifty sixty seventy eighty ninety").split(' ');
    // The units must go from large to small, since the first that fits ends the loop. A rest of 0
    // is left out, or 1000 would read "one thousand zero".
    for (const auto& [unit, name] : {std::pair<qint64, const char*>{1000000000, " billion"},
                                     {1000000, " million"},
                                     {1000, " thousand"},
                                     {100, " hundred"}})
        if (amount >= unit)
            return inWords(amount / unit) + name + (amount % unit ? ' ' + inWords(amount % unit) : QString());
    if (amount < 20) return small[int(amount)];
    return tens[int(amount / 10 - 2)] + (amount % 10 ? '-' + small[int(amount % 10)] : QString());
}

// Lets pdftotext write to its standard output, in the order asked for. If nothing comes out, the
// list is empty and the callers' checks fail: one wants -2 carried lines, the other finds no
// total.
QStringList pagesOf(const QString& file, const QString& order) {
    QProcess reader;
    reader.start("pdftotext", {order, file, "-"});
    reader.waitForFinished(-1);
    QStringList pages = QString::fromUtf8(reader.readAllStandardOutput()).split('\f');
    // A form feed ends the last page too, so the piece behind it is no page.
    pages.removeLast();
    return pages;
}

// Types invoices and receipts by chance and keeps a record of them in m_invoices and m_received.
// The rows and sums that the paper should have are reckoned from that record, so each change made
// in a window needs the same change there.
class PaperFiles : public WorkByChance {
public:
    PaperFiles(Bookkeeper& bookkeeper, unsigned seed) : WorkByChance(bookkeeper, seed) {
        she.looks([this] {
            m_paper.emplace(m_folder.path());
            m_paper->printsFromPreview = true;
        });
    }
    // The capture has to go before the folder it was given, and members are destroyed only after
    // this body has run.
    ~PaperFiles() override {
        she.looks([this] { m_paper.reset(); });
    }

    void works(int papers) {
        doesAndCompares(papers, [this] {
            // The other two works pick an invoice from the list, so the first paper must be a new
            // one. After that, of 100 papers about 45 are new invoices, 33 corrections and 22
            // receipts.
            if (m_invoices.isEmpty() || dice.percent(45)) return writes();
            dice.percent(60) ? corrects() : takesCash();
        });
    }

private:
    QTemporaryDir m_folder;
    std::optional<PrintCapture> m_paper;
    QList<Invoice> m_invoices;
    QMap<int, QList<qint64>> m_received;  // by customer

    Line types() {
        // Counts stop at 12 here and start at 13 in `corrects`, so the first correction of a count
        // always changes it.
        const Line line{dice.below(goods.size()), dice.between(1, 12),
                        dice.oneOf<qint64>({15, 990, 45500, 1250000, 987654321})};
        she.enters({"@MaterialCode", code(line.item), "@FCount", QString::number(line.count), "@Fi",
                    QString::number(line.price)});
        return line;
    }

    void writes() {
        Invoice& invoice = m_invoices.emplace_back(Invoice{.customer = dice.below(3), .lines = {}});
        she.opens("Sale invoice").enters({customerCode(invoice.customer)});
        for (int rows = dice.oneOf<int>({1, 3, 8, 30, 70}); rows > 0; --rows) invoice.lines << types();
        if (dice.percent(40)) {
            invoice.discount = dice.between(1, 15);
            she.presses("F8").enters({QString::number(invoice.discount)});
        }
        she.presses("Ctrl+S");
        invoice.number = lastNumber(sale);
        prints(invoice);
    }

    void corrects() {
        Invoice& invoice = m_invoices[dice.below(m_invoices.size())];
        opens("Sale invoice", sale, invoice.number);
        if (dice.percent(30)) prints(invoice, false);  // as it was
        she.enters({"@MaterialCode"});
        const int row = dice.below(std::min<qsizetype>(invoice.lines.size(), 12));
        for (int step = 0; step < row; ++step) she.presses("Down");
        if (invoice.lines.size() > 1 && dice.percent(40)) {
            invoice.lines.removeAt(row);
            she.presses("Ctrl+Del").reads("delete").presses("Y");
        } else {
            Line& line = invoice.lines[row];
            line.count = dice.between(13, 20);
            she.enters({"@FCount", QString::number(line.count)});
        }
        she.presses("Ctrl+S");
        prints(invoice);
    }

    void takesCash() {
        const int customer = dice.oneOf(m_invoices).customer;
        m_received[customer] << dice.between(1, 900000);
        she.opens("Cash received").enters({customerCode(customer), "@Price"});
        she.enters({QString::number(m_received[customer].last())});
        leaves();
        says(QString("takes %1 from %2").arg(m_received[customer].last()).arg(customer));
    }

    // Files go by the number of printouts, the third being 3.pdf, so this must be asked after
    // printing and before the next printout.
    QString lastFile() {
        QString file;
        she.looks([&] { file = m_folder.filePath(QString("%1.pdf").arg(m_paper->printouts.size())); });
        return file;
    }

    // `leaves` is the parameter here and hides the inherited method of that name. With false the
    // invoice stays open, ready to be corrected.
    void prints(const Invoice& invoice, bool leaves = true) {
        says(QString("prints %1 with %2 rows for %3").arg(invoice.number).arg(invoice.lines.size()).arg(invoice.due()));
        she.presses(dice.percent(50) ? "Ctrl+P" : "Ctrl+R");
        reads(invoice, lastFile());
        if (leaves) she.presses("Esc").isInMainWindow();
    }

    // A name of several lines stands round the figures of its row.
    static void reads(const Invoice& invoice, const QString& file) {
        // Six parts: row number, code, name, count, price and amount. The name is taken as short
        // as possible, and the figures are held to the end of the line. A row may read "3 99002
        // Lamp 12 990 11,880".
        static const QRegularExpression rowOfTable(R"(^\s*(\d+)\s+(99\d{3})\b(.*?)\s([\d,]+)\s+([\d,]+)\s+([\d,]+)$)"),
            carried(R"(^\s*(?:Carried|Brought) forward\s+([\d,]+)$)");
        const QStringList pages = pagesOf(file, "-layout");
        const QString words = pagesOf(file, "-raw").join(' ').simplified();
        QStringList found, reckoned;
        qint64 sum = 0, carries = 0;
        for (qsizetype page = 0; page < pages.size(); ++page) {
            const bool isLast = page + 1 == pages.size();
            EXPECT_TRUE(pages[page].contains(QString("Page %1 of %2").arg(page + 1).arg(pages.size())));
            EXPECT_TRUE(pages[page].contains("No.: " + QString::number(invoice.number)));
            EXPECT_TRUE(pages[page].contains(QString("Customer %1").arg(invoice.customer)));
            EXPECT_EQ(pages[page].contains("Buyer's signature"), isLast);
            for (const QString& text : pages[page].split('\n')) {
                if (const auto row = rowOfTable.match(text); row.hasMatch()) {
                    const QStringList cells = row.capturedTexts();
                    found << QStringList{cells[1], cells[2], cells[4], cells[5], cells[6]}.join(' ');
                    sum += QString(cells[6]).remove(',').toLongLong();
                } else if (const auto line = carried.match(text); line.hasMatch()) {
                    // The line at the foot of a page and the one at the head of the next have no
                    // row between them, so both must show the same sum.
                    EXPECT_EQ(line.captured(1).toStdString(), grouped(sum).toStdString()) << "on page " << page + 1;
                    ++carries;
                }
            }
        }
        // Two lines for each break: three pages have four, a single page none.
        EXPECT_EQ(carries, 2 * (pages.size() - 1));
        for (qsizetype row = 0; row < invoice.lines.size(); ++row) {
            const Line& line = invoice.lines[row];
            reckoned << QStringList{QString::number(row + 1), code(line.item), QString::number(line.count),
                                    grouped(line.price), grouped(line.amount())}
                            .join(' ');
            EXPECT_TRUE(line.item >= 4 || words.contains(goods[line.item])) << qPrintable(goods[line.item]);
        }
        // Compared as one text, so a row that is missing, doubled or out of order fails too.
        EXPECT_EQ(found.join('\n').toStdString(), reckoned.join('\n').toStdString());
        const QString due = "In words (rials): " + inWords(invoice.due());
        EXPECT_TRUE(QString(words).replace("- ", "-").contains(due)) << qPrintable(words);  // a line ends at a hyphen
        EXPECT_TRUE(words.contains(grouped(invoice.due())));
    }

    void compares() override {
        const int customer = dice.below(3);
        says(QString("prints the statement of customer %1").arg(customer));
        she.chooses("Account ledger").isIn("").enters({customerCode(customer)}).presses("Ctrl+Enter");
        she.isIn("Account ledger").presses("Ctrl+P");
        // Starts from the sales booked beforehand. Each invoice adds one row, with its discount
        // taken off, and each receipt another. An invoice of 1,000 and cash of 300 for customer 1
        // give "62 rows: 1,831,060 300 1,830,760".
        qint64 debit = 0, credit = 0, rows = earlierSales;
        for (int earlier = 1; earlier <= earlierSales; ++earlier) debit += earlierSale(customer, earlier);
        for (const Invoice& invoice : std::as_const(m_invoices)) {
            if (invoice.customer != customer) continue;
            debit += invoice.due();
            ++rows;
        }
        for (const qint64 amount : m_received.value(customer)) {
            credit += amount;
            ++rows;
        }
        EXPECT_EQ(totalsOfStatement(lastFile()).toStdString(),
                  QString("%1 rows: %2 %3 %4")
                      .arg(rows)
                      .arg(grouped(debit), grouped(credit), grouped(std::abs(debit - credit)))
                      .toStdString());
        she.looks([&] { EXPECT_EQ(m_paper->last().title, "Account ledger " + customerCode(customer)); });
        she.presses("Esc").isInMainWindow();
        endsIfTheBooksDiffer();
    }

    // Each row has the balance of those before it, and each page takes over the sums of the last one.
    static QString totalsOfStatement(const QString& file) {
        // Parts 2 and 3 are debit and credit. The balance, part 5, may be absent from a line, so
        // it is read for numbered rows only.
        static const QRegularExpression sums(R"(^(.*?)\s([\d,]+)\s+([\d,]+)(\s+([\d,]+)\s+(Dr|Cr|--))?$)");
        const QStringList pages = pagesOf(file, "-layout");
        qint64 debit = 0, credit = 0, rows = 0, carries = 0;
        for (const QString& text : pages.join('\n').split('\n')) {
            const QRegularExpressionMatch line = sums.match(text);
            const auto amount = [&](int part) { return line.captured(part).remove(',').toLongLong(); };
            const QString begins = text.simplified().section(' ', 0, 0);
            if (!line.hasMatch()) continue;
            if (begins == "Total") {
                EXPECT_EQ(carries, 2 * (pages.size() - 1));
                return QString("%1 rows: ").arg(rows) + text.simplified().section(' ', 1, 3);
            }
            // Only the next number counts as a row. If row 7 were missing, the count would stop at
            // 6 and the answer would differ from the one expected.
            if (begins == QString::number(rows + 1)) {
                ++rows;
                debit += amount(2);
                credit += amount(3);
                EXPECT_EQ(amount(5), std::abs(debit - credit)) << qPrintable(text);
            } else if (begins == "Carried" || begins == "Brought") {
                ++carries;
                EXPECT_EQ(std::pair(amount(2), amount(3)), std::pair(debit, credit)) << qPrintable(text);
            }
        }
        return "no total";
    }
};

// SUITE_FILES_PAPERS and SUITE_FILES_SEED make more of it, and others.
TEST(PaperFiles, SayWhatWasTypedLast) {
    // The seed picks the paper as well: 1 % 4 takes the second, A5.
    const int seed = wanted("SUITE_FILES_SEED", 1);
    const QStringList papers{"PaperSize='A4'", "PaperSize='A5',PageWidth=148,PageHeight=210",
                             "PaperSize='A5',PageWidth=148,PageHeight=210,Orientation=1",
                             "PaperSize='Letter',PageWidth=215.9,PageHeight=279.4"};
    const QTemporaryDir folder;
    // The books are filled in a run of their own, so that the second one, in another language,
    // opens them complete from the same folder.
    Bookkeeper::works({.folder = folder.path()}, [&](Bookkeeper& she) {
        she.books("Update VOK.dbo.Objects Set " + papers[seed % papers.size()] +
                  " Where Name In ('FormChap1','ListReport')");
        she.books("Update Dictionary Set DicValue='2' Where DicName='BooksLanguage'");
        for (int item = 0; item < goods.size(); ++item)
            she.books(
                QString("Insert Into Material (MaterialCode,MaterialName,M1,ParentCode) Values ('%1',N'%2','pcs','99')")
                    .arg(code(item), goods[item]));
        for (int customer = 0; customer < 3; ++customer) {
            she.books(
                QString("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('%1','Customer %2','103')")
                    .arg(customerCode(customer))
                    .arg(customer));
            for (int earlier = 1; earlier <= earlierSales; ++earlier)
                she.books(
                    QString(
                        "Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar,Bestankar,DocNote) "
                        "Values (1405,1,'1405/01/05','%1',%2,0,'sale')")
                        .arg(customerCode(customer))
                        .arg(earlierSale(customer, earlier)));
        }
    });
    Bookkeeper::works({.folder = folder.path(), .language = 2},
                      [&](Bookkeeper& she) { PaperFiles(she, unsigned(seed)).works(wanted("SUITE_FILES_PAPERS", 6)); });
}

}  // namespace

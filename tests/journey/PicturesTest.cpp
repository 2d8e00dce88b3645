// The pictures of doc/, in the sample company of ./run --demo. tools/pictures puts them there.
#include "driver/BankSheet.h"
#include "driver/Screen.h"
#include "reports/PrintCapture.h"
#include "shell/company/Companies.h"
#include "shell/dashboard/TradePage.h"
#include "shell/window/BottomBar.h"
#include "shell/window/DayBanner.h"
#include "shell/window/MainWindow.h"
#include "sqlserver/Server.h"

#include <gtest/gtest.h>
#include <QDir>
#include <QLabel>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

namespace {

// Runs the real application through two journeys, one in an English and one in a Persian shop, and
// stores what its windows and one printed page show as PNG files under the build folder. The
// fixture's show first generates a company, then renames it, then starts the program on that
// folder with a fixed working date and hands over to the journey. Journeys go by keys, and the
// grabbing happens inside looks. The reconciliation picture needs a bank sheet that agrees with
// the generated books, so the fixture derives one from them by query.
void save(const QImage& picture, const QString& name) {
    const QDir folder(SUITE_SOURCE_DIR "/build/pictures/doc");
    folder.mkpath(".");
    EXPECT_TRUE(picture.save(folder.filePath(name + ".png")));
}

void showsWindow(Bookkeeper& she, const QString& name) {
    she.looks([&] { save(topWindow().grab().toImage(), name); });
}

// The same picture whenever it is taken.
void showsMainWindow(Bookkeeper& she) {
    she.isInMainWindow().looks([] {
        auto& window = dynamic_cast<MainWindow&>(topWindow());
        window.resize(1366, 800);
        window.bottomBar()->refresh();
        const QString today = dayBanner(QDate::currentDate());
        static const QRegularExpression time("^\\d\\d:\\d\\d$");
        // Texts that depend on the moment are overwritten: a label starting with today's banner
        // gets 15 March 2027, the same day as the working date 1405/12/24, and a label that is
        // nothing but a clock time gets 10:24. The bottom bar is refreshed before this, so the
        // replacements come last.
        for (QWidget* part : window.findChildren<QWidget*>()) {
            if (auto* figures = dynamic_cast<TradePage*>(part)) figures->refresh();
            auto* label = dynamic_cast<QLabel*>(part);
            if (label && label->text().startsWith(today)) label->setText(dayBanner({2027, 3, 15}));
            if (label && time.match(label->text()).hasMatch()) label->setText("10:24");
        }
    });
    showsWindow(she, "main-window");
}

void entersInvoice(Bookkeeper& she) {
    she.enters({"103055", "@MaterialCode"});
    for (const QStringList& row : {QStringList{"210002", "12"}, {"220004", "5"}, {"240002", "2"}, {"270001", "6"}})
        she.enters(row).enters({"@MaterialCode"});
}

class Pictures : public testing::Test {
protected:
    // ASSERT_EQ returns from here when makedata fails, so no journey runs on a half-made company.
    // The databases lie in a subfolder of the folder that is given to the Bookkeeper.
    void show(int language, const QString& shop, const std::function<void(Bookkeeper&)>& journey) {
        const QString databases = m_folder.filePath("databases");
        ASSERT_EQ(QProcess::execute(SUITE_BUILD_DIR "/bin/makedata",
                                    {"--data", databases, "--book", "20000", "--language", QString::number(language)}),
                  0);
        // The server is a temporary object and is gone at the end of this statement, before the
        // application starts on the same databases.
        sqlserver::Server(databases)
            .connect("VOKSimple")
            ->run("Update Dictionary Set DicValue=N'" + shop + "' Where DicName='CorporationName'");
        Bookkeeper::works({.folder = m_folder.path(), .language = language}, [&](Bookkeeper& she) {
            she.isInMainWindow().looks([] { workOn("1405/12/24"); });
            journey(she);
        });
    }

    // The bank has a fee that the books lack, and not yet the last payment.
    QString writesStatement(Bookkeeper& she) const {
        // The opening balance takes what lies before 1405/12/16 and the movements begin on that
        // day, so no entry counts twice.
        const QString account = "From AccLine Where SubjectCode='102002' And SanadDate";
        qint64 balance = she.books("Select Sum(Bedehkar-Bestankar) " + account + "<'1405/12/16'").value(0).toLongLong();
        QStringList moves = she.books(
            "Select SanadDate,Bestankar,Bedehkar,Case When DocNote Like '%cheque%' Then 'Cheque' When DocNote Like "
            "'Card%' Then 'Card terminal' Else 'Transfer' End " +
            account + " Between '1405/12/16' And '1405/12/17' Order By SanadDate,SanadNum,SanadOrder");
        // The last movement is overwritten, not followed by another: its entry in the books stays
        // without a partner, and so does the fee at the bank. This needs at least one movement in
        // the two days.
        moves.last() = "1405/12/17 | 150000 | 0 | Account fee";
        QStringList rows;
        for (int number = 90210; const QString& move : std::as_const(moves)) {
            const QStringList cells = move.split(" | ");
            // What the books credit is the bank's withdrawal, and what they debit its deposit. The
            // fee of 150000 thus lowers the running balance by 150000. The order by date in the
            // query keeps that balance meaningful from line to line.
            balance += cells[2].toLongLong() - cells[1].toLongLong();
            rows << QStringList{cells[0], QString::number(++number), cells[1], cells[2],
                                cells[3], QString::number(balance)}
                        .join(" | ");
        }
        // The qualifier is needed, as the method's own name hides the free function.
        return ::writesStatement(she, m_folder.path(), rows);
    }

    QTemporaryDir m_folder;
};

TEST_F(Pictures, OfAnEnglishShop) {
    show(2, "Sample shop", [this](Bookkeeper& she) {
        showsMainWindow(she);

        she.chooses("Account ledger").isIn("").enters({"103055"}).presses("Ctrl+Enter").isIn("Account ledger");
        showsWindow(she, "ledger");
        she.presses("Esc");

        entersInvoice(she.opens("Sale invoice"));
        showsWindow(she, "invoice");
        std::optional<PrintCapture> paper;
        // The capture must exist before Ctrl+P, or the page would not land in it. It is optional
        // so that it can begin in one look and end in a later one.
        she.presses("Ctrl+S").looks([&] { paper.emplace(); });
        she.presses("Ctrl+P").looks([&] {
            const QImage page = paper->last().picture(0);
            // Only the top of the page is kept, a strip twice as wide as it is high.
            save(page.copy(0, 0, page.width(), page.width() / 2), "print");
            paper.reset();
        });
        she.presses("Esc");

        const QString matching = "Match a bank statement";
        // The same two days as in writesStatement; with other dates ledger and statement would not
        // cover the same movements.
        she.chooses(matching).isIn(matching).enters({"102002", "1405/12/16", "1405/12/17"}).presses("Ctrl+Enter");
        readsStatement(she.isIn(matching), writesStatement(she), "Import from");
        showsWindow(she.isIn(matching), "reconciliation");
        she.presses("Esc").reads("are gone").presses("Y");
    });
}

TEST_F(Pictures, OfAPersianShop) {
    show(1, "فروشگاه نمونه", [](Bookkeeper& she) {
        entersInvoice(she.opens("فاکتور فروش"));
        showsWindow(she, "persian");
        she.presses("Ctrl+S Esc");
    });
}

}  // namespace

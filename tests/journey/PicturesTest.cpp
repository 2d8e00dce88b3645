// The pictures of doc/, in the sample company of ./run --demo. tools/pictures puts them there.
#include "driver/BankSheet.h"
#include "driver/Screen.h"
#include "reports/PrintCapture.h"
#include "shell/company/Companies.h"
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

class Pictures : public testing::Test {
protected:
    void shows(int language, const QString& shop, const std::function<void(Bookkeeper&)>& journey) {
        const QString databases = m_folder.filePath("databases");
        ASSERT_EQ(
            QProcess::execute(SUITE_BUILD_DIR "/bin/makedata", {"--data", databases, "--book", "20000", "--language",
                                                                QString::number(language)}),
            0);
        sqlserver::Server(databases)
            .connect("VOKSimple")
            ->run("Update Dictionary Set DicValue=N'" + shop + "' Where DicName='CorporationName'");
        Bookkeeper::works({.folder = m_folder.path(), .language = language}, [&](Bookkeeper& she) {
            she.isInMainWindow().looks([] { workOn("1405/12/24"); });
            journey(she);
        });
    }

    // The bank knows of a fee that the books lack, and not yet of the last payment.
    QString writesStatement(Bookkeeper& she) {
        const QString account = "From AccLine Where SubjectCode='102002' And SanadDate";
        qint64 balance =
            she.books("Select Sum(Bedehkar-Bestankar) " + account + "<'1405/12/16'").value(0).toLongLong();
        QStringList moves = she.books("Select SanadDate,DocNote,Bestankar,Bedehkar " + account +
                                      " Between '1405/12/16' And '1405/12/17' Order By SanadDate,SanadNum,SanadOrder");
        moves.last() = "1405/12/17 | Account fee | 150000 | 0";
        QStringList rows;
        for (int number = 90210; const QString& move : moves) {
            const QStringList cells = move.split(" | ");
            balance += cells[3].toLongLong() - cells[2].toLongLong();
            rows << QStringList{cells[0], QString::number(++number), cells[2], cells[3], cells[1], QString::number(balance)}
                        .join(" | ");
        }
        return ::writesStatement(she, m_folder.path(), rows);
    }

    QTemporaryDir m_folder;
};

// The same picture whenever it is taken.
void showsMainWindow(const QString& name) {
    auto& window = dynamic_cast<MainWindow&>(topWindow());
    window.bottomBar()->refresh();
    static const QRegularExpression time("^\\d\\d:\\d\\d$");
    const QString today = dayBanner(QDate::currentDate());
    for (QLabel* label : window.findChildren<QLabel*>()) {
        if (time.match(label->text()).hasMatch()) label->setText("10:24");
        if (label->text().startsWith(today)) label->setText(dayBanner({2027, 3, 15}));
    }
    saveScreen(name);
}

TEST_F(Pictures, OfAnEnglishShop) {
    shows(2, "Sample shop", [this](Bookkeeper& she) {
        she.chooses("Account ledger").isIn("").enters({"103055"}).presses("Ctrl+Enter").isIn("Account ledger");
        she.picture("ledger").presses("Esc").isInMainWindow().looks([] { showsMainWindow("main-window"); });

        she.opens("Sale invoice").enters({"103055", "@MaterialCode"});
        for (const QStringList& row : {QStringList{"210002", "12"}, {"220004", "5"}, {"240002", "2"}, {"270001", "6"}})
            she.enters(row).enters({"@MaterialCode"});
        she.picture("invoice").presses("Ctrl+S");
        std::optional<PrintCapture> paper;
        she.looks([&] { paper.emplace(); });
        she.presses("Ctrl+P").looks([&] {
            paper->last().picture(0).save(SUITE_SOURCE_DIR "/build/pictures/print.png");
            paper.reset();
        });
        she.presses("Esc").isInMainWindow();

        const QString matching = "Match a bank statement";
        she.chooses(matching).isIn(matching).enters({"102002", "1405/12/16", "1405/12/17"}).presses("Ctrl+Enter");
        readsStatement(she.isIn(matching), writesStatement(she), "Import from");
        she.isIn(matching).picture("reconciliation").presses("Esc").reads("are gone").presses("Y").isInMainWindow();
    });
}

TEST_F(Pictures, OfAPersianShop) {
    shows(1, "فروشگاه نمونه", [](Bookkeeper& she) {
        she.opens("فاکتور فروش").enters({"103055", "@MaterialCode"});
        for (const QStringList& row : {QStringList{"210002", "12"}, {"220004", "5"}, {"240002", "2"}, {"270001", "6"}})
            she.enters(row).enters({"@MaterialCode"});
        she.picture("persian").presses("Ctrl+S Esc").isInMainWindow();
    });
}

}  // namespace

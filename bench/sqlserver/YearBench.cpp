// Sums over the books of one year, with the indexes and views of the starter company: makedata must be built. Every
// list adds a condition on the year, which must not lead away from an index that holds all that the sum reads.
#include "support/Marks.h"

#include "sqlserver/Server.h"

#include <QProcess>
#include <QTemporaryDir>

using namespace sqlserver;

namespace {

struct Book {
    QTemporaryDir folder;
    std::optional<Server> server;
    std::unique_ptr<Connection> company;
    QString ofTheYear;

    Book() {
        const QStringList arguments{QStringLiteral("--data"), folder.path(), QStringLiteral("--book"),
                                    QString::number(scaled(1'000'000))};
        if (QProcess::execute(QStringLiteral(SUITE_BUILD_DIR "/bin/makedata"), arguments) != 0) std::abort();
        company = server.emplace(folder.path()).connect(QStringLiteral("VOKSimple"));
        ofTheYear = QStringLiteral("WHERE SanadYear=") +
                    company->select(QStringLiteral("SELECT MAX(YearNum) FROM Year")).text(0, 0);
    }
};

Book& book() {
    static Book instance;
    return instance;
}

// %1 in the statement is the place of the condition.
double seconds(const QString& statement, const QString& condition) {
    const QString text = statement.arg(condition);
    return secondsOf(1, [&] {
        if (book().company->select(text).rowCount() == 0) std::abort();
    });
}

const QString accounts =
    QStringLiteral("SELECT SubjectCode, SUM(Bedehkar), SUM(Bestankar) FROM Documents %1 GROUP BY SubjectCode");
const QString stock = QStringLiteral("SELECT MaterialCode, SUM(FCountSign) FROM FactorRow %1 GROUP BY MaterialCode");

double costOfTheYear(const QString& statement) {
    return seconds(statement, book().ofTheYear) / seconds(statement, {});
}

double slowestTrialBalance() {
    double slowest = 0;
    for (const char* view : {"Taraz0", "Taraz1", "Taraz2", "Taraz3"}) {
        const QString balance = QStringLiteral("SELECT AccCode, AccName, SUM(Bedehkar), SUM(Bestankar) FROM ") +
                                QLatin1String(view) + QStringLiteral(" %1 GROUP BY AccCode, AccName ORDER BY AccCode");
        slowest = std::max(slowest, seconds(balance, book().ofTheYear));
    }
    return slowest / seconds(accounts, {});
}

const Mark marks[] = {
    {"sums of a million lines with the year, against without", 1.5, [] { return costOfTheYear(accounts); }},
    {"stock sums with the year, against without", 1.5, [] { return costOfTheYear(stock); }},
    {"trial balance of the year, against one grouped sum", 4, slowestTrialBalance},
};

}  // namespace

/*
 * Prepares a shop and repeats chance steps in it, comparing the books after each one. The steps
 * that find a document ask the database how far away it is and then go there by keys.
 */
#include "ByChance.h"

#include <gtest/gtest.h>
#include <QDebug>
#include <QTemporaryDir>

#include <algorithm>

int wanted(const char* variable, int least) {
    // An unset variable or one that is no number reads as 0, so `least` applies.
    return std::max(qEnvironmentVariableIntValue(variable), least);
}

void worksInShop(const std::function<void(Bookkeeper&)>& opening, const std::function<void(Bookkeeper&)>& journey) {
    const QTemporaryDir folder;
    Bookkeeper::works({.folder = folder.path()}, opening);
    // The same folder again, so this session finds the books that the first one left.
    Bookkeeper::works({.folder = folder.path()}, [&](Bookkeeper& she) {
        she.isIn("نرخ امروز ارزها").presses("Ctrl+S Esc").isInMainWindow();
        journey(she);
    });
}

void WorkByChance::doesAndCompares(int times, const std::function<void()>& something) {
    for (; times > 0; --times) {
        try {
            something();
        } catch (...) {
            qWarning().noquote() << m_done;
            throw;
        }
        compares();
    }
}

void WorkByChance::endsIfTheBooksDiffer() const {
    if (testing::Test::HasFailure())
        throw std::runtime_error("the books differ behind these papers:\n" + m_done.toStdString());
}

int WorkByChance::lastNumber(int kind) {
    return she.books(QString("Select IsNull(Max(FactorNum),0) From Factor Where SType=1 And AType=%1").arg(kind))[0]
        .toInt();
}

void WorkByChance::opens(const QString& entry, int kind, int number) {
    she.opens(entry).presses("Ctrl+End");
    // Counts documents instead of subtracting numbers, which may have gaps: with 5, 6 and 9,
    // number 5 is two steps back from the last.
    const int later = she.books(QString("Select Count(*) From Factor Where SType=1 And AType=%1 And FactorNum>%2")
                                    .arg(kind)
                                    .arg(number))[0]
                          .toInt();
    for (int step = 0; step < later; ++step) she.presses("Ctrl+PgUp");
}

void WorkByChance::opensLine(const QString& entry, int kind, int number, qsizetype index) {
    opens(entry, kind, number);
    she.enters({"@MaterialCode"});
    // `index` counts from 0, so 0 stays on the line reached.
    for (; index > 0; --index) she.presses("Down");
}

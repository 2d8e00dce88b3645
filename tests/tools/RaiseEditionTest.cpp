// Changed tables and forms stop the build until tools/raise-edition has given them their next number.
#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

struct RaiseEdition : testing::Test {
    QTemporaryDir sources;

    RaiseEdition() {
        for (const char* file : {"tools/makedata/UpdateScript.cpp", "data/schema/company/1.sql", "data/company/1.rows",
                                 "data/forms/Main.form", "data/reports/List.form", "data/main/5-scripts.rows"})
            write(file, "");
        QFile::copy(SUITE_SOURCE_DIR "/tools/raise-edition", sources.filePath("tools/raise-edition"));
        write("data/edition.txt", "books 3 x\nforms 7 x\n");
        run();
    }

    void write(const char* file, const char* text) const {
        QDir(sources.path()).mkpath(QFileInfo(file).path());
        QFile written(sources.filePath(file));
        ASSERT_TRUE(written.open(QFile::WriteOnly) && written.write(text) == qint64(strlen(text)));
    }
    int run(const QStringList& arguments = {}) const {
        return QProcess::execute(sources.filePath("tools/raise-edition"), arguments);
    }
    QStringList lines() const {
        QFile list(sources.filePath("data/edition.txt"));
        EXPECT_TRUE(list.open(QFile::ReadOnly));
        return QString::fromUtf8(list.readAll()).split(u'\n').filter(QRegularExpression("^[a-z]"));
    }
    // "4 8": of the books, of the forms
    QString numbers() const {
        QStringList found;
        for (const QString& line : lines()) found += line.section(u' ', 1, 1);
        return found.join(u' ');
    }
};

}  // namespace

TEST_F(RaiseEdition, OnlyWhatChangedGetsANewNumber) {
    EXPECT_EQ(numbers(), "4 8");
    EXPECT_EQ(run({"--check"}), 0);
    for (const auto& [file, after] :
         {std::pair("data/forms/Rent.form", "4 9"), std::pair("data/main/5-scripts.rows", "4 10")}) {
        const QString before = numbers();
        write(file, "[form]");
        EXPECT_EQ(run({"--check"}), 1) << file;
        EXPECT_EQ(numbers(), before);
        for (int times = 0; times < 2; ++times) EXPECT_EQ(run(), 0);
        EXPECT_EQ(numbers(), after);
        EXPECT_EQ(run({"--check"}), 0);
    }
}

// Both have raised the number of the forms, and one that of the books.
TEST_F(RaiseEdition, TwoChangesThatWereMergedGetANumberAboveBoth) {
    const QString books = lines()[0];
    write("data/edition.txt",
          qPrintable("<<<<<<< HEAD\nforms 10 a\n=======\n" + books + "\nforms 9 b\n>>>>>>> rent\n"));
    EXPECT_EQ(run({"--check"}), 1);
    run();
    EXPECT_EQ(numbers(), "4 11");
}

// One side had merged the other before, so the sum is still its own. Whoever took the other's forms hears of these.
TEST_F(RaiseEdition, AMergeThatLeavesOneSideAsItWasGetsANumberAboveBoth) {
    const QString books = lines()[0], forms = lines()[1];
    write("data/edition.txt", qPrintable(books + "\n#\nforms 8 a\n" + forms + '\n'));
    run();
    EXPECT_EQ(numbers(), "4 9");
}

TEST_F(RaiseEdition, NumbersNeverBeginAnewWhereTheirListIsGone) {
    QFile::remove(sources.filePath("data/edition.txt"));
    EXPECT_NE(run(), 0);
    EXPECT_FALSE(QFile::exists(sources.filePath("data/edition.txt")));
}

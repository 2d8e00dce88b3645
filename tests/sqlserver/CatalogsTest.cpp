// Databases as files: attaching, copying, moving, and how many are open at once.
#include "support/QtPrinters.h"

#include "sqlserver/engine/Engine.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <QThread>

using namespace sqlserver;

namespace {

// Shared by the engines of these tests. What they wrote must still be in the files once an engine
// has been destroyed, as reopen() relies on that.
const Settings fast{.durable = false};

class CatalogsTest : public testing::Test {
protected:
    // schemaOf() is called for its effect, as its result is dropped here. The statements after it
    // address the new catalog by its plain name.
    void create(const QString& name, int value) {
        engine->createCatalog(name);
        engine->schemaOf(name);
        engine->execute(QStringLiteral("CREATE TABLE %1.T(n int)").arg(name));
        engine->execute(QStringLiteral("INSERT INTO %1.T VALUES(%2)").arg(name).arg(value));
    }
    // Sums the column, so an added or lost row shows in the result. It throws when the catalog is
    // detached or offline, which several tests use as their proof.
    QString value(const QString& name) {
        return engine->prepare(QStringLiteral("SELECT sum(n) FROM %1.T").arg(engine->schemaOf(name)))
            .readAll()
            .text(0, 0);
    }
    void reopen() {
        // The old engine has to go first. Assigning straight away would build the new one while
        // the old still held the files.
        engine.reset();
        engine = std::make_unique<Engine>(folder.path(), fast);
    }
    bool hasFile(const char* name) const { return QFile::exists(folder.filePath(QString::fromLatin1(name))); }

    // Declared before the engine, so that the engine is destroyed first and has closed its files
    // when the folder is deleted.
    QTemporaryDir folder;
    std::unique_ptr<Engine> engine = std::make_unique<Engine>(folder.path(), fast);
    const QString a = QStringLiteral("A");
    const QString b = QStringLiteral("B");
};

}  // namespace

TEST_F(CatalogsTest, MoreThanTenTakeTurns) {
    for (int i = 0; i < 13; ++i) create(QStringLiteral("C%1").arg(i), i);
    // The small c finds the catalogs created with a capital. The second round proves that those
    // closed in favour of others come back with their content.
    for (int round = 0; round < 2; ++round)
        for (int i = 0; i < 13; ++i) EXPECT_EQ(value(QStringLiteral("c%1").arg(i)), QString::number(i));
    for (int round = 0; round < 2; ++round) {  // each transaction has room for further ones, but nobody leaves it
        engine->begin();
        // A transaction takes three catalogs here and refuses the fourth. The first round reads C0
        // to C2 and fails on C3. The second begins with that same C3, so the rollback must have
        // made room again.
        const int first = 3 * round, last = first + 3;
        for (int i = first; i < last; ++i) EXPECT_EQ(value(QStringLiteral("C%1").arg(i)), QString::number(i));
        EXPECT_THROW(value(QStringLiteral("C%1").arg(last)), Error);
        engine->rollback();
    }
    EXPECT_NO_THROW(engine->shrink(QStringLiteral("C0")));
    EXPECT_EQ(value(QStringLiteral("C0")), QStringLiteral("0"));
}

TEST_F(CatalogsTest, ABackupIsRestoredUnderAnotherName) {
    create(a, 1);
    // The path is resolved before use: the backup lands as a.bak in the data folder, under which
    // name it is restored below.
    engine->backup(a, QStringLiteral("saved/../a.bak"));
    engine->execute(QStringLiteral("INSERT INTO A.T VALUES(5)"));
    // The files inside the backup still carry A's logical names, so each is mapped to a new place.
    // The years folder doesn't exist yet and is made by the restore.
    engine->restore(b, QStringLiteral("a.bak"),
                    {{QStringLiteral("A_data"), QStringLiteral("years/B_data.mdf")},
                     {QStringLiteral("A_log"), QStringLiteral("years/B_log.ldf")}});
    EXPECT_EQ(value(b), QStringLiteral("1"));
    EXPECT_EQ(value(a), QStringLiteral("6"));
    // Restored over itself, A loses the row with 5 that was added after the backup: its sum goes
    // from 6 back to 1.
    engine->restore(a, QStringLiteral("a.bak"), {});
    EXPECT_EQ(value(a), QStringLiteral("1"));
    reopen();
    EXPECT_EQ(value(b), QStringLiteral("1"));
    EXPECT_TRUE(hasFile("years/B_log.ldf"));
}

// Neither a name nor a path in a statement may cost another database its file.
TEST_F(CatalogsTest, FilesOfOthersAreNotOverwritten) {
    create(a, 1);
    create(b, 2);
    engine->backup(a, QStringLiteral("a.bak"));
    // B's file is refused as a target for a backup, and below for a restore, as is the engine's
    // own list.
    EXPECT_THROW(engine->backup(a, QStringLiteral("B_data.mdf")), Error);
    EXPECT_THROW(
        engine->restore(a, QStringLiteral("a.bak"), {{QStringLiteral("A_data"), QStringLiteral("B_data.mdf")}}), Error);
    EXPECT_THROW(engine->backup(a, QStringLiteral("master_data.mdf")), Error);
    // A catalog's name becomes part of a file name, so one with a path in it would leave the
    // folder.
    EXPECT_THROW(engine->createCatalog(QStringLiteral("../c")), Error);
    EXPECT_THROW(engine->createCatalog(QStringLiteral("Main")), Error);
    EXPECT_EQ(value(a), QStringLiteral("1"));
    EXPECT_EQ(value(b), QStringLiteral("2"));
}

TEST_F(CatalogsTest, ADamagedBackupChangesNothing) {
    create(a, 1);
    QFile file(folder.filePath(QStringLiteral("bad.bak")));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(QByteArray(5000, 'x'));
    file.close();
    // Written out instead of EXPECT_THROW because the message is checked too: it has to name the
    // file that is bad.
    try {
        engine->restore(a, QStringLiteral("bad.bak"), {});
        FAIL() << "restored from rubbish";
    } catch (const Error& error) {
        EXPECT_TRUE(error.message().contains(u"bad.bak")) << error.message().toStdString();
    }
    // The same file under a name not yet in use: the failure must not leave a half-made B in the
    // list.
    EXPECT_THROW(engine->restore(b, QStringLiteral("bad.bak"), {}), Error);
    EXPECT_EQ(value(a), QStringLiteral("1"));
    EXPECT_FALSE(engine->hasCatalog(b));
}

TEST_F(CatalogsTest, DetachedFilesComeBackUnderAnyName) {
    create(a, 1);
    engine->detach(a);
    EXPECT_FALSE(engine->hasCatalog(a));
    EXPECT_THROW(value(a), Error);
    EXPECT_THROW(engine->createCatalog(a), Error);  // its file is still there
    // The file keeps its name whatever the catalog is called. After becoming B and then C it is
    // still A_data.mdf, and dropping C deletes that file, which makes the name A free again.
    engine->attachFile(b, QStringLiteral("A_data.mdf"));
    EXPECT_EQ(value(b), QStringLiteral("1"));
    engine->renameCatalog(b, QStringLiteral("C"));
    reopen();
    EXPECT_EQ(value(QStringLiteral("C")), QStringLiteral("1"));
    engine->setOnline(QStringLiteral("C"), false);
    EXPECT_THROW(value(QStringLiteral("C")), Error);
    engine->setOnline(QStringLiteral("C"), true);
    engine->shrink(QStringLiteral("C"));
    engine->dropCatalog(QStringLiteral("C"));
    EXPECT_FALSE(hasFile("A_data.mdf"));
    create(a, 2);
    EXPECT_EQ(value(a), QStringLiteral("2"));
}

// A folder that was copied without its list, and one that moved with it.
TEST_F(CatalogsTest, AFolderCanMove) {
    create(a, 1);
    // Closes the files first, so that the copy is complete.
    engine.reset();
    const QString moved = folder.filePath(QStringLiteral("moved"));
    QDir().mkpath(moved);
    QFile::copy(folder.filePath(QStringLiteral("A_data.mdf")), moved + QStringLiteral("/A_data.mdf"));
    engine = std::make_unique<Engine>(moved, fast);
    EXPECT_EQ(value(a), QStringLiteral("1"));
    engine.reset();
    QDir().rename(moved, folder.filePath(QStringLiteral("again")));
    // This time the list came along, written when the folder had another name. Paths remembered
    // from then must not keep A from being found.
    engine = std::make_unique<Engine>(folder.filePath(QStringLiteral("again")), fast);
    EXPECT_EQ(value(a), QStringLiteral("1"));
}

// Two programs on one folder: what one drops or makes anew, the other lets go of.
TEST_F(CatalogsTest, OtherProgramsNoticeChanges) {
    create(a, 1);
    Engine other(folder.path(), fast);
    const auto otherValue = [&] {
        return other.prepare(QStringLiteral("SELECT sum(n) FROM %1.T").arg(other.schemaOf(a))).readAll().text(0, 0);
    };
    EXPECT_EQ(otherValue(), QStringLiteral("1"));
    engine->dropCatalog(a);
    create(a, 2);
    // Nobody tells the other engine of the change. It finds out by itself, and the pause allows
    // for the time in which it may still go by what it knew.
    QThread::msleep(150);
    EXPECT_EQ(otherValue(), QStringLiteral("2"));
    const qint64 generation = other.schemaGeneration();
    // Asked before the table exists on purpose: an answer of "no such table" that was remembered
    // has to be forgotten too.
    EXPECT_EQ(other.table(a, u"New"), nullptr);
    engine->execute(QStringLiteral("CREATE TABLE A.New(n int)"));
    QThread::msleep(150);
    EXPECT_GT(other.schemaGeneration(), generation);
    EXPECT_NE(other.table(a, u"New"), nullptr);
}

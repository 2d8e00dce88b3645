// Which window opens a definition: by its type, also on another catalog.
#include "forms/FormRegistry.h"
#include "shell/Dispatcher.h"
#include "support/OpenCompany.h"
#include "toolkit/values/Texts.h"

#include <QCoreApplication>

#include <gtest/gtest.h>

namespace {

// Stands in for each registered window and writes down how it was opened. The first option steers
// it: "stay" leaves it visible, "fail" throws, and anything else leaves it hidden, as a window
// that is already done.
class RecordingForm : public FormWindow {
public:
    explicit RecordingForm(QStringList& opened) : m_opened(opened) {}
    QString showForm(int objectId, const QString& option1, const QString& option2) override {
        // The catalog is read during the call, so it shows where the dispatcher had switched to.
        // It stands last so that tests can look at the end of the entry, and it is noted before a
        // possible throw.
        m_opened << QStringLiteral("%1|%2|%3|%4").arg(objectId).arg(option1, option2, DmHesab().connection().catalog());
        setVisible(option1 == QLatin1String("stay"));
        if (option1 == QLatin1String("fail")) throw sqlserver::Error(sqlserver::ErrorKind::Raised, option1);
        return QStringLiteral("result");
    }

private:
    QStringList& m_opened;
};

// Registers the same recording form under four names. Members are destroyed in reverse order, so
// the dispatcher goes before the registry it refers to, and the company goes last.
class DispatcherTest : public testing::Test {
protected:
    DispatcherTest() : dispatcher(registry) {
        dispatcher.notice = [this](const QString& text) { notices << text; };
        for (const char* name : {"FrmGetMaster", "FrmGetMaster1", "FrmShowData1", "FrmSanad"}) {
            // The list keeps only a QPointer, which turns null when the window is deleted. That is
            // how tests see the end of a window they do not own.
            registry.add(QString::fromLatin1(name),
                         [this] { return windows.emplace_back(new RecordingForm(opened)).data(); });
        }
    }

    // The identity column takes a chosen ObjectID only while IDENTITY_INSERT is on. It is switched
    // off again because SQL Server allows it for one table at a time in a session.
    void define(int id, int model, int type, const char* name) {
        mainQuery().RunSQL(
            sql("SET IDENTITY_INSERT Objects ON Insert Into Objects(ObjectID,Model,[Type],Name) "
                "Values(%n,%n,%n,%s) SET IDENTITY_INSERT Objects OFF",
                id, model, type, name));
    }

    OpenCompany company;
    QStringList opened, notices;
    std::vector<QPointer<RecordingForm>> windows;
    FormRegistry registry;
    Dispatcher dispatcher;
};

}  // namespace

TEST_F(DispatcherTest, EachOpeningHasItsOwnWindowWhichGoesWhenItCloses) {
    const QString invoice = QStringLiteral("SaleInvoice");
    EXPECT_EQ(dispatcher.open(invoice, QStringLiteral("stay"), {}), QStringLiteral("result"));
    dispatcher.open(invoice, {}, {});
    ASSERT_EQ(windows.size(), 2u);
    EXPECT_TRUE(windows[1].isNull());
    ASSERT_FALSE(windows[0].isNull());
    windows[0]->close();
    // Closing only posts the deletion, and no event loop runs here to carry it out.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_TRUE(windows[0].isNull());
}

TEST_F(DispatcherTest, SaysWhatItCannotOpen) {
    define(990001, 1, 11, "O'Brien");
    EXPECT_EQ(dispatcher.open(QStringLiteral("nobody's form"), {}, {}), QString());
    EXPECT_EQ(dispatcher.open(QStringLiteral("O'Brien"), {}, {}), QStringLiteral("result"));
    // One notice after two openings: the unknown name gave it, and the name with an apostrophe was
    // found.
    ASSERT_EQ(notices.size(), 1);
    EXPECT_TRUE(notices[0].endsWith(QStringLiteral("nobody's form")));
    define(990002, 1, 5, "Nothing");  // no window has this name
    EXPECT_EQ(dispatcher.open(QStringLiteral("Nothing"), {}, {}), QString());
    EXPECT_EQ(notices.size(), 1);
}

TEST_F(DispatcherTest, ComesBackFromAnotherCatalogAlsoAfterAnError) {
    // The option "***7" used below leads to this catalog, so it must exist first.
    DmLocal().server().connect()->run(QStringLiteral("CREATE DATABASE VOKSimple7"));
    dispatcher.open(QStringLiteral("SaleInvoice"), {}, QStringLiteral("***7"));
    EXPECT_TRUE(opened.last().endsWith(QStringLiteral("VOKSimple7")));
    EXPECT_EQ(DmHesab().connection().catalog(), QStringLiteral("VOKSimple"));
    // The form throws while the other catalog is in use, so the way back must also work when
    // open() is left by an exception.
    EXPECT_THROW(dispatcher.open(QStringLiteral("SaleInvoice"), QStringLiteral("fail"), QStringLiteral("***7")),
                 sqlserver::Error);
    EXPECT_EQ(DmHesab().connection().catalog(), QStringLiteral("VOKSimple"));
}

// The designers show the help in the user's language.
#include <gtest/gtest.h>
#include <QDir>
#include <QFile>
#include <QRegularExpression>

namespace {

QString textOf(const QString& path) {
    QFile page(path);
    return page.open(QIODevice::ReadOnly) ? QString::fromUtf8(page.readAll()) : QString();
}

// Short as they may be, they name no column, command or code that the English page has given up.
TEST(HelpPages, TranslationsNameWhatTheEnglishPagesName) {
    static const QRegularExpression code(QStringLiteral("`([ -_a-z]+)`"));  // with words of a language it is an example
    for (const char* language : {"fa", "ar"}) {
        const QDir pages(QStringLiteral(SUITE_SOURCE_DIR "/doc/") + language);
        ASSERT_FALSE(pages.entryList({"*.md"}).isEmpty());
        for (const QString& name : pages.entryList({"*.md"})) {
            const QString english = textOf(SUITE_SOURCE_DIR "/doc/" + name);
            for (const auto& found : code.globalMatch(textOf(pages.filePath(name))))
                EXPECT_TRUE(english.contains(found.captured())) << qPrintable(name + found.captured());
        }
    }
}

}  // namespace

// The program's own help holds three languages one below the other; each reader is led to his.
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"

#include <gtest/gtest.h>
#include <QTextBlock>
#include <QTextBrowser>

namespace {

// Opens the help with F1 in three languages and follows its links. A Reader holds the language
// number, the title of the window and two link texts, which must also be the headings of the pages
// they lead to. Going to the ways, the news and the ways again shows that the second page leads
// back.
struct Reader {
    int language;
    const char *help, *ways, *news;
};

class Help : public testing::TestWithParam<Reader> {};

TEST_P(Help, AnswersHowDoIFromEachOfItsPages) {
    const auto [language, help, ways, news] = GetParam();
    Bookkeeper::works({.language = language}, [&](Bookkeeper& she) {
        const auto reads = [&](const QString& heading) {
            she.looks([&] {
                const auto* text = topWindow().findChild<QTextBrowser*>();
                // The point lies 8 pixels below the upper edge, so this is the paragraph the
                // reader sees on top after the jump. Right-to-left marks are removed because the
                // expected headings have none.
                const QTextBlock top = text->cursorForPosition({text->width() / 2, 8}).block();
                EXPECT_EQ(top.text().remove(QChar(0x200F)).toStdString(), heading.toStdString());
            });
        };
        she.isInMainWindow().presses("F1").isIn(help).clicks(ways);
        reads(ways);
        she.clicks(news);
        reads(news);
        she.clicks(ways);
        reads(ways);
        she.presses("Esc").isInMainWindow();
    });
}

INSTANTIATE_TEST_SUITE_P(
    In, Help,
    testing::Values(Reader{1, "راهنما", "چگونه …", "تازه‌ها"}, Reader{2, "Help", "How do I …", "What is new"},
                    Reader{3, "مساعدة", "كيف …", "الجديد"}),
    [](const auto& reader) {
        // GoogleTest takes only letters, digits and underscores in such a name, so the titles
        // themselves wouldn't do.
        return std::string(reader.param.language == 1 ? "Persian" : reader.param.language == 2 ? "English" : "Arabic");
    });

}  // namespace

/*
 * Turns rich and plain notes into HTML and reads the letters back through Qt, so that text is
 * compared apart from its markup.
 */
#include "toolkit/values/RichNotes.h"

#include <QTextDocumentFragment>

#include <gtest/gtest.h>

namespace {

QString lettersOf(const QString& notes) {
    return QTextDocumentFragment::fromHtml(notesToHtml(notes)).toPlainText();
}

}  // namespace

TEST(RichNotes, ReadsLettersAndLooksOfRichText) {
    const QString rtf = QStringLiteral(
        "{\\rtf1\\ansi\\ansicpg1256{\\fonttbl{\\f0 Tahoma;}}{\\colortbl;\\red255\\green0\\blue0;}"
        "\\pard\\qr\\b\\fs24\\'d3\\'e1\\'c7\\'e3\\b0  \\cf1\\u1583?\\u1606?\\u1740?\\u1575?\\par second}");
    EXPECT_EQ(lettersOf(rtf), QStringLiteral("سلام دنیا\nsecond"));
    const QString html = notesToHtml(rtf);
    EXPECT_TRUE(html.contains(QStringLiteral("font-weight:600")));
    EXPECT_TRUE(html.contains(QStringLiteral("color:rgb(255,0,0)")));
}

TEST(RichNotes, KeepsPlainTextAndDamagedRichText) {
    // Unescaped, the "<" could be taken for a tag.
    EXPECT_EQ(lettersOf(QStringLiteral("a < b\nc")), QStringLiteral("a < b\nc"));
    EXPECT_EQ(notesToHtml(QStringLiteral("  \n ")), QString());
    EXPECT_EQ(lettersOf(QStringLiteral("{\\rtf1 cut \\'")), QStringLiteral("cut "));
    EXPECT_NO_THROW(notesToHtml(QStringLiteral("{\\rtf1}}}}\\u")));
}

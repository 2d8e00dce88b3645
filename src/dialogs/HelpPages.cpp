/*
 * Loads Markdown pages from the program's resources and fits them to the reading direction of the
 * session. showHelpPage() reads the page in the session's language, lets readable() change the
 * Markdown text, and hands it to the browser's document. Only then can dressBlocks() and
 * dressTables() work, since they change the formats of the finished document. The table
 * pagesOfWindows serves twice: it finds the page of a definition and decides which links stay
 * links.
 */
#include "dialogs/HelpPages.h"

#include "session/Direction.h"

#include <QFile>
#include <QRegularExpression>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextList>
#include <QTextTable>

static void initHelpPages() {
    // Q_INIT_RESOURCE can't be used inside a namespace, so this function stands before the unnamed
    // one. Resources in a static library need such a call to be registered.
    Q_INIT_RESOURCE(help);
}

namespace {

const QHash<QString, QString> pagesOfWindows{{"FormWizard", "form-data.md"},
                                             {"ReportWizard", "names-and-scripts.md"},
                                             {"FrmReference", "names-and-scripts.md"},
                                             {"Users", "rights.md"}};

QString pageText(const QString& page) {
    initHelpPages();
    // The phrase gives the folder of the language, as in ":/help/en/rights.md". A page that can't
    // be opened gives an empty text, which showHelpPage() answers with false.
    QFile file(QStringLiteral(":/help/%1/%2").arg(Phrase{u"fa", u"en", u"ar"}.text(), page));
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

// Tables put their first column on the left, whatever the language.
QString mirroredTables(const QString& text) {
    QStringList lines = text.split(u'\n');
    for (QString& line : lines) {
        if (!line.startsWith(u'|')) continue;
        // Takes off the outer bars and turns the cells round: "|a|b|" becomes "|b|a|". The row
        // must therefore end with a bar as well. The line of dashes below the head is turned too
        // and stays with its columns.
        QStringList cells = line.sliced(1).chopped(1).split(u'|');
        std::ranges::reverse(cells);
        line = u'|' + cells.join(u'|') + u'|';
    }
    return lines.join(u'\n');
}

// Names and scripts keep their order among Persian words, and links to what isn't carried along are plain words.
QString readable(QString text) {
    static const QRegularExpression code(QStringLiteral("`([^`\n]+)`")),
        link(QStringLiteral(R"(\[([^\]\n]+)\]\(([^)\n]+)\))"));
    QString result;
    qsizetype copied = 0;
    for (const auto& found : link.globalMatch(text)) {
        result += text.mid(copied, found.capturedStart() - copied);
        // Only the exact name of a page in pagesOfWindows keeps its link: "[Rights](rights.md)"
        // stays, while "[Other](other.md)" becomes "Other".
        result += pagesOfWindows.values().contains(found.captured(2)) ? found.captured() : found.captured(1);
        copied = found.capturedEnd();
    }
    result += text.mid(copied);
    // Inline code gets a left-to-right isolate within its backticks, and tables are mirrored, only
    // for languages read from the right.
    return readsFromLeft() ? result : mirroredTables(result.replace(code, QStringLiteral("`\u2066\\1\u2069`")));
}

void dressTables(const QTextFrame& frame) {
    // Goes through the direct children of the frame; a table inside another one isn't reached.
    for (QTextFrame* child : frame.childFrames()) {
        auto* table = qobject_cast<QTextTable*>(child);
        if (!table) continue;
        QTextTableFormat format = table->format();
        format.setAlignment(readsFromLeft() ? Qt::AlignLeft : Qt::AlignRight);
        format.setBorder(0);
        format.setCellPadding(4);
        table->setFormat(format);
    }
}

// Qt draws the number of an entry from the left in every language.
void putDotBehindNumbers(QTextList& list) {
    QTextListFormat format = list.format();
    // With the dot as prefix, entry 1 is drawn as ".1", so a reader coming from the right meets
    // the number first and then the dot.
    format.setNumberPrefix(QStringLiteral("."));
    format.setNumberSuffix(QStringLiteral(""));
    list.setFormat(format);
}

// Scripts are read from the left in every language.
void dressBlocks(QTextDocument& document) {
    QTextCursor cursor(&document);
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        cursor.setPosition(block.position());
        // setMarkdown() gives this property to blocks of code.
        const bool isScript = block.blockFormat().hasProperty(QTextFormat::BlockCodeLanguage);
        QTextBlockFormat format;
        format.setLayoutDirection(isScript ? Qt::LeftToRight : sessionDirection());
        // Merging changes the direction alone and leaves the block's other formats, such as
        // indents, as they are.
        cursor.mergeBlockFormat(format);
        if (block.textList() && !readsFromLeft()) putDotBehindNumbers(*block.textList());
    }
}

}  // namespace

// Not in the general help itself: that is a text of the forms, and as old as they are.
const QList<HelpTopic>& helpTopics() {
    static const QList<HelpTopic> topics{
        {{u"رایانه از دست رفته؟", u"Computer lost?", u"فقدت الحاسوب؟"}, "lost-computer.md"},
        {{u"تازه‌ها", u"What is new", u"الجديد"}, "news.md"}};
    return topics;
}

QString helpPageOf(const QString& definition) {
    return pagesOfWindows.value(definition);
}

bool showHelpPage(QTextBrowser& browser, const QString& page) {
    const QString text = pageText(page);
    // Leaves the browser untouched, so a caller can show something else instead.
    if (text.isEmpty()) return false;
    browser.document()->setMarkdown(readable(text));
    dressBlocks(*browser.document());
    dressTables(*browser.document()->rootFrame());
    browser.moveCursor(QTextCursor::Start);
    return true;
}

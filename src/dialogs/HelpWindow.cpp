/*
 * Shows the notes and help texts stored with the program's objects, with a clip where there is
 * one, and lets the user choose a colour style. Both ShowHelp() overloads and showSentence() end
 * in ShowHelp(int), which decides whether there is anything to show, fills the text and calls
 * open(). That runs the window until it is closed, and the finished signal then has saveChoices()
 * write what was ticked. helpSentences() splits the general help into sentences, and
 * showSentence() opens that help at a given one.
 */
#include "dialogs/HelpWindow.h"

#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "dialogs/HelpPages.h"
#include "session/Direction.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/RichNotes.h"
#include "toolkit/values/Texts.h"

#include <QCheckBox>
#include <QDesktopServices>
#include <QFileInfo>
#include <QLabel>
#include <QMimeData>
#include <QPainter>
#include <QPushButton>
#include <QRegularExpression>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextDocumentFragment>
#include <QUrl>
#include <QVBoxLayout>

namespace {

constexpr int titleHeight = 44;
constexpr QSize usualSize(640, 480), pageSize(960, 680);
const QString generalHelp = QStringLiteral("Help");  // the definition that holds the program's own

constexpr Phrase noteTitle{u"یادداشت", u"Note", u"ملاحظة"}, helpTitle{u"راهنماي استفاده", u"Help", u"دليل الاستخدام"},
    hideNext{u"اين پنجره ديگر نمايش داده نشود", u"Don't show this again", u"لا تظهر هذه النافذة مرة أخرى"},
    film{u"فيلم", u"Film", u"فيلم"}, howDoI{u"چگونه …", u"How do I …", u"كيف …"},
    colours{u"رنگ دلخواه شما کدامست ؟", u"Which colour do you like?", u"ما هو لونك المفضل؟"},
    colourChosen{u"رنگ دلخواه انتخاب گردید ، مجددا وارد شوید", u"Colour chosen; it shows at the next start",
                 u"تم اختيار اللون، يظهر عند الدخول التالي"};

struct StyleChoice {
    int style;
    Phrase name;
};
constexpr StyleChoice styleChoices[] = {
    // the last ticked one wins, so the order counts
    {5, {u"زرد", u"Yellow", u"أصفر"}},       {4, {u"سبز", u"Green", u"أخضر"}},  {2, {u"آبی", u"Blue", u"أزرق"}},
    {3, {u"قرمز", u"Red", u"أحمر"}},         {6, {u"صورتی", u"Pink", u"وردي"}}, {1, {u"خاکستری", u"Gray", u"رمادي"}},
    {7, {u"نارنجی", u"Orange", u"برتقالي"}},
};

// Gives the full path of a clip, or "" if no name is stored or the file isn't there. An answer
// that is empty or merely the placeholder's own name counts as undefined, and the folder "Video"
// is taken instead.
QString clipPath(const QString& name) {
    if (name.isEmpty()) return {};
    const QString folder = ResolvePlaceholder(QStringLiteral("[FormVideo]")).trimmed();
    const bool defined = !folder.isEmpty() && folder != QLatin1String("FormVideo");
    const QString path = mappedPath((defined ? folder : QStringLiteral("Video")) + QLatin1Char('\\') + name);
    return QFileInfo::exists(path) ? path : QString();
}

// The colour is the company's: it takes the right that its option does.
bool mayChooseColour() {
    const auto options = definition(QStringLiteral("Options"));
    return options && DmLocal().GetUserAccess(options->ObjectId).CanEdit;
}

QIcon swatch(int style) {
    // At a pixel ratio of 2, the 28 pixels are 14 units wide. The circle takes units 1 to 13,
    // which leaves one on each side for its smooth edge.
    QPixmap picture(28, 28);
    picture.setDevicePixelRatio(2);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(formStyleLook(style).selectedRow);
    painter.setPen(theme().edge);
    painter.drawEllipse(1, 1, 12, 12);
    return picture;
}

// A script that is copied leaves the marks behind that keep it in order among Persian words: no command has them.
class HelpText : public QTextBrowser {
public:
    using QTextBrowser::QTextBrowser;

protected:
    QMimeData* createMimeDataFromSelection() const override {
        auto* copied = new QMimeData;
        // Only plain text is copied, without fonts or colours. The two characters are the opening
        // and closing isolates that help pages have round inline code.
        copied->setText(textCursor().selection().toPlainText().remove(QChar(0x2066)).remove(QChar(0x2069)));
        return copied;
    }
};

}  // namespace

HelpWindow::HelpWindow(QWidget* parent)
    : QDialog(parent),
      m_text(new HelpText(this)),
      m_hideNext(new QCheckBox(hideNext, this)),
      m_film(new QPushButton(film, this)),
      m_ways(new QPushButton(howDoI, this)),
      m_colours(new QWidget(this)) {
    setLayoutDirection(sessionDirection());
    resize(usualSize);
    m_text->setFrameShape(QFrame::NoFrame);
    // The browser must not follow links itself; the handler below tells three kinds apart.
    m_text->setOpenLinks(false);
    connect(m_text, &QTextBrowser::anchorClicked, this, [this](const QUrl& link) {
        // A link such as "#how-2" has only a fragment and scrolls within the text. A path is tried
        // as a help page first, and what isn't one goes to the desktop.
        if (link.isRelative() && link.path().isEmpty()) return m_text->scrollToAnchor(link.fragment());
        if (!showHelpPage(*m_text, link.path())) QDesktopServices::openUrl(link);
    });
    auto* close = new QPushButton(DialogFrame::closeCaption, this);
    setFirstAction(close);
    setKeyName(close, QStringLiteral("Esc"));
    connect(close, &QPushButton::clicked, this, &QDialog::accept);
    setTabOrder(close, m_film);
    setTabOrder(m_film, m_ways);
    connect(m_ways, &QPushButton::clicked, this, [this] { showNotes(QStringLiteral("how")); });
    for (const HelpTopic& topic : helpTopics()) {
        m_topics << new QPushButton(topic.title, this);
        connect(m_topics.last(), &QPushButton::clicked, this,
                [this, page = topic.page] { showHelpPage(*m_text, page); });
    }
    connect(m_film, &QPushButton::clicked, this, [this] { QDesktopServices::openUrl(QUrl::fromLocalFile(m_clip)); });

    auto* styles = new QHBoxLayout(m_colours);
    styles->setContentsMargins({});
    styles->addWidget(new QLabel(colours, this));
    for (const StyleChoice& choice : styleChoices) {
        auto* button = new QPushButton(swatch(choice.style), choice.name, this);
        button->setCheckable(true);
        button->setFlat(true);
        // Without this, Enter on a focused colour would tick it instead of pressing the window's
        // default button.
        button->setAutoDefault(false);
        m_styles.append(button);
        styles->addWidget(button);
    }
    styles->addStretch();
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(close);
    buttons->addWidget(m_film);
    buttons->addWidget(m_ways);
    for (QPushButton* topic : m_topics) buttons->addWidget(topic);
    buttons->addStretch();
    buttons->addWidget(m_hideNext);
    auto* all = new QVBoxLayout(this);
    // The upper margin of 44 + 8 = 52 keeps the contents clear of the strip that paintEvent()
    // draws.
    all->setContentsMargins(16, titleHeight + 8, 16, 12);
    all->addWidget(m_text, 1);
    all->addWidget(m_colours);
    all->addLayout(buttons);
    // The signal comes however the window is closed, so ticks count after Esc as well.
    connect(this, &QDialog::finished, this, [this] { saveChoices(); });
}

void HelpWindow::ShowHelp(const QString& objectName, bool firstNote) {
    const QString id = mainQuery().ExecSQLScaler(sql("Select ObjectID From Objects Where Name=%u", objectName),
                                                 QStringLiteral("ObjectID"));
    // An unknown name shows nothing.
    if (!id.isEmpty()) ShowHelp(id.toInt(), firstNote);
}

// Serves two purposes. With firstNote it shows an object's note, unless the user has cancelled it;
// otherwise it shows the help that was asked for. Each return before open() means that no window
// appears.
void HelpWindow::ShowHelp(int objectId, bool firstNote) {
    TZyQuery row = mainQuery();
    if (row.ExecSQL(sql("Select Name,Notes,AudioVideoNote,AudioVideoHelp,CancelNotes From Objects Where "
                        "ObjectID=%n",
                        objectId)) == 0) {
        return;
    }
    const bool isGeneral = sameName(row.text(u"Name"), generalHelp);
    m_notes = notesToHtml(row.text(u"Notes"));
    const QString clip = row.text(firstNote ? u"AudioVideoNote" : u"AudioVideoHelp").trimmed();
    const bool cancelled = row.boolean(u"CancelNotes");
    // A note without words is never shown. Help without words is shown if it has a clip.
    if (firstNote && (m_notes.isEmpty() || cancelled)) return;
    // In language 3 a note appears only if a clip is stored for it.
    if (firstNote && clip.isEmpty() && session().CurrentLanguageId == 3) return;
    // The object's own notes come before a help page; the page is looked up only when help is
    // wanted and there are no notes.
    const QString page = firstNote || !m_notes.isEmpty() ? QString() : helpPageOf(row.text(u"Name"));
    if (!firstNote && m_notes.isEmpty() && clip.isEmpty() && page.isEmpty()) {
        // The test for the general help ends the recursion: without it, a general help that is
        // empty would call itself for ever.
        if (!isGeneral) ShowHelp(generalHelp, false);  // the program's own help is better than a dead key
        return;
    }

    // 0 marks a window that was opened as help, so saveChoices() can't cancel a note from it.
    m_noteObjectId = firstNote ? objectId : 0;
    m_hideNext->setVisible(firstNote);
    m_hideNext->setText(messageTextOr(111, hideNext));
    // The button leads to an anchor such as "how-1", so it is offered only if the text has anchors
    // of that kind.
    m_ways->setVisible(isGeneral && m_notes.contains(QLatin1String("name=\"how-")));  // older texts have no such part
    for (QPushButton* topic : m_topics) topic->setVisible(isGeneral);
    if (isGeneral || !page.isEmpty()) resize(pageSize);
    // Without a page name showHelpPage() returns false, and the notes are shown from the part for
    // the session's language.
    if (!showHelpPage(*m_text, page)) showNotes(QStringLiteral("language"));
    open(firstNote ? messageTextOr(8, noteTitle) : messageTextOr(7, helpTitle), clipPath(clip), firstNote);
}

void HelpWindow::showSentence(const QString& sentence) {
    // Only kept here; showNotes() looks for it once the text is loaded.
    m_sought = sentence;
    ShowHelp(generalHelp, false);
}

// The program's own help has each part once for each language.
void HelpWindow::showNotes(const QString& part) {
    // Loading the text anew also removes the mark of an earlier search.
    m_text->setHtml(m_notes);
    // exchange() empties m_sought, so the sentence is looked for once and a later press of the
    // button for "how" scrolls to its part again. When nothing is sought or found, the cursor is
    // null and the anchor below is used.
    if (QTextCursor found = m_text->document()->find(std::exchange(m_sought, {})); !found.isNull()) {
        QTextCharFormat mark;
        mark.setBackground(theme().soft);
        // The mark is an anchor as well as a colour, because scrollToAnchor() needs a name to go
        // to.
        mark.setAnchor(true);
        mark.setAnchorNames({QStringLiteral("found")});
        found.mergeCharFormat(mark);
        return m_text->scrollToAnchor(QStringLiteral("found"));
    }
    // Part and language number make the name: "language" in language 2 gives "language-2".
    m_text->scrollToAnchor(QStringLiteral("%1-%2").arg(part).arg(session().CurrentLanguageId));
}

void HelpWindow::open(const QString& title, const QString& clip, bool playNow) {
    setWindowTitle(title);
    m_clip = clip;
    m_film->setEnabled(!clip.isEmpty());
    m_hideNext->setChecked(false);
    // Hiding the colours is what enforces the right: the ticks are cleared next, so without the
    // buttons saveChoices() finds no style to write.
    m_colours->setVisible(mayChooseColour());
    for (QPushButton* style : m_styles) style->setChecked(false);
    // The clip must start before exec(), which returns only when the window is closed.
    if (playNow && !clip.isEmpty()) QDesktopServices::openUrl(QUrl::fromLocalFile(clip));
    exec();
}

void HelpWindow::saveChoices() {
    // Ticking the box cancels the note in the object's own row, which ShowHelp() reads next time.
    // While the DesignChecks marker is set, nothing is cancelled.
    if (m_hideNext->isChecked() && m_noteObjectId != 0 && !isSet(Marker::DesignChecks)) {
        mainQuery().RunSQL(sql("Update Objects Set CancelNotes=1 Where ObjectID=%n", m_noteObjectId));
    }
    int changed = 0;
    // The index serves both lists, so the buttons must be made in the order of styleChoices. Each
    // ticked style overwrites the one before: with yellow and green ticked, 5 is written first and
    // then 4, and 4 remains. Without an open company nothing is written.
    for (int i = 0; i < m_styles.size(); ++i) {
        if (!m_styles[i]->isChecked() || !DmHesab().isOpen()) continue;
        changed += companyQuery().RunSQL(
            sql("update Dictionary set dicvalue=%n where DicName='FormStyle'", styleChoices[i].style));
    }
    if (changed > 0) ShowAlert(colourChosen);
}

void HelpWindow::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    painter.fillRect(rect(), theme().surface);
    const QRect head(0, 0, width(), titleHeight);
    // As long as the session has no colours of its own, the strip takes those of style 2.
    const bool chosen = session().StyleColors[0] != 0;
    drawHeadStrip(painter, head, chosen ? formStyleLook(session().StyleColors) : formStyleLook(2));
    painter.setFont(textFont(12.5, true));
    const int lead = layoutDirection() == Qt::RightToLeft ? Qt::AlignRight : Qt::AlignLeft;
    // AlignAbsolute is needed because the painter has a layout direction: without it, the side
    // worked out above would be swapped once more when reading from the right.
    painter.drawText(head.adjusted(16, 0, -16, 0), lead | Qt::AlignAbsolute | Qt::AlignVCenter, windowTitle());
}

QStringList helpSentences() {
    // Splits at the space after a full stop or an Arabic question mark, but not if a digit stands
    // before that sign: "1. Open it. Press F1." gives "1. Open it." and "Press F1.". U+2028 is the
    // line break within a block.
    static const QRegularExpression between(QStringLiteral("(?<=\\D[.؟])\\s+|\u2028"));
    QTextDocument help;
    help.setHtml(notesToHtml(mainQuery().ExecSQLScaler(sql("Select Notes From Objects Where Name=%u", generalHelp),
                                                       QStringLiteral("Notes"))));
    const QString languageMark = QStringLiteral("language-"),
                  own = languageMark + QString::number(session().CurrentLanguageId);
    // The flag holds from one block to the next until another language mark is met.
    bool isOwn = session().CurrentLanguageId == 1;  // Persian comes first, without a mark
    QStringList sentences;
    for (QTextBlock block = help.begin(); block.isValid(); block = block.next()) {
        for (auto part = block.begin(); !part.atEnd(); ++part)
            for (const QString& name : part.fragment().charFormat().anchorNames())
                if (name.startsWith(languageMark)) isOwn = name == own;
        const bool isHeading = block.blockFormat().headingLevel() > 0;
        // Headings are left out, and so are the empty pieces that splitting may leave.
        if (isOwn && !isHeading) sentences += block.text().split(between, Qt::SkipEmptyParts);
    }
    return sentences;
}

void addHelp(DialogFrame& window, const QString& definition) {
    // The help window lives only for the call: ShowHelp() returns once it is closed. The name is
    // copied into the handler, while the dialog is held by reference and must outlive its button.
    window.addButton(helpCaption, QStringLiteral("F1"),
                     [&window, definition] { HelpWindow(&window).ShowHelp(definition, false); });
}

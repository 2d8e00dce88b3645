/*
 * Finds the lines that FastSelection lists for a typed text. find() looks through the captions of
 * the menu first and, when these give fewer than ten lines, also through titles within windows,
 * help sentences and options, which readAnswers() reads once and keeps as actions of its own. Only
 * a search with no result at all compares for similarity. forget() deletes those actions, so a
 * caller that still holds some must be ready to lose them. findBooks() does the like for a menu of
 * books, from its captions alone.
 */
#include "shell/desk/SearchedLines.h"

#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "dialogs/HelpWindow.h"
#include "formbuilder/layout/RawColumn.h"
#include "forms/accounts/tree/TreeRecords.h"
#include "session/Services.h"
#include "toolkit/look/Icons.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypedWords.h"

#include <QMenu>
#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr int enoughEntries = 10, longestEnding = 2, mostSimilar = 5;
const QString settings = QStringLiteral("Options");  // the definition of their window

// A word begins so: "owe" is meant by "We owe", and hardly by "lower". The Arabic article may be typed or not, and the
// half-space parts no word.
bool hasWordLike(const QString& text, const QString& typed) {
    static const QString article = QStringLiteral("و?ال(?=\\p{L}{2})");
    static const QRegularExpression first(u'^' + article), between("[^\\p{L}\\p{N}\\x{200C}]+(?:" + article + ")?");
    const QString noun = QString(typed).remove(first);
    // The space in front gives the first word a separator, so it loses its article like the
    // others.
    return std::ranges::any_of((u' ' + text).split(between),
                               [&](const QString& word) { return startsWithTyped(word, noun); });
}

// What lies deeper is wanted more rarely, and comes later.
struct MenuLines {
    QList<QAction*> entries, menus;
};
MenuLines findEntries(const QMenu& top, const QString& typed) {
    MenuLines found;
    QList<const QMenu*> menus{&top};
    // By index, as the list of menus grows while it is walked. The entries of a menu come before
    // those of its submenus, which are searched even if their own captions don't match.
    for (qsizetype index = 0; index < menus.size(); ++index) {
        for (QAction* entry : entriesOf(menus[index])) {
            QList<QAction*>& kind = entry->menu() ? found.menus : found.entries;
            if (hasTypedWords(bareText(entry->iconText()), typed) && !kind.contains(entry)) kind << entry;
            if (entry->menu()) menus << entry->menu();
        }
    }
    return found;
}

// The definition that the entry opens, in lower case; "": it runs something else.
QString definitionOf(const QAction& entry) {
    const MenuEvent event = menuEvent(entry.data().toInt()).value_or(MenuEvent());
    return sameName(event.name, u"ShowObject") ? event.param1.trimmed().toLower() : QString();
}

// What stands above the fields and columns of each definition, but for those that an option hides.
QMultiHash<QString, QString> titlesInWindows() {
    // The phrase holds names of columns, so the language picks the column that is read.
    const QString title = Phrase{u"RowCaption", u"RowCaption2", u"RowCaption3"}.text();
    TZyQuery rows = mainQuery();
    rows.ExecSQL(
        sql("Select o.Name,r.%c,r.TitleName From ObjectRows r Join Objects o On o.ObjectID=r.ObjectID "
            "Where r.RowVisible=1 And r.ClassName In ('MainRow','Row') And r.%c<>''",
            title, title));
    QMultiHash<QString, QString> titles;
    // A TitleName with a bracket is kept without asking; any other goes through isSwitchedOn().
    for (; !rows.atEnd(); rows.next())
        if (const QString option = rows.text(2); !option.contains(u'[') || isSwitchedOn(option))
            titles.insert(rows.text(0).trimmed().toLower(), rows.text(1).trimmed());
    return titles;
}

struct Option {
    QString code, title;  // with its group, as "Trade: Selling beyond stock"
};
QList<Option> optionsOfCompany() {
    TZyQuery rows = companyQuery();
    rows.ExecSQL("Select * From Dictionary Where DicCaption<>'' Order By DicCode");
    // All captions are gathered first, since a parent may come after its child in the order of
    // codes. What has no parent with a caption isn't offered.
    QHash<QString, QString> captions;
    for (; !rows.atEnd(); rows.next()) captions[rows.text(u"DicCode")] = optionCaption(rows);
    QList<Option> found;
    for (rows.first(); !rows.atEnd(); rows.next())
        if (const QString group = captions.value(rows.text(u"DicParent")); !group.isEmpty())
            found << Option{rows.text(u"DicCode"), group + QStringLiteral(": ") + optionCaption(rows)};
    return found;
}

// Each window once: its columns all have its name.
QList<QAction*> similarTo(const QString& typed, const QList<QAction*>& lines, const SimilarLines& texts) {
    QList<QAction*> similar;
    // The places are those of the texts that `texts` was built from, so `lines` must be the same
    // list in the same order.
    for (const qsizetype place : texts.like(typed)) {
        QAction* line = lines[place];
        const auto isSameWindow = [&](const QAction* other) { return line->data() == other->data(); };
        // Lines without data, as sentences and options are, never count as the same window.
        if (line->data().isValid() && std::ranges::any_of(similar, isSameWindow)) continue;
        if (similar.size() == mostSimilar) break;
        similar << line;
    }
    return similar;
}

QStringList textsOf(const QList<QAction*>& lines) {
    QStringList texts;
    for (const QAction* line : lines) texts << line->iconText();
    return texts;
}

}  // namespace

QList<QAction*> entriesOf(const QMenu* menu) {
    QList<QAction*> entries = menu ? menu->actions() : QList<QAction*>();
    // Page and item numbers in FastSelection count what is left here, so a disabled entry moves
    // those after it up by one.
    entries.removeIf([](const QAction* entry) { return entry->isSeparator() || !entry->isEnabled(); });
    return entries;
}

FoundLines findBooks(const QMenu& books, const QString& typed) {
    const QList<QAction*> all = entriesOf(&books);
    const QStringList texts = textsOf(all);
    FoundLines found;
    for (const int line : linesWithTyped(texts, typed)) found.lines << all[line];
    if (found.lines.isEmpty()) found.similar = similarTo(typed, all, SimilarLines(texts));
    return found;
}

SearchedLines::SearchedLines(const QMenu& menu, QWidget* window) : QObject(window), m_menu(menu), m_window(window) {}

void SearchedLines::forget() {
    // m_all holds pointers to the actions deleted below, so it is cleared before them; being
    // empty, it also makes readAnswers() read again.
    m_similar.reset();
    m_all.clear();
    qDeleteAll(std::exchange(m_titles, {}));
    qDeleteAll(std::exchange(m_sentences, {}));
    qDeleteAll(std::exchange(m_options, {}));
}

FoundLines SearchedLines::find(const QString& typed) {
    const QString wanted = bareText(latinDigits(typed));
    MenuLines found = findEntries(m_menu, typed);
    // "customer" means Customers before any list of them: an ending at most is missing.
    const auto isNamed = [&](const QAction* entry) {
        const QString name = bareText(entry->iconText());
        // "customer" has 8 letters, so names of up to 10 qualify: "Customers" with 9 moves to the
        // front, and a longer name stays behind.
        return startsWithTyped(name, wanted) && name.size() <= wanted.size() + longestEnding;
    };
    for (QList<QAction*>* kind : {&found.entries, &found.menus}) std::ranges::stable_partition(*kind, isNamed);
    QList<QAction*> all = found.entries + found.menus, options;

    const auto isMeant = [&](const QAction* entry) { return hasTypedWords(entry->text(), typed, hasWordLike); };
    if (all.size() < enoughEntries) {
        readAnswers();
        // Titles join only when no menu line has a word that begins as typed.
        if (std::ranges::none_of(all, isMeant)) std::ranges::copy_if(m_titles, std::back_inserter(all), isMeant);
        const qsizetype sentences = all.size();
        std::ranges::copy_if(m_sentences, std::back_inserter(all),
                             [&](const QAction* entry) { return hasTypedWords(entry->text(), typed); });
        // A sentence tells first what it is about. One without the text as it was typed has the place -1, and comes
        // last.
        const auto place = [&](const QAction* entry) {
            // As an unsigned number, -1 becomes 4294967295, behind the real places.
            return quint32(entry->text().indexOf(typed.trimmed(), 0, Qt::CaseInsensitive));
        };
        std::ranges::stable_sort(all.begin() + sentences, all.end(), {}, place);
        std::ranges::copy_if(m_options, std::back_inserter(options), isMeant);
    }
    // Lines in which the typed words begin a word go before those that have them elsewhere; within
    // both parts the order stays.
    std::ranges::stable_partition(all, isMeant);
    if (!all.isEmpty() || !options.isEmpty()) return {all, options};
    // Built at the first miss only, and kept until forget(). readAnswers() has run by now, because
    // `all` was too short above.
    if (!m_similar) m_similar.emplace(textsOf(m_all));
    return {.similar = similarTo(typed, m_all, *m_similar)};
}

void SearchedLines::readAnswers() {
    if (!m_all.isEmpty()) return;
    const auto add = [this](QList<QAction*>& answers, const QIcon& icon, const QString& text) {
        answers << new QAction(icon, text, this);
        // QAction would otherwise derive the icon text from the text, without "&" and a closing
        // "...", and the icon text is what the list shows.
        answers.last()->setIconText(text);
        return answers.last();
    };
    const auto inWindow = [](const QAction& entry, const QString& title) {
        return entry.iconText() + QStringLiteral(": ") + title;
    };
    const QMultiHash<QString, QString> titles = titlesInWindows();
    const MenuLines menu = findEntries(m_menu, {});
    for (QAction* entry : menu.entries) {
        const QString definition = definitionOf(*entry);
        for (const QString& title : titles.values(definition)) {
            QAction* line = add(m_titles, entry->icon(), inWindow(*entry, title));
            // The same data as the entry's marks both as one window for similarTo().
            line->setData(entry->data());
            connect(line, &QAction::triggered, entry, &QAction::trigger);
        }
        if (!sameName(definition, settings)) continue;
        // Under the entry of the options window, each option gets a line that opens this window
        // with the option's code.
        for (const Option& option : optionsOfCompany())
            connect(add(m_options, entry->icon(), inWindow(*entry, option.title)), &QAction::triggered, this,
                    [code = option.code] { ShowObject(settings, code); });
    }
    for (const QString& sentence : helpSentences())
        connect(add(m_sentences, icon(QStringLiteral("question-circle")), sentence), &QAction::triggered, this,
                [this, sentence] { HelpWindow(m_window->window()).showSentence(sentence); });
    m_all = menu.entries + menu.menus + m_titles + m_sentences + m_options;
}

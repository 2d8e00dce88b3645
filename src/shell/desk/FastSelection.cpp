#include "shell/desk/FastSelection.h"

#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/HelpWindow.h"
#include "formbuilder/layout/RawColumn.h"
#include "pickers/TypedText.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QPainter>
#include <QRegularExpression>
#include <QVBoxLayout>

#include <algorithm>

namespace {

constexpr Phrase noEntry{u"در منو «%1» نیست", u"The menu has no \"%1\"", u"ليس في القائمة «%1»"};
constexpr int boxWidth = 460, listHeight = 300, fromTop = 130, numberedEntries = 10, iconSize = 16, longestEnding = 2;

QList<QAction*> entriesOf(const QMenu* menu) {
    QList<QAction*> entries = menu ? menu->actions() : QList<QAction*>();
    entries.removeIf([](const QAction* entry) { return entry->isSeparator() || !entry->isEnabled(); });
    return entries;
}

// Letters, digits and signs alone: a typed question mark or a blank is in no name.
QString bareText(QString text) {
    return text.removeIf([](QChar letter) { return letter.isSpace() || letter.isPunct(); });
}

bool isNumber(const QString& typed) {
    return std::ranges::all_of(typed, [](QChar letter) { return letter.isDigit(); });
}

// Names stand in one line, also those of entries that have no icon.
QIcon iconOrRoom(const QAction& entry) {
    if (!entry.icon().isNull()) return entry.icon();
    QPixmap room(iconSize, iconSize);
    room.fill(Qt::transparent);
    return room;
}

// A word begins so: "owe" is meant by "We owe", and hardly by "lower". The Arabic article doesn't count.
bool hasWordLike(const QString& text, const QString& typed) {
    static const QRegularExpression between(QStringLiteral("[^\\p{L}\\p{N}]+(?:و?ال)?"));
    return std::ranges::any_of((u' ' + text).split(between),
                               [&](const QString& word) { return startsWithTyped(word, typed); });
}

// Nobody knows in which order a line has his words, or what stands between them.
bool hasAll(const QString& text, const QString& typed, bool (*has)(const QString&, const QString&)) {
    const QStringList words = QString(typed).replace(u'-', u' ').split(u' ', Qt::SkipEmptyParts);
    return std::ranges::all_of(words, [&](const QString& word) { return has(text, bareText(word)); });
}

struct Found {
    QList<QAction*> entries, menus;
};

// What lies deeper is wanted more rarely, and comes later.
Found findEntries(const QMenu& top, const QString& typed) {
    Found found;
    QList<const QMenu*> menus{&top};
    for (qsizetype index = 0; index < menus.size(); ++index) {
        for (QAction* entry : entriesOf(menus[index])) {
            QList<QAction*>& kind = entry->menu() ? found.menus : found.entries;
            if (hasAll(bareText(entry->iconText()), typed, containsTyped) && !kind.contains(entry)) kind << entry;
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
    const QString title = Phrase{u"RowCaption", u"RowCaption2", u"RowCaption3"}.text();
    TZyQuery rows = mainQuery();
    rows.ExecSQL(
        sql("Select o.Name,r.%c,r.TitleName From ObjectRows r Join Objects o On o.ObjectID=r.ObjectID "
            "Where r.RowVisible=1 And r.ClassName In ('MainRow','Row') And r.%c<>''",
            title, title));
    QMultiHash<QString, QString> titles;
    for (; !rows.atEnd(); rows.next())
        if (const QString option = rows.text(2); !option.contains(u'[') || isSwitchedOn(option))
            titles.insert(rows.text(0).trimmed().toLower(), rows.text(1).trimmed());
    return titles;
}

}  // namespace

FastSelection::FastSelection(const QMenu& entries, QWidget* parent)
    : QFrame(parent), m_entries(entries), m_text(new QLineEdit(this)), m_list(new QListWidget(this)) {
    auto* all = new QVBoxLayout(this);
    all->addWidget(fieldLabel(Phrase{u"انتخاب سريع", u"Fast Selection", u"اختيار سريع"}));
    for (QWidget* part : std::initializer_list<QWidget*>{m_text, m_list}) {
        all->addWidget(part);
        part->installEventFilter(this);
    }
    m_list->setFixedHeight(listHeight);
    m_list->setIconSize({iconSize, iconSize});
    m_list->setWordWrap(true);
    connect(m_text, &QLineEdit::textChanged, this, &FastSelection::find);
    connect(m_list, &QListWidget::itemClicked, this, [this] { run(m_found.value(m_list->currentRow())); });
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
        if (!isAncestorOf(now)) hide();
    });
    hide();
}

void FastSelection::start(const QString& typed) {
    m_focusBefore = window()->focusWidget();
    qDeleteAll(std::exchange(m_titles, {}));
    qDeleteAll(std::exchange(m_sentences, {}));
    m_text->clear();
    m_text->setText(typed);
    show();
    raise();
    m_text->setFocus();
    m_text->end(false);
}

void FastSelection::place() {
    layout()->activate();
    setGeometry((parentWidget()->width() - boxWidth) / 2, fromTop, boxWidth, sizeHint().height());
}

void FastSelection::dismiss() {
    if (m_focusBefore) m_focusBefore->setFocus();
    hide();
}

void FastSelection::run(QAction* entry) {
    if (entry && entry->menu()) {
        list(entriesOf(entry->menu()));
        return m_list->setFocus();
    }
    if (!entry) m_focusBefore = focusWithoutEntry;
    dismiss();
    if (entry) QMetaObject::invokeMethod(entry, &QAction::trigger, Qt::QueuedConnection);
}

// What was typed stays to be mended.
void FastSelection::sayNothingFound() {
    m_found.clear();
    m_list->clear();
    auto* note = new QListWidgetItem(noEntry.text().arg(m_text->text().trimmed()), m_list);
    note->setFlags(Qt::NoItemFlags);
    m_list->show();
    place();
    m_text->setFocus();
    m_text->selectAll();
}

void FastSelection::runNumbered(const QString& digits) {
    if (digits.isEmpty()) return run(nullptr);
    const int page = digits.size() >= 2 && digits.size() <= 5 ? digits.left(2).toInt() - 1 : -1;
    QAction* entry = entriesOf(&m_entries).value(page);
    if (!entry) return sayNothingFound();
    showPage(page);
    if (digits.size() < 4) return run(nullptr);
    entry = entriesOf(entry->menu()).value(digits.mid(2, 2).toInt() - 1);
    if (entry && entry->menu() && digits.size() == 5)
        entry = entriesOf(entry->menu()).value(digits.right(1).toInt() - 1);
    entry ? run(entry) : sayNothingFound();
}

void FastSelection::find() {
    const QString typed = m_text->text(), wanted = bareText(latinDigits(typed));
    if (isNumber(wanted)) return list({});
    Found found = findEntries(m_entries, typed);
    // "customer" means Customers before any list of them: an ending at most is missing.
    const auto isNamed = [&](const QAction* entry) {
        const QString name = bareText(entry->iconText());
        return startsWithTyped(name, wanted) && name.size() <= wanted.size() + longestEnding;
    };
    for (QList<QAction*>* kind : {&found.entries, &found.menus}) std::ranges::stable_partition(*kind, isNamed);
    QList<QAction*> all = found.entries + found.menus;

    const auto isMeant = [&](const QAction* entry) { return hasAll(entry->text(), typed, hasWordLike); };
    if (all.size() < numberedEntries) {
        readAnswers();
        if (std::ranges::none_of(all, isMeant)) std::ranges::copy_if(m_titles, std::back_inserter(all), isMeant);
        const qsizetype sentences = all.size();
        std::ranges::copy_if(m_sentences, std::back_inserter(all),
                             [&](const QAction* entry) { return hasAll(entry->text(), typed, containsTyped); });
        // A sentence tells first what it is about. One without the text as it was typed has the place -1, and comes
        // last.
        const auto place = [&](const QAction* entry) {
            return quint32(entry->text().indexOf(typed.trimmed(), 0, Qt::CaseInsensitive));
        };
        std::ranges::stable_sort(all.begin() + sentences, all.end(), {}, place);
    }
    std::ranges::stable_partition(all, isMeant);
    list(all);
}

void FastSelection::readAnswers() {
    if (!m_sentences.isEmpty()) return;
    const auto add = [this](QList<QAction*>& answers, const QIcon& icon, const QString& text) {
        answers << new QAction(icon, text, this);
        answers.last()->setIconText(text);
        return answers.last();
    };
    const QMultiHash<QString, QString> titles = titlesInWindows();
    for (QAction* entry : findEntries(m_entries, {}).entries)
        for (const QString& title : titles.values(definitionOf(*entry)))
            connect(add(m_titles, iconOrRoom(*entry), entry->iconText() + QStringLiteral(": ") + title),
                    &QAction::triggered, entry, &QAction::trigger);
    for (const QString& sentence : helpSentences())
        connect(add(m_sentences, icon(QStringLiteral("question-circle")), sentence), &QAction::triggered, this,
                [this, sentence] { HelpWindow(window()).showSentence(sentence); });
}

void FastSelection::list(const QList<QAction*>& entries) {
    m_found = {entries.begin(), entries.end()};
    m_list->clear();
    for (const QAction* entry : entries) {
        const QString number =
            m_list->count() < numberedEntries ? QStringLiteral("(%1) ").arg(m_list->count()) : QString();
        m_list->addItem(new QListWidgetItem(iconOrRoom(*entry), number + entry->iconText()));
    }
    m_list->setCurrentRow(0);
    m_list->setVisible(!entries.isEmpty());
    place();
}

void FastSelection::search() {
    const QString typed = latinDigits(m_text->text().trimmed());
    if (isNumber(typed)) return runNumbered(typed);
    m_found.isEmpty() ? sayNothingFound() : m_list->setFocus();
}

bool FastSelection::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return false;
    const auto& key = *static_cast<QKeyEvent*>(event);
    const int digit = watched == m_list && key.text().size() == 1 ? key.text()[0].digitValue() : -1;
    if (key.key() == Qt::Key_Escape)
        dismiss();
    else if (isEnter(key) || (watched == m_text && key.key() == Qt::Key_Down && !m_found.isEmpty()))
        watched == m_text ? search() : run(m_found.value(m_list->currentRow()));
    else if (digit >= 0 && digit < m_found.size())
        run(m_found[digit]);
    else
        return digit >= 0;
    return true;
}

void FastSelection::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    drawBox(&painter, rect(), theme().surface, theme().accent, 1, Measure::floatRadius);
}

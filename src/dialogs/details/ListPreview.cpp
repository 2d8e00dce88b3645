/*
 * Lets the user settle, over a preview of the first lines, where the columns of a list go and what
 * happens to rows already there. The ListProposal holds the answers: the choices and the VAT box
 * write into it and have refresh() redraw texts, colours, counts and the question from it, while
 * the radio buttons just set the way. mayConfirm holds the window back while a column is open, the
 * way is unsaid or nothing would be entered. showList() runs the window, or takes the answer of a
 * handler set in its place; the settled choices stay in the caller's list.
 */
#include "dialogs/details/ListPreview.h"

#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "dialogs/keyboard/TypingGuard.h"
#include "toolkit/look/Theme.h"
#include "toolkit/look/WindowCare.h"
#include "toolkit/table/PastedList.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollArea>
#include <QScrollBar>

#include <algorithm>
#include <ranges>

namespace {

constexpr Phrase fileLacks{u"این سطرها در فایل نیست (%1): %2", u"Rows that the file lacks (%1): %2",
                           u"سطور ليست في الملف (%1): %2"};
struct Captions {
    Phrase heading, take, rowsThere, lacking;
};
constexpr Captions captions[] = {  // of a pasted list, and of a file
    {{u"فهرست چسبانده‌شده", u"Pasted list", u"قائمة ملصقة"},
     {u"چسباندن", u"Paste", u"لصق"},
     {u"این سند از پیش این سطرها را دارد (%1): %2", u"This document has rows already (%1): %2",
      u"في هذا المستند أسطر من قبل (%1): %2"},
     {u"در این فهرست نیست و با اصلاح هم می‌ماند (%1): %2",
      u"The list lacks these, and correcting keeps them (%1): %2", u"ليست في هذه القائمة وتبقى عند التصحيح (%1): %2"}},
    {{u"ورود اطلاعات از Excel", u"Import from Excel", u"استيراد من Excel"},
     {u"تائید", u"OK", u"موافق"},
     fileLacks,
     fileLacks}};
constexpr Phrase entered[] = {  // and where nobody types rows
    {u"سطرها: %1    %2", u"Rows: %1    %2", u"الأسطر: %1    %2"},
    {u"سطرهایی که جای سطرهای فعلی را می‌گیرد: %1    %2",
     u"Rows that will replace the present ones: %1    %2", u"الأسطر التي ستحل محل الحالية: %1    %2"}};

constexpr Phrase withVat{u"مبلغ‌ها با ارزش افزوده %1٪ است", u"The amounts include %1% VAT",
                         u"المبالغ تشمل ضريبة القيمة المضافة %1٪"},
    chooseWay{u"بگویید با سطرهای موجود چه شود", u"Say what happens to the rows that are there",
              u"حدد ما يحدث للأسطر الموجودة"},
    whereTo{u"«%1» به کجا می‌رود؟    ↓ %2    ↑ وارد نشود",
            u"Where does \"%1\" go?    ↓ %2    ↑ Leave it out", u"إلى أين يذهب «%1»؟    ↓ %2    ↑ لا يدخل"},
    noPlace{u"«%1» اینجا ستونی ندارد    ↑ وارد نشود", u"\"%1\" has no column here    ↑ Leave it out",
            u"ليس لـ«%1» عمود هنا    ↑ لا يدخل"},
    chooseColumn{u"بالای ستونی که باید وارد شود عنوان آن را انتخاب کنید",
                 u"Choose a title above the column that is to be entered", u"اختر عنوانا فوق العمود المراد إدخاله"};
constexpr Phrase replaceAll{u"جای همه را بگیرد", u"Replace them all", u"استبدلها كلها"};
// A way that ListProposal offers needs its entry here: a const QMap gives a default value for a
// missing key, so the button would stand there without a proper caption.
const QMap<RowsThere, Phrase> wayCaptions[] = {  // of a pasted list, and of a file
    {{RowsThere::Below, {u"زیر آن‌ها افزوده شود", u"Add below them", u"أضف تحتها"}},
     {RowsThere::Corrected, {u"همان‌ها اصلاح شود", u"Correct the same ones", u"صحح الأسطر نفسها"}},
     {RowsThere::Replaced, replaceAll}},
    {{RowsThere::Corrected, {u"می‌ماند", u"They stay", u"تبقى"}}, {RowsThere::Replaced, replaceAll}}};

// These limits cut only what is drawn; the count and total below the table come from the whole
// list.
constexpr size_t shownLines = 12;
constexpr int shownLetters = 40;

class ListPreview : public DialogFrame {
public:
    explicit ListPreview(ListProposal& list);

    QWidget* firstField() {
        // With nothing left open the window starts on the OK button, so that Enter alone takes the
        // list.
        const int open = m_list.nextOpen(0);
        return open < 0 ? &okButton() : static_cast<QWidget*>(m_choices[size_t(open)]);
    }

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    QWidget* newTable();
    void addWays();
    void offerPlaces(int across);
    void refresh();
    void ask();
    int placeOfCursor() const;
    bool goesToOpen();
    bool lacksWay() const { return m_list.rowsThere == RowsThere::Open && !m_list.standing().isEmpty(); }

    // The caller's own object. Answers are written into it at once, so cancelling doesn't take
    // them back.
    ListProposal& m_list;
    const Captions& m_captions;
    std::vector<QComboBox*> m_choices;          // by the list's columns
    std::vector<std::vector<QLabel*>> m_cells;  // of the same columns
    QLabel *m_question = new QLabel, *m_rows = new QLabel, *m_unknown = new QLabel, *m_standing = new QLabel;
    QCheckBox* m_vat = new QCheckBox;
    QWidget* m_there = new QWidget;  // what happens to rows that are there
    QList<QWidget*> m_fields;
};

ListPreview::ListPreview(ListProposal& list)
    : DialogFrame(QStringLiteral("clipboard")), m_list(list), m_captions(captions[list.isFile()]) {
    setObjectName(QStringLiteral("ListPreview"));
    setHeading(m_captions.heading);
    // The table comes first because it fills m_choices, which the question, the Tab order and the
    // confirmation rely on.
    body().addWidget(newTable(), 1);
    for (QLabel* text : {m_question, m_rows, m_unknown, m_standing}) {
        text->setTextFormat(Qt::PlainText);
        text->setWordWrap(true);
        body().addWidget(text);
    }
    colourText(m_unknown, theme().danger);
    QFont loud = m_question->font();
    loud.setBold(true);
    m_question->setFont(loud);
    addWays();
    body().addWidget(m_vat);
    // clicked comes from the user and not from setChecked(), so refresh() can set the box without
    // starting itself again. The choices use activated for the same reason.
    connect(m_vat, &QCheckBox::clicked, this, [this](bool on) {
        m_list.sayVat(on);
        refresh();
    });
    addOkAndCancel(QStringLiteral("Enter"), m_captions.take);
    // The order matters: a focused radio button is pressed first, so that its way counts as said.
    // Then an open column takes the focus and ends the attempt without going on to the other two
    // checks.
    mayConfirm = [this] {
        if (auto* way = qobject_cast<QRadioButton*>(focusWidget())) way->click();  // he has gone there
        if (goesToOpen()) return false;
        if (lacksWay()) refuse(chooseWay);
        if (m_list.entersNothing()) refuse(chooseColumn);
        return refusal().isEmpty();
    };
    setTabOrder(m_vat, &cancelButton());  // behind "Paste" Tab begins with the first choice
    guardFromTyping(m_fields << m_vat << &okButton() << &cancelButton());
    okButton().installEventFilter(this);
    // The question depends on the column that has the focus, so it is asked anew with each change
    // of focus.
    connect(qApp, &QApplication::focusChanged, this, &ListPreview::ask);
    refresh();
}

// Between the cells the ground shows as lines.
QWidget* ListPreview::newTable() {
    auto* table = new QWidget;
    auto* grid = new QGridLayout(table);
    grid->setContentsMargins(1, 1, 1, 1);
    grid->setSpacing(1);
    // The list needs at least one line, and no line may have fewer texts than the first, since the
    // first sets the number of columns.
    const std::vector<QStringList>& lines = m_list.lines().all;
    for (int across = 0; across < int(lines.front().size()); ++across) {
        auto* choice = new QComboBox;
        choice->setSizeAdjustPolicy(QComboBox::AdjustToContents);
        connect(choice, &QComboBox::activated, this, [this, across, choice] {
            m_list.place(across, choice->currentData().toInt());
            refresh();
        });
        grid->addWidget(choice, 0, across);
        m_choices.push_back(choice);
        m_fields << choice;
        m_cells.emplace_back();
        offerPlaces(across);
        // AlignAbsolute keeps amounts on the right even in a right-to-left layout, where Qt would
        // otherwise mirror AlignRight to the left.
        const Qt::Alignment side = m_list.holdsAmounts(across) ? Qt::AlignRight | Qt::AlignAbsolute | Qt::AlignVCenter
                                                               : Qt::Alignment(leadingEdge(layoutDirection()));
        for (const QStringList& texts : lines | std::views::take(shownLines)) {
            // refresh() replaces this text later, but the size hint below is measured with it.
            auto* cell = new QLabel(texts[across].simplified().left(shownLetters));
            cell->setTextFormat(Qt::PlainText);
            cell->setForegroundRole(QPalette::WindowText);
            cell->setBackgroundRole(QPalette::Base);
            cell->setAutoFillBackground(true);
            cell->setMargin(3);
            cell->setAlignment(side);
            m_cells.back().push_back(cell);
            // Row 0 holds the choices. The cell has just been added, so the first one has size 1
            // and lands in row 1.
            grid->addWidget(cell, int(m_cells.back().size()), across);
        }
    }
    table->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Maximum);
    QPalette ground;
    ground.setColor(QPalette::Window, theme().line);
    table->setPalette(ground);
    table->setBackgroundRole(QPalette::Window);
    table->setAutoFillBackground(true);
    auto* area = new QScrollArea;
    area->setWidget(table);
    area->setWidgetResizable(true);
    area->setFrameShape(QFrame::NoFrame);
    area->setFocusPolicy(Qt::NoFocus);
    area->viewport()->setBackgroundRole(QPalette::Base);
    // The table gets its full size if there is room, and scrolls otherwise. With 1200 x 700
    // available, room is 1120 x 340, so a table of 1500 x 500 gets 1120 x 340. With a height of
    // 400 only 40 would remain, and the lower limit of 120 applies.
    const QSize all = table->sizeHint(), room = roomFor(*this).size() - QSize(80, 360);
    const int bar = area->horizontalScrollBar()->sizeHint().height();
    area->setMinimumSize(std::min(all.width(), room.width()),
                         std::min(all.height() + bar, std::max(room.height(), 120)));
    return area;
}

void ListPreview::addWays() {
    auto* ways = new QVBoxLayout(m_there);
    ways->setContentsMargins(0, 0, 0, 0);
    ways->addWidget(m_standing);
    for (const RowsThere way : m_list.ways()) {
        auto* button = new QRadioButton(wayCaptions[m_list.isFile()][way]);
        // While the way is still Open no button is checked. The buttons share one parent, which
        // makes them exclude each other.
        button->setChecked(way == m_list.rowsThere);
        connect(button, &QRadioButton::clicked, this, [this, way] {
            m_list.rowsThere = way;
            refuse({});
        });
        ways->addWidget(button);
        m_fields << button;
    }
    body().addWidget(m_there);
}

// Beside "?" stand the places that are free for the column, so that one key leads there. While he chooses, their order
// stays.
void ListPreview::offerPlaces(int across) {
    QComboBox& choice = *m_choices[size_t(across)];
    const int place = m_list.placeOf(across);
    // Rebuilding is put off while the choice has the focus, unless its place is missing from the
    // entries. With targets 1, 2, 3, 4 of which 3 and 4 are free, the entries are "–", "?", 3, 4,
    // 1, 2. The data 0 stands for a column that isn't entered.
    if (!choice.hasFocus() || choice.findData(place) < 0) {
        choice.clear();
        choice.addItem(QStringLiteral("–"), 0);
        if (place == ListProposal::Open) choice.addItem(QStringLiteral("?"), place);
        std::vector<int> targets = m_list.freeFor(across), others = m_list.targets();
        std::erase_if(others, [&](int target) { return std::ranges::count(targets, target) > 0; });
        targets.insert(targets.end(), others.begin(), others.end());
        for (const int target : targets) choice.addItem(m_list.titleOf(target), target);
    }
    choice.setCurrentIndex(choice.findData(place));
}

int ListPreview::placeOfCursor() const {
    // With the focus elsewhere this is the number of choices, one past the last column.
    return int(std::ranges::find(m_choices, focusWidget()) - m_choices.begin());
}

// What is wanted of the column that he is at, or of the next open one. Else what he chose last time.
void ListPreview::ask() {
    QStringList lines = m_list.asLastTime();
    if (const int across = m_list.nextOpen(placeOfCursor()); across >= 0) {
        const std::vector<int> free = m_list.freeFor(across);
        const QString name = m_list.nameOfColumn(across);
        // The title named beside the down arrow is the first free one, which offerPlaces() puts
        // right behind "?"; both orders must stay the same. Filling both places in one arg() call
        // keeps a "%2" inside a column's name from being replaced.
        lines << (free.empty() ? noPlace.text().arg(name) : whereTo.text().arg(name, m_list.titleOf(free.front())));
    }
    m_question->setText(lines.join(u'\n'));
    m_question->setVisible(!lines.isEmpty());
}

// The next column that waits for him, from the one that he is at.
bool ListPreview::goesToOpen() {
    // The search begins behind the cursor. Of 4 columns, the last one (3) gives a start of 4, and
    // so does a focus elsewhere (4), where 5 would be out of range. If the search comes round to
    // the cursor's own column, going there would change nothing to see, so a message is shown.
    const int here = placeOfCursor(), next = m_list.nextOpen(std::min(here + 1, int(m_choices.size())));
    if (next < 0) return false;
    if (next == here) refuse(chooseColumn);
    m_choices[size_t(next)]->setFocus(Qt::TabFocusReason);
    return true;
}

void ListPreview::refresh() {
    // The row numbers must be in ascending order, as the binary search below relies on it. A cell
    // has the full colour only if both its column has a place and its row is among these.
    const std::vector<size_t> rows = m_list.rows();
    for (size_t across = 0; across < m_choices.size(); ++across) {
        const int place = m_list.placeOf(int(across));
        offerPlaces(int(across));
        for (size_t line = 0; line < m_cells[across].size(); ++line) {
            m_cells[across][line]->setText(m_list.shownText(line, int(across)).left(shownLetters));
            const QColor seen = place > 0 && std::ranges::binary_search(rows, line) ? theme().text : theme().text3;
            colourText(m_cells[across][line], seen);
        }
    }
    m_rows->setText(entered[m_list.window().isUntyped].text().arg(QString::number(rows.size()), m_list.total()));
    m_unknown->setText(m_list.warnings().join(u'\n'));
    m_unknown->setVisible(!m_unknown->text().isEmpty());
    const QStringList standing = m_list.standing();
    // Empty texts are dropped, so no blank line stays between the two. The label lies inside
    // m_there, so what the list lacks is shown only if the document has standing rows.
    QStringList there{firstOf(m_captions.rowsThere, standing), firstOf(m_captions.lacking, m_list.lacking())};
    there.removeAll(QString());
    there.removeDuplicates();  // of a file both say the same
    m_standing->setText(there.join(u'\n'));
    m_there->setVisible(!standing.isEmpty());
    m_vat->setText(withVat.text().arg(m_list.window().vat.text()));
    m_vat->setChecked(m_list.includesVat());
    m_vat->setVisible(m_list.asksForVat());
    // Comes last and is called directly, because a choice can settle a column without the focus
    // moving.
    ask();
}

// Arrows lead to what is still to be said, or to the columns, never to "Cancel".
bool ListPreview::eventFilter(QObject* receiver, QEvent* event) {
    static const QSet<int> arrows{Qt::Key_Left, Qt::Key_Up, Qt::Key_Right, Qt::Key_Down};
    // Other keys take their usual course. An arrow is swallowed after the focus has been set;
    // passed on, it would let Qt move the focus once more.
    if (event->type() != QEvent::KeyPress || !arrows.contains(static_cast<QKeyEvent*>(event)->key()))
        return DialogFrame::eventFilter(receiver, event);
    (lacksWay() ? static_cast<QWidget*>(findChild<QRadioButton*>()) : m_choices.front())->setFocus(Qt::TabFocusReason);
    return true;
}

}  // namespace

std::function<std::optional<bool>(ListProposal& list)>& listPreviewAnswer() {
    static std::function<std::optional<bool>(ListProposal&)> answer;
    return answer;
}

bool showList(ListProposal& list) {
    // A handler that returns nothing leaves the decision to the window; true or false is returned
    // without one being built.
    if (const auto given = listPreviewAnswer() ? listPreviewAnswer()(list) : std::nullopt) return *given;
    ListPreview window(list);
    return window.run(window.firstField());
}

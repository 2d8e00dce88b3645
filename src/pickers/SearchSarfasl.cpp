/*
 * Asks for a text and columns, then answers an SQL statement or tests single cells against the
 * same text. ShowForm runs ask when told to and builds the statement; finds and searches let a
 * caller go through a grid itself. All of them read the state kept in the object, and
 * FrmSearchSarfasl hands out a single one, so a text from one window is offered again in the next.
 */
#include "pickers/SearchSarfasl.h"

#include "dialogs/DialogFrame.h"
#include "pickers/PickList.h"
#include "pickers/TypedText.h"
#include "pickers/columns/ColumnChoice.h"
#include "pickers/filter/FilterPanel.h"
#include "session/Session.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Texts.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

TFrmSearchSarfasl& FrmSearchSarfasl() {
    static TFrmSearchSarfasl search;
    return search;
}

QString TFrmSearchSarfasl::ShowForm(GridTable& Grid, const QString& TableName, const QString& FieldName,
                                    const QString& Command, const QString& NoOpt) {
    if (Command == u"Show" && !ask(Grid, NoOpt == u"1")) return {};
    // Both forms of the statement end in a quoted text: "like '%abc%'" loses just its closing
    // quote.
    return statement(TableName, FieldName).chopped(1);
}

QString TFrmSearchSarfasl::ShowForm(GridTable& Grid, const QString& TableName, const QString& FieldName,
                                    const QString& Command) {
    if (Command == u"Show" && !ask(Grid, false)) return {};
    // The conditions before it are joined by And, too, so this one limits all rows: profile 3
    // gives "And O3S=1".
    return statement(TableName, FieldName) + sql(" And O%nS=1", session().CurrentUserProfile);
}

QStringList TFrmSearchSarfasl::words() const {
    QStringList words = SplitText(m_text, u"+");
    words.removeAll(QString());
    // No empty word is left: "a++b" gives "a" and "b". A text with nothing around its plus signs
    // is searched as it stands, so the statement always has a condition.
    return words.isEmpty() ? QStringList{m_text} : words;
}

QString TFrmSearchSarfasl::statement(const QString& table, const QString& field) const {
    QStringList conditions;
    for (const QString& word : words())
        conditions += sql("%c like %c", field, quotedText(u'%' + likeEscaped(word) + u'%'));
    return sql("Select * From %c where %c", table,
               m_wholeText ? sql("%c=%c", field, quotedText(m_text)) : conditions.join(QStringLiteral(" And ")));
}

bool TFrmSearchSarfasl::finds(const QString& cell, bool isMoney) const {
    const auto holds = [&](const QString& word) {
        const auto in = [&](const QString& text, const QString& part) {
            return m_wholeText ? compareTyped(text.trimmed(), part) == 0 : containsTyped(text, part);
        };
        if (in(cell, word)) return true;
        const QString number = typedNumber(word, isMoney), stored = typedNumber(cell);
        const auto isIn = [&](const QString& text) { return in(text, number); };
        // Without the test for an empty number, a word that is no number would be looked for as an
        // empty text. A word with a leading zero counts as text only: "0912" isn't looked for as
        // 912.
        return !number.isEmpty() && !word.startsWith(u'0') &&
               (isIn(stored) || (isMoney && number.contains(u'.') && isIn(moneyOnScreen(stored))));
    };
    // All words have to be in this one cell; a whole text isn't split at its plus signs, just as
    // in statement().
    const QStringList wanted = m_wholeText ? QStringList{m_text} : words();
    return std::all_of(wanted.begin(), wanted.end(), holds);
}

bool TFrmSearchSarfasl::searches(const TZyColumn& column) const {
    return m_searched.contains(column.FieldName, Qt::CaseInsensitive);
}

bool TFrmSearchSarfasl::ask(GridTable& grid, bool english) {
    const auto say = [&](const Phrase& phrase) { return english ? QString::fromUtf16(phrase.english) : phrase.text(); };
    constexpr Phrase search{u"جستجو", u"Search", u"بحث"};
    DialogFrame dialog(QStringLiteral("search"), say(search), say(search));
    if (english) dialog.setLayoutDirection(Qt::LeftToRight);
    dialog.cancelButton().setText(say(DialogFrame::cancelCaption));
    setKeyName(&dialog.okButton(), QStringLiteral("Enter"));

    auto* text = new QLineEdit(m_text);
    shapeValueEdit(*text, FilterValue::Text);
    text->setMinimumWidth(340);
    text->selectAll();
    auto* whole = new QCheckBox(say({u"برابر با همهٔ متن", u"Match the whole text", u"مطابقة النص كاملا"}));
    whole->setChecked(m_wholeText);
    auto* columns = new PickList(PickList::Ticks);
    for (const TZyColumn* column : usableColumns(grid)) columns->add(column->Title, column->FieldName);
    columns->setTickedValues(m_ticked);
    columns->showRows(std::clamp(columns->count(), 3, 9));

    QLabel* textLabel = fieldLabel(
        say({u"متن (چند واژه را با + جدا کنید)", u"Text (join several words with +)", u"النص (افصل الكلمات بـ +)"}));
    QLabel* columnsLabel = fieldLabel(say({u"در ستون‌های (بدون تیک: همه)",
                                           u"In the columns (none ticked: all)", u"في الأعمدة (بلا علامة: الكل)"}));
    for (QWidget* part : QList<QWidget*>{textLabel, text, whole, columnsLabel, columns}) dialog.body().addWidget(part);
    if (english)
        for (QLabel* label : {textLabel, columnsLabel}) label->setAlignment(Qt::AlignLeft);

    // After a cancel searches() is false for every column, while the text, the whole-text choice
    // and the ticks keep their last values.
    m_searched.clear();
    if (!dialog.run(text)) return false;
    m_text = tidyTyped(text->text());
    m_wholeText = whole->isChecked();
    m_ticked = columns->tickedValues();
    // m_ticked stays empty when nothing is ticked, so the next dialog opens without ticks again.
    m_searched = m_ticked.isEmpty() ? columns->values() : m_ticked;
    return true;
}

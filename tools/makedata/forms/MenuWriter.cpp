/*
 * Stores the menu and the keys of a form as rows of MenuDesign. write() sends both lists through
 * writeEntries(), which gives each entry its code and order, writes its row and then calls itself
 * for the entries below it. entryOf() reads the words of one line and may replace the code, so the
 * row, its captions and its children all use the code as it stands afterwards.
 */
#include "MenuWriter.h"

#include "FormFile.h"

#include <QFile>
#include <QRegularExpression>

namespace {

// The numbers that menus store, by the names of the program's icons.
int iconNumber(const QString& name) {
    // The list is read once, at the first icon. If it can't be opened, the table stays empty and
    // each icon is reported as unknown.
    static const QHash<QString, int> numbers = [] {
        QHash<QString, int> result;
        QFile list(QStringLiteral(SUITE_SOURCE_DIR "/src/toolkit/look/icons.txt"));
        if (!list.open(QIODevice::ReadOnly)) return result;
        for (const QByteArray& line : list.readAll().split('\n')) {
            const int number = line.left(line.indexOf(' ')).toInt();
            // Numbers start at 1, so that 0 can mean "no such icon" to the caller.
            if (number > 0) result.insert(QString::fromLatin1(line.mid(line.indexOf(' ') + 1)), number);
        }
        return result;
    }();
    return numbers.value(name);
}

}  // namespace

void MenuWriter::write(FormContext& form, const std::vector<SourceLine>& menu, const std::vector<SourceLine>& keys) {
    // The count starts anew for each form but runs on from the menu to the keys, which keeps their
    // codes apart: if form 12 has three menu entries, its first key gets 1204.
    m_count = 0;
    writeEntries(form, menu, 1, 0);
    writeEntries(form, keys, 0, 0);
}

void MenuWriter::writeEntries(FormContext& form, const std::vector<SourceLine>& lines, int menuType, int parent) {
    int order = 0;
    for (const SourceLine& line : lines) {
        int code = form.id * 100 + ++m_count;
        // Must come before MenuCode is set, because a number in the line replaces the code. The
        // count has moved on all the same, so the codes of later entries don't depend on it.
        ColumnValues values = entryOf(form, line, code);
        values[QStringLiteral("MenuCode")] = QString::number(code);
        values[QStringLiteral("ObjectID")] = QString::number(form.id);
        values[QStringLiteral("MenuType")] = QString::number(menuType);
        values[QStringLiteral("ParentCode")] = QString::number(parent);
        values[QStringLiteral("MenuOrder")] = QString::number(++order);

        std::vector<SourceLine> settings, entries;
        for (const SourceLine& child : line.children) {
            // A line below an entry that reads "Column = value" sets a column of its row; any
            // other is an entry of its own one level deeper.
            QString name, value;
            (splitSetting(child.text, name, value) ? settings : entries).push_back(child);
        }
        form.applySettings(m_menu, settings, values);
        m_menu.write(values, line.place);
        // After the loop over the children the code is final, and it becomes their ParentCode.
        // Their order starts at 1 again.
        writeEntries(form, entries, menuType, code);
    }
}

ColumnValues MenuWriter::entryOf(FormContext& form, const SourceLine& line, int& code) {
    static const QRegularExpression shortCut(QStringLiteral(R"(^((Ctrl|Shift|Alt)\+)*[A-Z][A-Za-z0-9]*$)"));
    static const QRegularExpression option(QStringLiteral(R"(^\[[A-Za-z]\w*\]$)"));
    QString text = line.text;
    // The event is cut off first, so that a " : " inside its steps isn't taken for the start of
    // the caption. Of "button Ctrl+S : CAPTION -> STEPS" the words "button Ctrl+S" are left for
    // the loop.
    const QString event = cutBehind(text, QStringLiteral(" -> "));
    const QString caption = cutBehind(text, QStringLiteral(" : "));
    ColumnValues values;
    for (const QString& word : text.split(QLatin1Char(' '), Qt::SkipEmptyParts)) {
        bool isNumber = false;
        const int number = word.toInt(&isNumber);
        if (isNumber) {
            code = number;
        } else if (option.match(word).hasMatch()) {
            // Has to be asked before the next case, which takes whatever else begins with a
            // bracket: "[Name]" is an option, "[A,B]" a caption.
            values[QStringLiteral("MenuName")] = word;
        } else if (word == QLatin1String("-") || word.startsWith(QLatin1Char('['))) {
            values[QStringLiteral("MenuCaption")] = word;
        } else if (word == QLatin1String("button")) {
            values[QStringLiteral("MenuShakhes")] = QStringLiteral("1");
        } else if (word.startsWith(QLatin1String("tile="))) {
            values[QStringLiteral("Thumbnail")] = QStringLiteral("1");
            values[QStringLiteral("ThumbnailImage")] = word.mid(5);
        } else if (word.startsWith(QLatin1String("icon="))) {
            const int icon = iconNumber(word.mid(5));
            if (icon == 0) throw SourceError(line.place, QStringLiteral("no icon is called \"%1\"").arg(word.mid(5)));
            values[QStringLiteral("MenuImage")] = QString::number(icon);
        } else if (shortCut.match(word).hasMatch()) {
            // The pattern also fits a plain word with a capital, such as F5 or Delete. Words in
            // small letters fall through to the error.
            values[QStringLiteral("ShortCut")] = word;
        } else {
            throw SourceError(line.place, QStringLiteral("\"%1\" is no word for a menu entry").arg(word));
        }
    }
    if (!caption.isEmpty()) {
        const QStringList captions = captionsOf(caption, line.place);
        if (captions.join(QString()).contains(QLatin1Char('-')))
            throw SourceError(line.place,
                              QStringLiteral("a menu shows only what stands behind the \"-\" of a caption"));
        values[QStringLiteral("MenuCaption")] = captions.first();
        // Stands behind the loop, because a number among the words may have changed the code that
        // the captions belong to.
        m_captions.write(QStringLiteral("MenuDesign"), code, captions, line.place);
    }
    if (values.count(QStringLiteral("MenuCaption")) == 0)
        throw SourceError(line.place, QStringLiteral("this entry has no caption"));
    if (!event.isEmpty()) form.applySetting(m_menu, QStringLiteral("MenuEvent"), {line.place, event, {}}, values);
    return values;
}

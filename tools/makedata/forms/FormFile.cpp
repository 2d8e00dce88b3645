/*
 * Reads a form's file, and those it builds on, into one FormSource. FormReader goes through the
 * lines: openSection recognises headings, and take files any other line under the section that is
 * open. [like] and [include] read another file on the spot into the same FormSource, so what
 * follows them can replace or leave out what they brought. Within a single file, repeating an
 * entry or a setting is an error.
 */
#include "FormFile.h"

#include <QDirIterator>
#include <QRegularExpression>

#include <algorithm>
#include <iterator>

namespace {

const QStringList fieldSections{QStringLiteral("top"),         QStringLiteral("bottom"), QStringLiteral("kept"),
                                QStringLiteral("grid"),        QStringLiteral("filter"), QStringLiteral("group"),
                                QStringLiteral("title"),       QStringLiteral("header"), QStringLiteral("detail"),
                                QStringLiteral("summary"),     QStringLiteral("footer"), QStringLiteral("goods"),
                                QStringLiteral("goodsgroups"), QStringLiteral("ledger")};

// What tells entries of one section apart: the field, or the key or number of a menu entry.
QString entryName(const SourceLine& entry) {
    return entry.text.section(QLatin1Char(' '), 0, 0);
}

// False means that the entry was already there from the same file. An entry from another file is
// replaced where it stands, so the order stays as inherited. Entries named "-" are never matched
// and always appended.
bool replaceOrAppend(std::vector<SourceLine>& entries, const SourceLine& entry) {
    const auto same = std::find_if(entries.begin(), entries.end(), [&](const SourceLine& other) {
        return entryName(other) == entryName(entry) && entryName(entry) != QLatin1String("-");
    });
    if (same == entries.end()) {
        entries.push_back(entry);
        return true;
    }
    // Must be asked before the assignment, which overwrites the old place.
    const bool elsewhere = same->place.file != entry.place.file;
    *same = entry;
    return elsewhere;
}

class FormReader {
public:
    QString folder;
    FormSource form;

    void read(const QString& file) {
        // The first file has depth 0, so six files can be open inside one another; a seventh is
        // taken for a circle.
        if (m_depth > 5) throw SourceError({file, 1}, QStringLiteral("this file includes itself"));
        ++m_depth;
        // Local to each call, so every file decides afresh whether it replaces the menu and
        // postings read before it.
        bool startedMenu = false, startedPosting = false;
        for (const SourceLine& line : readLines(file)) {
            if (openSection(line)) {
                // Only the first [menu] of a file clears the entries so far; later ones in the
                // same file add to it.
                if (m_section == QLatin1String("menu") && !std::exchange(startedMenu, true)) form.menu.clear();
                // [posting also] keeps the inherited postings. As it counts as a start, too, a
                // later [posting rows] in this file clears nothing either.
                if (m_section == QLatin1String("posting") && !std::exchange(startedPosting, true) &&
                    m_argument != QLatin1String("also"))
                    form.posting.clear();
                continue;
            }
            take(line);
        }
        // After [like] or [include] the outer file has no open section and needs a heading before
        // its next entry. It also keeps the caller from taking the inner file's last section for
        // its own.
        m_section.clear();
        --m_depth;
    }

private:
    QString m_section, m_argument;
    int m_depth = 0;

    // False means that the line is no heading and belongs to the open section. An unknown section
    // name is an error, not an entry.
    bool openSection(const SourceLine& line) {
        static const QRegularExpression heading(QStringLiteral(R"(^\[([a-z]+)(?: (\w+))?\]$)"));
        const auto match = heading.match(line.text);
        if (!match.hasMatch()) return false;
        m_section = match.captured(1);
        m_argument = match.captured(2);
        if (m_section == QLatin1String("like") || m_section == QLatin1String("include")) {
            const QString name = m_argument + QLatin1String(m_section == QLatin1String("like") ? ".form" : ".part");
            const QStringList files = filesBelow(folder, name);
            if (files.isEmpty()) throw SourceError(line.place, QStringLiteral("there is no %1").arg(name));
            // There is only one file to choose from, since filesBelow refuses two of the same
            // name.
            read(files.first());
            return true;
        }
        static const QStringList others{QStringLiteral("form"), QStringLiteral("let"),     QStringLiteral("menu"),
                                        QStringLiteral("keys"), QStringLiteral("posting"), QStringLiteral("without")};
        if (!others.contains(m_section) && !fieldSections.contains(m_section))
            throw SourceError(line.place, QStringLiteral("there is no section [%1]; sections are %2")
                                              .arg(m_section, (others + fieldSections).join(QStringLiteral(", "))));
        static const QStringList postings{QStringLiteral("once"), QStringLiteral("rows"), QStringLiteral("also")};
        if (m_section == QLatin1String("posting") && !postings.contains(m_argument))
            throw SourceError(line.place, QStringLiteral("write [posting once], [posting rows] or [posting also]"));
        return true;
    }

    void take(const SourceLine& line) {
        if (m_section == QLatin1String("form") || m_section == QLatin1String("let")) return takeSetting(line);
        if (m_section == QLatin1String("menu")) return form.menu.push_back(line);
        if (m_section == QLatin1String("posting"))
            return form.posting.push_back({m_argument == QLatin1String("rows"), line});
        if (m_section == QLatin1String("without")) return leaveOut(line);
        if (m_section.isEmpty()) throw SourceError(line.place, QStringLiteral("no section is open here"));
        // For a field section, the first entry creates its list.
        std::vector<SourceLine>& entries = m_section == QLatin1String("keys") ? form.keys : form.fields[m_section];
        if (!replaceOrAppend(entries, line))
            throw SourceError(line.place, QStringLiteral("%1 stands in this section twice").arg(entryName(line)));
    }

    void takeSetting(const SourceLine& line) {
        QString name, value;
        if (!splitSetting(line.text, name, value))
            throw SourceError(line.place, QStringLiteral("should read \"name = value\""));
        SourceLine setting = line;
        setting.text = value;
        auto& settings = m_section == QLatin1String("let") ? form.values : form.settings;
        const auto same = settings.find(name);
        // A setting from another file may be replaced; that is how a form departs from the one it
        // is like.
        if (same != settings.end() && same->second.place.file == line.place.file)
            throw SourceError(line.place, QStringLiteral("%1 is set twice").arg(name));
        settings[name] = setting;
    }

    // Works only on what has been read so far, so [without] has to follow the [like] or [include]
    // whose entries it drops. It removes the name from the keys and from every field section, but
    // not from the menu.
    void leaveOut(const SourceLine& line) {
        const auto named = [&](const SourceLine& entry) { return entryName(entry) == line.text; };
        size_t removed = std::erase_if(form.keys, named);
        for (auto& [section, entries] : form.fields) removed += std::erase_if(entries, named);
        if (removed == 0) throw SourceError(line.place, QStringLiteral("there is no %1 to leave out").arg(line.text));
    }
};

}  // namespace

// The blank before "=" is required, and so is one between "=" and a value. "Width =" gives an
// empty value, and "Filter = a = b" gives "a = b". If the line doesn't match, both results are
// empty.
bool splitSetting(const QString& line, QString& name, QString& value) {
    static const QRegularExpression form(QStringLiteral(R"(^(\w+) =(?: (.*))?$)"));
    const auto match = form.match(line);
    name = match.captured(1);
    value = match.captured(2).trimmed();
    return match.hasMatch();
}

QStringList filesBelow(const QString& folder, const QString& pattern) {
    QStringList files;
    for (QDirIterator found(folder, {pattern}, QDir::Files | QDir::CaseSensitive, QDirIterator::Subdirectories);
         found.hasNext();)
        files << found.next();
    const auto nameOf = [](const QString& file) { return QFileInfo(file).fileName(); };
    // Sorting by name brings equal names together, which adjacent_find needs, and makes the order
    // independent of how the folders are listed.
    std::ranges::sort(files, {}, [&](const QString& file) { return std::pair(nameOf(file), file); });
    if (const auto same = std::ranges::adjacent_find(files, {}, nameOf); same != files.end())
        throw SourceError({same[1], 1}, QStringLiteral("%1 has this name, too").arg(QDir().relativeFilePath(*same)));
    return files;
}

// The folder must be set before reading starts, as [like] and [include] search it.
FormSource readForm(const QString& file, const QString& folder) {
    FormReader reader;
    reader.folder = folder;
    reader.form.place = {file, 1};
    reader.read(file);
    return std::move(reader.form);
}

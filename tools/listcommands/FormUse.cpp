/*
 * Finds out which shipped form files name which command. For each form the constructor asks the
 * Vocabulary for the commands its design knows, picks possible names out of all its lines and
 * notes the file for each that is known. The notes hang on the address of a Command, so filesOf
 * has to be asked with the same object, not with a copy.
 */
#include "FormUse.h"

#include "../makedata/forms/FormFile.h"
#include "designer/forms/DesignCheck.h"

#include <QFileInfo>
#include <QRegularExpression>

namespace {

QString nameOf(const Place& place) {
    const QFileInfo file(place.file);
    return file.suffix() == u"form" ? file.completeBaseName() : file.fileName();
}

// "Name#…" and "Name=…" are steps of a script; an event is "OnExit = Name" or stands behind the arrow of a menu entry.
template <class Visit>
void forCommandNames(const SourceLine& line, Visit visit) {
    // Parameters can match, too: "A#b#C#" yields A, b and C. The caller drops what the form
    // doesn't know as a command.
    static const QRegularExpression name(
        QStringLiteral(R"((?:^|#|; )\s*(\^?[\w+]+)(?=#)|^(\w+)(?==)|(?: -> |^(?:On\w+|\w+Event) = )(\^?[\w+]+))"));
    // Only one of the three groups takes part in a match, so the last captured one is the name.
    for (const QRegularExpressionMatch& found : name.globalMatch(line.text))
        visit(found.captured(found.lastCapturedIndex()), line.place);
    for (const SourceLine& child : line.children) forCommandNames(child, visit);
}

std::vector<SourceLine> linesOf(const FormSource& form) {
    std::vector<SourceLine> lines(form.menu);
    lines.insert(lines.end(), form.keys.begin(), form.keys.end());
    for (const auto& [section, fields] : form.fields) lines.insert(lines.end(), fields.begin(), fields.end());
    for (const auto& [name, value] : form.values) lines.push_back(value);
    // The name is put back before the value, because the pattern knows an event by its "OnExit =
    // ".
    for (const auto& [name, value] : form.settings)
        lines.push_back({value.place, name + QStringLiteral(" = ") + value.text, value.children});
    return lines;
}

}  // namespace

FormUse::FormUse(const std::vector<const CommandTable*>& tables) {
    const QString folder = QStringLiteral(SUITE_SOURCE_DIR "/data/forms");
    for (const QString& file : filesBelow(folder, QStringLiteral("*.form"))) {
        const FormSource form = readForm(file, folder);
        Design design;
        for (const auto& [name, value] : form.settings) design.object.AddItem(name, value.text);
        QHash<QString, const Command*> known;
        for (const Command* command : Vocabulary(tables, design).commands()) known.insert(command->name, command);
        for (const SourceLine& line : linesOf(form))
            forCommandNames(line, [&](const QString& name, const Place& place) {
                if (const Command* command = known.value(name)) m_files[command] << nameOf(place);
            });
    }
}

QString FormUse::filesOf(const Command& command) const {
    QStringList files = m_files.value(&command).values();
    // A set has no fixed order, and without sorting the list could change from run to run.
    files.sort(Qt::CaseInsensitive);
    return files.join(QStringLiteral(", "));
}

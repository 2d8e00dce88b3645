/*
 * Asks the user for an Excel file, and reads text files as lines. The first parameter decides
 * whether the dialog opens in a folder of the form and user, titled by the first line of its
 * Readme.txt, or where the last choice was made.
 */
#include "actions/engines/ChooseSheet.h"

#include "catalog/Lines.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "session/Texts.h"

#include <QFileDialog>
#include <QStringDecoder>

namespace {

constexpr Phrase chooseFile{u"انتخاب فایل Excel", u"Choose an Excel file", u"اختيار ملف Excel"};

QString folderOfForm(const Call& call, const Items& parameters) {
    QString folder = QStringLiteral("MyExcel\\%1\\%2").arg(call.form.ObjectId).arg(session().CurrentUserId);
    // Stops at the first empty parameter, so a third one without a second adds no folder.
    for (int level = 1; level <= 2 && !parameters.value(level).isEmpty(); ++level)
        folder += u'\\' + call.value(parameters[level]);
    return folder;
}

}  // namespace

QString chooseSheet(const Call& call) {
    static QString folder;  // stays from one import to the next
    const Items parameters = call.p1.contains(u',') ? commaItems(call.p1) : Items({call.p1, call.p2, call.p3});
    QString title;
    if (!parameters[0].trimmed().isEmpty()) {
        const QString own = folderOfForm(call, parameters);
        folder = mappedPath(own);
        title = firstLineOf(mappedPath(own + QStringLiteral("\\Readme.txt"))).value_or(QString()).trimmed();
    }
    const QString file = QFileDialog::getOpenFileName(call.window.widget(), title.isEmpty() ? chooseFile.text() : title,
                                                      folder, QStringLiteral("Excel (*.xls *.xlsx)"));
    // A cancelled dialog gives an empty name and must not wipe the remembered folder.
    if (!file.isEmpty()) folder = QFileInfo(file).path();
    return file;
}

std::optional<QStringList> linesOfFile(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return {};
    const QByteArray bytes = file.readAll();
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = utf8(bytes);
    // Bytes that aren't valid UTF-8 are decoded again from the start as windows-1256, so one bad
    // sequence changes the reading of the whole file.
    return textLines(utf8.hasError() ? QStringDecoder("windows-1256")(bytes) : text);
}

std::optional<QString> firstLineOf(const QString& path) {
    const auto lines = linesOfFile(path);
    return lines ? std::optional(lines->first()) : std::nullopt;
}

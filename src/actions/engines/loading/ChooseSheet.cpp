/*
 * Turns a command's parameters into a starting folder and a title for the file dialog, and decodes
 * text files. chooseSheet unpacks the parameters first, since ownFolder reads all three, and it
 * keeps the folder of the chosen file for later calls that name no folder of their own. The title
 * from Readme.txt goes through linesOfFile, so it may be in either encoding.
 */
#include "actions/engines/loading/ChooseSheet.h"

#include "catalog/Lines.h"
#include "dialogs/FileChooser.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "sheets/GridExport.h"

#include <QDir>
#include <QFile>
#include <QStringDecoder>

namespace {

constexpr Phrase chooseFile{u"انتخاب فایل Excel", u"Choose an Excel file", u"اختيار ملف Excel"};
const QString sheetFiles = QStringLiteral(
    "Microsoft Office Excel (All) (*.xls *.xlsx);;Microsoft Office Excel (2003) (*.xls);;"
    "Microsoft Office Excel (2007) (*.xlsx)");

void unpack(Call& call) {
    if (!call.p1.contains(u',')) return;
    const Items items = commaItems(call.p1);
    // With four items or more only the first is kept: "a,b,c,d" gives "a" and two empty
    // parameters.
    const bool fits = items.size() <= 3;
    call.p1 = items[0];
    call.p2 = fits ? items.value(1).trimmed() : QString();
    call.p3 = fits ? items.value(2).trimmed() : QString();
}

QString ownFolder(const Call& call, const SheetPlace& place) {
    QString path = QStringLiteral("MyExcel\\%1\\%2").arg(call.form.ObjectId).arg(session().CurrentUserId);
    if (place.subfolders && !call.p2.isEmpty()) {
        path += u'\\' + call.value(call.p2);
        if (!call.p3.isEmpty()) path += u'\\' + call.value(call.p3);
    }
    return mappedPath(path);
}

QString titleIn(const QString& folder) {
    const QString line = firstLineOf(QDir(folder).filePath(QStringLiteral("Readme.txt"))).value_or(QString()).trimmed();
    return line.isEmpty() ? chooseFile.text() : line;
}

}  // namespace

QString chooseSheet(Call& call, const SheetPlace& place) {
    static QString lastFolder;
    unpack(call);
    const bool hasOwnFolder = !call.p1.trimmed().isEmpty();
    QString folder = hasOwnFolder ? ownFolder(call, place) : lastFolder;
    // lastFolder is empty until a sheet has been chosen, so the first call without its own folder
    // starts among the exports, too.
    if (!hasOwnFolder && (place.amongExports || !QFileInfo::exists(folder))) {
        GetNewExcelFileName(folder);
        folder = QFileInfo(folder).path();
    }
    const QString file = chooseExistingFile(hasOwnFolder ? titleIn(folder) : chooseFile.text(), folder, sheetFiles);
    if (!file.isEmpty()) lastFolder = QFileInfo(file).path();
    return file;
}

std::optional<QStringList> linesOfFile(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return {};
    const QByteArray bytes = file.readAll();
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    // Storing the result in a QString runs the lazy decoder, which must happen before hasError()
    // is asked. Stateless makes a sequence cut off at the end an error as well.
    const QString text = utf8(bytes);
    return textLines(utf8.hasError() ? QStringDecoder("windows-1256")(bytes) : text);
}

std::optional<QString> firstLineOf(const QString& path) {
    const auto lines = linesOfFile(path);
    return lines ? std::optional(lines->first()) : std::nullopt;
}

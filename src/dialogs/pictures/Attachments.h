// Files that belong to records. A cell holds the path of a copy in the attachment folder, so the record keeps its file
// when the original is moved. Copies are never overwritten or deleted: another record may name them.
#pragma once

#include <QImage>
#include <QString>

namespace sqlserver {
class Connection;
}

QString attachmentFolder();  // option "FormVideo", else "Attachments" in the program's folder
QString attachmentFolderOf(sqlserver::Connection& books);  // the same for books that may not be open
// The file of a stored path. If the file is gone, the attachment folder is searched for it, since that may have moved.
QString attachmentFile(const QString& stored, const QString& folder = attachmentFolder());
QString keepAttachment(const QString& file, const QString& name);  // the path of the copy; throws with the reason

bool isPdf(const QString& file);
bool isPicture(const QString& file);
bool savePicture(const QImage& picture, const QString& file);  // whole, or not at all
QImage loadPicture(const QString& file);   // of a PDF its first page; null for other and missing files
void openAttachment(const QString& file);  // in the desktop's viewer; throws for missing files and for programs

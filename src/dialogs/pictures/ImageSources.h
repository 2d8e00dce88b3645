// Where a picture comes from. Scanner and camera are worked by the desktop's tools (scanimage; fswebcam or ffmpeg).
// Each function answers the path of a file, made in `folder` if need be, and "" when the user left; failures throw.
#pragma once

#include <QStringList>

#include <functional>

class QMimeData;
class QObject;
class QWidget;

QString takeFromFile(const QString& patterns);                       // "*.png *.jpg"
QString takeFromData(const QMimeData* data, const QString& folder);  // of the clipboard or a drop; "" without any
QString takeFromScanner(const QString& folder);
QString takeFromCamera(const QString& folder);

QStringList cameras();
bool hasCamera();
void whenScannerFound(QObject* receiver, std::function<void()> found);  // looking takes seconds, so nobody waits for it

// A picture of a form or a record in a window of its own, beside the work. One window shows the last one asked for.
#pragma once

class QPixmap;
class QString;

void ShowImagePreview(const QPixmap& picture, const QString& hint);

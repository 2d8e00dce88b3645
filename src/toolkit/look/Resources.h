// The fonts, icons and lists embedded below ":/look/".
#pragma once

#include <QByteArray>
#include <QString>

QByteArray lookResource(const QString& path);  // empty: the program holds no such file

// The fonts, icons and lists embedded below ":/look/".
#pragma once

#include <QByteArray>
#include <QString>

QByteArray lookResource(const QString& path);  // empty when there is none

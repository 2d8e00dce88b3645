// The resources of a static library are dropped by the linker unless a call from outside any namespace asks for them.
#include "toolkit/look/Resources.h"

#include <QFile>

static void initResources() {
    Q_INIT_RESOURCE(look);
}

QByteArray lookResource(const QString& path) {
    initResources();
    QFile file(QStringLiteral(":/look/") + path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

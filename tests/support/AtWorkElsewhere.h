// The mark that another program keeps while its user has books open: a file like "at-work/101@voksimple".
#pragma once

#include <QFile>

#include <fcntl.h>

inline bool holdMark(QFile& file) {
    struct flock mark = {};
    mark.l_type = F_RDLCK;
    return file.open(QIODevice::ReadWrite) && fcntl(file.handle(), F_OFD_SETLK, &mark) == 0;
}

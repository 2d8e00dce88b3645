// A file that takes its name, and the place of an older one, only when all of it is on the disk. Qt's own class reports
// success when the disk was too full for the last part, and leaves an empty or cut file behind.
#pragma once

#include <QSaveFile>

class WholeFile : public QSaveFile {
public:
    using QSaveFile::QSaveFile;

    bool commit() {
        const bool isWhole = flush() && error() == NoError;
        const QString reason = errorString();  // QSaveFile::commit() forgets the reason
        if (!isWhole) cancelWriting();
        if (QSaveFile::commit()) return true;
        if (!isWhole) setErrorString(reason);
        return false;
    }

protected:
    // A disk that fills up takes the beginning of a part without an error; the attempt to write the rest gives one.
    qint64 writeData(const char* data, qint64 size) override {
        for (qint64 written = 0; written < size;) {
            const qint64 taken = QSaveFile::writeData(data + written, size - written);
            if (taken <= 0) return -1;
            written += taken;
        }
        return size;
    }
};

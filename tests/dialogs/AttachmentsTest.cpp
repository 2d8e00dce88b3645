// Pictures that the program writes itself: pasted ones, and charts.
#include "dialogs/pictures/Attachments.h"
#include "support/FullDisk.h"

#include <gtest/gtest.h>
#include <QFile>
#include <QTemporaryDir>

TEST(SavedPictures, AreWholeOrAFailure) {
    const QTemporaryDir folder;
    const QImage picture(300, 300, QImage::Format_RGB32);
    for (const char* name : {"a.png", "a.jpg", "a.Bmp"}) {
        const QString file = folder.filePath(name);
        {
            // The disk is full until this block ends. A save that fails must say so and leave no
            // torn file, and the same name has to work once there is room again.
            const FullDisk full(100);
            EXPECT_FALSE(savePicture(picture, file)) << name;
            EXPECT_FALSE(QFile::exists(file)) << name;
        }
        EXPECT_TRUE(savePicture(picture, file) && loadPicture(file).size() == picture.size()) << name;
    }
}

// Pictures beside the work: a large view of one, and the small window that follows the current row of a grid without
// ever taking the keyboard from it.
#pragma once

#include "dialogs/pictures/PictureView.h"

#include <QDialog>

class TFrmPreview : public QDialog {  // show() it beside the work, or exec() it
public:
    explicit TFrmPreview(QWidget* parent = nullptr);

    void setPicture(const QImage& picture, const QString& hint);

    PictureView* const Image;
};

void ShowImagePreview(const QPixmap& picture, const QString& hint);  // a single window serves all pictures

class TFrmShowPicture : public QWidget {
public:
    TFrmShowPicture();

    // The bounds place it when it opens; after that it stays where the user has put it.
    void showFile(const QString& stored, const QRect& bounds);

    PictureView* const ImgSgmain;
};

TFrmShowPicture& FrmShowPicture();
void closePictureWindow();  // by a window that closes

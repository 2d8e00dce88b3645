// A pane beside the grid with fields and picture of the current row's code. At first only its button shows.
#pragma once

#include <QWidget>

class PictureView;
class QToolButton;
class TFormInfo;
class TZyRStringGrid;

class DetailPane : public QWidget {
public:
    DetailPane(const TFormInfo& form, QWidget* parent);
    void followRow();

private:
    void fold(bool folded);

    const TFormInfo& m_form;
    QToolButton* m_button;
    TZyRStringGrid* m_fields;
    PictureView* m_picture;
    std::optional<QString> m_code;  // on show
};

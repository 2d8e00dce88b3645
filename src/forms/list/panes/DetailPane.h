// Beside the grid: the fields and the picture of the code in the current row. It starts folded to its button.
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

// The controls of one field on a panel: editor, label, "..." button. Their names are the column's with "Txt", "Cbo" or
// "Chk", "Lbl" and "Btn" in front; scripts find them by these.
#pragma once

#include "formbuilder/editors/ColumnEditor.h"

#include <QRect>

class QAbstractButton;
class QLabel;

enum class FieldUse { Header, Plan };  // a plan is a picture with the fields drawn on it

struct FieldControls {
    ColumnEditor* editor = nullptr;
    QLabel* label = nullptr;
    QAbstractButton* button = nullptr;  // null for most fields
    int index = 0;
};

// Index -1 makes the field visible whatever its column says. A field with a `problem` in its definition is marked as
// refused, with the problem in its tip.
FieldControls createFieldControls(TZyColumn& column, QWidget* parent, int index, FieldUse use,
                                  const QString& problem = {});

// The label stands right of the editor, in left-to-right forms left of it.
void placeFieldControls(const FieldControls& field, const QRect& editor, bool leftToRight);

inline constexpr int editorHeight = 22;

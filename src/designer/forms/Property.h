// A descriptor of one column of a definition's record; the sheet makes its editor from it. Pages are lists of these.
#pragma once

#include "admin/definitions/Design.h"
#include "session/Texts.h"

struct PropertyChoice {
    QString value, caption = {};  // without a caption the value is shown
};
using Choices = QList<PropertyChoice>;

enum class Editor {
    OfBuilder,  // a column of ObjectRows: as the table of column properties says
    Heading,
    Words,
    Code,  // names and statements, written from the left
    Lines,
    Number,
    Flag,
    Choice,
    Offer,  // code with a list of suggestions
    Colour,
    Key,
    Event  // the column and its three parameters
};

struct Property {
    QString column;
    Phrase caption;
    Editor editor = Editor::OfBuilder;
    Choices (*choices)(const Design&, const TDualList& record) = nullptr;
    QString follower = {};  // a column that takes the same value as long as it had the same
};
using Properties = std::vector<Property>;

inline Property heading(const Phrase& caption) {
    return {{}, caption, Editor::Heading};
}

Editor editorOf(const Property& property);  // never OfBuilder
Choices choicesOf(const Property& property, const Design& design, const TDualList& record);
QString choiceCaption(const Choices& choices, const QString& value);
QString memberCaption(const QString& member);  // "EtDate" in the user's words

Choices backColours();
Choices plainChoices(const QStringList& values);
QStringList tableColumns(const Design& design, const TDualList& field);  // empty: the field's table can't be read

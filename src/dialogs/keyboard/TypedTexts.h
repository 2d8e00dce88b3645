// Whether the user has typed something into a window that is stored nowhere yet: Esc asks before it is lost, as in
// documents.
#pragma once

#include <QList>
#include <QVariant>

class QWidget;

class TypedTexts {
public:
    void watch(const QList<QWidget*>& fields);  // from now on, with what they hold
    void stored();                              // the fields' present texts are saved
    bool mayBeLost() const;                     // no text is unsaved, or the user gives it up

private:
    struct Field {
        const QWidget* widget;
        QVariant text;
    };
    QList<Field> m_fields;
};

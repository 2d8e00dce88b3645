// Window classes by name. A window is made on first use; the program-wide reference of its class points to the newest
// one, and is empty again when that window is gone.
#pragma once

#include "forms/FormWindow.h"

#include <QPointer>

#include <functional>

using FormFactory = std::function<FormWindow*()>;

class FormRegistry {
public:
    void add(const QString& className, FormFactory factory);
    bool knows(const QString& className) const { return m_classes.contains(className); }

    FormWindow* current(const QString& className) const;  // null when none was made yet
    FormWindow* instance(const QString& className);       // the current one, made when there is none
    FormWindow* another(const QString& className);        // a new one, which becomes the current one

private:
    struct Entry {
        FormFactory make;
        QPointer<FormWindow> window;
    };
    QHash<QString, Entry> m_classes;
};

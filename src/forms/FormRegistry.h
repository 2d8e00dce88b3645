// Window classes by name. Most windows are made for one opening; the few that dock into the main window are kept.
#pragma once

#include "forms/FormWindow.h"

#include <QPointer>

#include <functional>

using FormFactory = std::function<FormWindow*()>;

class FormRegistry {
public:
    void add(const QString& className, FormFactory factory);
    bool knows(const QString& className) const { return m_classes.contains(className); }

    // A name that is added twice, or asked for and never added, is a fault of the program and throws.
    OpenedWindow<FormWindow> another(const QString& className) const;
    FormWindow* instance(const QString& className);  // the kept one, made on first use; its parent owns it

private:
    struct Entry {
        FormFactory make;
        QPointer<FormWindow> window;
    };
    QHash<QString, Entry> m_classes;
};

// Opens a stored definition by name or number: its Model and Type choose a window class.
#pragma once

#include "session/Services.h"

#include <functional>

class FormRegistry;

class Dispatcher {
public:
    explicit Dispatcher(FormRegistry& registry);

    // By name: "FactorFNormal" opens without blocking, "***SUFFIX" as second option opens on another company catalog.
    QString open(const QString& name, const QString& option1, const QString& option2, const Opening& opening = {});
    QString open(int objectId, const QString& option1, const QString& option2, const Opening& opening = {});
    QString openHot(const QString& name, const QString& option1, const QString& option2,
                    const Opening& opening = {});  // without those options

    // Shows a message, such as that no definition has the name. The program shows it in its window, tests keep a list.
    std::function<void(const QString& text)> notice;

private:
    FormRegistry& m_registry;
};

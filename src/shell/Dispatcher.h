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

    // Shows that no definition has the name; the program sets its window, tests a list.
    std::function<void(const QString& text)> notice;

private:
    FormRegistry& m_registry;
};

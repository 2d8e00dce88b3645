// An error that ends a script. The runner adds where it happened, once; whoever started the script shows it.
#pragma once

#include <QString>

#include <stdexcept>

class ScriptError : public std::runtime_error {
public:
    explicit ScriptError(const QString& reason, const QString& place = {});
    bool hasPlace() const { return m_hasPlace; }

private:
    bool m_hasPlace;
};

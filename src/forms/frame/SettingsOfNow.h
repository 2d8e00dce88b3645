// The options, presets and working date that a document, sheet or row begins with: its window may stay open for days.
#pragma once

#include "catalog/NewOptions.h"
#include "formbuilder/layout/Presets.h"

#include <QElapsedTimer>

class QEvent;
class QObject;
class QWidget;

class SettingsOfNow {
public:
    void read(TFormInfo& form);  // behind the building of its columns
    // With this event the user may begin something, and what was taken last is no longer new.
    bool areDue(const QWidget& window, const QObject* watched, const QEvent& event) const;
    bool take(int firstRow);  // renews defaults from that row on; true: a default has changed
    void presetPanel() const { m_presets.presetPanel(); }
    void showDecimals() const { useDecimals(m_decimals); }  // another window may have begun something with others

private:
    void noteTime();

    Decimals m_decimals = {};
    Presets m_presets;
    QElapsedTimer m_sinceTaken;
    QString m_workingDate;
};

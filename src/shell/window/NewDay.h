// A program that stays open overnight asks once, before the first entry of the new day, which date that is for. A date
// that was chosen on purpose therefore holds until its day at the desk is over. What a start does once a day follows.
#pragma once

#include "dialogs/keyboard/KeySilence.h"

#include <QDate>
#include <QPointer>

#include <functional>
#include <memory>
#include <vector>

class NewDay : public QObject {
public:
    NewDay();

    std::function<void()> dateChanged = [] {},
                          begun = [] {};  // the second one behind the question, whatever its answer

private:
    struct Input {
        QPointer<QObject> receiver;
        std::unique_ptr<QEvent> event;
    };

    bool eventFilter(QObject* receiver, QEvent* event) override;
    bool mayAsk() const;
    void ask();
    void handOn();

    QDate m_day;  // day of the last start or question
    std::vector<Input> m_kept;
    KeySilence m_silence{[this] { ask(); }};  // since the last key: a scan or a word comes to its end first
    bool m_asks = false;
};

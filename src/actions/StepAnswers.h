// What is asked twice is answered once: repeat() lies between the two.
#pragma once

#include "posting/vouchers/VoucherChoice.h"
#include "session/Services.h"

#include <QScopedValueRollback>

#include <algorithm>
#include <utility>
#include <vector>

// What the user was asked during a step, and his answers to equal questions in their order.
template <typename Answer>
class Remembered {
public:
    // `ask` runs only when no answer to an equal question is left from the run before. If it
    // throws, nothing is noted.
    template <typename Ask>
    Answer answer(const QString& question, const Ask& ask) {
        const auto known = std::ranges::find(m_known, question, &Asked::first);
        if (known == m_known.end()) return m_given.emplace_back(question, ask()).second;
        const Answer answer = known->second;
        // An answer is used up, so equal questions get theirs in order: "Yes" and then "No" come
        // back as "Yes" and then "No".
        m_known.erase(known);
        return answer;
    }
    void repeat() { m_known = std::exchange(m_given, {}); }

private:
    using Asked = std::pair<QString, Answer>;
    std::vector<Asked> m_given, m_known;
};

// When a step is repeated, the user isn't asked again.
class StepAnswers : public MessageBoxes, public Prompts, public VoucherQuestions {
public:
    int show(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons, int defaultButton) override {
        // Title and notes together are the key, so a message whose wording changed between the
        // runs, such as another amount in the notes, is put to the user again.
        return m_messages.answer(title + notes,
                                 [&] { return m_boxes->show(title, notes, icon, buttons, defaultButton); });
    }
    QString askValue(const ValueQuestion& question) override {
        return m_values.answer(question.title + question.label, [&] { return m_prompts->askValue(question); });
    }
    std::optional<QString> askNote(const QString& title, const QString& text) override {
        return m_notes.answer(title, [&] { return m_prompts->askNote(title, text); });
    }
    // An error has no answer to keep, so a repeated step shows it again.
    void showError(const QString& text) override { m_prompts->showError(text); }
    VoucherChoice askForVoucher(const VoucherSeries& series, const QString& date, int sType, int aType) override {
        return m_vouchers.answer(series.year + u' ' + date,
                                 [&] { return m_window->askForVoucher(series, date, sType, aType); });
    }
    void repeat() {
        m_messages.repeat();
        m_values.repeat();
        m_notes.repeat();
        m_vouchers.repeat();
    }

private:
    Remembered<int> m_messages;
    Remembered<QString> m_values;
    Remembered<std::optional<QString>> m_notes;
    Remembered<VoucherChoice> m_vouchers;
    // These three must stay above the rollbacks: members are initialised in the order of
    // declaration, so they still get the objects that were in place before. Read later, they would
    // point to this object, and a question would call itself without end.
    MessageBoxes* m_boxes = services().messages;
    Prompts* m_prompts = services().prompts;
    VoucherQuestions* m_window = voucherQuestions();
    // As long as this object lives, questions through the shared pointers arrive here; its end
    // puts the former pointers back. Objects that overlap must therefore end in reverse order.
    QScopedValueRollback<MessageBoxes*> m_boxesInPlace{services().messages, this};
    QScopedValueRollback<Prompts*> m_promptsInPlace{services().prompts, this};
    QScopedValueRollback<VoucherQuestions*> m_windowInPlace{voucherQuestions(), this};
};

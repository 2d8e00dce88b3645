/*
 * Plays the user while a case runs: it notes messages, alerts, errors and opened definitions, and
 * answers from the lists of the case. listen() puts this object in the place of the program's
 * services and hooks two dialogs; from then on questions, values and notes take the front of
 * answers by way of answerTo(), and openings take the front of picks. A standing answer goes
 * before both lists, and one counter limits it across all these ways. What no pick answers goes on
 * to the definitions that listen() found, so listen() has to come first.
 */
#include "Listener.h"

#include "NamedValues.h"
#include "dialogs/details/CountQuestions.h"
#include "dialogs/details/ListPreview.h"
#include "toolkit/table/PastedList.h"

// The services and both dialog hooks point to this object, so they are replaced before it is gone;
// a call after that would reach a dead listener.
Listener::~Listener() {
    services() = silentServices();
    countQuestionsAnswer() = nullptr;
    listPreviewAnswer() = nullptr;
}

void Listener::listen() {
    // Kept before this object takes the place, since open() and run() pass on to it. Two calls
    // with no new services between them would keep this object itself, and open() would call
    // itself without end.
    m_definitions = services().definitions;
    services().messages = this;
    services().alerts = this;
    services().definitions = this;
    services().prompts = this;
    // "yes" or "no" for all rows; the window itself takes the keys of a dialog.
    countQuestionsAnswer() = [this]() -> std::optional<bool> {
        // No value leaves the question to the window. Otherwise one answer is used up, and any
        // text but "yes" counts as no.
        if (answers.isEmpty() || standingAnswer) return std::nullopt;
        return answers.takeFirst() == u"yes";
    };
    listPreviewAnswer() = [this](ListProposal& list) -> std::optional<bool> {
        // With times at 20 the first 20 calls take the list and the 21st refuses it.
        if (standingAnswer) return standingAnswer->times-- > 0;
        // value(0) is an empty text when no answer is left, so the comparisons here need no check
        // of their own.
        if (answers.value(0) == u"window") return answers.removeFirst(), std::nullopt;  // a dialog's keys follow
        told << list.warnings();
        if (!list.standing().isEmpty()) told << list.lacking();
        // A pasted list is settled here completely. For a file without "=" in the answer, at most
        // the way of the rows is set below, and the window goes on by itself.
        if (!list.isFile() || answers.value(0).contains(u'=')) return answerList(list);
        // A case opens files by keys, too. "no": the rows that it lacks stay, "yes": they go.
        static const QHash<QString, RowsThere> lacking{{"no", RowsThere::Corrected}, {"yes", RowsThere::Replaced}};
        // The answer is taken only when rows are there already and it is "yes" or "no"; otherwise
        // it stays in front for the next question.
        if (!list.standing().isEmpty() && lacking.contains(answers.value(0)))
            list.rowsThere = lacking[answers.takeFirst()];
        return std::nullopt;
    };
    services().findingsViewer = [this](const QString&, const QStringList& lines) { messages << lines; };
}

QString Listener::answerTo(const QString& question) {
    // An empty text is how a cancelled question looks to the callers, so a standing answer that is
    // used up cancels from then on.
    if (standingAnswer) return standingAnswer->times-- > 0 ? standingAnswer->text : QString();
    // A missing answer is noted as an error, and the program goes on as if the user had cancelled.
    if (answers.isEmpty()) errors << "no answer for: " + question;
    const QString answer = answers.isEmpty() ? QString() : answers.takeFirst();
    return answer == u"cancel" ? QString() : answer;
}

// "Amount = To pay, below": what the user changes in a pasted list before he takes it. Where a case says nothing, the
// list is taken as it is proposed, and the first way of the rows that are there already.
bool Listener::answerList(ListProposal& list) {
    static const QHash<QString, RowsThere> ways{
        {"below", RowsThere::Below}, {"corrected", RowsThere::Corrected}, {"instead", RowsThere::Replaced}};
    static const QStringList others{"Enter", "yes", "no", "cancel", "vat", "no vat"};
    // An answer is taken only if it is meant for a list: it has a "=", or its part before the
    // first comma is a known word. So "below, vat" is taken, while "5" stays for the next
    // question.
    const bool isAnswered =
        !answers.isEmpty() && (answers[0].contains(u'=') || ways.contains(answers[0].section(u',', 0, 0)) ||
                               others.contains(answers[0].section(u',', 0, 0)));
    const QString answer = isAnswered ? answers.takeFirst() : QString();
    const bool isOpen = list.rowsThere == RowsThere::Open && !list.standing().isEmpty();
    // Only without an answer is the first way chosen. An answer that names no way, such as "vat",
    // leaves the choice open, and that is noted as an error below.
    if (isOpen && !isAnswered) list.rowsThere = list.ways().front();
    const auto& [all, titles, rows, head] = list.lines();
    // An empty answer still gives one empty part, which changes nothing. "Enter" and "yes" also
    // end at the check for an empty source.
    for (const QString& change : answer.split(QStringLiteral(", "))) {
        if (change == u"no" || change == u"cancel") return false;
        if (ways.contains(change)) list.rowsThere = ways[change];
        if (change.endsWith(u"vat")) list.sayVat(change == u"vat");
        // "Amount = To pay" gives the title "Amount" and the source "To pay"; a source of "-"
        // leaves the column out.
        const QString title = change.section(u'=', 0, 0).trimmed(), from = change.section(u'=', 1).trimmed();
        if (from.isEmpty()) continue;
        const auto target = std::ranges::find(list.targets(), title, [&](int column) { return list.titleOf(column); });
        const bool isTarget = target != list.targets().end(), isLeftOut = from == u"-";
        const QString column = isLeftOut ? title : from;
        // Counts from 0. For "-" the place that the target has now comes first. Then the text is
        // looked up among the titles, and last it is read as a number from 1: "3" gives 2, and a
        // text that is neither gives -1, which is the error below.
        const int there = isTarget && isLeftOut ? list.placedAt(*target) : -1,
                  across = there >= 0                ? there
                           : titles.contains(column) ? int(titles.indexOf(column))
                                                     : column.toInt() - 1;
        if (!(isTarget || isLeftOut) || across < 0)
            errors << "the list has no such column: " + change;
        else
            list.place(across, isLeftOut ? 0 : *target);
    }
    if (list.rowsThere == RowsThere::Open && !list.standing().isEmpty())
        errors << "Enter stays until the case says \"below\", \"corrected\" or \"instead\": " +
                      list.standing().join(u' ');
    // A column that is still open keeps the list from being taken: the result is false and the
    // message names each such column.
    QStringList open;
    for (int across = 0; across < int(list.places().size()); ++across)
        if (list.placeOf(across) == ListProposal::Open) open << list.nameOfColumn(across);
    if (!open.isEmpty()) messages << "open column, Enter stays: " + open.join(QStringLiteral(", "));
    return open.isEmpty();
}

int Listener::show(const QString& title, const QString& notes, BoxIcon, BoxButtons buttons, int defaultButton) {
    const QString text = (title + u' ' + notes).simplified();
    // Boxes whose buttons come before YesNo in the enumeration only tell something: they use up no
    // answer. The order of BoxButtons matters here.
    if (buttons < BoxButtons::YesNo) {
        messages << text;
        return AnswerYes;
    }
    alerts << text;
    const QString answer = answerTo(text);
    // Any standing text means yes to a question. Once it is used up the text is empty and falls
    // through to cancel, as does every text below that is not "Enter", "yes" or "no".
    if (standingAnswer && !answer.isEmpty()) return AnswerYes;
    if (answer == u"Enter") return defaultButton == 1 ? AnswerNo : defaultButton == 3 ? AnswerCancel : AnswerYes;
    return answer == u"yes" ? AnswerYes : answer == u"no" ? AnswerNo : AnswerCancel;
}

QString Listener::askValue(const ValueQuestion& question) {
    const QString answer = answerTo(question.title + u' ' + question.label);
    return answer == u"Enter" ? question.preset : answer;
}

std::optional<QString> Listener::askNote(const QString& title, const QString&) {
    const QString answer = answerTo(title);
    // An empty note can't be told from a cancelled one, so both give no value.
    return answer.isEmpty() ? std::nullopt : std::optional(answer);
}

QString Listener::open(const QString& name, const QString& option1, const QString& option2, const Opening& opening) {
    // Noted before the answer is chosen, so a case can expect what a definition was told even if a
    // pick or the standing answer keeps it from opening.
    toldToWindow() = opening;
    opened << QStringList{name, option1, option2}.join(u';');
    if (standingAnswer) return answerTo(name);
    return picks.isEmpty() ? m_definitions->open(name, option1, option2, opening) : picks.takeFirst();
}

QString Listener::open(int objectId, const QString& option1, const QString& option2, const Opening& opening) {
    toldToWindow() = opening;
    opened << QStringList{QString::number(objectId), option1, option2}.join(u';');
    // The question may be empty: it is used only when there is no standing answer.
    if (standingAnswer) return answerTo({});
    return picks.isEmpty() ? m_definitions->open(objectId, option1, option2, opening) : picks.takeFirst();
}

QString Listener::run(const QString& action, const QString& p1, const QString& p2, const QString& p3) {
    return m_definitions->run(action, p1, p2, p3);
}

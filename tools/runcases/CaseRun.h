// One case in one profile, on fresh starter data. The lines behind "window" or "form" run inside that window's loop.
#pragma once

#include "CaseFile.h"
#include "Listener.h"
#include "forms/frame/FormFrame.h"
#include "reports/PrintCapture.h"
#include "support/ImpatientUser.h"
#include "support/WholeProgram.h"

#include <deque>

enum class RunMode {
    Plain,
    Hostile,  // expects nothing of the case but that it does no harm
    Copies    // opens document forms as a shop's copies of them
};

class CaseRun {
public:
    // The profile is "" for a stored definition.
    CaseRun(const Case& source, const QString& profile, RunMode mode, int triedBefore = 0);
    QString run();  // "" or "LINE: what went wrong"

    // Of a walk whose command has closed the window: a new run must go on behind so many trials. Else 0.
    int triedBeforeClosing() const { return m_isCutShort ? m_tried : 0; }

private:
    using Word = void (CaseRun::*)(const CaseLine&);
    void runLines();
    void runLine(const CaseLine& line);
    void fail(const QString& what);
    void checkNothingIsLeft();
    void watchWindows();
    void enterFloatingWindow();
    void leave(QWidget& window);
    void enter(FormFrame& window);
    CommandWindow& window();
    GridTable& table(const QString& which);

    // the words, in CaseWords.cpp
    void openWindow(const CaseLine& line);
    void openForm(const CaseLine& line);
    QString copyOf(const QString& form) const;
    void fillTable(const CaseLine& line);
    void runStatements(const CaseLine& line);
    void setOption(const CaseLine& line);
    static void comesTo(const QString& day);
    void setValue(const CaseLine& line);
    void copyBlock(const CaseLine& line);
    void setRow(const CaseLine& line);
    void runSteps(const CaseLine& line);
    void pressKeys(const CaseLine& line);
    void losePatience(const CaseLine& line);
    void wait(const CaseLine& line);
    void connectTerminal(const CaseLine& line);
    void prepareAnswer(const CaseLine& line);
    void takePicture(const CaseLine& line);
    void savePages(const CaseLine& line);
    void answerPreviews(const CaseLine& line);
    void expectPaper(const QString& what, const QString& wanted);
    void expect(const CaseLine& line);
    void expectRows(const QList<QStringList>& found, const QStringList& wanted);
    void expectStatement(const CaseLine& line);
    void expectTable(const QString& which, const QStringList& wanted);

    // in hostile/HostileWords.cpp; false: a fault was found, or the window has closed
    void walk(const CaseLine& line);
    void walkIn(CommandWindow& window, const Command& command);
    bool attack(CommandWindow& window, const Step& step);
    bool attempt(CommandWindow& window, const Step& step, const QString& hostilePlace = {});
    bool skips();
    bool attackAndRun(const Steps& steps);
    QStringList variablesSet() const;

    const Case& m_case;
    const QString m_profile;
    const bool m_opensCopies;
    bool m_isHostile, m_isCutShort = false;
    const int m_triedBefore;
    int m_tried = 0;
    Listener m_listener;
    WholeProgram m_program;
    PrintCapture m_paper;
    std::unique_ptr<ImpatientUser> m_impatient;
    CommandWindow m_noWindow;
    QPointer<FormFrame> m_window;
    size_t m_next = 0;
    int m_line = 0;
    QString m_failure, m_hostileFault, m_result;
    bool m_stopped = false, m_awaitsWindow = false;
    std::deque<QString> m_dialogKeys;
    std::optional<int> m_takenBefore;  // at the stand-in for the card terminal; empty: there is none
    QList<QWidget*> m_served;          // windows in whose loop lines or keys are running
    QTimer m_watch;
};

// Where the Enters of a case lead. Once it is learned, they pass the fields that weren't there.
struct EnterWay {
    enum Use { None, Learn, Keep } use = None;
    QStringList fields = {};
    int next = 0;
};
EnterWay& enterWay();

QWidget* topWindow();                // the modal one, else one that floats
QString fieldWithCursor();           // a column, or "Master.X"
void typeKeys(const QString& keys);  // Ctrl+S "typed text" Enter @FIELD click:FIELD:ROW

// A person at the keyboard of a program of his own, who shares the data folder with others. He does what he is told,
// line by line, reads whatever comes up, and answers questions with their preset.
#pragma once

#include <QProcess>

class Colleague {
public:
    Colleague(const QString& folder, int user, int language = 1);
    ~Colleague();

    const int user;

    // Each returns at once; the next one waits for the one before.
    void chooses(const QString& entry) { tell({"chooses", entry}); }                // in the main window's menu
    void enters(const QStringList& texts) { tell(QStringList("enters") + texts); }  // as the bookkeeper does
    void presses(const QString& keys) { tell({"presses", keys}); }
    void answers(const QString& key) { tell({"answers", key}); }  // the question on top
    // working date of the papers that he begins from now on
    void worksOn(const QString& day) { tell({"works on", day}); }
    void leaves() { tell({"leaves"}); }  // all windows but the main one, without saving

    void finishes();  // waits; fails the running test when he got stuck

private:
    void tell(const QStringList& words);

    QProcess m_program;
    QByteArray m_said;
    bool m_isBusy = true;  // the program starts
};

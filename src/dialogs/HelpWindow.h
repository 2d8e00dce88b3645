// The note and the help text of a definition, with their clip and the choice of the program's colours. A note is
// offered each time its form opens until the user ticks it away.
#pragma once

#include "session/Texts.h"

#include <QDialog>

class DialogFrame;
class QCheckBox;
class QPushButton;
class QTextBrowser;

class HelpWindow : public QDialog {
public:
    explicit HelpWindow(QWidget* parent = nullptr);

    void ShowHelp(int objectId, bool firstNote);
    void ShowHelp(const QString& objectName, bool firstNote);
    void showSentence(const QString& sentence);  // one of helpSentences(), marked in its place

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void showNotes(const QString& part);
    void open(const QString& title, const QString& clip, bool playNow);
    void saveChoices();

    int m_noteObjectId = 0;
    QString m_notes, m_clip, m_sought;
    QTextBrowser* m_text;
    QCheckBox* m_hideNext;
    QPushButton *m_film, *m_ways;
    QWidget* m_colours;
    QList<QPushButton*> m_styles, m_topics;
};

QStringList helpSentences();  // of the program's own help, in the user's language

inline constexpr Phrase helpCaption{u"راهنما", u"Help", u"المساعدة"};
void addHelp(DialogFrame& window, const QString& definition);  // a button, with F1

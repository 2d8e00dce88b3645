// Notes arrive as rich text (RTF), HTML or plain text; all become HTML that a QTextEdit shows. Of RTF this reads what
// notes use: letters of every alphabet, bold, italic, underline, size, colour and alignment.
#pragma once

#include <QString>

QString notesToHtml(const QString& notes);

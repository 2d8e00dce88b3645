// The one kind of error that the database server reports: what is wrong, where it stands in the text, and which
// table, column or constraint it concerns.
#pragma once

#include <QString>

#include <stdexcept>

namespace sqlserver {

enum class ErrorKind {
    Syntax,       // the text can't be read
    Unsupported,  // understood, but this server doesn't do it
    Name,         // no such table, column, catalog, procedure, variable
    Conversion,   // a text that is no number, a date out of range
    Constraint,   // a key that exists already, a null where none may be
    Busy,         // another process held the catalog for longer than the time limit
    Raised,       // RAISERROR of a script
    Storage,      // the file can't be read or written
    Unreachable   // the server in the network doesn't answer, refuses the login, or the line was lost
};

class Error : public std::runtime_error {
public:
    Error(ErrorKind errorKind, const QString& message, int textPosition = -1);

    ErrorKind kind() const { return m_kind; }
    QString message() const { return m_message; }
    int position() const { return m_position; }  // in UTF-16 units from the start of the batch, -1 unknown
    int line() const { return m_line; }          // from 1, 0 unknown
    void locate(const QString& batch);           // works the line out, once

private:
    ErrorKind m_kind;
    QString m_message;
    int m_position;
    int m_line = 0;
};

}  // namespace sqlserver

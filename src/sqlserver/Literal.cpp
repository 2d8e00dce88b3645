// Values and names on their way into a statement.
#include "sqlserver/Server.h"

namespace sqlserver {

QString literal(QStringView text) {
    return u'\'' + text.toString().replace(u'\'', QStringLiteral("''")) + u'\'';
}

QString unicodeLiteral(QStringView text) {
    return u'N' + literal(text);
}

QString identifier(QStringView name) {
    return u'[' + name.toString().replace(u']', QStringLiteral("]]")) + u']';
}

}  // namespace sqlserver

// Reads Transact-SQL. Statements need no separator, so a name behind an expression is its alias unless the word opens
// the next clause or statement: that list decides what parses (isReserved).
#pragma once

#include "sqlserver/language/Ast.h"
#include "sqlserver/language/Lexer.h"

#include <vector>

namespace sqlserver {

// A literal whose value shaped the tree or its translation: an alias in quotes, the length of a type, a LIKE pattern
// that an index can serve. For a text where it doesn't hold they must be made anew.
struct Pin {
    enum Kind { Value, NoPrefix, ShortPrefix, LongPrefix, Decimals, FitsInt, ExceedsInt };

    int literal;
    QString value;
    Kind kind = Value;

    bool holds(const Literals& literals) const;
    bool operator==(const Pin&) const = default;
};

int decimalsOf(const Literal& number);  // -1: written with an exponent, so a float
Pin::Kind sizeOf(const Literal& whole);
void addPin(std::vector<Pin>& pins, Pin pin);  // once

Pin::Kind prefixOf(const Literal& pattern);  // the letters before its first wildcard

bool isReserved(QStringView word);

struct Program {
    std::vector<ast::Block> batches;  // what "go" lines separate
    std::vector<Pin> pins;
};

class Parser {
public:
    explicit Parser(QStringView text);
    Program parse();

private:
    // Tokens
    const Token& current() const { return m_tokens[m_at]; }
    const Token& ahead(int count = 1) const { return m_tokens[std::min(m_at + count, m_tokens.size() - 1)]; }
    int token() const { return int(m_at); }
    bool at(QStringView word) const { return current().is(word); }
    bool atSymbol(QStringView symbol) const { return current().isSymbol(symbol); }
    bool accept(QStringView word);
    bool acceptSymbol(QStringView symbol);
    void expect(QStringView word);
    void expectSymbol(QStringView symbol);
    bool atName() const;  // a name that can't open a clause or statement
    QString takeName(const char* what);
    QString takeAnyWord();
    QString takePinned();  // the value of the literal here
    [[noreturn]] void fail(const QString& message) const;
    [[noreturn]] void unsupported(const QString& what) const;
    QString currentText() const;
    void skipParentheses();
    void skipOptions();  // a, b = c, d = 'e'

    // Names and types
    ast::ObjectName objectName();
    ast::TypeName typeName();
    QStringList nameList();  // (a, b)

    // Statements
    ast::Block block();  // up to the end of the batch
    ast::Statement statement();
    ast::Block body();  // a single statement, or a block between BEGIN and END
    std::shared_ptr<ast::Block> routineBody();
    ast::Statement::Node select();
    ast::Statement::Node insert();
    ast::Statement::Node update();
    ast::Statement::Node deleteRows();
    ast::Statement::Node truncate();
    ast::Statement::Node declare();
    ast::Statement::Node set();
    ast::SetOption setOption();
    ast::Statement::Node ifThen();
    ast::Statement::Node whileLoop();
    ast::Statement::Node begin();
    ast::Statement::Node jump();
    ast::Statement::Node print();
    ast::Statement::Node raiseError();
    ast::Statement::Node throwError();
    ast::Statement::Node execute();
    ast::Statement::Node transact();
    ast::Statement::Node use();
    ast::Statement::Node implicitExecute();
    std::vector<ast::Argument> arguments();
    ast::Parameter parameter();

    // Definitions and catalogs
    ast::Statement::Node create();
    ast::Statement::Node alter();
    ast::Statement::Node drop();
    ast::Statement::Node switchTrigger();
    ast::Statement::Node createTable();
    void tableElements(ast::CreateTable& table);
    ast::ColumnDefinition columnDefinition();
    bool keyDefinition(std::vector<ast::KeyDefinition>& keys);
    ast::Statement::Node createIndex(bool unique);
    ast::Statement::Node createView(int first, bool isAlter);
    ast::Statement::Node createTrigger(int first, bool isAlter);
    ast::Statement::Node createProcedure(int first, bool isAlter);
    ast::Statement::Node createDatabase();
    ast::Statement::Node alterTable();
    ast::Statement::Node alterDatabase();
    ast::Statement::Node backup();
    ast::Statement::Node restore();
    ast::Statement::Node dbcc();

    // Queries
    ast::QueryPtr query();
    ast::Selection selection();
    ast::SelectItem selectItem();
    std::vector<ast::OrderTerm> orderTerms();
    std::vector<ast::TableSource> tableSources();
    ast::TableSource tableSource();
    ast::TableSource joinOnto(ast::TableSource left);
    QString joinKind();  // empty when no join follows
    void tableHints();
    QString alias(bool textToo);
    bool opensQuery() const;

    // Expressions, loosest first
    ast::ExpressionPtr condition();
    ast::ExpressionPtr conjunction();
    ast::ExpressionPtr negation();
    ast::ExpressionPtr predicate();
    void listOrQuery(ast::Expression& in);  // what follows IN
    ast::ExpressionPtr value();
    ast::ExpressionPtr product();
    ast::ExpressionPtr sign();
    ast::ExpressionPtr primary();
    ast::ExpressionPtr call(const QString& name);
    ast::ExpressionPtr caseExpression();
    ast::ExpressionPtr conversion(bool cast);
    ast::ExpressionPtr column();
    QString comparison();  // empty when none follows
    ast::ExpressionPtr make(ast::ExpressionKind kind) const;

    QStringView m_text;
    Literals m_literals;
    std::vector<Token> m_tokens;
    size_t m_at = 0;
    int m_depth = 0;
    std::vector<Pin> m_pins;

    friend class Depth;
};

// Nesting is limited so that no text, however odd, exhausts the stack.
class Depth {
public:
    explicit Depth(Parser& parser);
    ~Depth() { --m_parser.m_depth; }

private:
    Parser& m_parser;
};

}  // namespace sqlserver

/*
 * Turns the text of a model program into lists of inputs, statements and outputs by recursive
 * descent. The parser's methods share one position, m_at: each reads its construct from there and
 * leaves the position just behind it. Blanks and comments are skipped whenever the next character
 * or word is looked at, so the grammar methods don't deal with them. There is no separate pass for
 * tokens; operand() steps back where a name and a type begin alike. The first error ends the parse
 * with a ModelError that carries the line, to which readProgram() adds the file.
 */
#include "compute/program/program.h"

#include "compute/error.h"
#include "compute/read_text.h"

#include <algorithm>
#include <charconv>
#include <optional>

namespace tindrel::compute
{

namespace
{

constexpr int maximumDepth = 64;
// Bounds a single dimension as well as the product of a shape; doubles hold whole numbers of this
// size exactly.
constexpr double largestCount = 1e12; // elements

// Signs and dots belong to words, so "-1.5e-3" arrives in one piece and number() takes it apart.
// The cast is needed because isalnum() is undefined for negative characters.
bool isWordCharacter(char c)
{
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '.' || c == '-' || c == '+' ||
           c == '@' || c == '/' || c == ':';
}

// Holds only a view of the text, which must outlive the parser. What goes into the Program is
// copied, so the result doesn't depend on the text.
class Parser
{
public:
    explicit Parser(std::string_view text) : m_text(text) {}

    Program program()
    {
        expectWord("program");
        skipBalanced('(', ')');
        if (peek() == '[')
            skipBalanced('[', ']');
        expect('{');
        std::optional<Program> main;
        while (!accept('}')) {
            expectWord("func");
            const std::string name(word());
            Program function = functionBody();
            // "main" wins wherever it stands; without one, the first function is kept. The others
            // are still parsed in full, so an error in them fails too.
            if (name == "main" || !main)
                main = std::move(function);
        }
        if (!main)
            fail("it has no function");
        return std::move(*main);
    }

private:
    Program functionBody()
    {
        Program result;
        if (peek() == '<')
            skipBalanced('<', '>');
        expect('(');
        while (!accept(')')) {
            const ValueType valueType = type();
            result.inputs.push_back({std::string(word()), valueType});
            // Commas are accepted but not demanded, here and in the other lists, so one before the
            // closing bracket does no harm.
            accept(',');
        }
        if (peek() == '[')
            skipBalanced('[', ']');
        expect('{');
        while (!accept('}'))
            result.statements.push_back(statement());
        expect('-');
        expect('>');
        expect('(');
        while (!accept(')')) {
            result.outputs.emplace_back(word());
            accept(',');
        }
        accept(';');
        return result;
    }

    Statement statement()
    {
        Statement result;
        do {
            ValueType valueType = type();
            result.results.push_back({std::string(word()), std::move(valueType)});
        } while (accept(','));
        expect('=');
        // Taken right behind the equals sign, so a statement spread over several lines is known by
        // the line of its "=".
        result.line = m_line;
        result.operation = word();
        expect('(');
        while (!accept(')')) {
            std::string name(word());
            expect('=');
            // If a name comes twice, emplace() keeps the first argument; the second is parsed and
            // dropped.
            result.arguments.emplace(std::move(name), argument());
            accept(',');
        }
        if (accept('[')) {
            while (!accept(']')) {
                std::string name(word());
                expect('=');
                result.attributes.emplace(std::move(name), literal());
                accept(',');
            }
        }
        expect(';');
        return result;
    }

    // A single operand and a tuple both give a list, so "x = a" and "x = (a)" yield the same. "()"
    // gives an empty list.
    std::vector<Term> argument()
    {
        if (!accept('('))
            return {operand()};
        std::vector<Term> result;
        while (!accept(')')) {
            result.push_back(operand());
            accept(',');
        }
        return result;
    }

    // A name stands alone; a literal begins with its type and has its value in parentheses.
    Term operand()
    {
        const char first = peek();
        if (first == '"' || first == '[' || first == '{' || first == '-' ||
            std::isdigit(static_cast<unsigned char>(first)))
            return literal();
        // Only what follows the word tells a name from a type. In "fp32(1.5)" the word "fp32" is
        // followed by "(", so position and line go back and literal() reads it again as a type.
        // The line must go back too, as peek() may have passed a line end. A bare "true" counts as
        // a name, "bool(true)" as a literal.
        const size_t start = m_at;
        const int line = m_line;
        const std::string_view name = word();
        const char next = peek();
        if (next != '(' && next != '<')
            return ValueName{std::string(name)};
        m_at = start;
        m_line = line;
        return literal();
    }

    ValueType type()
    {
        // "tensor<fp16, [2, ?]>" gives the element "fp16" and the shape {2, -1}; "int32" gives the
        // element "int32" and an empty shape.
        const std::string_view name = word();
        if (name != "tensor") {
            if (peek() == '<') // dict<…>, tuple<…>: only in descriptions that nothing reads
                skipBalanced('<', '>');
            return {std::string(name), {}};
        }
        ValueType result;
        expect('<');
        result.element = word();
        expect(',');
        expect('[');
        while (!accept(']')) {
            if (accept('?'))
                result.shape.push_back(-1);
            else
                result.shape.push_back(dimension());
            accept(',');
        }
        expect('>');
        // Multiplied as doubles, because the product of several permitted dimensions could
        // overflow int64_t. Unknown (-1) and zero sizes count as 1, so they can't hide the others:
        // {1000000, ?, 2000000} counts as 2e12 and is refused.
        double count = 1;
        for (int64_t size : result.shape)
            count *= double(std::max<int64_t>(size, 1));
        if (count > largestCount)
            fail("a value is too large");
        return result;
    }

    int64_t dimension()
    {
        const double value = number(word());
        // Written as a negation so that NaN, for which both comparisons are false, is refused
        // before the conversion to an integer.
        if (!(value >= 0 && value <= largestCount))
            fail("a dimension is out of range");
        return int64_t(value);
    }

    Literal literal()
    {
        Literal result;
        // Without a leading letter there is no type to read, as in "[1, 2]" or a quoted text; the
        // literal's type then stays empty.
        if (!std::isalpha(static_cast<unsigned char>(peek()))) {
            elements(result, 0);
            return result;
        }
        result.type = type();
        expect('(');
        while (!accept(')')) {
            elements(result, 0);
            accept(',');
        }
        return result;
    }

    // Nested brackets only repeat what the type's shape says.
    void elements(Literal &literal, int depth)
    {
        // The depth grows by one with each bracket or typed value entered: an element inside 64
        // brackets passes, one inside 65 fails.
        if (depth > maximumDepth)
            fail("a value is nested too deeply");
        // The three kinds of brackets are treated alike and leave no trace: "[[1, 2], [3, 4]]"
        // appends 1, 2, 3, 4 to the same list, in reading order.
        for (const auto &[open, close] : {std::pair('[', ']'), std::pair('{', '}'), std::pair('(', ')')}) {
            if (!accept(open))
                continue;
            while (!accept(close)) {
                elements(literal, depth + 1);
                accept(',');
            }
            return;
        }
        if (peek() == '"') {
            // A literal starts out as an empty list of numbers. The first text switches it to a
            // list of texts, after which a number fails below.
            if (!std::holds_alternative<std::vector<std::string>>(literal.value))
                literal.value.emplace<std::vector<std::string>>();
            std::get<std::vector<std::string>>(literal.value).push_back(string());
            return;
        }
        const std::string_view value = word();
        if (value == "BLOBFILE") {
            literal.value = blobReference();
            return;
        }
        // For "fp32(1.5)" the word read above is "fp32"; it is dropped and 1.5 is appended.
        if (peek() == '(') { // a typed value inside another: only the value counts
            expect('(');
            elements(literal, depth + 1);
            expect(')');
            return;
        }
        if (auto *numbers = std::get_if<std::vector<double>>(&literal.value))
            numbers->push_back(number(value));
        else
            fail("a value mixes numbers with other things");
    }

    // Reads "(path = …, offset = …)" in either order and refuses other names. Each value goes
    // through literal(), so it may carry a type, but it must hold exactly one element. An offset
    // left out is 0. Offsets pass through a double, which is exact for whole numbers below the
    // limit of 9e15.
    BlobReference blobReference()
    {
        BlobReference result;
        expect('(');
        while (!accept(')')) {
            const std::string_view name = word();
            expect('=');
            const Literal value = literal();
            const auto *texts = std::get_if<std::vector<std::string>>(&value.value);
            const auto *numbers = std::get_if<std::vector<double>>(&value.value);
            if (name == "path" && texts && texts->size() == 1)
                result.path = texts->front();
            else if (name == "offset" && numbers && numbers->size() == 1 && numbers->front() >= 0 &&
                     numbers->front() < 9e15)
                result.offset = uint64_t(numbers->front());
            else
                fail("a reference to the weight file is malformed");
            accept(',');
        }
        return result;
    }

    double number(std::string_view text)
    {
        if (text == "true")
            return 1;
        if (text == "false")
            return 0;
        // from_chars() knows neither a plus sign nor the prefix "0x", so sign and prefix are taken
        // off first and the sign is put back at the end. "-0x1.8p1" becomes "1.8p1" in hexadecimal
        // format, which is 1.5 × 2 = 3, and returns -3.
        std::string_view digits = text;
        const bool negative = digits.starts_with('-');
        if (negative || digits.starts_with('+'))
            digits.remove_prefix(1);
        const bool hexadecimal = digits.starts_with("0x") || digits.starts_with("0X");
        if (hexadecimal)
            digits.remove_prefix(2);
        double value = 0;
        const auto format = hexadecimal ? std::chars_format::hex : std::chars_format::general;
        // The whole word must be used up: "12abc" stops at the "a" and fails.
        const auto [end, error] =
            std::from_chars(digits.data(), digits.data() + digits.size(), value, format);
        if (error == std::errc::result_out_of_range)
            value = 0; // smaller than any number here can tell from 0
        else if (error != std::errc() || end != digits.data() + digits.size())
            fail("\"" + std::string(text.substr(0, 40)) + "\" is no number");
        return negative ? -value : value;
    }

    // ---- Characters ----

    void skipSpace()
    {
        while (m_at < m_text.size()) {
            const char c = m_text[m_at];
            if (c == '\n')
                m_line++;
            else if (c == '/' && m_text.substr(m_at, 2) == "//") {
                // Stops on the line end rather than behind it, so that the next round counts the
                // line. Without a further line end, find() gives npos and min() the end of the
                // text.
                m_at = std::min(m_text.find('\n', m_at), m_text.size());
                continue;
            } else if (c != ' ' && c != '\t' && c != '\r')
                return;
            m_at++;
        }
    }

    // Gives '\0' at the end of the text, which matches none of the characters the grammar asks
    // for, so loops that wait for a closing bracket end in an error.
    char peek()
    {
        skipSpace();
        return m_at < m_text.size() ? m_text[m_at] : '\0';
    }

    bool accept(char c)
    {
        if (peek() != c)
            return false;
        m_at++;
        return true;
    }

    void expect(char c)
    {
        if (!accept(c))
            fail(std::string("\"") + c + "\" is missing");
    }

    // The result is never empty, as a missing word fails. It points into the text and stays valid
    // when the parser moves on.
    std::string_view word()
    {
        skipSpace();
        const size_t start = m_at;
        while (m_at < m_text.size() && isWordCharacter(m_text[m_at]))
            m_at++;
        if (m_at == start)
            fail(start == m_text.size() ? "the text ends too early" : "a name or number is missing");
        return m_text.substr(start, m_at - start);
    }

    void expectWord(std::string_view expected)
    {
        if (word() != expected)
            fail("\"" + std::string(expected) + "\" is missing");
    }

    std::string string()
    {
        expect('"');
        std::string result;
        // Reads the text directly instead of through peek(), which would swallow blanks and "//"
        // inside the quotes. After a backslash, n and t become line end and tab; other characters
        // stand for themselves, so \" doesn't end the text.
        while (m_at < m_text.size() && m_text[m_at] != '"') {
            char c = m_text[m_at++];
            if (c == '\\' && m_at < m_text.size()) {
                c = m_text[m_at++];
                c = c == 'n' ? '\n' : c == 't' ? '\t' : c;
            }
            m_line += c == '\n';
            result += c;
        }
        expect('"');
        return result;
    }

    // Counts only the given pair of brackets and passes over everything else. Quoted texts are
    // read as a whole, so a bracket inside one doesn't change the depth.
    void skipBalanced(char open, char close)
    {
        expect(open);
        for (int depth = 1; depth > 0;) {
            const char c = peek();
            if (c == '\0')
                fail("the text ends too early");
            if (c == '"') {
                string();
                continue;
            }
            depth += c == open ? 1 : c == close ? -1 : 0;
            m_at++;
        }
    }

    [[noreturn]] void fail(const std::string &what) const
    {
        throw ModelError("line " + std::to_string(m_line) + ": " + what);
    }

    std::string_view m_text;
    size_t m_at = 0;
    int m_line = 1;
};

} // namespace

Program parseProgram(std::string_view text)
{
    return Parser(text).program();
}

Program readProgram(const std::filesystem::path &modelFolder)
{
    const std::filesystem::path file = modelFolder / "model.mil";
    // Must come before the general check, whose message would otherwise hide this more precise
    // one. A folder with both files is read as usual.
    if (!std::filesystem::exists(file) && std::filesystem::exists(modelFolder / "model.espresso.net"))
        throw ModelError(modelFolder.string() +
                         ": holds an older kind of network, which is not supported. Choose a newer version "
                         "of the model.");
    if (!std::filesystem::exists(file))
        throw ModelError(modelFolder.string() +
                         ": holds no compiled model. Choose a folder \"….mlmodelc\", or download the model "
                         "again.");
    // Stays outside the try block, so an error from reading the file isn't reworded as one in the
    // program's text.
    const std::string text = readText(file);
    try {
        return parseProgram(text);
    } catch (const ModelError &error) {
        throw ModelError(file.string() + ", " + error.what() + ". Download the model again.");
    }
}

} // namespace tindrel::compute

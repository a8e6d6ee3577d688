/*
 * Reads tables and texts and hands them to Output as JSON under data/. readTable builds a table
 * line by line, so formulas and columns work on what stands above them. addTables makes the
 * languages first, because the language list then tells which of them are complete. Contents are
 * built at once, not in a job.
 */
#include "content/program/Tables.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <stdexcept>

#include "content/program/Formula.h"
#include "content/program/Words.h"
#include "system/Files.h"

namespace karvo {

namespace {

// Builds every combination, the last column running fastest: 1..2 1..3 gives 1 1, 1 2, 1 3, 2 1
// and so on. The length of row tells which word is next, so each value must be taken off again
// after its turn.
void addRows(Table& table, const std::vector<std::string>& words, std::vector<Value>& row) {
  if (row.size() == words.size()) {
    table.rows.push_back(row);
    return;
  }
  for (auto& value : spread(words[row.size()])) {
    row.push_back(std::move(value));
    addRows(table, words, row);
    row.pop_back();
  }
}

void addColumn(Table& table, std::string name, const std::vector<std::string>& words) {
  // The first column sets the number of rows and later ones must match it. The values start at the
  // second word, after the name.
  if (table.rows.empty()) table.rows.resize(words.size() - 1);
  if (words.size() != table.rows.size() + 1) {
    throw std::runtime_error(fmt::format("{} has {} values for {} rows", name, words.size() - 1, table.rows.size()));
  }
  for (size_t i = 0; i < table.rows.size(); ++i) table.rows[i].push_back(Scope::typed(words[i + 1]));
  table.columns.push_back(std::move(name));
}

void addFormula(Table& table, const std::string& name, std::string_view formula) {
  for (auto& row : table.rows) {
    Scope scope;
    // A formula sees the columns to its left, earlier formulas included. The new name joins the
    // columns only after the loop, so both lists are equally long here.
    for (size_t i = 0; i < row.size(); ++i) scope.set(table.columns[i], row[i]);
    Value value = evaluate(formula, scope);
    // Six decimals hide the noise of binary fractions: 0.1 + 0.2 is written as 0.3.
    row.push_back(value.isNumber() ? Value(std::round(value.number() * 1e6) / 1e6) : value);
  }
  table.columns.push_back(name);
}

Bytes writeTable(const std::string& name, const Table& table) {
  Value::List fields(table.columns.begin(), table.columns.end());
  Value::List rows(table.rows.begin(), table.rows.end());
  return bytesOf(writeJson(Value::Object{
      {"name", name}, {"version", "1"}, {"update", ""}, {"field", std::move(fields)}, {"data", std::move(rows)}}));
}

using Texts = std::vector<std::pair<std::string, std::string>>;

Texts readTexts(const std::filesystem::path& file) {
  Texts texts;
  const auto bytes = readFile(file).value();
  std::string_view left = textOf(bytes);
  while (!left.empty()) {
    const size_t end = std::min(left.find('\n'), left.size());
    const auto line = left.substr(0, end);
    // The last line may lack its line break; the minimum keeps the step within the text.
    left.remove_prefix(std::min(end + 1, left.size()));
    if (line.empty() || line.starts_with("#")) continue;
    // Only the first sign with its blanks splits, so a text may contain another.
    const size_t sign = line.find(" = ");
    if (sign == std::string_view::npos) {
      throw std::runtime_error(fmt::format("{}: '{}' is no KEY = text", file.filename().string(), line));
    }
    std::string text(line.substr(sign + 3));
    for (size_t at = 0; (at = text.find("\\n", at)) != std::string::npos;) text.replace(at, 2, "\n");
    texts.emplace_back(line.substr(0, sign), std::move(text));
  }
  return texts;
}

// Puts other texts in the place of @{KEY}.
std::string resolve(std::string text, const std::map<std::string, std::string>& texts) {
  for (size_t at; (at = text.find("@{")) != std::string::npos;) {
    const size_t end = text.find('}', at);
    const auto found = texts.find(text.substr(at + 2, end - at - 2));
    // What is put in must not refer to further texts. So each round removes one reference and the
    // loop ends, even if a text names itself.
    if (found == texts.end() || found->second.find("@{") != std::string::npos) {
      throw std::runtime_error("no plain text behind " + text);
    }
    // In "Buy @{GOLD} now" the reference starts at 4 and ends at 10, so 7 characters give way.
    text.replace(at, end + 1 - at, found->second);
  }
  return text;
}

// Returns whether the language has a text of its own for every key.
bool addLanguage(const std::string& column, const Texts& every, const Texts& english, const Texts& own,
                 Output& output) {
  std::map<std::string, std::string> texts(own.begin(), own.end());
  const std::map<std::string, std::string> known(english.begin(), english.end());
  for (const auto& [key, text] : own) {
    // English is the measure: a key that it lacks is an error, while a text missing in another
    // language only brings a warning.
    if (!known.contains(key)) throw std::runtime_error(column + ".txt: there is no text " + key);
  }
  std::string_view first;
  size_t lacking = 0;
  for (const auto& [key, text] : english) {
    // Adds the English text only where the language has none. The count rises just for those, and
    // the first is kept for the message.
    if (texts.try_emplace(key, text).second && lacking++ == 0) first = key;
  }
  if (lacking > 0) {
    fmt::print(stderr, "{}.txt lacks {}{}, so players cannot choose the language\n", column, first,
               lacking > 1 ? fmt::format(" and {} more", lacking - 1) : "");
  }
  // Comes after the counting, so texts common to all languages are never reported as lacking. It
  // does not replace what is there.
  texts.insert(every.begin(), every.end());
  Table table{{"keyword", column}, {}};
  // References are resolved once all sources are merged, so they may lead to English or common
  // texts.
  for (const auto& [key, text] : texts) table.rows.push_back({key, resolve(text, texts)});
  const std::string name = "string_" + column;
  output.add("data/" + name + ".db", writeTable(name, table));
  return lacking == 0;
}

}  // namespace

std::vector<std::filesystem::path> textFiles(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> files;
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    if (entry.path().extension() == ".txt") files.push_back(entry.path());
  }
  // The directory comes in no particular order; sorting gives the same sequence on each run.
  std::sort(files.begin(), files.end());
  return files;
}

Table readTable(const std::filesystem::path& file) {
  const Bytes bytes = readFile(file).value();
  const std::string_view text = textOf(bytes);
  Table table;
  // The raw lines, kept because a formula is taken as written and not as split words.
  std::vector<std::string> source;
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find('\n', at), text.size());
    source.emplace_back(text.substr(at, end - at));
    at = end + 1;
  }
  for (const auto& [number, words] : linesOf(text)) {
    try {
      if (words[0] == "columns") {
        table.columns.assign(words.begin() + 1, words.end());
      } else if (words[0].ends_with(':')) {
        addColumn(table, words[0].substr(0, words[0].size() - 1), words);
      } else if (words.size() > 2 && words[1] == "=") {
        // Line numbers count from 1, the list from 0.
        const std::string& line = source[static_cast<size_t>(number - 1)];
        addFormula(table, words[0], std::string_view(line).substr(line.find('=') + 1));
      } else if (words.size() != table.columns.size()) {
        throw std::runtime_error(fmt::format("{} values for {} columns", words.size(), table.columns.size()));
      } else {
        std::vector<Value> row;
        addRows(table, words, row);
      }
    } catch (const std::exception& error) {
      throw std::runtime_error(fmt::format("{}:{}: {}", file.filename().string(), number, error.what()));
    }
  }
  return table;
}

void addTables(const std::filesystem::path& tables, const std::filesystem::path& texts, Output& output) {
  std::map<std::string, bool> languages;
  const Texts every = readTexts(texts / "every.txt");
  const Texts english = readTexts(texts / "en.txt");
  for (const auto& file : textFiles(texts)) {
    const auto column = file.stem().string();
    if (column != "every") languages[column] = addLanguage(column, every, english, readTexts(file), output);
  }
  for (const auto& file : textFiles(tables)) {
    const auto name = file.stem().string();
    Table table = readTable(file);
    if (name == "language_list") {
      table.columns.emplace_back("is_support");
      for (auto& row : table.rows) {
        std::string column = row[0].text();
        // The list writes a language with a hyphen where the file name has an underscore: pt-BR
        // belongs to pt_BR.txt.
        std::replace(column.begin(), column.end(), '-', '_');
        // Taking the entry out makes a second row for the same language fail, and leaves behind
        // just the files that no row names, for the check below.
        const auto own = languages.extract(column);
        if (!own) throw std::runtime_error("language_list.txt: texts/" + column + ".txt is missing");
        row.emplace_back(own.mapped() ? 1 : 0);
      }
      if (!languages.empty()) {
        throw std::runtime_error("language_list.txt has no row for texts/" + languages.begin()->first + ".txt");
      }
    }
    output.add("data/" + name + ".db", writeTable(name, table));
  }
}

}  // namespace karvo

// Case tables: what a source text answers, as plain text that reads like a session.
//
//   # a comment, outside a case
//   > source text            several such lines are one text with line breaks
//   the answer               up to the next empty line
//
//   > a text that is refused
//   ! words from the message
//
//   >? a case that waits for something not built yet: it fails as soon as it gives its answer
//
//   @ matlab                 the dialect of the cases below; a table begins with "mathematica"
import { readFileSync } from "node:fs";

export function parse_table(text) {
  const cases = [];
  let current;
  let dialect = "mathematica";
  text.split("\n").forEach((line, index) => {
    const source = /^>(\??)(?: (.*))?$/.exec(line);
    if (source && !current?.answer.length) {
      current ??= { line: index + 1, dialect, source: [], answer: [], waits: false };
      current.waits ||= source[1] === "?";
      current.source.push(source[2] ?? "");
    } else if (line === "") {
      if (current) cases.push(current);
      current = undefined;
    } else if (current) {
      current.answer.push(line);
    } else if (line === "@ matlab" || line === "@ mathematica") {
      dialect = line.slice(2);
    } else if (!line.startsWith("#")) {
      throw new Error(`line ${index + 1} belongs to no case: ${line}`);
    }
  });
  if (current) cases.push(current);
  return cases.map(({ line, dialect, source, answer, waits }) => {
    if (answer.length === 0) throw new Error(`the case in line ${line} has no answer`);
    const refused = answer[0].startsWith("! ");
    const expected = answer.join("\n").slice(refused ? 2 : 0);
    return { line, dialect, source: source.join("\n"), refused, expected, waits };
  });
}

/** What is wrong with a case, or nothing. `evaluate` gives the answer's text for a text and its dialect, or throws. */
export function check_case(entry, evaluate) {
  let actual;
  let refused = false;
  try {
    actual = evaluate(entry.source, entry.dialect);
  } catch (error) {
    actual = error.message;
    refused = true;
  }
  const right = refused === entry.refused && (refused ? actual.includes(entry.expected) : actual === entry.expected);
  if (right !== entry.waits) return undefined;
  if (right) return `line ${entry.line}: answers now; take its question mark off\n  source:   ${entry.source}`;
  const show = (is_refusal, text) => (is_refusal ? `refused: ${text}` : text);
  return `line ${entry.line}\n  source:   ${entry.source}\n  expected: ${show(entry.refused, entry.expected)}\n` +
    `  actual:   ${show(refused, actual)}`;
}

/** Runs a table and gives the texts of its failures. */
export function run_table(text, evaluate) {
  return parse_table(text).map((entry) => check_case(entry, evaluate)).filter((failure) => failure !== undefined);
}

export const read_table = (path) => readFileSync(path, "utf8");

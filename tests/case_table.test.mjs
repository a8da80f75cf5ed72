import assert from "node:assert/strict";
import { test } from "node:test";
import { run_table } from "./case_table.mjs";

function upper(source) {
  if (source.includes("?")) throw new Error(`can't answer ${source}`);
  return source.toUpperCase();
}

test("a table that holds", () => {
  assert.deepEqual(run_table("# two lines are one text\n> a\n> b\nA\nB\n\n> why?\n! can't answer\n\n>? a\nb\n", upper), []);
});

test("a line with @ names the dialect of the cases below it", () => {
  const table = "> a\nmathematica\n\n@ matlab\n> b\nmatlab\n\n> c\nmatlab\n\n@ mathematica\n\n> d\nmathematica";
  assert.deepEqual(run_table(table, (_, dialect) => dialect), []);
  assert.throws(() => run_table("@ other", upper), /line 1/);
});

test("each kind of failure names its line and both texts", () => {
  const failures = run_table("> a\nB\n\n> a?\nA?\n\n> b\n! b\n\n>? c\nC\n\n> d?\n! other words", upper);
  assert.deepEqual(failures.map((text) => text.split("\n")[0].replace(/;.*/, "")),
    ["line 1", "line 4", "line 7", "line 10: answers now", "line 13"]);
  assert.match(failures[0], /source: +a\n +expected: B\n +actual: +A$/);
});

test("a table with a line that belongs to no case is refused", () => {
  assert.throws(() => run_table("> a\nA\n\nstray", upper), /line 4/);
  assert.throws(() => run_table("> a\n", upper), /line 1/);
});

// Every example of the README runs as it is printed. Its kernel.json is tried in kernel.test.mjs.
import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { createRequire } from "node:module";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { test } from "node:test";
import { fileURLToPath } from "node:url";
import zun from "../index.js";
import { check_case } from "./case_table.mjs";

const path = (file) => fileURLToPath(new URL(`../${file}`, import.meta.url));
const readme = readFileSync(path("README.md"), "utf8");

test("the programs give what their comments say", (context) => {
  const folder = mkdtempSync(join(tmpdir(), "zun-"));
  context.after(() => rmSync(folder, { recursive: true }));
  process.chdir(folder);
  const program = [...readme.matchAll(/```js\n(.*?)```/gs)].map((block) => block[1]).join("");
  const checked = program.replace(/^(.*); +\/\/ (.*)$/gm, (_, value, text) => `check(${value}, ${JSON.stringify(text)});`);
  assert.notEqual(checked, program);
  new Function("require", "check", checked)(createRequire(import.meta.url), assert.equal);
  assert.equal(readFileSync("wave.svg", "utf8"), readFileSync(path("examples/wave.svg"), "utf8"));
});

test("the rows of the tables give what they show", () => {
  const matlab = readme.split("\n").indexOf("### MATLAB");
  const cases = readme.split("\n").flatMap((text, index) => {
    const row = /\| `([^`]*)` \| (?:`([^`]*)`|refused) \|$/.exec(text);
    const dialect = index < matlab ? "mathematica" : "matlab";
    return row ? [{ line: index + 1, dialect, source: row[1], refused: !row[2], expected: row[2] ?? "", waits: false }] : [];
  });
  assert.equal(cases.length, readme.match(/^\|(?!-|.* typed \|)/gm).length);
  const evaluate = (source, dialect) => zun.evaluate(source, dialect).toString();
  assert.deepEqual(cases.flatMap((entry) => check_case(entry, evaluate) ?? []), []);
});

test("the example behind npm start", () => {
  const start = (...args) => execFileSync(process.execPath, [path("examples/evaluate.mjs"), ...args], { cwd: path(""), encoding: "utf8" });
  const [, source, answer] = /npm start -- "(.*?)" +prints (\w+)/.exec(readme);
  assert.equal(start(source), `${answer}\n`);
  assert.equal(start("Solve[x^3 == 8, x]", "--matlab", "[1 2]*3"), "{{x -> 2}}    (Candidate, Partial)\n[3, 6]\n");
  assert.match(start(), /MATLAB/);
});

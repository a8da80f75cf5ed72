// Every table in tests/cases, each case in a fresh session.
import assert from "node:assert/strict";
import { readdirSync } from "node:fs";
import { basename } from "node:path";
import { test } from "node:test";
import zun from "../index.js";
import { read_table, run_table } from "./case_table.mjs";
import { plot_outline } from "./plot_outline.mjs";

const folder = new URL("cases/", import.meta.url);
const wanted = process.env.CASE_TABLES?.split(",").map((name) => basename(name));
const value = (source, dialect) => zun.evaluate(source, dialect).toString();
// Below the answer: how sure it is, and the last word of its evidence or of the reason for a refusal.
function with_standing(source, dialect) {
  const result = zun.evaluate(source, dialect);
  const words = [...result.evidence, ...result.diagnostics].map((text) => /(\w+)\W*$/.exec(text)[1]);
  return `${result}\n${[result.status, result.coverage, ...words].join(" ")}`;
}
const answers = {
  "plots.txt": (source, dialect) => plot_outline(zun.plotSvg(source, dialect)),
  "solving.txt": with_standing,
};

for (const name of readdirSync(folder).filter((name) => name.endsWith(".txt"))) {
  if (wanted && !wanted.includes(name)) continue;
  test(name, () => {
    const failures = run_table(read_table(new URL(name, folder)), answers[name] ?? value);
    assert.ok(failures.length === 0, `${failures.length} failed\n${failures.join("\n")}`);
  });
}

// A second way to the answers of small questions: one of their parts, or the function itself, stands behind a name.
// TEST_SEED repeats a run.
import assert from "node:assert/strict";
import { readFileSync } from "node:fs";
import { test } from "node:test";
import zun from "../index.js";
import { below, pick, seed } from "./random.mjs";

// An expression in x and y without poles. With a part, that stands in it once.
function expression(depth, part) {
  if (depth === 0) return part ?? pick(["x", "x", "y", "2", "3", "(1/2)", "x^2"]);
  const [inner, other] = [expression(depth - 1, part), expression(below(depth))];
  return pick([`(${inner} + ${other})`, `(${other} - ${inner})`, `(${other}*${inner})`, `(${inner})^2`, `(${inner}/(2 + y^2))`]);
}

// A question about the expression e in the variable v.
const questions = {
  arithmetic: (e) => e,
  list: (e) => pick([`Total[{${e}, x, 2}]`, `Reverse[{y, ${e}}]`, `{1, 2}*${e}`, `Table[k*${e}, {k, 2}]`]),
  sum: (e) => `Sum[k*${e}, {k, n}]`,
  derivative: (e, v) => pick([`D[${e}, ${v}]`, `D[${e}, {${v}, 2}]`, `{1 + D[${e}, ${v}]}`]),
  "derivative of a sum": (e, v) => `D[x + Sum[k*${e}, {k, n}], ${v}]`,
  integral: (e, v) => `Integrate[${e}, {${v}, 0, 2}]`,
  limit: (e, v) => `Limit[${e}, ${v} -> 3]`,
  series: (e, v) => `Series[${e}, {${v}, 0, 2}]`,
};

// The statements that leave the answer in r. `ask` puts a text in the place of the part, and another in that of x.
const ways = {
  "a stored name": (ask, part) => `p = ${part}; r = ${ask("p")}; p = 7`,
  "a delayed name": (ask, part) => `p := ${part}; r = ${ask("p")}`,
  "a function": (ask, part) => `f[u_] := u*${part}; r = ${ask("f[1]")}`,
  "a name for a function": (ask, part) => `f[u_] := u*${part}; g = f; r = ${ask("g[1]")}`,
  "a pure function": (ask, part) => `f[u_] := 7; f = #*${part} &; r = ${ask("f[1]")}`,
  "a local": (ask, part) => `r = Module[{p = ${part}}, ${ask("p")}]`,
  Simplify: (ask, part) => `p = ${part}; r = ${ask("Simplify[p]")}`,
  "a name for the variable": (ask, part) => `z = x; r = ${ask(part, "z")}`,
};

// Nothing for a refusal and for a question that came back.
function value_at(statements, point) {
  const answer = (last) => zun.evaluate(`${statements}; ${last}`, "mathematica").toString();
  try {
    return /\b(D|Differentiate|Integrate|Limit|Series)\[/.test(answer("r")) ? undefined : answer(`${point}; r`);
  } catch (error) {
    assert.match(error.message, /cause=/);
  }
}

test("a question has the same value with a part of it behind a name", (t) => {
  t.diagnostic(`TEST_SEED=${seed}`);
  const fraction = () => `${below(19) - 9}/${1 + below(5)}`;
  for (const [way, statements] of Object.entries(ways)) {
    for (const [kind, question] of Object.entries(questions)) {
      let compared = 0;
      for (let round = 0; round < 12; ++round) {
        // The first round asks what every kind of question answers.
        const part = round === 0 ? "x^2" : expression(below(3));
        const text = question(expression(round === 0 ? 0 : below(3), "PART"), "VARIABLE");
        const ask = (behind, variable = "x") => text.replace("PART", `(${behind})`).replace("VARIABLE", variable);
        const n = 1 + below(3);
        const point = `x = ${fraction()}; y = ${fraction()}; n = ${n}`;
        const source = statements(ask, part);
        const [written, named] = [value_at(`r = ${ask(part)}`, point), value_at(source, point)];
        if (named === undefined) continue;
        // A sum that stayed has no derivative, but its terms have.
        const expected = written ?? value_at(`n = ${n}; r = ${ask(part)}`, point);
        if (expected === undefined) continue;
        assert.equal(named, expected, `TEST_SEED=${seed}: ${source}; ${point}; r`);
        ++compared;
      }
      assert.ok(compared > 0 || kind === "derivative of a sum", `TEST_SEED=${seed}: no ${kind} answers through ${way}`);
    }
  }
});

// Nothing for a refusal and for a call that stayed.
function full_answer(source) {
  try {
    const answer = zun.evaluate(source, "mathematica");
    return answer.coverage === "Full" ? answer.toString() : undefined;
  } catch (error) {
    assert.match(error.message, /cause=/);
  }
}

test("an operator has the same value through a parameter", () => {
  const names_in = (path, name) => {
    const source = readFileSync(new URL(`../projects/${path}`, import.meta.url), "utf8");
    return [...source.matchAll(name)].map(([, found]) => found);
  };
  const labels = names_in("morvex-ir/src/operator/semantic.hpp", /\bX\((\w+), \d/g);
  const typed_names = names_in("dialects/zun-dialect-mathematica/src/surface.cpp", /"(\w+)"/g);
  const operators = new Set([...labels, ...typed_names]);
  const operands = ["16", "-1/2", "7, 2", "{3, 1, 2}", "{{1, 2}, {3, 4}}", "{3, 1, 2}, 2", "{1, 2}, {2, 3}", "True", "Sqrt, {4, 9}"];
  const answering = new Set();
  for (const name of operators) {
    for (const list of operands) {
      const named = full_answer(`call[g_] := g[${list}]; r = call[${name}]; r`);
      if (named === undefined) continue;
      assert.equal(named, full_answer(`r = ${name}[${list}]; r`), `${name}[${list}]`);
      answering.add(name);
    }
  }
  assert.ok(answering.size > operators.size / 2, `only ${[...answering]} answered`);
});

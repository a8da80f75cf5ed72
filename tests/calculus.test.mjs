// What the case table of calculus can't show: the function d, and how sure an answer is.
import assert from "node:assert/strict";
import { test } from "node:test";
import zun from "../index.js";

const evaluate = (source) => zun.evaluate(source, "mathematica");

test("d differentiates text, parsed forms and results", () => {
  const first = zun.d("x^3 y", "x", "mathematica");
  assert.deepEqual([first.toString(), first.status, first.provider], ["3*x^2*y", "Exact", "Calculus@v1"]);
  assert.equal(first.d("x").d("y").toString(), "6*x");
  assert.equal(first.d("z").toString(), "0");
  assert.equal(zun.expression("Sin[2 t]", "mathematica").d("t").toString(), "2*Cos[2*t]");
  assert.equal(evaluate("Sum[x^k, {k, 2}]").d("x").toString(), "1 + 2*x");
  assert.equal(zun.d("Sqrt[x]", "x", "mathematica").status, "Conditional");
});

test("d wants a name", () => {
  const everywhere = [" t", "t ", "(t)", "t;", "", "2", "t u", "t^2", "t[", '"t"'];
  const rows = [
    ["mathematica", ["t1", "$t", "pi"], [...everywhere, "t_", "x_1", "#", "Pi", "I", "True"]],
    ["matlab", ["t1", "x_1", "Pi", "i"], [...everywhere, "t % time", "2i", ":", "end", "true"]],
  ];
  for (const [dialect, names, others] of rows) {
    const ways = [(source, name) => zun.d(source, name, dialect), (source, name) => zun.evaluate(source, dialect).d(name)];
    for (const d of ways) {
      for (const name of names) assert.equal(d(`${name}^2`, name).toString(), `2*${name}`);
      for (const text of others) assert.throws(() => d("t^2", text), { message: "the variable is no name" }, text);
    }
  }
});

const typed_sum = (terms, summand, signs = "+") => Array.from({ length: terms }, (_, k) => (k ? signs[k % signs.length] : "") + summand(k + 1)).join("");

test("a long typed sum has the derivative of its value", () => {
  const rows = [
    [32, (k) => `x^${k}`],
    [33, (k) => `x^${k}`],
    [50, (k) => `(x^${k} - ${k} y x)`],
    [50, (k) => (k === 20 ? "{x, x^3}" : `x^${k % 7}`)],
    [1600, (k) => `x^${k}*Sin[${k}*x]`],
  ];
  for (const [terms, summand] of rows) {
    const sum = typed_sum(terms, summand, "+-+");
    assert.equal(zun.d(sum, "x", "mathematica").status, "Exact");
    assert.match(evaluate(`s = ${sum}; D[${sum}, x] - D[s, x]`).toString(), /^(0|{0, 0})$/, `${terms}: ${summand}`);
  }
});

test("a long typed sum is the derivative of its integral", () => {
  const rows = [
    [33, (k) => (k % 2 ? `x^${k}` : "Sin[x]")],
    [50, (k) => (k === 20 ? "{x, x^3}" : `x^${k % 7}`)],
    [3000, (k) => `${k} x^${k}`],
  ];
  for (const [terms, summand] of rows) {
    const sum = typed_sum(terms, summand);
    assert.match(evaluate(`D[Integrate[${sum}, x], x] - (${sum})`).toString(), /^(0|{0, 0})$/, `${terms}: ${summand}`);
  }
});

test("an answer is exact only with the evidence for its own question", () => {
  const rows = [
    ["D[x^3 Exp[x], x]", "Exact", "Full", "AdmittedRelation fact=0"],
    ["D[3 x, x]; D[3 y + z, y]", "Exact", "Full", "AdmittedRelation fact=1"],
    ["D[3 x, x]; D[3 y + z, y]; D[3 x, x]", "Exact", "Full", "AdmittedRelation fact=0"],
    ["D[3 x, x]; Limit[x + 1, x -> 2]", "Candidate", "Partial"],
    ["D[x + g[x], x]", "Candidate", "Partial"],
    ["Integrate[Cos[x] + Log[x], x]", "Candidate", "Partial"],
    ["D[Sqrt[1 + x^2], x]", "Conditional", "Partial", "NonNegative resolved=false"],
    ["Limit[1/x, x -> 0]", "Unknown", "Unsupported", "MORVEX_LIMIT_DOES_NOT_EXIST"],
    ["Limit[Sign[x], x -> 0]", "Unknown", "Unsupported", "MORVEX_UNSUPPORTED_OPERATION"],
    ["Series[1/x, {x, 0, 2}]", "Unknown", "Unsupported", "MORVEX_SERIES_REMAINDER_UNKNOWN"],
    ["Residue[Log[x], {x, 0}]", "Unknown", "Unsupported", "MORVEX_SERIES_REMAINDER_UNKNOWN"],
    ["Integrate[Log[x], x]", "Unknown", "Unsupported", "MORVEX_INTEGRAL_NOT_ELEMENTARY"],
    ["Integrate[x^-2, {x, -1, 1}]", "Unknown", "Unsupported", "MORVEX_INTEGRAL_NOT_ELEMENTARY"],
    ["ZTransform[n^2, n, z]", "Unknown", "Unsupported", "MORVEX_TRANSFORM_ROC_UNKNOWN"],
  ];
  for (const [source, ...expected] of rows) {
    const { status, coverage, evidence, conditions, diagnostics } = evaluate(source);
    assert.deepEqual([status, coverage, ...evidence, ...conditions, ...diagnostics], expected, source);
  }
});

// Second ways to the answers of Solve: equations made from their roots, and systems against their ranks.
import assert from "node:assert/strict";
import { test } from "node:test";
import zun from "../index.js";
import { below, pick, seed } from "./random.mjs";

const evaluate = (source) => zun.evaluate(source, "mathematica");
const list = (items) => `{${items.join(", ")}}`;
const some = (count, make) => Array.from({ length: count }, (_, index) => make(index));
const within = (bound) => below(2 * bound + 1) - bound;
const gcd = (a, b) => (b === 0 ? Math.abs(a) : gcd(b, a % b));

// The lists of rules in the answer, each put into the equations; nothing when the question came back.
function solve(equations, unknowns) {
  const source = `Solve[${list(equations.map((sides) => sides.join(" == ")))}, ${list(unknowns)}]`;
  const context = `TEST_SEED=${seed}: ${source}`;
  const answer = evaluate(source);
  const { coverage } = answer;
  const text = answer.toString();
  assert.equal(text.startsWith("Solve["), coverage === "Unsupported", context);
  if (coverage === "Unsupported") return { coverage, context };
  const branches = text.slice(1, -1).match(/\{.*?\}/g) ?? [];
  for (const rules of new Set(branches)) {
    const sides = evaluate(`ReplaceAll[${list(equations.map(list))}, ${rules}]`).toString();
    assert.match(sides, /^\{(\{(-?[\d/]+), \2\}(, )?)+\}$/, `${context} at ${rules}`);
  }
  return { coverage, context, branches };
}

function fraction() {
  const [p, q] = [pick([0, within(4), within(12)]), pick([1, 1 + below(6)])];
  const common = gcd(p, q);
  return { p: p / common, q: q / common, text: q === common ? `${p / common}` : `${p / common}/${q / common}` };
}

// Polynomials are lists of coefficients, the constant first.
const times = (a, b) => some(a.length + b.length - 1, (k) => a.reduce((sum, c, i) => sum + c * (b[k - i] ?? 0), 0));
const written = (coefficients) => coefficients.map((c, k) => (k ? `(${c}) x^${k}` : `(${c})`)).join(" + ");
const linear = ({ p, q }) => [-p, q];
const without_rational_roots = [[1, 0, 1], [-2, 0, 1], [1, 3, 5], [-2, 0, 0, 1], [1, 0, -10, 0, 1]];

test("an answer names its provider and its evidence", () => {
  const { provider, evidence } = evaluate("Solve[x^2 - x == 6, x]");
  assert.equal(provider, "Solve@v1");
  assert.deepEqual(evidence, ["TrustedKernelSummary provider=Solve solution_rules coverage=Complete"]);
  assert.equal(evaluate("Solve[x^2 == 2, x]").provider, "Solve@v1");
});

test("equations give up the roots that they were made from", (t) => {
  t.diagnostic(`TEST_SEED=${seed}`);
  for (let round = 0; round < 1500; ++round) {
    const roots = [];
    for (let count = below(7); count > 0; --count) roots.push(roots.length && !below(4) ? pick(roots) : fraction());
    const other_factor = below(4) ? undefined : pick(without_rational_roots);
    const whole = roots.map(linear).reduce(times, times(other_factor ?? [1], [pick([1, -1, 6])]));
    const moved = whole.map(() => (below(3) ? 0 : within(9)));
    let sides = [written(whole.map((c, k) => c + moved[k])), written(moved)];

    let pole;
    const disguise = below(6);
    if (disguise === 0) {
      pole = pick([{ p: 0, q: 1, text: "0" }, fraction(), ...roots]);
      sides = sides.map((side) => `(${side})/(${written(linear(pole))})`);
    } else if (disguise === 1) {
      pole = { text: "0" };
      sides = sides.map((side) => `${side} + 1/x`);
    } else if (disguise === 2) {
      sides = sides.map((side) => `(${side})/7`);
    }

    const { coverage, context, branches } = solve([sides], ["x"]);
    const expected = roots.filter((root) => root.text !== pole?.text).map((root) => `{x -> ${root.text}}`);
    if (!branches) {
      assert.ok(pole || (other_factor && roots.length === 0), context);
      continue;
    }
    assert.deepEqual(branches.sort(), expected.sort(), context);
    assert.equal(coverage, other_factor ? "Partial" : "Full", context);
  }
});

test("a system is answered in full when its ranks leave one solution or none", (t) => {
  t.diagnostic(`TEST_SEED=${seed}`);
  const rank = (rows) => Number(evaluate(`MatrixRank[${list(rows.map(list))}]`).toString());
  for (let round = 0; round < 1000; ++round) {
    const unknowns = some(1 + below(5), (index) => `x${(3 * index) % 5}`);
    const bound = pick([1, 1, 5]);
    const entry = () => (below(8) ? `${within(bound)}` : `${within(bound)}/${2 + below(2)}`);
    const rows = some(Math.max(1, unknowns.length + within(1)), () => some(unknowns.length + 1, entry));
    const equations = rows.map((row) => [unknowns.map((name, j) => `(${row[j]}) ${name}`).join(" + "), row.at(-1)]);

    const { coverage, context, branches } = solve(equations, unknowns);
    const left_rank = rank(rows.map((row) => row.slice(0, -1)));
    const is_solvable = left_rank === rank(rows);
    const is_settled = !is_solvable || left_rank === unknowns.length;
    assert.equal(coverage === "Full", is_settled, context);
    // One equation in one unknown is read as a polynomial, and every number is a root of 0.
    if (unknowns.length === 1 && rows.length === 1 && !is_settled) continue;
    assert.equal(branches?.length, is_solvable ? 1 : 0, context);
  }
});

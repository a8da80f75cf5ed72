// Second ways to the answers of list operations and of Mod, on random small input. TEST_SEED repeats a run.
import assert from "node:assert/strict";
import { test } from "node:test";
import zun from "../index.js";
import { below, pick, seed } from "./random.mjs";

function value(source) {
  try {
    return zun.evaluate(source, "mathematica").toString();
  } catch {
    return "refused";
  }
}

// A flat list, or a list of rows, once with numbers and once with names that the rules turn into them.
function random_list(prefix, columns, rows) {
  const rules = [];
  const entry = () => {
    const number = pick(["-2", "-1", "1", "2", "3", "5", "1/2"]);
    const name = prefix + rules.length;
    rules.push(`${name} -> ${number}`);
    return { number, name };
  };
  const list = (count, item) => {
    const items = Array.from({ length: count }, item);
    const text = (key) => `{${items.map((one) => one[key]).join(", ")}}`;
    return { number: text("number"), name: text("name") };
  };
  const row = () => list(columns, entry);
  return { ...(rows === undefined ? row() : list(rows, row)), rules };
}

// L and M are lists, J and K small positions. These mean the same for a name as for its number.
const calls = [
  "L + M", "L - M", "L*M", "L/M", "-L", "2*L", "L/3", "1 - L", "6/L", "L + 1 + M", "Total[L]", "Accumulate[L]",
  "Differences[L]", "Length[L]", "Dimensions[L]", "First[L]", "Rest[L]", "Most[L]", "Reverse[L]", "Flatten[L]",
  "Take[L, J]", "Drop[L, J]", "Extract[L, J]", "Append[L, M]", "Prepend[L, M]", "Append[L, 7]", "Join[L, M]",
  "Riffle[L, L]", "PadLeft[L, J]", "Partition[L, J]", "L[[J]]", "L[[-J]]", "L[[J, K]]", "L[[-J, -K]]", "L[[All]]",
  "L[[All, K]]", "L[[J, All]]", "L[[Span[1, -J]]]", "L[[Span[J, -1], K]]", "ReplacePart[L, J -> 7]",
];
// These compare items, and two names differ also where their numbers don't.
const comparing = ["L == M", "L != M", "Sort[L]", "Union[L, M]", "DeleteDuplicates[L]", "Count[L, 2]", "MemberQ[L, 2]"];

test("a list operation answers the same on a literal, through a variable, and on names replaced afterwards", (t) => {
  t.diagnostic(`TEST_SEED=${seed}`);
  for (const call of [...calls, ...comparing]) {
    let answered = 0;
    for (let round = 0; round < 16; ++round) {
      // The first rounds have shapes that every call answers for, the others any.
      const [columns, rows] = round < 2 ? [3, round ? 3 : undefined] : [below(4), pick([undefined, 0, 1, 1, 2, 3])];
      const left = round === 0 && call === "Sort[L]" ? { number: "{3, 1, 2}" } : random_list("a", columns, rows);
      const right = round < 2 || below(2) ? random_list("b", columns, rows) : random_list("b", below(4), pick([undefined, 1, 2]));
      const positions = call.replace(/\b[JK]\b/g, () => 1 + below(3));
      // In a list, so that no question about matrices is the whole input.
      const text = (l, m) => `{${positions.replace(/\b[LM]\b/g, (name) => (name === "L" ? l : m))}}`;
      const source = text(left.number, right.number);
      const literal = value(source);
      const context = `TEST_SEED=${seed}: ${source}`;
      assert.equal(value(`l = ${left.number}; m = ${right.number}; ${text("l", "m")}`), literal, context);

      const is_value = (answer) => /^[-{}0-9/, ]*$/.test(answer.replace(/True|False/g, ""));
      answered += is_value(literal);
      if (comparing.includes(call)) continue;
      const rules = [...left.rules, ...right.rules, "z -> 0"].join(", ");
      const replaced = value(`ReplaceAll[${text(left.name, right.name)}, {${rules}}]`);
      if (is_value(literal) || is_value(replaced)) assert.equal(replaced, literal, context);
    }
    assert.ok(answered > 0, `TEST_SEED=${seed}: ${call} never answers`);
  }
});

test("Quotient and Mod put the dividend together again, and the remainder has the sign of the divisor", (t) => {
  t.diagnostic(`TEST_SEED=${seed}`);
  const corners = [-(2n ** 63n), 2n ** 63n - 1n, -1n, 1n];
  const integer = () => (below(4) ? BigInt(below(41) - 20) : pick(corners));
  for (let round = 0; round < 200; ++round) {
    const [a, b] = [integer(), integer() || 3n];
    const [quotient, remainder] = value(`{Quotient[${a}, ${b}], Mod[${a}, ${b}]}`).slice(1, -1).split(", ").map(BigInt);
    const context = `TEST_SEED=${seed}: ${a} by ${b}`;
    assert.equal(b * quotient + remainder, a, context);
    assert.ok(b > 0n ? remainder >= 0n && remainder < b : remainder <= 0n && remainder > b, context);
  }
});

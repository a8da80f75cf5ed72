// A second way to the answers of arithmetic with complex numbers, in fractions of big integers. TEST_SEED repeats a run.
import assert from "node:assert/strict";
import { createRequire } from "node:module";
import test from "node:test";
import { below, pick, seed } from "./random.mjs";

const zun = createRequire(import.meta.url)("../index.js");

// [real part, imaginary part, denominator]
const add = ([a, b, c], [d, e, f]) => [a * f + d * c, b * f + e * c, c * f];
const multiply = ([a, b, c], [d, e, f]) => [a * d - b * e, a * e + b * d, c * f];
const invert = ([a, b, c]) => [a * c, -b * c, a * a + b * b];
const power = (base, exponent) =>
  exponent < 0 ? invert(power(base, -exponent)) : exponent === 0 ? [1n, 0n, 1n] : multiply(base, power(base, exponent - 1));
const operations = {
  "+": add,
  "-": (x, y) => add(x, multiply([-1n, 0n, 1n], y)),
  "*": multiply,
  "/": (x, y) => multiply(x, invert(y)),
};

const dialects = { mathematica: (im) => `${im}*I`, matlab: (im) => `${im}i` };

function random_number(imaginary) {
  const [re, im, denominator] = [below(19) - 9, below(19) - 9, pick([1, 1, 1, 2, 3])];
  if (below(8) === 0) return { text: `${re}.5`, value: [BigInt(2 * re + (re < 0 ? -1 : 1)), 0n, 2n] };
  const text = `(${re} + ${imaginary(im)})${denominator > 1 ? `/${denominator}` : ""}`;
  return { text, value: [BigInt(re), BigInt(im), BigInt(denominator)] };
}

// Of numbers behind names, or as typed.
function random_expression(names, depth) {
  if (depth === 0) {
    const { name, text, value } = pick(names);
    return { typed: `(${text})`, named: name, value };
  }
  const left = random_expression(names, depth - 1);
  if (below(4) === 0) {
    const exponent = below(7) - 2;
    return { typed: `(${left.typed})^(${exponent})`, named: `(${left.named})^(${exponent})`, value: power(left.value, exponent) };
  }
  const right = random_expression(names, below(depth));
  const operation = pick(Object.keys(operations));
  const join = (a, b) => `(${a} ${operation} ${b})`;
  return {
    typed: join(left.typed, right.typed),
    named: join(left.named, right.named),
    value: operations[operation](left.value, right.value),
  };
}

// Nothing for a text that is no number.
function number_of(text) {
  const parts = /([+-]*)(?:(\d+)(?:\.(\d+))?(?:\/(\d+))?)?(?:\*?([iI]))?/y;
  const bare = text.replaceAll(" ", "");
  let value = [0n, 0n, 1n];
  while (parts.lastIndex < bare.length) {
    const [all, signs, whole, decimals = "", denominator = "1", unit] = parts.exec(bare);
    if (!all || !(whole || unit)) return undefined;
    const size = BigInt((whole ?? "1") + decimals) * (signs.split("-").length % 2 ? 1n : -1n);
    value = add(value, [unit ? 0n : size, unit ? size : 0n, BigInt(denominator) * 10n ** BigInt(decimals.length)]);
  }
  return value;
}

// Machine numbers, which show a point or have more than 15 digits, may be rounded.
function is_same(text, [d, e, f], [a, b, c]) {
  if (a * f === d * c && b * f === e * c) return true;
  if (!/\.|\d{16}/.test(text)) return false;
  const [re, im, x, y] = [[a, c], [b, c], [d, f], [e, f]].map(([part, by]) => Number((part * 10n ** 30n) / by) / 1e30);
  return Math.hypot(re - x, im - y) <= 1e-9 * Math.hypot(re, im) + 1e-12;
}

for (const [dialect, imaginary] of Object.entries(dialects)) {
  test(`complex numbers are computed, typed or behind names: ${dialect}`, () => {
    let numbers = 0;
    const rounds = 300;
    for (let round = 0; round < rounds; ++round) {
      const names = ["a", "b", "c"].map((name) => ({ name, ...random_number(imaginary) }));
      const { typed, named, value } = random_expression(names, 1 + below(3));
      if (value[2] === 0n) continue; // something was divided by zero
      const source = below(2) ? typed : names.map(({ name, text }) => `${name} = ${text}; `).join("") + named;
      const text = zun.evaluate(source, dialect).toString();
      const answer = number_of(text);
      if (!answer) continue;
      ++numbers;
      assert.ok(is_same(text, answer, value), `TEST_SEED=${seed}: ${source} gives ${text}, not (${value})`);
    }
    assert.ok(numbers > 0.8 * rounds, `TEST_SEED=${seed}: ${numbers} numbers`);
  });
}

// Answers don't hang on the unit of the data. A power of two rounds nothing, so they agree to the last digit.
import assert from "node:assert/strict";
import { test } from "node:test";
import zun from "../index.js";
import { below, pick, seed } from "./random.mjs";

const units = [2 ** -60, 2 ** 60];
const machine = (number) => number.toExponential();
const several = (count, make) => Array.from({ length: count }, make);
const random_matrix = (rows, cols) => several(rows, () => several(cols, () => (below(199) - 99) / 10));
const product = (a, b) => a.map((row) => b[0].map((_, col) => row.reduce((sum, x, k) => sum + x * b[k][col], 0)));

test(`rank, condition and solutions in other units (seed ${seed})`, () => {
  for (let round = 0; round < 60; round++) {
    const n = 2 + below(4);
    const rank = pick([n, 1 + below(n)]);
    const a = product(random_matrix(n, rank), random_matrix(rank, n));
    const [column, rows] = [random_matrix(n, 1), random_matrix(2, n)];
    const questions = (unit) => {
      const text = (matrix) => `[${matrix.map((row) => row.map((x) => machine(x * unit)).join(", ")).join("; ")}]`;
      return [`rank(${text(a)})`, `cond(${text(a)})`, `${text(a)}\\${text(column)}`, `${text(rows)}/${text(a)}`];
    };
    const answers = (unit) => questions(unit).map((source) => zun.evaluate(source, "matlab").toString());
    const expected = answers(1);
    for (const unit of units) assert.deepEqual(answers(unit), expected, questions(unit).join("\n"));
  }
});

test(`a curve in other units (seed ${seed})`, () => {
  for (const curve of ["#^3 - 2*#", "Exp[-#^2]*Cos[5*#]", "Log[#]", "Surd[#, 3]", "Exp[#]*Exp[-#]"]) {
    const [start, end] = [-below(30) / 10, 1 + below(30) / 10];
    const plot = (x_unit, y_unit) => {
      const term = `${machine(y_unit)}*(${curve.replaceAll("#", `(x/${machine(x_unit)})`)})`;
      return `Plot[${term}, {x, ${machine(start * x_unit)}, ${machine(end * x_unit)}}]`;
    };
    const expected = zun.plotSvg(plot(1, 1), "mathematica");
    for (const source of units.flatMap((unit) => [plot(1, unit), plot(unit, 1)])) {
      assert.equal(zun.plotSvg(source, "mathematica"), expected, source);
    }
  }
});

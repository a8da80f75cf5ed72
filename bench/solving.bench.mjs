// What reading a system from its equations adds to solving it.
import assert from "node:assert/strict";
import zun from "../index.js";
import { median_time, print_ratio } from "./measure.mjs";

const time = (source) => median_time(() => assert.equal(zun.evaluate(source, "mathematica").coverage, "Full"));
const list = (items) => `{${items.join(", ")}}`;
const eighty = (make) => Array.from({ length: 80 }, (_, index) => make(index));

let state = 1;
const coefficient = () => 1 + ((state = (state * 48271) % 2147483647) % 99);
const rows = eighty(() => eighty(coefficient));
const right_sides = eighty(coefficient);
const equations = rows.map((row, i) => `${row.map((entry, j) => `${entry} x${j}`).join(" + ")} == ${right_sides[i]}`);

const from_equations = time(`Solve[${list(equations)}, ${list(eighty((j) => `x${j}`))}]`);
const from_matrix = time(`LinearSolve[${list(rows.map(list))}, ${list(right_sides.map((entry) => list([entry])))}]`);
print_ratio("Solve of 80 dense equations / LinearSolve of the same numbers", from_equations / from_matrix, 10);

// npm start -- "3^4 - 1" "x + x": prints the value of each argument. Those after --matlab are MATLAB text.
// Without arguments, a short tour.
import { evaluate } from "../index.js";

const tour = [
  "2^100",
  "1/3 + 1/4",
  "x + 2*y + x - y",
  "f[n_] := n^2 + 1; Map[f, {1, 2, 3}]",
  "n = 27; steps = 0; While[n > 1, n = If[EvenQ[n], n/2, 3*n + 1]; steps = steps + 1]; steps",
  "Inverse[{{1, 2}, {3, 4}}]",
  "D[x^3*Exp[x], x]",
  "Solve[x^2 - x == 6, x]",
  "--matlab",
  "A = [2 1; 1 1]; A \\ [3; 2]",
  "p = 1; for k = 2:5, p(k) = k*p(k-1); end; p",
];

const typed = process.argv.slice(2);
let dialect = "mathematica";
for (const source of typed.length > 0 ? typed : tour) {
  if (source === "--matlab") {
    dialect = "matlab";
    if (typed.length === 0) console.log("\nIn MATLAB's language:");
    continue;
  }
  try {
    const value = evaluate(source, dialect);
    const answer = value.coverage === "Full" ? `${value}` : `${value}    (${value.status}, ${value.coverage})`;
    console.log(typed.length > 0 ? answer : `${source}\n    ${answer}`);
  } catch (error) {
    console.error(error.message);
    process.exitCode = 1;
  }
}

// npm start -- "3^4 - 1" "x + x": prints the value of each argument. Without arguments, a short tour.
import { evaluate } from "../index.js";

const tour = [
  "2^100",
  "1/3 + 1/4",
  "x + 2*y + x - y",
  "Total[Range[100]]",
  "f[n_] := n^2 + 1; Map[f, {1, 2, 3}]",
  "n = 27; steps = 0; While[n > 1, n = If[EvenQ[n], n/2, 3*n + 1]; steps = steps + 1]; steps",
  "Inverse[{{1, 2}, {3, 4}}]",
];

const sources = process.argv.slice(2);
for (const source of sources.length > 0 ? sources : tour) {
  try {
    const value = evaluate(source, "mathematica").toString();
    console.log(sources.length > 0 ? value : `${source}\n    ${value}`);
  } catch (error) {
    console.error(error.message);
    process.exitCode = 1;
  }
}

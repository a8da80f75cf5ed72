// MATLAB programs cost about what the same ones do in the Wolfram language, and a store doesn't copy its array.
import assert from "node:assert/strict";
import zun from "../index.js";
import { median_time, print_ratio } from "./measure.mjs";

function time(source, dialect, answer) {
  assert.equal(zun.evaluate(source, dialect).toString(), answer);
  return median_time(() => zun.evaluate(source, dialect));
}

print_ratio("MATLAB for k = 1:n, s = s + k; end / Do[s = s + k, {k, n}], n = 100,000",
  time("n = 100000; s = 0; for k = 1:n, s = s + k; end; s", "matlab", "5000050000") /
  time("n = 100000; s = 0; Do[s = s + k, {k, n}]; s", "mathematica", "5000050000"), 2.5);

print_ratio("MATLAB doubly recursive Fibonacci function at 20 / the same in the Wolfram language",
  time("function r = f(n), if n < 2, r = n; else, r = f(n-1) + f(n-2); end; end; f(20)", "matlab", "6765") /
  time("f[n_] := If[n < 2, n, f[n-1] + f[n-2]]; f[20]", "mathematica", "6765"), 3);

const fill = (n) => time(`n = ${n}; v = zeros(1, n); for k = 2:n, v(k) = v(k-1) + 1; end; v(n)`, "matlab", `${n - 1}`);
print_ratio("MATLAB for k = 2:n, v(k) = v(k-1) + 1; end: n = 4,000 / n = 400", fill(4000) / fill(400), 15);

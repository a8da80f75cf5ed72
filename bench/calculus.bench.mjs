// How derivatives and series grow with their size and order, each in a fresh session.
import zun from "../index.js";
import { median_time, print_ratio } from "./measure.mjs";

const time = (source) => median_time(() => zun.evaluate(source, "mathematica"));
const sum = (terms) => `Sum[x^k Sin[k x], {k, ${terms}}]`;
const typed_sum = (terms) => Array.from({ length: terms }, (_, i) => `x^${i + 1}*Sin[${i + 1}*x]`).join(" + ");
const derivative = (order) => time(`D[Exp[Sin[x] Cos[x]^2], {x, ${order}}]`);
const series = (order) => time(`Series[Tan[x], {x, 0, ${order}}]`);

const long = time(`D[${sum(5000)}, x]`);
print_ratio("derivative of a sum of 5,000 terms / the sum alone", long / time(sum(5000)), 10);
print_ratio("derivative of a sum of 5,000 terms / of 500", long / time(`D[${sum(500)}, x]`), 16);
print_ratio("derivative of a typed sum of 1,600 terms / of 200", time(`D[${typed_sum(1600)}, x]`) / time(`D[${typed_sum(200)}, x]`), 12);
print_ratio("integral of a typed sum of 1,600 terms / of 200", time(`Integrate[${typed_sum(1600)}, x]`) / time(`Integrate[${typed_sum(200)}, x]`), 12);
print_ratio("20th derivative of Exp[Sin[x] Cos[x]^2] / the 10th", derivative(20) / derivative(10), 12);
print_ratio("series of Tan[x] to order 40 / to order 20", series(40) / series(20), 6);

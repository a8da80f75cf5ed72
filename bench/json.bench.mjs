import zun from "../index.js";
import { median_time, print_ratio } from "./measure.mjs";

const numbers = (count) => JSON.stringify(Array.from({ length: count }, (_, i) => i * 0.5));

function times(count) {
  const text = numbers(count);
  const bind = median_time(() => new zun.HostSession("mathematica").bindJson("v", text));
  const session = new zun.HostSession("mathematica");
  session.bindJson("v", text);
  const list = session.invoke("Plus", ["v"]);
  return { bind, write: median_time(() => session.termToJson(list)) };
}

const half = times(100_000), whole = times(200_000);
print_ratio("bindJson of 200,000 numbers / of 100,000", whole.bind / half.bind, 2.5);
print_ratio("termToJson of 200,000 numbers / of 100,000", whole.write / half.write, 2.5);

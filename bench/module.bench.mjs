import zun from "../index.js";
import { median_time, print_ratio } from "./measure.mjs";

const repeat = (times, call) => () => {
  for (let i = 0; i < times; ++i) call();
};
const sum = () => zun.evaluate("1 + 2", "mathematica");

// First, while the process is young. Nothing but the calls themselves may free what they made.
repeat(20_000, sum)();
const early = process.memoryUsage.rss();
repeat(180_000, sum)();
print_ratio("resident memory after 200,000 evaluations in one loop / after 20,000", process.memoryUsage.rss() / early, 2);

const evaluation = median_time(repeat(2_000, sum)) / 2_000;
print_ratio('evaluate("1 + 2") / version()', evaluation / (median_time(repeat(200_000, zun.version)) / 200_000), 1_000);

// Thousands of calls, each thousand timed; the median of several sessions, since one thousand takes little time.
const growth = Array.from({ length: 7 }, () => {
  const session = new zun.HostSession("mathematica");
  const thousand = repeat(1_000, () => session.invoke("Plus", ["1", "2"]));
  const times = Array.from({ length: 100 }, () => {
    const start = process.hrtime.bigint();
    thousand();
    return Number(process.hrtime.bigint() - start);
  });
  return times.at(-1) / times[1];
}).sort((a, b) => a - b);
print_ratio("invoke on one session: the last 1,000 calls of 100,000 / the second 1,000", growth[3], 1.5);

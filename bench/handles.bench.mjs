// Resident memory of loops whose handles keep much. Each loop has a young process of its own.
import { execFileSync } from "node:child_process";
import { fileURLToPath } from "node:url";
import zun from "../index.js";
import { print_ratio } from "./measure.mjs";

const list = `{${Array(5_000).fill("f[x]").join(", ")}}`;
const loops = {
  "expression of 5,000 f[x]": () => zun.expression(list, "mathematica"),
  'evaluate("Inverse[IdentityMatrix[60]]")': () => zun.evaluate("Inverse[IdentityMatrix[60]]", "mathematica"),
};

const call = loops[process.argv[2]];
if (call) {
  const resident_after = (times) => {
    for (let i = 0; i < times; ++i) call();
    return process.memoryUsage.rss();
  };
  const early = resident_after(400);
  print_ratio(`resident memory, ${process.argv[2]}: after 4,000 calls / after 400`, resident_after(3_600) / early, 2);
} else {
  for (const name of Object.keys(loops)) {
    execFileSync(process.execPath, [fileURLToPath(import.meta.url), name], { stdio: "inherit" });
  }
}

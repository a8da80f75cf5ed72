// Runs all tests: the C++ programs through ctest, then the JavaScript ones. With names of case tables
// (npm test -- evaluation.txt) only those run.
import { spawnSync } from "node:child_process";
import { readdirSync } from "node:fs";
import { availableParallelism } from "node:os";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

const folder = dirname(fileURLToPath(import.meta.url));
const tables = process.argv.slice(2);

function run(command, args, environment = {}) {
  const { status } = spawnSync(command, args, { cwd: dirname(folder), stdio: "inherit", env: { ...process.env, ...environment } });
  return status === 0;
}

const javascript = (files, environment) => run(process.execPath, ["--test", `--test-reporter=${join(folder, "reporter.mjs")}`, ...files.map((file) => join(folder, file))], environment);
if (tables.length > 0) {
  process.exit(javascript(["cases.test.mjs"], { CASE_TABLES: tables.join(",") }) ? 0 : 1);
}
const cpp = run("ctest", ["--test-dir", "build", "--output-on-failure", "-j", String(availableParallelism())]);
const js = javascript(readdirSync(folder).filter((file) => file.endsWith(".test.mjs")));
console.log(`C++ tests ${cpp ? "passed" : "FAILED"}, JavaScript tests ${js ? "passed" : "FAILED"}.`);
process.exit(cpp && js ? 0 : 1);

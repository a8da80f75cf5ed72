// Runs every benchmark: the C++ programs, then the JavaScript files beside this one.
import { spawnSync } from "node:child_process";
import { readdirSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

const folder = dirname(fileURLToPath(import.meta.url));
const build = join(dirname(folder), "build");
const wanted = process.argv[2] ?? "";
const programs = readdirSync(build).filter((name) => /-bench-[^.]+$/.test(name)).map((name) => [join(build, name)]);
const scripts = readdirSync(folder).filter((name) => name.endsWith(".bench.mjs")).map((name) => [process.execPath, "--expose-gc", join(folder, name)]);
let failed = false;
for (const [command, ...args] of [...programs, ...scripts]) {
  const name = (args.at(-1) ?? command).split("/").at(-1);
  if (!name.includes(wanted)) continue;
  console.log(`\n${name}`);
  const { status, signal } = spawnSync(command, args, { stdio: "inherit" });
  if (status !== 0) {
    failed = true;
    console.log(`${name} ended with ${status ?? signal}`);
  }
}
process.exit(failed ? 1 : 0);

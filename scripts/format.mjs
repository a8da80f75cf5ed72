// Lays out all C++ sources as .clang-format says.
//   --check  change nothing, and fail if something would change; installs the formatter when it is missing
import { spawnSync } from "node:child_process";
import { readdirSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const check = process.argv.includes("--check");
const formatter = "clang-format-14"; // other versions lay out some lines differently

const run = (command, args) => spawnSync(command, args, { cwd: root, stdio: "inherit" }).status === 0;

if (spawnSync(formatter, ["--version"]).error) {
  const apt = (...args) => (process.getuid() === 0 ? run("apt-get", args) : run("sudo", ["apt-get", ...args]));
  if (!check || !apt("update") || !apt("install", "-y", "--no-install-recommends", formatter)) {
    console.error(`Please install first: ${formatter}`);
    process.exit(1);
  }
}
const sources = readdirSync(join(root, "projects"), { recursive: true }).filter((file) => /\.[ch]pp$/.test(file));
const files = sources.map((file) => join("projects", file));
process.exit(run(formatter, [...(check ? ["--dry-run", "--Werror"] : ["-i"]), ...files]) ? 0 : 1);

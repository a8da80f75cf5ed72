// The packed module is built where it is installed, so it has to hold all that the build reads.
import assert from "node:assert/strict";
import { execFileSync, spawnSync } from "node:child_process";
import { copyFileSync, mkdtempSync, rmSync } from "node:fs";
import { createRequire } from "node:module";
import { tmpdir } from "node:os";
import { join, relative, resolve } from "node:path";
import { test } from "node:test";
import { fileURLToPath } from "node:url";

const root = fileURLToPath(new URL("..", import.meta.url));
const build = join(root, "build");
const output = (command, ...args) => execFileSync(command, args, { cwd: root, encoding: "utf8", maxBuffer: 1 << 28 });
const lines = (text) => text.split("\n").map((line) => line.trim()).filter(Boolean);

test("the package holds every file that the build reads", () => {
  const ninja = (...args) => lines(output("ninja", "-C", build, "-t", ...args));
  const inputs = ninja("inputs", "zun.node");
  const included = ninja("deps", ...inputs.filter((file) => file.endsWith(".o"))).filter((line) => !line.includes("#deps"));
  const settings = ninja("query", "build.ninja").map((line) => line.replace(/^\|+ /, "")).filter((line) => line.startsWith("/"));
  const own = [...inputs, ...included, ...settings].map((file) => relative(root, resolve(build, file)))
    .filter((file) => !/^(\.\.|build|node_modules)\//.test(file));
  const read = new Set([...own, "cmake/exports.map", "scripts/build.mjs", "index.js", "index.d.ts"]);
  for (const file of ["CMakeLists.txt", "projects/base/src/try.hpp"]) assert.ok(read.has(file), file);

  const [{ files }] = Object.values(JSON.parse(output("npm", "pack", "--dry-run", "--json", "--ignore-scripts")));
  const packed = new Set(files.map(({ path }) => path));
  assert.deepEqual([...read].filter((file) => !packed.has(file)), []);
});

test("the module is found by its name inside the clone", () => {
  assert.equal(createRequire(import.meta.url)("zun").version(), "0.0.10");
});

test("a module that wasn't built says what to do", (context) => {
  const folder = mkdtempSync(join(tmpdir(), "zun-"));
  context.after(() => rmSync(folder, { recursive: true }));
  copyFileSync(join(root, "index.js"), join(folder, "index.js"));
  assert.match(spawnSync(process.execPath, [join(folder, "index.js")], { encoding: "utf8" }).stderr, /Error: .*npm rebuild zun/);
});

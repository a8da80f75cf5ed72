import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import { createRequire } from "node:module";
import { test } from "node:test";
import { fileURLToPath } from "node:url";

test("a program that uses every declaration compiles", () => {
  const compiler = createRequire(import.meta.url).resolve("typescript/bin/tsc");
  const program = fileURLToPath(new URL("types.ts", import.meta.url));
  const { stdout, stderr, status } = spawnSync(process.execPath, [compiler, "--strict", "--noEmit", "--module", "nodenext", program],
    { encoding: "utf8" });
  assert.equal(stdout, "");
  assert.equal(status, 0, stderr);
});

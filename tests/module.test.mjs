import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { test } from "node:test";
import { fileURLToPath } from "node:url";
import { Worker } from "node:worker_threads";
import zun, * as names from "../index.js";

const root = fileURLToPath(new URL("..", import.meta.url));
const load = `const zun = require(${JSON.stringify(root)});`;

/** What a script posts from a thread of its own, once the thread has ended. */
function in_worker(script) {
  return new Promise((resolve, reject) => {
    let answer;
    new Worker(`${load} require("node:worker_threads").parentPort.postMessage((() => { ${script} })());`, { eval: true })
      .on("message", (message) => { answer = message; })
      .on("error", reject)
      .on("exit", () => resolve(answer));
  });
}

const in_process = (script) => spawnSync(process.execPath, ["-e", load + script], { encoding: "utf8" });

test("what the module exports", () => {
  const exported = ["d", "version", "evaluate", "plotSvg", "simplify", "expression", "runJupyterKernel", "HostSession", "Expression"];
  assert.deepEqual(Object.keys(zun), exported);
  for (const name of exported) assert.equal(names[name], zun[name]);
  assert.equal(zun.version("ignored"), "0.0.10");
  const parse = Object.getOwnPropertyDescriptor(zun.Expression, "parse");
  assert.deepEqual([parse.writable, parse.enumerable, parse.configurable], [false, false, false]);
});

// Another symbol would meet the node binary's own libraries.
test("the shared library shows its entry points only", () => {
  const { stdout } = spawnSync("nm", ["-D", "--defined-only", "--format=posix", "build/zun.node"], { cwd: root, encoding: "utf8" });
  const symbols = stdout.trim().split("\n").map((line) => line.split(" ")[0]).sort();
  const listed = /global: (.*);/.exec(readFileSync(`${root}/cmake/exports.map`, "utf8"))[1].split("; ");
  assert.ok(symbols.includes("napi_register_module_v1"));
  assert.deepEqual(symbols.filter((symbol) => !listed.includes(symbol)), []);
});

const deep = `const deep = "f[".repeat(100000) + "1" + "]".repeat(100000);
  return [zun.evaluate, zun.expression].map((call) => {
    try { return call(deep, "mathematica").toString(); } catch (error) { return error.message; }
  }).concat(zun.evaluate("1 + 2", "mathematica").toString());`;

test("text nested too deep is refused, and the next call answers", async () => {
  const refused = "mathematica(ast): error node";
  assert.deepEqual(new Function("zun", deep)(zun), [refused, refused, "3"]);
  assert.deepEqual(await in_worker(deep), [refused, refused, "3"]);
});

test("exhausted memory ends one call", () => {
  assert.throws(() => zun.evaluate("x = 1; Do[x = {x, x}, {30}]; x", "mathematica").toString(),
    { message: "out of memory", code: "GenericFailure" });
  assert.equal(zun.evaluate("1 + 2", "mathematica").toString(), "3");
});

// The module frees sessions of collected handles while synchronous code runs.
test("handles that are kept answer after many were dropped", () => {
  const kept = [];
  for (let i = 0; i < 10000; ++i) {
    const value = zun.evaluate(`f[${i}]`, "mathematica");
    if (i % 100 === 0) kept.push(value);
  }
  assert.deepEqual(kept.map(String), kept.map((_, i) => `f[${i * 100}]`));
});

test("four workers and the main thread evaluate at once", async () => {
  const script = (seed) => `let sum = 0n;
    for (let i = 0; i < 1000; ++i) sum += BigInt(zun.evaluate("3^" + (${seed} + i) + " - x + x", "mathematica"));
    return sum;`;
  const expected = (seed) => (3n ** BigInt(seed + 1000) - 3n ** BigInt(seed)) / 2n;
  const seeds = [1, 20, 300, 400];
  const workers = Promise.all(seeds.map((seed) => in_worker(script(seed))));
  let done = false;
  workers.finally(() => { done = true; });
  while (!done) {
    assert.equal(zun.evaluate("2^100", "mathematica").toString(), String(2n ** 100n));
    await new Promise(setImmediate);
  }
  assert.deepEqual(await workers, seeds.map(expected));
});

test("a process ends well with living sessions and long numbers", () => {
  const script = `globalThis.kept = [zun.evaluate("3^4000", "mathematica"), new zun.HostSession("mathematica")];
    kept[1].evaluateDefinition("x = 7^4000");
    console.log("made");`;
  const worker = `new (require("node:worker_threads").Worker)(${JSON.stringify(load + script)}, { eval: true })`;
  for (const ending of ["", "process.exit();", `${worker}.on("exit", () => process.exit());`, `${worker}; setTimeout(() => process.exit(), 50);`]) {
    const { status, signal, stdout, stderr } = in_process(script + ending);
    assert.deepEqual([status, signal, stderr], [0, null, ""], ending);
    assert.match(stdout, /^made/);
  }
});

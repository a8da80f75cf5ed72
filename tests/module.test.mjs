import assert from "node:assert/strict";
import { test } from "node:test";
import { Worker } from "node:worker_threads";
import { version } from "../index.js";

test("the module loads, in the main thread and in two workers at once", async () => {
  assert.equal(version(), "0.0.10");
  const script = `require("node:worker_threads").parentPort.postMessage(require(${JSON.stringify(new URL("../index.js", import.meta.url).pathname)}).version())`;
  const answers = await Promise.all([1, 2].map(() => new Promise((resolve, reject) => {
    new Worker(script, { eval: true }).once("message", resolve).once("error", reject);
  })));
  assert.deepEqual(answers, ["0.0.10", "0.0.10"]);
});

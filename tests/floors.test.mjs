// A file of the engine includes only its own floor and those below.
import assert from "node:assert/strict";
import { readdirSync, readFileSync } from "node:fs";
import { test } from "node:test";

const sources = new URL("../projects/morvex-engine/src/", import.meta.url);
const on_terms = /^domains\/(context\.|calculus\/|solve\/)/;
const floors = [/^[^/]*$/, /^domains\//, /^api\//, /^runtime\//, /^terms\//, on_terms, /^reasoning\//, /^execution\//, /^plot\//];

function floor_of(file) {
  const floor = floors.findLastIndex((pattern) => pattern.test(file));
  assert.notEqual(floor, -1, `${file} is on no floor`);
  return floor;
}

test("no include of the engine points up", () => {
  const files = readdirSync(sources, { recursive: true }).filter((file) => /\.[ch]pp$/.test(file));
  const includes = files.flatMap((file) =>
    [...readFileSync(new URL(file, sources), "utf8").matchAll(/#include "morvex-engine\/src\/(.*)"/g)].map((match) => [file, match[1]]));
  assert.ok(includes.length > 0);
  const upward = includes.filter(([file, included]) => floor_of(included) > floor_of(file));
  assert.deepEqual(upward.map(([file, included]) => `${file} includes ${included}`), []);
});

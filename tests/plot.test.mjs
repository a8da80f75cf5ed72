import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { test } from "node:test";
import zun from "../index.js";

// Axes, ticks and frame included: a change of any byte shows. The points have 3 places, far from the next text.
test("a plot is the same document by every way", () => {
  const source = "Plot[t^3 - 2*t, {t, -1.5, 2}]";
  const picture = zun.plotSvg(source, "mathematica");
  assert.equal(picture.match(/\n/g).length, 17);
  assert.equal(picture.length, 3430);
  assert.match(createHash("sha256").update(picture).digest("hex"), /^b02fcb605efe5e6e/);
  assert.equal(zun.expression(source, "mathematica").plotSvg(), picture);
  assert.equal(zun.evaluate(source, "mathematica").plotSvg(), picture);
});

// Objects that aren't what they should be: each call throws an Error or gives its answer, and the process lives.
import assert from "node:assert/strict";
import { copyFileSync, mkdtempSync, rmSync } from "node:fs";
import { createRequire } from "node:module";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { test } from "node:test";
import zun from "../index.js";

const expression = zun.evaluate("x + 1", "mathematica");
const held = zun.expression("x + 1", "mathematica");
const session = new zun.HostSession("mathematica");

const strangers = (own, other) => [
  undefined, null, 7, "text", Symbol("s"), {}, [], () => 1, new Proxy(own, {}), new Proxy({}, {}), other, Object.create(own),
  Object.create(Object.getPrototypeOf(own)), globalThis,
];

test("methods and getters on wrong receivers throw", () => {
  for (const [own, other, name] of [[expression, session, "Expression"], [session, expression, "HostSession"]]) {
    const members = Object.entries(Object.getOwnPropertyDescriptors(Object.getPrototypeOf(own)));
    assert.ok(members.length >= 6);
    for (const [member, { get, value }] of members) {
      if (member === "constructor") continue;
      for (const receiver of strangers(own, other)) {
        assert.throws(() => (get ?? value).call(receiver, "x", ["y"]), (error) => {
          assert.ok(error instanceof Error);
          if (get) assert.equal(error.message, `Failed to unwrap exclusive reference of \`${name}\` type from napi value`);
          return true;
        }, `${name}.${member}`);
      }
    }
  }
});

test("wrong arguments throw", () => {
  const expected = { message: "Failed to recover `Expression` type from napi value", code: "InvalidArg" };
  for (const argument of strangers(expression, session)) {
    for (const receiver of [expression, held]) assert.throws(() => receiver.isEqual(argument), expected);
    assert.throws(() => session.termToJson(argument), expected);
  }
  const functions = [
    ...Object.keys(zun).filter((name) => !["version", "HostSession", "Expression"].includes(name)).map((name) => zun[name]),
    zun.Expression.parse,
    (...values) => session.bindJson(...values),
    (...values) => session.evaluateDefinition(...values),
    (...values) => session.invoke(...values),
    (...values) => expression.d(...values),
  ];
  for (const call of functions) {
    for (const argument of strangers(expression, session)) {
      if (typeof argument === "string") continue;
      assert.throws(() => call(argument, "x", "mathematica"), { code: "StringExpected" });
    }
  }
});

test("arrays and options that run code or lie about their size", () => {
  const invoke = (values, options) => session.invoke("List", values, options).toString();
  assert.throws(() => invoke(new Array(4e9)), { code: "StringExpected" });
  assert.throws(() => invoke(new Proxy(["1"], {})), { code: "ArrayExpected" });
  assert.throws(() => invoke(["1", 2]), { code: "StringExpected" });
  const thrown = new RangeError("from a getter");
  const throwing = { get strategy() { throw thrown; } };
  assert.throws(() => invoke(["1"], throwing), (error) => error === thrown);
  // The session is used, and changed, while the arguments are still being read.
  const values = ["a", "b"];
  Object.defineProperty(values, 1, { get: () => (session.evaluateDefinition("a = 5"), "a") });
  const options = { get strategy() { session.clearDefinitions(); return "none"; } };
  assert.equal(invoke(values, options), "{a, a}");
  const long = "x".repeat(1 << 20);
  const endless = Object.setPrototypeOf([], new Proxy([], { get: () => long }));
  endless.length = 2 ** 32 - 1;
  assert.throws(() => invoke(endless), { message: "out of memory" });
});

test("only the module makes expressions, and sessions need new", () => {
  const refused = { message: "Class contains no `constructor`, can not new it!" };
  assert.throws(() => new zun.Expression(), refused);
  assert.throws(() => Reflect.construct(zun.Expression, [], zun.HostSession), refused);
  assert.throws(() => zun.HostSession("mathematica"),
    { message: "Class constructor HostSession cannot be invoked without 'new'" });
  class Own extends zun.HostSession {}
  assert.equal(new Own("mathematica").invoke("Plus", ["1", "2"]).toString(), "3");
  const disguised = Reflect.construct(zun.HostSession, ["mathematica"], zun.Expression);
  assert.throws(() => disguised.status, Error);
});

test("a second copy of the module refuses the first one's objects", () => {
  const folder = mkdtempSync(join(tmpdir(), "zun-"));
  const path = join(folder, "copy.node");
  copyFileSync(new URL("../build/zun.node", import.meta.url), path);
  const copy = createRequire(import.meta.url)(path);
  rmSync(folder, { recursive: true });
  const other = copy.evaluate("x + 1", "mathematica");
  assert.equal(other.toString(), expression.toString());
  assert.throws(() => other.isEqual(expression), { code: "InvalidArg" });
  assert.throws(() => expression.isEqual(other), { code: "InvalidArg" });
});

test("data from JSON is a matrix like any other", () => {
  const session = new zun.HostSession("mathematica");
  session.bindJson("v", "[[1,2],[3,-4]]");
  assert.equal(session.invoke("Det", ["v"]).toString(), "-10");
  assert.equal(session.invoke("Transpose", ["v"]).toString(), "{{1, 3}, {2, -4}}");
});

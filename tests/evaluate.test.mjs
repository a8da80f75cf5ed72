// Evaluation from JavaScript: handles, sessions, dialects and options. What expressions answer is in the case tables.
import assert from "node:assert/strict";
import { test } from "node:test";
import zun from "../index.js";

const generic = (message) => ({ name: "Error", message, code: "GenericFailure" });
const long_refusal = generic("simple-math dialect is off the current delivery route (lowercase Form, not Mathematica)");
const short_refusal = generic("simple-math dialect is off the current delivery route");

test("dialect names", () => {
  const calls = [
    (dialect) => zun.evaluate("1", dialect, { strategy: "wrong" }),
    (dialect) => zun.simplify("1", dialect),
    (dialect) => zun.d("1", "x", dialect),
    (dialect) => zun.expression("1", dialect),
    (dialect) => zun.Expression.parse("1", dialect),
    (dialect) => zun.plotSvg("1", dialect),
    (dialect) => new zun.HostSession(dialect),
  ];
  for (const call of calls) {
    for (const absent of [undefined, null]) {
      assert.throws(() => call(absent), generic("dialect is required (mathematica | matlab | simple-math)"));
    }
    assert.throws(() => call("auto"), generic("dialect auto is removed. pass an explicit dialect"));
    for (const name of ["", "Matlab", "mathematica ", "SM"]) assert.throws(() => call(name), generic(`unknown dialect: ${name}`));
    assert.throws(() => call(7), { code: "StringExpected" });
  }
  for (const name of ["sm", "simple-math"]) {
    assert.throws(() => zun.evaluate("1", name), long_refusal);
    assert.throws(() => zun.simplify("1", name), long_refusal);
    for (const call of calls.slice(2, 6)) assert.throws(() => call(name), short_refusal);
  }
});

test("strategies", () => {
  const session = new zun.HostSession("sm");
  const calls = [
    (options) => zun.evaluate("x + x", "mathematica", options),
    (options) => zun.expression("x + x", "mathematica").evaluate(options),
    (options) => session.evaluateDefinition("x", options),  // the strategy is checked before the dialect
    (options) => session.invoke("f", [], options),
  ];
  for (const call of calls) {
    for (const strategy of ["", "Simplify", "fast"]) {
      assert.throws(() => call({ strategy }), generic(`unknown evaluate strategy \`${strategy}\` (expected \`none\` or \`simplify\`)`));
    }
    for (const strategy of [null, 1]) assert.throws(() => call({ strategy }), { code: "StringExpected", message: /strategy/ });
  }
  for (const options of [undefined, null, {}, { strategy: undefined }, { strategy: "none" }, "simplify", 7]) {
    for (const call of calls.slice(0, 2)) assert.equal(call(options).derivedFrom, null);
  }
  const simplified = zun.evaluate("x + x", "mathematica", { strategy: "simplify" });
  assert.deepEqual([simplified.toString(), simplified.derivedFrom], ["2*x", 0]);
  assert.equal(zun.simplify("x + x", "mathematica").derivedFrom, 0);
});

const known = (handle) => [handle.status, handle.coverage, handle.dialect, handle.provider, handle.derivedFrom, handle.evidence,
  handle.conditions, handle.diagnostics];

test("what is known about a handle", () => {
  assert.deepEqual(known(zun.evaluate("3^4 - 1", "mathematica")), ["Exact", "Full", "mathematica", null, null, [], [], []]);
  assert.deepEqual(known(zun.expression("3^4 - 1", "mathematica")), ["Unknown", "Unknown", "mathematica", null, null, [], [], []]);
});

test("the doubt of any step reaches the answer", () => {
  const rows = {
    "g[x_] := x + 1; g[1]": ["Exact", "Full"],
    "TrueQ[x]": ["Exact", "Full"],
    "Simplify[Sin[x]^2 + Cos[x]^2]": ["Unknown", "Partial"],
    "g = 3; g[1]": ["Unknown", "Partial"],
    "g[x_] := Sin[x]; g[1]": ["Unknown", "Partial"],
    "Sum[Sin[i], {i, 2}]": ["Unknown", "Partial"],
    "Length[Map[Sin[#] &, {1}]]": ["Unknown", "Partial"],
    "a = Sin[1]; b = 2; b*b": ["Unknown", "Partial"],
    "s = 0; g[x_] := (s = s + x; True); h[x_] := g[x]; Select[{1, 2}, h]; s": ["Unknown", "Partial"],
    "s = 0; g[x_] := (s = s + x); Timing[g[1]]; s": ["Unknown", "Partial"],
    "g[x_] := Module[{s = 0}, Do[s = s + i, {i, x}]; s]; Select[{1, 2}, g]; 1": ["Exact", "Full"],
    "x = MatrixExp[{{1, 0}, {0, 2}}]": ["Approximate", "Full"],
    "g[m_] := MatrixExp[m]; g[{{1, 0}, {0, 2}}][[1, 1]]": ["Approximate", "Full"],
    "{Sin[1], MatrixExp[{{1, 0}, {0, 2}}]}": ["Unknown", "Partial"],
  };
  for (const [source, answer] of Object.entries(rows)) {
    const handle = zun.evaluate(source, "mathematica");
    assert.deepEqual([handle.status, handle.coverage], answer, source);
  }
});

test("what is known about answers to questions about matrices", () => {
  const rows = {
    "Det[{{1, 2}, {3, 4}}]": ["-2", "Exact", "Full"],
    "Module[{m = {{1, 2}, {3, 4}}}, Det[m]]": ["-2", "Exact", "Full"],
    "Det[m]": ["Det[m]", "Unknown", "Unsupported"],
    "Inverse[{{1, 2}, {2, 4}}]": ["Inverse[Singular]", "Partial", "Partial"],
    "Transpose[{{1, 2}, {3, 4}}]": ["{{1, 3}, {2, 4}}", "Exact", "Full"],
  };
  for (const [source, answer] of Object.entries(rows)) {
    const handle = zun.evaluate(source, "mathematica");
    assert.deepEqual([handle.toString(), handle.status, handle.coverage], answer);
    assert.equal(handle.provider, "LinearAlgebra@v1");
  }
  assert.equal(zun.evaluate("Transpose[{{1, 2}, {3, 4}}]", "mathematica").evidence.at(-1),
    "TrustedKernelSummary provider=LinearAlgebra shape=2x2 element_domain=Rationals guarantee=Exact");
});

test("a parsed form is evaluated, simplified and compared in its own session", () => {
  const parse = (source) => zun.expression(source, "mathematica");
  const sum = parse("b + 2 a");
  assert.deepEqual([sum.toString(), sum.toWolfram()], ["b + 2*a", "b + 2*a"]);
  assert.equal(sum.toMatlab(), "b + 2*a");
  assert.equal(sum.isEqual(parse("b+2*a")), true);
  assert.equal(sum.isEqual(parse("2 a + b")), false);
  assert.equal(sum.evaluate().isEqual(zun.evaluate("b + a + a", "mathematica")), true);
  assert.equal(sum.evaluate().isEqual(zun.evaluate("b + a", "mathematica")), false);
  assert.equal(parse("2 a").isEqual(zun.evaluate("a + a", "mathematica")), true);  // one of each kind
  const counting = parse("n = If[NumberQ[n], n + 1, 1]");
  assert.deepEqual([counting, counting, counting].map((form) => form.evaluate().toString()), ["1", "2", "3"]);
  assert.equal(parse("Plot[x, {x, 0, 1}]").toString(), "Plot[x, {x, 0, 1}]");
});

test("derived handles name the result that they come from", () => {
  const value = zun.evaluate("x + x", "mathematica");
  const simplified = value.simplify();
  assert.deepEqual([simplified.toString(), simplified.derivedFrom], ["2*x", 0]);
  assert.equal(value.evaluate().derivedFrom, null);
  assert.equal(zun.expression("x + x", "mathematica").simplify().derivedFrom, 0);
});

test("what is made from a result is no surer than it", () => {
  const rows = {
    "Solve[x^3 == 27, x]": ["Candidate", "Partial"],
    "First[Solve[x^3 == 27, x]]": ["Unknown", "Partial"],
    "ReplaceAll[x, First[Solve[x^3 == 27, x]]]": ["Unknown", "Partial"],
    "MatrixExp[{{1, 0}, {0, 2}}]": ["Approximate", "Full"],
    "Integrate[Log[x], x]": ["Unknown", "Unsupported"],
    "x + x": ["Exact", "Full"],
  };
  for (const [source, answer] of Object.entries(rows)) {
    const value = zun.evaluate(source, "mathematica");
    const made = [zun.simplify(source, "mathematica"), value.simplify(), value.evaluate(), value.evaluate({ strategy: "simplify" })];
    for (const handle of made) assert.deepEqual([handle.status, handle.coverage], answer, source);
  }
  const one = zun.simplify("Sin[u]^2 + Cos[u]^2", "mathematica");
  assert.deepEqual([one.toString(), one.status, one.coverage], ["1", "Exact", "Full"]);
});

test("a result is simplified as it stands, and a parsed form once it is evaluated", () => {
  assert.equal(zun.simplify("Factor[x^2 - 1]", "mathematica").toString(), "(-1 + x)*(1 + x)");
  assert.equal(zun.expression("(x - 1) (x + 1)", "mathematica").simplify().toString(), "-1 + x^2");
  assert.equal(zun.expression("Factor[x^2 - 1]", "mathematica").simplify().toString(), "(-1 + x)*(1 + x)");
});

test("only a plot can be drawn", () => {
  const value = zun.evaluate("x^2", "mathematica");
  for (const call of [() => zun.plotSvg("x^2", "mathematica"), () => value.plotSvg()]) {
    assert.throws(call, generic("not a supported 1-D plot form"));
  }
});

test("a session keeps what it is told", () => {
  const session = new zun.HostSession("mathematica");
  const square = () => session.invoke("sq", ["6"]).toString();
  assert.equal(session.evaluateDefinition("sq[n_] := n^2 + 1", { strategy: "simplify" }), undefined);
  assert.equal(square(), "37");
  const kept = session.invoke("sq", ["x, y"]);
  assert.equal(kept.toString(), "sq[x, y]");  // one argument text, two arguments
  assert.equal(session.invoke("List", []).toString(), "{}");
  assert.equal(zun.evaluate("sq[6]", "mathematica").toString(), "sq[6]");
  assert.equal(session.clearDefinitions(), undefined);
  assert.equal(square(), "sq[6]");
  assert.equal(kept.toString(), "sq[x, y]");
});

test("values as JSON", () => {
  for (const dialect of ["mathematica", "matlab", "sm"]) {
    const session = new zun.HostSession(dialect);
    assert.equal(session.bindJson("v", '[4, 0.25, null]'), undefined);
    assert.equal(session.termToJson(zun.evaluate('{7, "ab", {False, Null}}', "mathematica")), '[7,"ab",[false,null]]');
    session.clearDefinitions();
  }
  const session = new zun.HostSession("mathematica");
  session.bindJson("v", " [4, 0.25, null]\n");
  assert.equal(session.termToJson(session.invoke("Length", ["v"])), "3");
  assert.equal(session.termToJson(session.invoke("Part", ["v", "1"])), "4");
  session.bindJson("p", "[4]");
  assert.equal(session.invoke("Times", ["p", "p"]).toString(), "{16}");
  assert.throws(() => session.bindJson("v", "1 2"), { message: /^invalid harness json: / });
  assert.throws(() => session.bindJson("v", '[1, {"a": 2}]'), generic("json_object_not_supported_in_harness_contract"));
  assert.throws(() => session.termToJson(zun.expression("x", "mathematica")), generic("term_not_json_surface:symbol_atom"));
});

test("only what is read as a name gets a value", () => {
  const rows = [
    ["mathematica", ["I", "E", "Pi", "unit price", "total_cost", "x ", "", "f[x]"], ["u", "Plus"]],
    ["matlab", ["unit price", "end", "3i"], ["I", "E", "pi", "total_cost"]],
    ["sm", [], ["I", "unit price"]],
  ];
  for (const [dialect, refused, taken] of rows) {
    const session = new zun.HostSession(dialect);
    for (const name of refused) {
      assert.throws(() => session.bindJson(name, "2"), generic(`the name can't have a value: ${name}`), dialect);
    }
    for (const name of taken) session.bindJson(name, "2");
    if (dialect === "matlab") assert.equal(session.invoke("sum", [`[${taken}]`]).toString(), "8");
  }
  const session = new zun.HostSession("mathematica");
  session.bindJson("R", "10");
  assert.equal(session.invoke("(#^2 &)", ["R"]).toString(), "100");
});

test("a number from JSON is the number that is typed", () => {
  const session = new zun.HostSession("mathematica");
  session.bindJson("w", "[1.25, 4]");
  const rows = [
    ["ReplaceAll", ["w", "1.25 -> 0"], "{0, 4}"],
    ["MemberQ", ["w", "1.25"], "True"],
    ["Floor", ["First[w]"], "1"],
  ];
  for (const [name, operands, expected] of rows) assert.equal(session.invoke(name, operands).toString(), expected, name);
});

test("a session of the dialect that isn't delivered can be made", () => {
  const session = new zun.HostSession("sm");
  assert.throws(() => session.evaluateDefinition("x = 1"), long_refusal);
  assert.throws(() => session.invoke("f", ["1"]), long_refusal);
});

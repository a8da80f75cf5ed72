// The dialect "matlab" through every entry, by second ways, and under hostile text. What programs answer is in
// cases/matlab.txt.
import assert from "node:assert/strict";
import { execFile } from "node:child_process";
import { test } from "node:test";
import { promisify } from "node:util";
import zun from "../index.js";
import { plot_outline } from "./plot_outline.mjs";
import { below, seed } from "./random.mjs";

const evaluate = (source, options) => zun.evaluate(source, "matlab", options);
const parse = (source) => zun.expression(source, "matlab");

function value(source) {
  try {
    return evaluate(source).toString();
  } catch (error) {
    assert.equal(error.code, "GenericFailure", source);
    return "refused";
  }
}

test("forms are printed, evaluated, simplified and differentiated", () => {
  for (const text of ["a - (b - c)", "D(1, :)", "@(x, y) x + y"]) assert.equal(parse(text).toString(), text);
  const product = parse("[1 2]*3");
  assert.deepEqual([product.evaluate().toString(), product.toWolfram()], ["[3, 6]", "{1, 2}*3"]);
  assert.equal(zun.d("x^4", "x", "matlab").toString(), "4*x^3");
  assert.equal(zun.d("s = 0; n = 2; for k = 1:n, s = s + x^k; end; s", "x", "matlab").toString(), "1 + 2*x");
  assert.equal(parse("a = 1; b = 2; 3").simplify().toString(), "3");
  assert.equal(evaluate("f = x^3").d("x").toString(), "3*x^2");
  assert.equal(zun.simplify("f = sin(t)^2; f + cos(t)^2", "matlab").toString(), "1");
  assert.equal(parse("f = sin(t)^2; f + cos(t)^2").simplify().toString(), "1");
  assert.equal(parse("a + 2*b").isEqual(zun.expression("a + 2 b", "mathematica")), true);
  assert.equal(evaluate("det([1 2; 3 5])").provider, "LinearAlgebra@v1");
});

test("results of the Wolfram language are printed as MATLAB text", () => {
  const text = (source) => zun.evaluate(source, "mathematica").toMatlab();
  assert.equal(text("Sqrt[2]*Pi + E"), "sqrt(2)*pi + exp(1)");
  assert.equal(text("Inverse[{{1, 2}, {3, 4}}]"), "[-2, 1; 3/2, -1/2]");
});

test("the imaginary unit is printed as each language spells it, and MATLAB's I is another name", () => {
  const unit = evaluate("[1; i]");
  const name = evaluate("[1; I]");
  const wolfram = zun.evaluate("Transpose[{{1, I}}]", "mathematica");
  assert.deepEqual([unit.toWolfram(), name.toMatlab(), wolfram.toMatlab()], ["{{1}, {I}}", "[1; I]", "[1; 1i]"]);
  assert.deepEqual([unit.isEqual(name), unit.isEqual(evaluate("[1; j]")), unit.isEqual(wolfram)], [false, true, true]);
});

// In the Wolfram language the length of foo[3] is 1.
test("a result keeps its dialect", () => {
  const source = "length(foo(3))";
  const simplified = zun.simplify(source, "matlab");
  const handles = [simplified, simplified.evaluate(), simplified.simplify(),
    parse(source).evaluate({ strategy: "simplify" }),
    new zun.HostSession("matlab").invoke("length", ["foo(3)"], { strategy: "simplify" })];
  assert.deepEqual(handles.map(String), handles.map(() => source));
  assert.match(evaluate(`x*${source}`).d("x").toString(), /length\(foo\(3\)\)/);
});

test("a single statement is differentiated and simplified by its answer", () => {
  for (const source of ["y = x^2 + x^2", "if 1, 2*x^2, end", "for k = 1:2, k*x^k, end"]) {
    assert.deepEqual([parse(source).d("x"), parse(source).simplify()].map(String), ["4*x", "2*x^2"], source);
  }
});

test("a result is final when it is simplified or differentiated", () => {
  assert.equal(zun.simplify("x = x + 1", "matlab").toString(), "1 + x");
  assert.equal(zun.simplify("z = [1 2i]; I = 5; z", "matlab").toString(), "[1, 2i]");
  const slope = evaluate("f = x^2; x = 3; f").d("x");
  assert.deepEqual([slope.toString(), slope.provider], ["2*x", evaluate("x^2").d("x").provider]);
  assert.equal(evaluate("1 < x < 3").evaluate().toString(), "Less(Less(1, x), 3)");
});

test("a plot is that of the Wolfram language", () => {
  const picture = (curve, end) => zun.plotSvg(`Plot[${curve}, {x, 0, ${end}}]`, "mathematica");
  assert.equal(zun.plotSvg("plot(x.^2, x, 0, 3)", "matlab"), picture("x^2", 3));
  assert.equal(evaluate("a = 2; plot(x^a, x, 0, a + 1)").plotSvg(), picture("x^2", 3));
  assert.equal(parse("plot(floor(2*i), i, 0, 2*3)").plotSvg(), picture("Floor[2*x]", 6));
  // But for odd roots of negative numbers, which are gaps.
  assert.equal(zun.plotSvg("plot(x^(1/3), x, -1, 1)", "matlab"), zun.plotSvg("Plot[x^(1./3), {x, -1, 1}]", "mathematica"));
  for (const source of ["plot(x, x, 0)", "plot(x, x, 0, 1, 2)", "Plot(x, x, 0, 1)", "plot(x, 2, 0, 1)", "plot(x, x, 0, a)"]) {
    assert.throws(() => zun.plotSvg(source, "matlab"), { message: "not a supported 1-D plot form" }, source);
  }
  assert.throws(() => zun.plotSvg("plot(x, x, 1, 0)", "matlab"), { message: /^MORVEX_SAMPLING_DOMAIN_INVALID/ });
  assert.throws(() => zun.plotSvg("plot(y, x, 0, 1)", "matlab"), { message: "KESTIL_EMPTY_DATA" });
  // The derivative is known before the first sample, but whatever asks nothing keeps its gaps.
  const slope = zun.plotSvg("Plot[x*D[x^3, x], {x, -1, 1}]", "mathematica");
  assert.equal(zun.plotSvg("plot(x*diff(x^3, x), x, -1, 1)", "matlab"), slope);
  assert.match(plot_outline(zun.plotSvg("plot(x^0.5*x^0.5, x, -1, 1)", "matlab")), /^64: /);
});

test("a session keeps functions and variables", () => {
  const session = new zun.HostSession("matlab");
  const invoke = (name, ...texts) => session.invoke(name, texts).toString();
  session.evaluateDefinition("function s = total(v), s = sum(v(:)); end");
  session.bindJson("m", "[[1,2],[3,4]]");
  assert.equal(invoke("total", "m"), "10");
  assert.throws(() => session.evaluateDefinition("clear"), { message: /statement=clear/ });
  assert.equal(session.termToJson(session.invoke("total", ["m"])), "10");

  // A function may call one that is defined later, and a later variable hides a function and a constant.
  session.evaluateDefinition("function r = outer(n), r = inner(n - 1); end");
  session.evaluateDefinition("function r = inner(n), r = 2*n; end");
  assert.equal(invoke("outer", "1 + inner(2)"), "8");
  session.evaluateDefinition("inner = [5 6]; i = 1;");
  assert.equal(invoke("outer", "1 + inner(2*i)"), "12");

  session.clearDefinitions();
  assert.equal(invoke("total", "m"), "total(m)");
});

// As the body of a function a term is printed as it was made, as a result after the engine has rearranged it.
test("the text of a term has the value of its source", () => {
  const shapes = ["-_", "_'", "_.'", "_:_:_",
    ...["||", "&&", "|", "&", "==", "~=", "<", ">", "<=", ">=", ":", "+", "-", "*", "/", "\\", ".*", "./", "^", ".^"]
      .map((operator) => `_${operator}_`)];
  const fill = (shape, operands) => shape.replace(/_/g, () => `(${operands.shift()})`);
  const with_numbers = (text) => value(`a = 2; b = 3; c = 1; d = 4; e = 5; ${text}`);
  let numbers = 0;
  for (const outer of shapes) {
    for (const inner of shapes) {
      for (let place = 0; place < outer.split("_").length - 1; ++place) {
        const operands = ["d", "e"];
        operands.splice(place, 0, fill(inner, ["a", "b", "c"]));
        const text = fill(outer, operands);
        for (const source of [text, `[1, (${text}), 1]`]) {
          const expected = with_numbers(source);
          const body = value(`@() ${source}`).slice("@() ".length);
          assert.equal(with_numbers(body), expected, `${source} printed as ${body}`);
          const result = value(source);
          if (result === "refused" || !/^[-\d/, [\]]+$/.test(expected)) continue;
          assert.equal(with_numbers(result), expected, `${source} answered ${result}`);
          ++numbers;
        }
      }
    }
  }
  assert.ok(numbers > 400, `only ${numbers} texts had numbers as values`);
});

test("matrices answer the same as a whole input, in an assignment and in a function", (t) => {
  t.diagnostic(`TEST_SEED=${seed}`);
  const row = (columns) => Array.from({ length: columns }, () => below(9) - 3).join(", ");
  const matrix = (rows, columns) => `[${Array.from({ length: rows }, () => row(columns)).join("; ")}]`;
  let answered = 0;
  for (let round = 0; round < 200; ++round) {
    const [rows, columns, other] = [1 + below(3), 1 + below(3), 1 + below(3)];
    const shapes = { "A*B": [columns, other], "A.*B": [rows, columns], "A'": [1, 1], "A\\B": [rows, other] };
    for (const [operation, shape] of Object.entries(shapes)) {
      const [a, b] = [matrix(rows, columns), below(8) ? matrix(...shape) : matrix(2 + below(2), other)];
      const whole = operation.replace("A", a).replace("B", b);
      const expected = value(whole);
      assert.equal(value(`A = ${a}; B = ${b}; ${operation}`), expected, whole);
      assert.equal(value(`A = ${a}; B = ${b}; C = ${operation}; C`), expected, whole);
      assert.equal(value(`function C = f(A, B), C = ${operation}; end; f(${a}, ${b})`), expected, whole);
      answered += /^[-\d/,; [\]]+$/.test(expected);
    }
  }
  assert.ok(answered > 400, `only ${answered} answers were numbers`);
});

test("deep text is answered or refused", () => {
  const sum = (terms) => Array(terms).fill("x").join(" + ");
  assert.equal(value(sum(5000)), "5000*x");
  for (const source of [sum(5001), ...["(", "[", "-", "if 1,"].map((start) => start.repeat(100_000))]) {
    assert.throws(() => evaluate(source), { message: "matlab(vek): error node" });
  }
});

test("endless programs are refused in less than 1 GiB, and the next input answers", async () => {
  const script = `
    const session = new (require(process.argv[1]).HostSession)("matlab");
    require("assert").throws(() => session.evaluateDefinition(process.argv[2]), / MORVEX_/);
    console.log(session.invoke("abs", ["-2"]).toString(), process.resourceUsage().maxRSS < 1 << 20);`;
  const module = new URL("../index.js", import.meta.url).pathname;
  const sources = ["for k = 1:1e12, end", "function r = f(n), r = f(n); end; f(1)", "A = 1; while 1, A = [A A]; end"];
  await Promise.all(sources.map(async (source) => {
    const { stdout } = await promisify(execFile)(process.execPath, ["-e", script, module, source]);
    assert.equal(stdout, "2 true\n", source);
  }));
});

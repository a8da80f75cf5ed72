// Uses every declaration of index.d.ts. tests/types.test.mjs compiles it; nothing runs it.
import { d, evaluate, Expression, expression, HostSession, plotSvg, runJupyterKernel, simplify, version } from "../index.js";

const value: Expression = evaluate("x^2", "mathematica", { strategy: "simplify" });
export const texts: string[] = [
  version(), plotSvg("Plot[x, {x, 0, 1}]", "matlab"), value.status, ...value.evidence, value.provider ?? "",
  value.d("x").evaluate().toWolfram(),
];
export const source: number | null = value.derivedFrom;
export const same: boolean = simplify("x", "mathematica").isEqual(d("x^2", "x", "mathematica"));
export const held = [expression("x", "sm"), Expression.parse("x", "mathematica")];
export const run: (path: string) => void = runJupyterKernel;
const session = new HostSession("mathematica");
session.bindJson("v", "[1]");
session.evaluateDefinition("f[x_] := x");
session.clearDefinitions();
export const json: string = session.termToJson(session.invoke("Length", ["v"], null));

// @ts-expect-error only the module makes them
new Expression();
// @ts-expect-error no such word
value.status === "Sure";
// @ts-expect-error no such word
value.coverage === "Complete";
// @ts-expect-error no dialect
evaluate("1");
// @ts-expect-error unknown dialect
evaluate("1", "auto");
// @ts-expect-error unknown strategy
evaluate("1", "mathematica", { strategy: "fast" });
// @ts-expect-error there may be none
export const provider: string = value.provider;
// @ts-expect-error arguments are texts
session.invoke("f", [1]);

"use strict";

if (!require("node:fs").existsSync(`${__dirname}/build/zun.node`)) {
  throw new Error("zun is not built yet: run `npm rebuild zun`, or `npm run build` in its own folder");
}

// The names stand here one by one so that `import { evaluate } from "zun"` finds them too.
const { d, version, evaluate, plotSvg, simplify, expression, runJupyterKernel, HostSession, Expression } =
  require("./build/zun.node");

module.exports = { d, version, evaluate, plotSvg, simplify, expression, runJupyterKernel, HostSession, Expression };

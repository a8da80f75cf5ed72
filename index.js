"use strict";

// The names stand here one by one so that `import { evaluate } from "zun"` finds them too.
const { d, version, evaluate, plotSvg, simplify, expression, runJupyterKernel, HostSession, Expression } =
  require("./build/zun.node");

module.exports = { d, version, evaluate, plotSvg, simplify, expression, runJupyterKernel, HostSession, Expression };

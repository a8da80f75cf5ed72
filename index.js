"use strict";

// The names stand here one by one so that `import { evaluate } from "zun"` finds them too.
const { version } = require("./build/zun.node");

module.exports = { version };

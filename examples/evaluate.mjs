// npm start: prints the module's version.
import zun from "../index.js";

console.log(`zun ${zun.version()}`);

// A reporter for `node --test`: each failure with its cause and what its file printed (such as a seed), then the counts.
import { inspect } from "node:util";

export default async function* report(events) {
  const printed = new Map(); // by file
  const failures = [];
  let passed = 0;
  for await (const { type, data } of events) {
    if (type === "test:stdout" || type === "test:stderr") printed.set(data.file, (printed.get(data.file) ?? "") + data.message);
    if (type === "test:pass" && data.details.type !== "suite") ++passed;
    if (type === "test:fail" && data.details.error.failureType !== "subtestsFailed") failures.push(data);
  }
  for (const { name, file, details: { error } } of failures) yield `\nFAILED ${name} (${file})\n${inspect(error.cause ?? error)}\n`;
  for (const file of new Set(failures.map(({ file }) => file))) yield printed.get(file) ?? "";
  yield `\n${passed} JavaScript tests passed, ${failures.length} failed.\n`;
}

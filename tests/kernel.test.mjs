// The notebook kernel, asked by two clients: the one that notebooks use, and one that looks at every frame.
import assert from "node:assert/strict";
import { spawn, execFile } from "node:child_process";
import { createServer } from "node:net";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { after, test } from "node:test";
import { fileURLToPath } from "node:url";
import { promisify } from "node:util";
import zun from "../index.js";

const root = fileURLToPath(new URL("..", import.meta.url));
const folder = mkdtempSync(join(tmpdir(), "kernel-"));
after(() => rmSync(folder, { recursive: true }));

// An address for each process, so that tests running side by side don't meet.
const ip = ["127", 1 + (process.pid >> 16), (process.pid >> 8) & 255, process.pid & 255].join(".");
let last_port = 23000;

function connection_file(changes = {}) {
  const ports = Object.fromEntries(["shell", "control", "iopub", "stdin", "hb"].map((name) => [`${name}_port`, ++last_port]));
  const content = { ...ports, ip, key: "c0ffee", transport: "tcp", signature_scheme: "hmac-sha256", kernel_name: "zun", ...changes };
  const path = join(folder, `${last_port}.json`);
  writeFileSync(path, JSON.stringify(content));
  return { path, ...content };
}

/** Runs kernels one after the other in one process; gives what each call came to. */
function run_kernels(path, times) {
  const script = `const zun = require(${JSON.stringify(root)});
    for (let i = 0; i < ${times}; ++i) {
      try { console.log(String(zun.runJupyterKernel(${JSON.stringify(path)}))); } catch (error) { console.log(error.message); }
    }`;
  const child = spawn(process.execPath, ["-e", script], { stdio: ["ignore", "pipe", "inherit"] });
  after(() => child.kill());
  let output = "";
  child.stdout.setEncoding("utf8").on("data", (text) => { output += text; });
  return new Promise((resolve) => child.on("close", (status, signal) => resolve([status ?? signal, ...output.split("\n").slice(0, -1)])));
}

// The system's own interpreter has the client library; another may come first on the path.
const client = async (name, ...args) => (await promisify(execFile)("/usr/bin/python3", [join(root, "tests", name), ...args])).stdout;

test("a notebook's client gets its answers", async () => {
  const { path } = connection_file({ key: "" });
  const kernel = run_kernels(path, 1);
  const deep = "f[".repeat(30_000) + "1" + "]".repeat(30_000);
  const spent = "MORVEX_UNSUPPORTED_OPERATION details={backend=morvex-vm, cause=budget_exceeded, component=execute_ir_request, reason=vm_backend_failed_no_fallback}";
  const rows = [
    ["2^10", "ok", "execute_result", "1024"],
    ["g[n_] := 3*n", "ok", "execute_result", "Null"],
    ["g[14]", "ok", "execute_result", "42"],
    ["Solve[x^4 - 4 x^2 + 3 == 0, x]", "ok", "execute_result", "{{x -> -1}, {x -> 1}} (* there may be more solutions *)"],
    ["a => b", "error", "error", "mathematica(ast): error node"],
    [deep, "error", "error", "mathematica(ast): error node"],
    ["g[1]", "ok", "execute_result", "3"],
    ["bell[x_] := Exp[-x^2]", "ok", "execute_result", "Null"],
    ["Plot[bell[t], {t, -2, 2}]", "ok", "display_data", "Plot[bell[t], {t, -2, 2}]"],
    ["spin[x_] := (While[x < 2, 0]; x)", "ok", "execute_result", "Null"],
    ["Plot[spin[t], {t, 0, 1}]", "error", "error", spent],  // by its first point
    ["bell[0]", "ok", "execute_result", "1"],
  ];
  const output = await client("notebook_client.py", path, ...rows.map(([code]) => code));
  assert.deepEqual(output.trim().split("\n").map(JSON.parse), rows.map(([, ...answer], i) => [i + 1, ...answer]));
  assert.deepEqual(await kernel, [0, "undefined"]);
});

test("every frame is right, and a kernel's end leaves nothing behind", async () => {
  const { path } = connection_file();
  const kernels = run_kernels(path, 4);
  for (const what of ["session", "capitals", "end", "end"]) await client("notebook_frames.py", path, what);
  assert.deepEqual(await kernels, [0, "undefined", "HMAC signature mismatch", "undefined", "undefined"]);
});

test("a kernel that can't start says why", async () => {
  const refused = (file, message) => assert.throws(() => zun.runJupyterKernel(file.path), { code: "GenericFailure", message });
  const file = connection_file();
  for (const [name, port] of [["shell", file.shell_port], ["hb", file.hb_port]]) {
    const server = createServer().listen(port, ip);
    await new Promise((resolve) => server.on("listening", resolve));
    refused(file, `bind ${name}: Address already in use`);
    refused(file, `bind ${name}: Address already in use`);  // and not the ports that were free
    await new Promise((resolve) => server.close(resolve));
  }
  refused(connection_file({ ip: "localhost" }), "bind shell: No such device");
  refused(connection_file({ transport: "ipc" }), "unsupported transport: ipc");
  refused(connection_file({ ip: undefined }), "invalid connection file JSON: missing key ip");
});

test("the README's kernel.json starts a kernel", async () => {
  const settings = JSON.parse(/```json\n(.*?)```/s.exec(readFileSync(join(root, "README.md"), "utf8"))[1]);
  assert.equal(settings.interrupt_mode, "message");  // else the stop button is a signal, which ends the process
  const { path } = connection_file();
  const args = settings.argv.slice(1).map((text) => text.replace("/path/to/zun", root).replace("{connection_file}", path));
  const kernel = promisify(execFile)(process.execPath, args);
  after(() => kernel.child.kill());
  assert.deepEqual(JSON.parse(await client("notebook_client.py", path, "D[x^2, x]")), [1, "ok", "execute_result", "2*x"]);
  await kernel;
});

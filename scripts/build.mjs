// Installs what is missing, then builds the module. Everything that npm runs goes through here.
//   --tests       also the C++ tests, and what they need
//   --benchmarks  also the benchmarks
//   --quiet       say only that a build runs, and what fails
//   --no-install  name what is missing and stop: for a build inside somebody else's `npm install`
import { spawn, spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { createRequire } from "node:module";
import { availableParallelism } from "node:os";
import { dirname, join } from "node:path";
import { createInterface } from "node:readline";
import { fileURLToPath } from "node:url";

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const build = join(root, "build");
const flags = new Set(process.argv.slice(2));
const quiet = flags.has("--quiet");
const may_install = !flags.has("--no-install");
const development = flags.has("--tests") || flags.has("--benchmarks");

const packages = ["g++", "cmake", "ninja-build", "libzmq3-dev", "libsodium-dev", "nlohmann-json3-dev"];
if (development) packages.push("libgtest-dev", "libgmp-dev", "python3-jupyter-client");

function run(command, args, { silent = quiet, environment = {} } = {}) {
  const result = spawnSync(command, args, {
    cwd: root,
    env: { ...process.env, ...environment },
    stdio: silent ? ["ignore", "pipe", "pipe"] : "inherit",
    encoding: "utf8",
    maxBuffer: 1 << 28,
  });
  if (result.status === 0) return;
  if (silent) process.stderr.write(`${result.stdout ?? ""}${result.stderr ?? ""}`);
  console.error(`${command} ${args.join(" ")}: ${result.error?.message ?? `failed (${result.status ?? result.signal})`}`);
  process.exit(1);
}

function missing_packages() {
  const query = spawnSync("dpkg-query", ["-W", "-f", "${Package} ${db:Status-Status}\n", ...packages], { encoding: "utf8" });
  if (query.error) return packages;
  const installed = new Set(query.stdout.split("\n").filter((line) => line.endsWith(" installed")).map((line) => line.split(" ")[0]));
  return packages.filter((name) => !installed.has(name));
}

function install_packages() {
  const missing = missing_packages();
  if (missing.length === 0) return;
  const has = (program) => spawnSync(program, ["--version"], { stdio: "ignore" }).error === undefined;
  const root_user = process.getuid?.() === 0;
  if (!has("apt-get") || (!root_user && !has("sudo")) || !may_install) {
    // Elsewhere the same things have other names; only tools that can be asked are tested.
    const tools = [["g++", "a C++23 compiler (g++ 12 or later)"], ["cmake", "CMake 3.25 or later"], ["ninja", "Ninja"]];
    const absent = tools.filter(([program]) => !has(program)).map(([, name]) => name);
    if (has("apt-get") || absent.length > 0) {
      console.error(has("apt-get")
        ? `zun needs ${missing.join(", ")} for its build. Please install first:\n  sudo apt-get install ${missing.join(" ")}`
        : `Please install first: ${absent.join(", ")}, and the development files of libzmq, libsodium and nlohmann-json`);
      process.exit(1);
    }
    return; // CMake names the libraries that it can't find.
  }
  console.log(`Installing ${missing.join(", ")}`);
  const apt = (...args) => root_user
    ? run("apt-get", args, { environment: { DEBIAN_FRONTEND: "noninteractive" } })
    : run("sudo", ["env", "DEBIAN_FRONTEND=noninteractive", "apt-get", ...args]);
  apt("update");
  apt("install", "-y", "--no-install-recommends", ...missing);
}

function node_headers() {
  const require = createRequire(join(root, "package.json"));
  const find = (name) => {
    try {
      return dirname(require.resolve(`${name}/package.json`));
    } catch {
      return undefined;
    }
  };
  if (!find("node-api-headers") || (development && !existsSync(join(root, "node_modules", "typescript")))) {
    if (!may_install) {
      console.error("zun needs node-api-headers for its build. Please install first:\n  npm install node-api-headers");
      process.exit(1);
    }
    run("npm", ["ci", "--ignore-scripts", "--no-audit", "--no-fund", development ? "--include=dev" : "--omit=dev"]);
  }
  return join(find("node-api-headers"), "include");
}

// Says in one line that files are compiled, and counts them on a terminal. Ninja's own lines are shown if it fails.
async function build_quietly(args) {
  const child = spawn("cmake", args, {
    cwd: root,
    env: { ...process.env, NINJA_STATUS: "[%f/%t] " },
    stdio: ["ignore", "pipe", "inherit"],
  });
  const ended = new Promise((resolve) => child.on("close", resolve));
  const notice = "Building zun; the first time this takes some minutes.";
  const output = [];
  let said = false;
  for await (const line of createInterface({ input: child.stdout })) {
    const count = line.match(/^\[(\d+\/\d+)\] /);
    if (!count) output.push(line);
    if (!count || !line.includes("] Building")) continue;
    if (process.stderr.isTTY) process.stderr.write(`\r${notice} ${count[1]}`);
    else if (!said) console.error(notice);
    said = true;
  }
  if (said && process.stderr.isTTY) console.error();
  if ((await ended) === 0) return;
  console.error(output.join("\n"));
  process.exit(1);
}

install_packages();
const headers = node_headers();
// CMake keeps its settings; it is asked again only when one of them has to change.
run("cmake", ["-S", ".", "-B", build, "-G", "Ninja", `-DNODE_API_HEADERS=${headers}`, `-DSTRICT=${process.env.STRICT ? "ON" : "OFF"}`,
  ...(development ? ["-DBUILD_TESTING=ON"] : existsSync(join(build, "CMakeCache.txt")) ? [] : ["-DBUILD_TESTING=OFF"])],
  { silent: true });
const targets = ["zun"];
if (flags.has("--tests")) targets.push("all");
if (flags.has("--benchmarks")) targets.push("benchmarks");
const build_arguments = ["--build", build, "-j", String(availableParallelism()), "--target", ...targets];
if (quiet) await build_quietly(build_arguments);
else run("cmake", build_arguments);

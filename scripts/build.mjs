// Installs what is missing, then builds the module. Everything that npm runs goes through here.
//   --tests       also the C++ tests, and what they need
//   --benchmarks  also the benchmarks
//   --quiet       print nothing unless something fails
import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { createRequire } from "node:module";
import { availableParallelism } from "node:os";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const build = join(root, "build");
const flags = new Set(process.argv.slice(2));
const quiet = flags.has("--quiet");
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
  if (!has("apt-get") || (!root_user && !has("sudo"))) {
    // Elsewhere the same things have other names; only tools that can be asked are tested.
    const tools = [["g++", "a C++23 compiler (g++ 12 or later)"], ["cmake", "CMake 3.25 or later"], ["ninja", "Ninja"]];
    const absent = tools.filter(([program]) => !has(program)).map(([, name]) => name);
    if (has("apt-get") || absent.length > 0) {
      console.error(`Please install first: ${has("apt-get") ? missing.join(", ") : absent.join(", ")}` +
        (has("apt-get") ? "" : ", and the development files of libzmq, libsodium and nlohmann-json"));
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
  const find = () => {
    try {
      return dirname(require.resolve("node-api-headers/package.json"));
    } catch {
      return undefined;
    }
  };
  if (!find() || (development && !existsSync(join(root, "node_modules")))) {
    run("npm", ["ci", "--ignore-scripts", "--no-audit", "--no-fund"]);
  }
  return join(find(), "include");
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
run("cmake", ["--build", build, "-j", String(availableParallelism()), "--target", ...targets]);

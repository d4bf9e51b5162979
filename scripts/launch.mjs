// Runs another script of this folder by its name. Needs nothing but Node: it installs what the others need.
import { spawn, spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { fileURLToPath } from "node:url";

process.chdir(fileURLToPath(new URL("..", import.meta.url)));

if (Number(process.versions.node.split(".")[0]) < 20) {
  console.error(`Quillo needs Node.js 20 or newer; this is ${process.version}.`);
  process.exit(1);
}
if (!existsSync("node_modules/.package-lock.json")) {
  console.log("Installing what is missing …");
  const { status } = spawnSync("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"], {
    stdio: "inherit",
  });
  if (status !== 0) process.exit(status ?? 1);
}
const [script, ...args] = process.argv.slice(2);
const child = spawn(process.execPath, ["--import", "tsx", `scripts/${script}.ts`, ...args], {
  stdio: "inherit",
});
for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, () => child.kill(signal));
child.on("exit", (code) => process.exit(code ?? 1));

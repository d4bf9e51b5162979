// Needs nothing but Node: it must be able to say that something is missing.
import { spawn, spawnSync } from "node:child_process";
import { existsSync } from "node:fs";

process.chdir(new URL("..", import.meta.url).pathname);

if (Number(process.versions.node.split(".")[0]) < 20) {
  console.error(`Quillo needs Node.js 20 or newer; this is ${process.version}.`);
  process.exit(1);
}
if (!existsSync("node_modules/.package-lock.json")) {
  console.log("Installing what is missing …");
  const { status } = spawnSync("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"], {
    stdio: "inherit",
  });
  if (status) process.exit(status);
}
const server = spawn(process.execPath, ["--import", "tsx", "scripts/serve.ts", ...process.argv.slice(2)], {
  stdio: "inherit",
});
for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, () => server.kill(signal));
server.on("exit", (code) => process.exit(code ?? 0));

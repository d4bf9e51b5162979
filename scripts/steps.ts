import { spawn } from "node:child_process";

/** Runs a command to its end; what it printed comes at once, so that steps side by side stay readable. */
export function run(
  name: string,
  command: string,
  args: string[],
  { env, live = false }: { env?: Record<string, string>; live?: boolean } = {},
): Promise<boolean> {
  const begun = Date.now();
  return new Promise((done) => {
    const child = spawn(command, args, {
      env: { ...process.env, ...env },
      stdio: live ? "inherit" : ["ignore", "pipe", "pipe"],
    });
    let output = "";
    child.stdout?.on("data", (text) => (output += text));
    child.stderr?.on("data", (text) => (output += text));
    child.on("close", (code) => {
      const seconds = ((Date.now() - begun) / 1000).toFixed(1);
      console.log(`${code === 0 ? "ok    " : "FAILED"} ${name} (${seconds} s)`);
      if (code !== 0 && output) console.log(output);
      done(code === 0);
    });
  });
}

export const bin = (name: string) => `node_modules/.bin/${name}`;

/** The checks that need neither a build nor a browser. */
export function quickChecks() {
  return Promise.all([
    run("format and lint", bin("biome"), [
      "ci",
      "--colors=off",
      "--error-on-warnings",
      "--max-diagnostics=50",
      ".",
    ]),
    run("circles of slices", process.execPath, ["--import", "tsx", "scripts/checkSlices.ts"]),
    run("types", bin("tsc"), ["--noEmit"]),
    run("texts", process.execPath, ["--import", "tsx", "scripts/checkTexts.ts"]),
  ]);
}

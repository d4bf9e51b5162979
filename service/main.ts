/*
 * Starts the local service from the command line and keeps it until a signal ends it. The options
 * are read as text, turned into the settings that `start` takes, and the addresses it answers with
 * are printed. A failed start ends the process with code 1.
 */
import { parseArgs } from "node:util";
import { start } from "./start.ts";

const HELP = `The local service: a demo world behind the API and the socket of the real one.

  --port 4010         0 = any free port
  --media-port 4011   https port for files, stickers and app pages; off unless given
  --bank-port 4012    http port of the bank at which people pay; any free one unless given
  --apps              installed apps can be opened, each at an http port of its own
  --kind fixed        or registry: several workspaces, channels, agents
  --location RUS      or UZB
  --origin URL        a page that may open the socket; may be repeated; all when none is given
  --web-domain HOST   the client's domain, for links
  --seed 1            another number gives another world
  --now MS            when its time begins
  --no-script         nobody answers or talks by himself
  --updates FOLDER    served under /updates`;

/**
 * Parsing is strict by default: an unknown option throws here, before the `try` below, so Node
 * reports it itself.
 */
const { values } = parseArgs({
  options: {
    port: { type: "string", default: "4010" },
    "media-port": { type: "string" },
    "bank-port": { type: "string" },
    apps: { type: "boolean" },
    kind: { type: "string" },
    location: { type: "string" },
    origin: { type: "string", multiple: true },
    "web-domain": { type: "string" },
    seed: { type: "string" },
    now: { type: "string" },
    "no-script": { type: "boolean" },
    updates: { type: "string" },
    help: { type: "boolean", short: "h" },
  },
});

if (values.help) {
  console.log(HELP);
  process.exit();
}

/**
 * Keeps an absent option undefined; `Number(undefined)` would be NaN, and `??` would let that
 * through.
 */
const number = (text: string | undefined) => (text === undefined ? undefined : Number(text));

try {
  const service = await start({
    port: Number(values.port),
    media_port: number(values["media-port"]) ?? null,
    bank_port: number(values["bank-port"]),
    apps: values.apps,
    kind: values.kind === "registry" ? "registry" : "fixed",
    location: values.location === "UZB" ? "UZB" : "RUS",
    origins: values.origin,
    web_domain: values["web-domain"],
    seed: number(values.seed),
    now: number(values.now),
    script: !values["no-script"],
    updates: values.updates,
  });
  console.log(`The service runs at ${service.url}`);
  if (service.media_url)
    console.log(`Files come from ${service.media_url}; open it once to confirm its certificate`);
  // A listener takes away Node's own ending on these signals, so the process has to exit
  // explicitly, after the service has stopped.
  for (const signal of ["SIGINT", "SIGTERM"] as const) {
    process.on(signal, async () => {
      await service.stop();
      process.exit();
    });
  }
} catch (error) {
  // `Error` has no `code` in its type, hence the check with `in` before it is read.
  const isTaken = error instanceof Error && "code" in error && error.code === "EADDRINUSE";
  console.error(isTaken ? "The port is taken: choose another one with --port." : error);
  process.exit(1);
}

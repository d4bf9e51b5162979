import { build, createServer, type PreviewServer, preview, type ViteDevServer } from "vite";
import { start } from "../service/start.ts";
import { PRODUCT_DOMAIN } from "../src/shared/config/deployment.ts";
import { proxyTo } from "../vite.config.ts";
import { buildFolder, REGISTRY_CONTOUR } from "./builds.ts";

const isDev = process.argv.includes("--dev");
const withMedia = process.argv.includes("--media");
const kind = process.argv.includes("--registry") ? "registry" : "fixed";
const port = Number(process.env.PORT ?? 4173);

const service = await start({
  kind,
  port: 0,
  media_port: withMedia ? 0 : null,
  apps: true,
  script: true,
  web_domain: PRODUCT_DOMAIN,
});
if (kind === "registry") process.env.VITE_CONTOUR = REGISTRY_CONTOUR;
if (service.media_url) {
  // The pages of apps and the GIF host are on the media port too.
  process.env.VITE_ORCHESTRATOR_ORIGIN_TEST ??= service.media_url;
  process.env.VITE_GIF_API_ORIGIN ??= service.media_url;
  process.env.VITE_GIF_API_KEY ??= "demo";
  process.env.VITE_GIF_PICKER ??= "true";
}
const server = { port, strictPort: true, proxy: proxyTo(service.url) };

let site: ViteDevServer | PreviewServer;
try {
  if (isDev) {
    site = await createServer({ server, clearScreen: false });
    await (site as ViteDevServer).listen();
  } else {
    const folder = { outDir: buildFolder(kind) };
    await build({ logLevel: "error", build: folder });
    site = await preview({ preview: server, build: folder });
  }
} catch (error) {
  const isTaken = error instanceof Error && /is already in use/.test(error.message);
  console.error(isTaken ? `Port ${port} is taken: name another one, as in PORT=5000 npm start.` : error);
  await service.stop();
  process.exit(1);
}

console.log(`
  Quillo        http://localhost:${port}
  phone number  +7 900 000-00-01
  code          any six digits, such as 123456
  a second one  +7 900 000-00-02, in another browser profile
${service.media_url ? `  media         open ${service.media_url} once and confirm its certificate\n` : "  stickers      and GIFs come with npm start -- --media\n"}${isDev ? `  controls      http://localhost:${port}/kit.html\n` : ""}`);

for (const signal of ["SIGINT", "SIGTERM"] as const) {
  process.on(signal, async () => {
    await Promise.race([
      Promise.all([site.close(), service.stop()]),
      new Promise((done) => setTimeout(done, 1000)),
    ]);
    process.exit(0);
  });
}

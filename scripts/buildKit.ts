import { build } from "vite";
import { buildFolder } from "./builds.ts";

await build({
  logLevel: "error",
  build: { outDir: buildFolder("kit"), emptyOutDir: true, rolldownOptions: { input: "kit.html" } },
});

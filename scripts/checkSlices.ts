// Slices of one layer may use each other, but never in a circle: the linter sees circles of files only.
import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, relative, resolve } from "node:path";

const root = resolve(import.meta.dirname, "..", "src");
const IMPORT =
  /(?:^|\n)\s*(?:import|export)\s+(?!type\b)[^;'"]*?from\s*["']([^"']+)["']|import\(\s*["']([^"']+)["']\s*\)/g;

/** "entities/messages"; in shared the libraries are the slices: "shared/lib/http", "shared/ui". */
function sliceOf(path: string): string {
  const [layer = "", first, second] = path.split("/");
  if (layer !== "shared") return first ? `${layer}/${first}` : layer;
  return first === "lib" && second ? `shared/lib/${second.replace(/\.tsx?$/, "")}` : `shared/${first}`;
}

/** Slice to the slices it imports, each with a file that does. */
const uses = new Map<string, Map<string, string>>();
for (const file of readdirSync(root, { recursive: true, encoding: "utf8" })) {
  if (!/\.tsx?$/.test(file) || /\.test\.tsx?$/.test(file)) continue;
  const from = sliceOf(file);
  for (const [, plain, lazy] of readFileSync(join(root, file), "utf8").matchAll(IMPORT)) {
    const target = plain ?? lazy ?? "";
    const path = target.startsWith("@/")
      ? target.slice(2)
      : target.startsWith(".")
        ? relative(root, resolve(root, dirname(file), target))
        : null;
    const to = path && sliceOf(path);
    if (!to || to === from || to.split("/")[0] !== from.split("/")[0]) continue;
    const targets = uses.get(from) ?? new Map<string, string>();
    if (!targets.has(to)) targets.set(to, file);
    uses.set(from, targets);
  }
}

const circles = new Map<string, string[]>();
const done = new Set<string>();
function walk(slice: string, way: string[]) {
  const start = way.indexOf(slice);
  if (start >= 0) {
    const circle = way.slice(start);
    circles.set([...circle].sort().join(), circle);
    return;
  }
  if (done.has(slice)) return;
  for (const next of uses.get(slice)?.keys() ?? []) walk(next, [...way, slice]);
  done.add(slice);
}
for (const slice of uses.keys()) walk(slice, []);

for (const circle of circles.values()) {
  console.error(`These slices import each other in a circle: ${[...circle, circle[0]].join(" → ")}`);
  for (const [n, slice] of circle.entries()) {
    console.error(`  src/${uses.get(slice)?.get(circle[(n + 1) % circle.length] ?? "")}`);
  }
  console.error(
    "  Move the shared part down a layer, or take it as a prop or through a registration at start-up.\n",
  );
}
process.exit(circles.size ? 1 : 0);

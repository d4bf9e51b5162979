import { readdir } from "node:fs/promises";

export type TableRow = Record<string, string>;

/**
 * Runs `bench/NAME/bench.ts` for the names given, or for every folder: each function that it exports measures
 * one thing and answers a table.
 */
const folders = await readdir(new URL(".", import.meta.url), { withFileTypes: true });
const all = folders.filter((entry) => entry.isDirectory()).map((entry) => entry.name);
const asked = process.argv.slice(2);
for (const name of asked.length > 0 ? asked : all) {
  const module: Record<string, () => Promise<TableRow[]>> = await import(`./${name}/bench.ts`);
  for (const [title, measure] of Object.entries(module)) {
    console.log(`\n${title}`);
    console.table(await measure());
  }
}

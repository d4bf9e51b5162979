import { quickChecks } from "./steps.ts";

const results = await quickChecks();
process.exit(results.every(Boolean) ? 0 : 1);

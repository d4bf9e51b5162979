import { appendFileSync } from "node:fs";

/** Leaves the numbers of a run where `npm test` adds them up. */
export default class CountReporter {
  onTestRunEnd(modules, unhandledErrors) {
    let passed = 0;
    let failed = unhandledErrors.length;
    for (const module of modules) {
      if (module.errors().length) failed += 1;
      for (const test of module.children.allTests()) {
        const { state } = test.result();
        if (state === "passed") passed += 1;
        if (state === "failed") failed += 1;
      }
    }
    appendFileSync(process.env.COUNT_FILE, `${passed} ${failed}\n`);
  }
}

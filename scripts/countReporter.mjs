import { appendFileSync } from "node:fs";

/** Leaves the numbers of a run where `npm test` adds them up, with the tests that passed only at a second try. */
export default class CountReporter {
  onTestRunEnd(modules, unhandledErrors) {
    const counts = { passed: 0, failed: unhandledErrors.length, again: [] };
    for (const module of modules) {
      if (module.errors().length) counts.failed += 1;
      for (const test of module.children.allTests()) {
        const { state, errors } = test.result();
        if (state === "passed") counts.passed += 1;
        if (state === "failed") counts.failed += 1;
        if (!test.diagnostic()?.flaky) continue;
        counts.again.push(`${module.relativeModuleId} > ${test.fullName}\n  ${errors?.[0]?.message ?? ""}`);
      }
    }
    appendFileSync(process.env.COUNT_FILE, `${JSON.stringify(counts)}\n`);
  }
}

import { BaseSequencer, type TestSpecification } from "vitest/node";

/** Vitest begins with the largest files. These are small, and take minutes: whatever came last would wait for them. */
const LONG = ["leavingWords"];

export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isLong = (file: TestSpecification) => LONG.some((name) => file.moduleId.includes(name));
    const sorted = await super.sort(files);
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }
}

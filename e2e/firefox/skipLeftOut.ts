import { beforeEach } from "vitest";
import { LEFT_OUT } from "./leftOut.ts";

beforeEach(({ task, skip }) => {
  for (const [reason, journeys] of Object.entries(LEFT_OUT)) if (journeys.includes(task.name)) skip(reason);
});

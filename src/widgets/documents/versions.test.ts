import { expect, test } from "vitest";
import { parseDocumentVersion } from "@/entities/documents/records";
import { groupVersions } from "./versions";

const NOW = new Date(2026, 1, 12, 11).getTime();
const MINUTE = 60_000;
const version = (minutesAgo: number, user: string, text: string) => {
  const wire = {
    text,
    created_date: NOW - minutesAgo * MINUTE,
    author: { kind: "user", id: user, name: user },
  };
  const parsed = parseDocumentVersion(wire);
  if (!parsed) throw new Error("It is a version");
  return parsed;
};

test("what one person wrote in ten minutes is one version, and shows what is new in it", () => {
  const days = groupVersions(
    [
      version(1, "Анна", "# План\n- [x] **Хлеб**\n- [ ] Соль"),
      version(3, "Анна", "# План\n- [x] **Хлеб**"),
      version(5, "Вера", "# План"),
      version(24 * 60, "Анна", ""),
    ],
    NOW,
  );
  const shown = days.map(({ label, versions }) => [label, ...versions.map(({ change }) => change)]);
  expect(shown).toEqual([
    ["Сегодня", "Хлеб", "План"],
    ["Вчера", ""],
  ]);
});

import { expect, test, vi } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { MentionSuggestionList } from "./MentionSuggestionList";

test("of two thousand people some fifty are drawn, and the arrow keys reach the others", async () => {
  vi.spyOn(Element.prototype, "clientHeight", "get").mockReturnValue(296);
  vi.spyOn(HTMLElement.prototype, "offsetHeight", "get").mockReturnValue(36);
  const candidates = Array.from({ length: 2000 }, (_, index) => ({
    id: `${index}`,
    entityType: "agent" as const,
    name: `Агент ${index}`,
    resolution: "team" as const,
    rank: 0,
  }));
  const list = (activeIndex: number) => (
    <MentionSuggestionList
      listId="people"
      candidates={candidates}
      state="ready"
      activeIndex={activeIndex}
      maxVisibleRows={8}
      onHighlight={() => {}}
      onSelect={() => {}}
    />
  );
  const { host, show } = await showOnTestPage(list(0));
  const active = () => host.querySelector('[aria-selected="true"]')?.textContent;
  expect(host.querySelector('[role="status"]')?.textContent).toBe("Найдено 2000 пользователей");
  expect(host.querySelectorAll('[role="option"]').length).toBeLessThan(60);
  expect(active()).toContain("Агент 0");
  await show(list(1999));
  expect(active()).toContain("Агент 1999");
  expect(host.querySelectorAll('[role="option"]').length).toBeLessThan(60);
});

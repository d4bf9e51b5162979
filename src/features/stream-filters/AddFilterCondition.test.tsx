/*
 * Walks through the filter popover as a user would and checks that a chosen target puts the focus
 * straight into a text input, for targets that take typed text and those that list people.
 */
import { QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, test } from "vitest";
import { queryClient } from "@/shared/lib/query/queryClient";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { AddFilterCondition } from "./AddFilterCondition";

test.each(["Название или текст", "Участник", "Ответственный"])(
  "after a choice of %s one types what it compares with",
  async (target) => {
    await showOnTestPage(
      <QueryClientProvider client={queryClient}>
        <AddFilterCondition
          filterOptions={{ users: [], statuses: [], customFieldDefs: [] }}
          hasMentions={false}
          onAdd={() => {}}
        />
      </QueryClientProvider>,
    );
    // Icon buttons are found by their aria-label, others by their text. The search covers the
    // whole document because popovers can render outside their parent.
    const press = (text: string) =>
      act(async () =>
        [...document.querySelectorAll("button")]
          .find(({ ariaLabel, textContent }) => (ariaLabel || textContent) === text)
          ?.click(),
      );
    await press("Добавить фильтр");
    await press(target);
    expect(document.activeElement?.tagName).toBe("INPUT");
  },
);

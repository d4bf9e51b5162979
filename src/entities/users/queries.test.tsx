import { focusManager, QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, test } from "vitest";
import { freshFor } from "@/shared/lib/query/queryKinds";
import { serveTests } from "@/shared/lib/testService";
import type { PersonId } from "@/shared/lib/wire/ids";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useUserProfileQuery } from "./queries";

const { control, place, signIn } = serveTests();

function Profile() {
  return useUserProfileQuery(place("kira").id as PersonId).profile?.name;
}

test("who comes back to the window sees what a person has changed meanwhile", async () => {
  await signIn();
  const client = new QueryClient({ defaultOptions: { queries: { staleTime: freshFor } } });
  const { host } = await showOnTestPage(
    <QueryClientProvider client={client}>
      <Profile />
    </QueryClientProvider>,
  );
  await drawUntil(() => expect(host.textContent).toBe("Кира"));
  await control("PATCH", `/as/kira/client-api/users/${place("kira").id}`, { name: "Кира Лунина" });
  act(() => focusManager.onFocus());
  await drawUntil(() => expect(host.textContent).toBe("Кира Лунина"));
});

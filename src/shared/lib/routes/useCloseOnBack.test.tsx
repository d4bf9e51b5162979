import { act, useState } from "react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { expect, test } from "vitest";
import { showOnTestPage } from "../../ui/showOnTestPage";
import { BackClosesLayers, useCloseOnBack } from "./useCloseOnBack";

function Layer({ name, isBusy = false }: { name: string; isBusy?: boolean }) {
  const [isOpen, setOpen] = useState(true);
  useCloseOnBack(isOpen, () => setOpen(isBusy));
  return isOpen && `${name} `;
}

test("Back closes one layer at a time, the last first, and none can hold the user on the page", async () => {
  const element = (
    <>
      <BackClosesLayers />
      <Layer name="busy" isBusy />
      <Layer name="sheet" />
      <Layer name="viewer" />
    </>
  );
  const router = createMemoryRouter([{ path: "*", element }], { initialEntries: ["/list"] });
  const { host } = await showOnTestPage(<RouterProvider router={router} />);
  await act(() => router.navigate("/chat"));
  for (const seen of ["busy sheet /chat", "busy /chat", "busy /chat", "busy /list"]) {
    await act(() => router.navigate(-1));
    expect(host.textContent + router.state.location.pathname).toBe(seen);
  }
});

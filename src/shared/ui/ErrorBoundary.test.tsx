import { expect, test, vi } from "vitest";
import { CapturingErrorBoundary } from "./ErrorBoundary";
import { showOnTestPage } from "./showOnTestPage";

function Call({ id }: { id: string }) {
  if (id === "broken") throw new Error("нет звука");
  return id;
}

test("a part that failed gets another try when its subject changes, not before", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const call = (id: string, key: string) => (
    <CapturingErrorBoundary resetKeys={[key]} fallback={(error) => String(error)}>
      <Call id={id} />
    </CapturingErrorBoundary>
  );
  const { host, show } = await showOnTestPage(call("broken", "1"));
  expect(host.textContent).toBe("Error: нет звука");
  await show(call("fine", "1"));
  expect(host.textContent).toBe("Error: нет звука");
  await show(call("fine", "2"));
  expect(host.textContent).toBe("fine");
});

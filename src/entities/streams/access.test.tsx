import { IsRestoringProvider, QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { expect, onTestFinished, test } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useStreamAccess } from "./access";

const Access = () => (useStreamAccess("1", "5").isAccessLoading ? "waits" : "decided");

test("nobody is turned away from a stream before the workspace could be asked", async () => {
  useViewerStore.setState({ initialized: true });
  onTestFinished(() => useViewerStore.getState().reset());
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <IsRestoringProvider value>
        <Access />
      </IsRestoringProvider>
    </QueryClientProvider>,
  );
  expect(host.textContent).toBe("waits");
});

import { Play } from "lucide-react";
import { act } from "react";
import { expect, test } from "vitest";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { AppLinkQrTile } from "./AppLinkQrTile";

// Once: a second try would find what the first has loaded.
test("the code that leads to a store is there with its panel", { retry: 0 }, async () => {
  const link = { href: "https://store/app", icon: Play, caption: "", name: "Store", isDirect: false };
  const { host } = await showOnTestPage(<AppLinkQrTile link={link} side="left" />);
  const button = host.querySelector("button");
  await act(async () => button?.focus());
  await import("@/shared/ui/QrCode");
  await drawUntil(() => {});
  act(() => button?.click());
  expect(document.querySelector("[aria-label='QR-код Store']")).not.toBeNull();
});

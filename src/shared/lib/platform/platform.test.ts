import { expect, test } from "vitest";
import { detectInAppBrowser } from "./inAppBrowser";
import { platformFromString } from "./operatingSystem";

test.each([
  ["MacIntel", "mac"],
  ["iPhone", "mac"],
  ["Win32", "windows"],
  ["Linux armv8l", "linux"],
  ["", "other"],
])("the platform %j is %s", (text, expected) => {
  expect(platformFromString(text)).toBe(expected);
});

test.each([
  ["Mozilla/5.0", "https://a.example/#tgWebAppData=1", "telegram"],
  ["Mozilla/5.0 [FBAN/MessengerForiOS;FBAV/1]", "", "facebook"],
  ["Mozilla/5.0 Instagram 1.0 FBAV/1", "", "instagram"],
  ["Mozilla/5.0 Chrome/130 Safari/537.36", "https://a.example/", null],
])("the browser %j at %j runs inside: %s", (userAgent, address, expected) => {
  expect(detectInAppBrowser(userAgent, address)).toBe(expected);
});

import { prefersReducedMotion } from "@/shared/lib/platform/mediaQueries";

/** Scrolls to the row of that name and lights it up for a moment. False while there is none. */
export function flashSettingsRow(
  container: Element,
  label: string,
  block: ScrollLogicalPosition = "center",
): boolean {
  const rows = container.querySelectorAll<HTMLElement>("[data-settings-row]");
  const row = [...rows].find(({ dataset }) => dataset.settingsRow === label);
  if (!row) return false;
  row.scrollIntoView({ block, behavior: prefersReducedMotion() ? "instant" : "smooth" });
  row.classList.remove("settings-flash");
  // Read for its effect: only then does the animation start anew.
  void row.offsetWidth;
  row.classList.add("settings-flash");
  return true;
}

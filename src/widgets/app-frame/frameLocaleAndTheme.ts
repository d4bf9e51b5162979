/** So the app can look like the client around it. */
export function frameLocaleAndTheme(): { locale: string; theme: "dark" | "light" } {
  const { lang, classList } = document.documentElement;
  const locale = lang.split("-")[0]?.trim().toLowerCase() || "ru";
  return { locale, theme: classList.contains("dark") ? "dark" : "light" };
}

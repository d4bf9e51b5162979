import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { type ComponentType, lazy, Suspense, useSyncExternalStore } from "react";
import { THEME_MODES, type ThemeMode, useThemeStore } from "@/shared/lib/theme/themeStore";
import { NAV_ITEM_ACTIVE_CLASS, NAV_ITEM_BASE_CLASS, NAV_ITEM_IDLE_CLASS } from "@/shared/ui/navRow";
import { Tabs, TabsList, TabsTrigger } from "@/shared/ui/Tabs";

/** Every file in sections/ is a section: its default export, under its file name. */
const SECTIONS = Object.entries(import.meta.glob<{ default: ComponentType }>("./sections/*.tsx")).map(
  ([path, load]) => ({ name: path.replace(/^.*\/|\.tsx$/g, ""), Section: lazy(load) }),
);

const THEME_LABELS: Record<ThemeMode, string> = { light: "Светлая", dark: "Тёмная", system: "Как в системе" };

/** Nothing is asked of a service here. */
const client = new QueryClient({ defaultOptions: { queries: { enabled: false } } });

/** Shows the kit while it is being built; `#Name` shows one section alone. */
export function KitPage() {
  const { mode, setMode } = useThemeStore();
  const chosen = useSyncExternalStore(watchHash, () => decodeURIComponent(location.hash.slice(1)));
  const shown = SECTIONS.filter(({ name }) => !chosen || name === chosen);

  return (
    <div className="mx-auto flex max-w-6xl flex-col gap-4 p-4 md:flex-row">
      <header className="flex shrink-0 flex-col gap-3 md:sticky md:top-4 md:w-56 md:self-start">
        <h1 className="font-semibold text-xl">Набор</h1>
        <Tabs value={mode} onValueChange={setMode}>
          <TabsList aria-label="Тема" className="w-full">
            {THEME_MODES.map((theme) => (
              <TabsTrigger key={theme} value={theme} className="flex-1 px-1 text-xs">
                {THEME_LABELS[theme]}
              </TabsTrigger>
            ))}
          </TabsList>
        </Tabs>
        <nav aria-label="Разделы" className="flex flex-wrap gap-0.5 md:flex-col">
          {["", ...SECTIONS.map(({ name }) => name)].map((name) => (
            <a
              key={name}
              href={`#${name}`}
              aria-current={name === chosen ? "page" : undefined}
              className={`${NAV_ITEM_BASE_CLASS} ${name === chosen ? NAV_ITEM_ACTIVE_CLASS : NAV_ITEM_IDLE_CLASS}`}
            >
              {name || "Всё"}
            </a>
          ))}
        </nav>
      </header>
      <main className="flex min-w-0 flex-1 flex-col gap-8">
        <QueryClientProvider client={client}>
          <Suspense>
            {shown.map(({ name, Section }) => (
              <section key={name} aria-label={name} className="flex flex-col gap-3">
                <Section />
              </section>
            ))}
          </Suspense>
        </QueryClientProvider>
      </main>
    </div>
  );
}

function watchHash(onChange: () => void) {
  addEventListener("hashchange", onChange);
  return () => removeEventListener("hashchange", onChange);
}

import { useEffect, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { prefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface Section {
  id: string;
  title: string;
}

/** Leads to the sections of the form beside it, and shows which one is read. */
export function SectionIndex({ form }: { form: HTMLElement | null }) {
  const { t } = useI18n();
  const [sections, setSections] = useState<readonly Section[]>([]);
  const [read, setRead] = useState<string | null>(null);

  useEffect(() => {
    if (!form) return;
    const visible = new Set<Element>();
    const findSections = () => [...form.querySelectorAll("section[id]:not(.contents)")];
    const sights = new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries) {
          if (isIntersecting) visible.add(target);
          else visible.delete(target);
        }
        const first = findSections().find((section) => visible.has(section));
        if (first) setRead(first.id);
      },
      { rootMargin: "-72px 0px -50% 0px" },
    );
    const look = () => {
      const found = findSections();
      sights.disconnect();
      visible.clear();
      for (const section of found) sights.observe(section);
      setSections(found.map(({ id, ariaLabel }) => ({ id, title: ariaLabel ?? "" })));
    };
    look();
    // Sections come and go with what is chosen in others.
    const changes = new MutationObserver(look);
    changes.observe(form, { childList: true });
    return () => {
      sights.disconnect();
      changes.disconnect();
    };
  }, [form]);

  return (
    <nav
      aria-label={t("Настройки команды")}
      className="sticky top-0 hidden w-48 shrink-0 flex-col gap-0.5 self-start pt-1 @[940px]:flex"
    >
      <h1 className="mb-2 px-3 font-semibold text-base">{t("Настройки команды")}</h1>
      {sections.map(({ id, title }) => (
        <a
          key={id}
          href={`#${id}`}
          aria-current={id === read || undefined}
          onClick={(event) => {
            event.preventDefault();
            const behavior = prefersReducedMotion() ? "instant" : "smooth";
            document.getElementById(id)?.scrollIntoView({ behavior, block: "start" });
          }}
          className={mergeClassNames(
            "flex h-8 items-center rounded-lg px-3 text-muted-foreground text-ui outline-none hover:bg-accent focus-visible:focus-ring",
            id === read && "bg-card font-medium text-foreground shadow-card dark:bg-accent-strong",
          )}
        >
          <span className="truncate">{title}</span>
        </a>
      ))}
    </nav>
  );
}

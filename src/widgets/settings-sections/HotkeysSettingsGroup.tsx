import { useEffect, useEffectEvent, useRef } from "react";
import {
  type HotkeyDefinition,
  type HotkeySection,
  hotkeysInSection,
  matchesCombo,
  resolveHotkeyCombo,
} from "@/shared/lib/hotkeys/hotkeys";
import { takesText } from "@/shared/lib/hotkeys/isTypingTarget";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { getHotkeyPlatform } from "@/shared/lib/platform/operatingSystem";
import { flashSettingsRow } from "@/shared/ui/settings/flashSettingsRow";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import { KeyCaps } from "./KeyCaps";

const SECTIONS: readonly HotkeySection[] = ["navigation", "thread", "composer"];
const HOTKEYS = SECTIONS.flatMap(hotkeysInSection);

/** All shortcuts. While it is `armed`, pressing one shows its row in place of doing what it does. */
export function HotkeysSettingsGroup({ armed }: { armed: boolean }) {
  const { t } = useI18n();
  const rows = useRef<HTMLDivElement>(null);
  const platform = getHotkeyPlatform();
  const comboOf = (hotkey: HotkeyDefinition) => resolveHotkeyCombo(hotkey, platform);

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.key === "Escape" || takesText(event.target)) return;
    const pressed = HOTKEYS.find((hotkey) => matchesCombo(event, comboOf(hotkey)));
    if (!pressed || !rows.current) return;
    if (event.metaKey || event.ctrlKey || event.altKey) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
    // A row in sight stays where it is: the section must not scroll away from under the next shortcut.
    flashSettingsRow(rows.current, pressed.label(), "nearest");
  });
  useEffect(() => {
    if (!armed) return;
    window.addEventListener("keydown", onKeyDown, true);
    return () => window.removeEventListener("keydown", onKeyDown, true);
  }, [armed]);

  return (
    <div ref={rows}>
      <SettingsGroup title={t("Горячие клавиши")} note={t("Нажмите сочетание — его строка подсветится.")}>
        {HOTKEYS.map((hotkey) => (
          <SettingsRow
            key={hotkey.id}
            label={hotkey.label()}
            sub={hotkey.hint?.()}
            control={<KeyCaps combo={comboOf(hotkey)} />}
          />
        ))}
      </SettingsGroup>
    </div>
  );
}

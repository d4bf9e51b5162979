import { RotateCcw, X } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import {
  callHotkeyFromKeyEvent,
  defaultCallHotkeys,
  sameCallHotkey,
  validateCallHotkey,
} from "@/entities/call-hotkeys/hotkeys";
import { setCallHotkey, useCallHotkeys } from "@/entities/call-hotkeys/store";
import { isDesktopApp } from "@/shared/lib/desktop/bridge";
import { useCallHotkeyRegistrationStore } from "@/shared/lib/desktop/callHotkeys";
import type { CallHotkeyAction } from "@/shared/lib/desktop/contract";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { Button } from "@/shared/ui/Button";
import { Input } from "@/shared/ui/Input";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { KeyCaps } from "./KeyCaps";

const WRONG = {
  "unsupported-key": "Эта клавиша не подходит",
  "needs-modifier": "Добавьте Ctrl, Alt или ⌘",
  taken: "Это сочетание уже занято другим действием",
};

/** The chords that switch the user's microphone and sound in a call. */
export function CallHotkeySettingsGroup() {
  const { t } = useI18n();
  if (useIsMobileLayout()) return null;
  return (
    <SettingsGroup
      title={t("Горячие клавиши звонка")}
      note={
        isDesktopApp()
          ? t("В приложении для компьютера сочетания работают и когда оно не в фокусе.")
          : t("Сочетания работают, пока вкладка Quillo в фокусе.")
      }
    >
      <HotkeyRow action="mic" other="audio" name={t("Микрофон")} />
      <HotkeyRow action="audio" other="mic" name={t("Звук")} />
    </SettingsGroup>
  );
}

function HotkeyRow({ action, other, name }: Record<"action" | "other", CallHotkeyAction> & { name: string }) {
  const { t } = useI18n();
  const bindings = useCallHotkeys();
  const binding = bindings[action];
  const usual = defaultCallHotkeys()[action];
  const isTakenBySystem = useCallHotkeyRegistrationStore(({ status }) => status[action] === "unavailable");
  /** Null: no chord is being chosen. */
  const [attempt, setAttempt] = useState<{ wrong?: keyof typeof WRONG } | null>(null);
  const [wasChanged, setChanged] = useState(false);

  const end = () => {
    setAttempt(null);
    setChanged(true);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === "Tab") return;
    event.preventDefault();
    event.stopPropagation();
    const pressed = callHotkeyFromKeyEvent(event.nativeEvent);
    if (event.key === "Escape") end();
    if (!pressed || event.key === "Escape") return;
    const wrong = validateCallHotkey(pressed) ?? (sameCallHotkey(pressed, bindings[other]) ? "taken" : null);
    if (wrong) return setAttempt({ wrong });
    setCallHotkey(action, pressed);
    end();
  };

  const system = isTakenBySystem
    ? t("Системное сочетание занято другой программой — в приложении оно работает, вне его нет")
    : undefined;
  return (
    <SettingsRow
      label={name}
      sub={attempt ? attempt.wrong && <span role="alert">{t(WRONG[attempt.wrong])}</span> : system}
      control={
        attempt ? (
          <Input
            readOnly
            autoFocus
            data-records-keys=""
            aria-label={t("Новое сочетание: {{name}}", { name })}
            placeholder={t("Нажмите сочетание")}
            onKeyDown={onKeyDown}
            onBlur={() => setAttempt(null)}
            className="w-48"
          />
        ) : (
          <span className="flex items-center gap-1">
            {binding && (
              <TooltipIconButton
                size="icon-sm"
                tooltip={t("Отключить сочетание: {{name}}", { name })}
                onClick={() => setCallHotkey(action, null)}
              >
                <X aria-hidden />
              </TooltipIconButton>
            )}
            {!sameCallHotkey(binding, usual) && (
              <TooltipIconButton
                size="icon-sm"
                tooltip={t("Вернуть обычное сочетание: {{name}}", { name })}
                onClick={() => setCallHotkey(action, usual)}
              >
                <RotateCcw aria-hidden />
              </TooltipIconButton>
            )}
            <Button
              variant="ghost"
              size="sm"
              autoFocus={wasChanged}
              aria-label={t("Изменить сочетание: {{name}}", { name })}
              onClick={() => setAttempt({})}
              className="-me-1 px-1"
            >
              {binding ? <KeyCaps combo={binding} /> : t("Не задано")}
            </Button>
          </span>
        )
      }
    />
  );
}

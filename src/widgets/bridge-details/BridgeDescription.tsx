import { FileText } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { usePatchBridge } from "@/entities/bridges/mutations";
import type { Bridge } from "@/entities/bridges/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { Textarea } from "@/shared/ui/Textarea";
import { bridgeSaveErrorText } from "./saveErrorText";

const SAVE_AFTER_MS = 800;

/** What a bridge is for. */
export function BridgeDescription({ bridge, canManage }: { bridge: Bridge; canManage: boolean }) {
  const { t } = useI18n();
  return (
    <section aria-label={t("Описание")}>
      <PanelSectionHeader icon={FileText} title={t("Описание")} />
      {canManage ? (
        <DescriptionField bridgeId={bridge.id} saved={bridge.description ?? ""} />
      ) : (
        <>
          <p className="wrap-anywhere select-text whitespace-pre-line text-sm">
            {bridge.description || <span className="text-muted-foreground">{t("Пусто")}</span>}
          </p>
          <p className="mt-1.5 text-muted-foreground text-xs">
            {t("Изменить может только админ или владелец моста")}
          </p>
        </>
      )}
    </section>
  );
}

/** Saves by itself, at the latest when it goes from the screen. Key it by the bridge. */
export function DescriptionField({ bridgeId, saved }: { bridgeId: string; saved: string }) {
  const { t } = useI18n();
  /** Null: what is stored. */
  const [typed, setTyped] = useState<string | null>(null);
  const [before, setBefore] = useState(saved);
  if (saved !== before) {
    setBefore(saved);
    // Somebody else's words are shown, but never in place of those that are being written.
    if (typed?.trim() === before.trim()) setTyped(null);
  }

  const sent = useRef<string | null>(null);
  const isShown = useRef(true);
  const { mutate, error } = usePatchBridge(bridgeId, {
    onError(failure) {
      sent.current = null;
      if (!isShown.current) appToast.error(bridgeSaveErrorText(failure));
    },
  });
  const save = useEffectEvent(() => {
    const description = typed?.trim();
    if (description === undefined || description === saved.trim() || description === sent.current) return;
    sent.current = description;
    mutate({ description });
  });
  useEffect(() => {
    if (typed === null) return;
    const timer = setTimeout(save, SAVE_AFTER_MS);
    return () => clearTimeout(timer);
  }, [typed]);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
      save();
    };
  }, []);

  return (
    <>
      <Textarea
        rows={3}
        value={typed ?? saved}
        placeholder={t("Для чего этот мост")}
        aria-label={t("Описание моста")}
        aria-invalid={error ? true : undefined}
        onChange={({ target }) => setTyped(target.value)}
      />
      {error && (
        <p role="alert" className="mt-1 text-destructive text-xs">
          {bridgeSaveErrorText(error)}
        </p>
      )}
    </>
  );
}

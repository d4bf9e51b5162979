/*
 * Offers the automation settings for calls, but only in group chats of a team. The outer component
 * decides from thread and permissions, the inner one loads models and settings and hands them to
 * the controls.
 */
import { Phone } from "lucide-react";
import { isGroupChat } from "@/entities/threads/kinds";
import { CallAutomationControls } from "@/features/call-settings/CallAutomationControls";
import { useChatCallSettings } from "@/features/call-settings/useChatCallSettings";
import { useTranscriptionModels } from "@/features/call-settings/useTranscriptionModels";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useThreadData } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";

/** What happens by itself in the calls of a group. */
export function DetailsCallsSection() {
  const thread = useThreadData(({ about }) => about);
  const { canManageThread } = useThreadCallbacks();
  const { teamId, id } = thread;
  // Only an explicit false hides the section; while the permission is undefined it is still
  // offered.
  if (!teamId || !isGroupChat(thread) || canManageThread === false) return null;
  // A component of its own, since hooks may not follow an early return, and these need a team id
  // that is surely there.
  return <CallsSection teamId={teamId} threadId={id} />;
}

function CallsSection({ teamId, threadId }: { teamId: string; threadId: string }) {
  const { t } = useI18n();
  const models = useTranscriptionModels(teamId);
  const { value, change, isPending } = useChatCallSettings(teamId, threadId);
  // Without models or a loaded value not even the heading is drawn.
  if (!models.isAvailable || !value) return null;
  return (
    <section aria-label={t("Звонки")}>
      <PanelSectionHeader icon={Phone} title={t("Звонки")} />
      <div className="-mx-2">
        <CallAutomationControls
          value={value}
          models={models}
          onChange={change}
          disabled={isPending}
          presentation="row"
        />
      </div>
    </section>
  );
}

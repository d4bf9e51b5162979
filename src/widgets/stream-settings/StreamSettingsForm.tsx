import { useQueryClient } from "@tanstack/react-query";
import { LockKeyhole } from "lucide-react";
import { useRef, useState } from "react";
import { useNavigate } from "react-router";
import { emitOnboardingEvent } from "@/entities/onboarding/store";
import type { StreamSettings } from "@/entities/stream-settings/records";
import { createStreamFrom } from "@/entities/stream-settings/saveStream";
import { streamSaveErrorText } from "@/entities/stream-settings/texts";
import { useStreamAvatarMutation } from "@/entities/stream-settings/useStreamAvatarMutation";
import { useStreamSettings } from "@/entities/stream-settings/useStreamSettings";
import { useStreamAccess } from "@/entities/streams/access";
import { streamCache } from "@/entities/streams/cache";
import type { StreamPerson } from "@/entities/streams/records";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { canCreateStream, canEditStreamSettings } from "@/entities/teams/access";
import { transcriptionErrorText } from "@/features/call-settings/transcriptionTexts";
import { linksInto, offerToRevoke } from "@/features/invite-links/revokeAfterRemoval";
import { isAbortError } from "@/shared/lib/async/abort";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { streamSettingsPath } from "@/shared/lib/routes/paths";
import { appToast } from "@/shared/lib/toast";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";
import { UnsavedChangesBar } from "@/shared/ui/settings/UnsavedChangesBar";
import { useCenteredFixedStyle } from "@/shared/ui/settings/useCenteredFixedStyle";
import { FORM_CLASS } from "./formClass";
import { forgetNewStreamPicture, keepNewStreamPicture, useNewStreamPicture } from "./newStreamPicture";
import { SectionIndex } from "./SectionIndex";
import { StoredStreamAvatar, StreamAvatarPicker } from "./StreamAvatarPicker";
import { StreamSettingsFormSkeleton } from "./StreamSettingsFormSkeleton";
import { StreamSettingsSections } from "./StreamSettingsSections";
import { saveStreamEdit, useStreamSettingsEdit } from "./useStreamSettingsEdit";

interface StreamSettingsFormProps {
  teamId: string;
  /** Null for a new stream. */
  streamId: string | null;
  /** In place of the new stream's settings. */
  onStreamCreated?: (id: string) => void;
}

export function StreamSettingsForm({ teamId, streamId, onStreamCreated }: StreamSettingsFormProps) {
  const { t } = useI18n();
  const client = useQueryClient();
  const navigate = useNavigate();
  const { isTeamAdmin, isStreamAdmin, isAccessLoading } = useStreamAccess(teamId, streamId);
  const viewerId = useViewerIn(teamId);
  const stored = useStreamSettings(teamId, streamId);
  const edit = useStreamSettingsEdit(teamId, streamId, stored.settings);
  const { current, baseline, isDirty, isSaving, change, setSaving } = edit;

  const knownIds = useRef<ReadonlySet<string>>(null);
  const picture = useNewStreamPicture(teamId);
  const [discards, setDiscards] = useState(0);
  const avatar = useStreamAvatarMutation(teamId);
  const { containerRef, style } = useCenteredFixedStyle();
  const [form, setForm] = useState<HTMLElement | null>(null);

  const isListedAdmin = stored.settings?.administrators.some(({ id }) => id === viewerId) ?? false;
  const mayOpen = streamId
    ? canEditStreamSettings({ isTeamAdmin, isStreamAdmin }) || isListedAdmin
    : canCreateStream({ isTeamAdmin });
  const isLost = !isAccessLoading && (!mayOpen || isAccessLostError(stored.error));

  if (!current) {
    if (isLost) return <NoAccess />;
    if (stored.isPaused) return <OfflineNotice className="min-h-[60vh]" />;
    if (!stored.isError) return <StreamSettingsFormSkeleton />;
    return <LoadErrorState title={t("common.loadingError")} onRetry={stored.refetch} />;
  }
  if (!isDirty) {
    if (isAccessLoading) return <StreamSettingsFormSkeleton />;
    if (isLost) return <NoAccess />;
  }

  const create = async (settings: typeof current) => {
    knownIds.current ??= new Set(streamCache.snapshotList(client, teamId)?.map(({ id }) => id));
    const { pathname } = location;
    const id = await createStreamFrom(client, teamId, settings, knownIds.current);
    if (picture) await avatar.change({ streamId: id, file: picture.file });
    edit.discard();
    forgetNewStreamPicture(teamId);
    emitOnboardingEvent(teamId, "stream_created", { streamId: id });
    // Whoever has gone elsewhere meanwhile may be writing there.
    if (location.pathname !== pathname) return;
    if (onStreamCreated) onStreamCreated(id);
    else void navigate(streamSettingsPath(id), { replace: true });
  };
  const save = async () => {
    if (isSaving || !baseline) return;
    const settings = { ...current, name: current.name.trim() };
    if (!settings.name) return appToast.error(t("Название не может быть пустым"));
    setSaving(true);
    try {
      if (streamId) {
        await saveStreamEdit(client, { teamId, streamId });
        const isTakenOut = ({ id }: StreamPerson) => !peopleOf(settings).some((person) => person.id === id);
        if (peopleOf(baseline).some(isTakenOut)) {
          void offerToRevoke(client, linksInto({ teamId, kind: "stream", resourceId: streamId }));
        }
      } else await create(settings);
    } catch (error) {
      if (isAbortError(error)) return;
      const fallback = streamId
        ? t("Не удалось сохранить настройки команды")
        : t("Не удалось создать команду");
      const botNameOf = (id: string) => settings.digitalUsers.find((bot) => bot.id === id)?.name;
      const aboutCalls =
        settings.callAutomation === baseline.callAutomation
          ? fallback
          : transcriptionErrorText(error, fallback);
      appToast.error(streamSaveErrorText(error, botNameOf, aboutCalls));
      if (streamId && isAccessLostError(error)) {
        stored.refetch();
        teamOverviewCache.refetchSoon(client, { teamId });
      }
    } finally {
      setSaving(false);
    }
  };

  const discard = () => {
    edit.discard();
    if (!streamId) forgetNewStreamPicture(teamId);
    setDiscards((count) => count + 1);
  };

  const isManager = isStreamAdmin || isTeamAdmin;
  return (
    <div className="@container">
      <div className="flex justify-center gap-5">
        {streamId && <SectionIndex form={form} />}
        <div ref={containerRef} className="min-w-0 max-w-[720px] flex-1">
          {isLost && (
            <p role="alert" className="sticky top-0 z-sticky mb-3 rounded-xl bg-destructive-soft p-3 text-sm">
              {t("Сохранить изменения нельзя: команду удалили, или вы больше не можете её менять.")}
            </p>
          )}
          {/* A new stream is left as soon as it is there: what is typed meanwhile would be lost. */}
          <div key={discards} ref={setForm} inert={isSaving && !streamId} className={FORM_CLASS}>
            <StreamSettingsSections
              teamId={teamId}
              streamId={streamId}
              settings={current}
              storedName={stored.settings?.name}
              // Whoever loses his rights still sees what he has changed.
              isEditor={!streamId || isManager || isLost}
              isManager={isManager && !isLost}
              onChange={change}
              avatar={
                streamId ? (
                  <StoredStreamAvatar teamId={teamId} streamId={streamId} avatarUrl={stored.avatarUrl} />
                ) : (
                  <StreamAvatarPicker
                    avatarUrl={picture?.url ?? null}
                    onPick={(file) => keepNewStreamPicture(teamId, file)}
                    onRemove={picture && (() => forgetNewStreamPicture(teamId))}
                  />
                )
              }
            />
          </div>
        </div>
      </div>
      {isDirty && !isLost && (
        <UnsavedChangesBar onSave={save} onCancel={discard} disableCancel={isSaving} style={style} />
      )}
    </div>
  );
}

const peopleOf = ({ administrators, users }: StreamSettings) => [...administrators, ...users];

function NoAccess() {
  const { t } = useI18n();
  return (
    <EmptyState
      icon={LockKeyhole}
      title={t("stream.settings.noAccess")}
      className="min-h-[60vh] justify-center"
    />
  );
}

import { appDisplayName, installedAppUrl } from "@/entities/apps/addresses";
import type { AppBot } from "@/entities/apps/botRecords";
import { isInstallationStopped } from "@/entities/apps/installationStates";
import type { AssistThread, CatalogApp, Installation } from "@/entities/apps/records";
import { ASSISTANT_FRAME_LIMITS } from "@/widgets/app-frame/assistantMessages";

const COMPOSER_ASSISTANT_CAPABILITY = "composer_assistant";
const ATTACHMENT_TAG = "attachment";

/** An installed app that helps to write a message. */
export interface ComposerAssistantItem {
  id: string;
  /** Of the installation. */
  appId: string;
  name: string;
  avatarUrl: string | null;
  isStopped: boolean;
  app: Installation;
  /** The app's bot, which may be let into the conversation. */
  digitalUserId: string | null;
}

/** What the market calls fit for it: of older apps nothing else is known. */
function attachmentCapableInstallations(
  installations: readonly Installation[],
  catalog: readonly CatalogApp[],
): ReadonlySet<Installation> {
  const isCapable = ({ tags }: CatalogApp) => tags.some((tag) => tag.trim().toLowerCase() === ATTACHMENT_TAG);
  const ids = new Set(catalog.filter(isCapable).map(({ id }) => id));
  return new Set(
    installations.filter(({ host, appGlobalId }) => host && appGlobalId && ids.has(appGlobalId)),
  );
}

/** One for each bot that can help, in the order of the installations. */
export function composerAssistantEntries(
  installations: readonly Installation[],
  catalog: readonly CatalogApp[],
): ComposerAssistantItem[] {
  const capable = attachmentCapableInstallations(installations, catalog);
  const entry = (app: Installation, bot: AppBot | null, name?: string): ComposerAssistantItem => ({
    id: `${app.id}|${bot?.id ?? ""}`,
    appId: app.id,
    name: name?.trim() || appDisplayName(app),
    avatarUrl: app.avatarUrl ?? null,
    isStopped: isInstallationStopped(app),
    app,
    digitalUserId: bot?.id ?? null,
  });
  return installations.flatMap((app) => {
    const bots = app.bots?.length ? app.bots : app.bot ? [app.bot] : [];
    if (!bots.some(({ capabilities }) => capabilities)) return capable.has(app) ? entry(app, null) : [];
    const helpers = bots.filter(({ capabilities }) => capabilities?.includes(COMPOSER_ASSISTANT_CAPABILITY));
    return helpers.map((bot) => entry(app, bot, helpers.length > 1 ? bot.name : undefined));
  });
}

/** The conversation that is being written in. */
export interface AssistPlace {
  thread: AssistThread;
  isChat: boolean;
}

export interface AssistGrant {
  main: AssistThread;
  granted: readonly AssistThread[];
}

interface Launch {
  place: AssistPlace;
  locale: string;
  theme: string;
  grant: AssistGrant | null;
}

/** Without the token; null while the app has no address. */
export function composerLaunchUrl(app: Installation, { place, locale, theme, grant }: Launch): string | null {
  const address = installedAppUrl(app, "/");
  if (!address) return null;
  const params = new URLSearchParams({ mode: "composer", locale, theme });
  params.set(place.isChat ? "chat_id" : "thread_id", place.thread.threadId);
  if (grant) {
    const { streamId, bridgeId } = grant.main;
    if (streamId) params.set("stream_id", streamId);
    if (bridgeId) params.set("bridge_id", bridgeId);
    const threads = JSON.stringify(
      grant.granted.map(({ bridgeId, streamId, threadId }) => ({
        bridge_id: bridgeId,
        stream_id: streamId,
        thread_id: threadId,
      })),
    );
    params.set("threads", threads);
    params.set("assist_threads", threads);
  }
  return `${address}?${params}`;
}

/** What an app has attached while its dialog is open. */
export interface AttachmentBudget {
  files: number;
  bytes: number;
}

export function takeAttachmentBudget({ files, bytes }: AttachmentBudget, given: readonly File[]) {
  const budget = { files, bytes };
  const accepted = given.filter(({ size }) => {
    const { maxFiles, maxTotalBytes } = ASSISTANT_FRAME_LIMITS;
    if (budget.files >= maxFiles || budget.bytes + size > maxTotalBytes) return false;
    budget.files += 1;
    budget.bytes += size;
    return true;
  });
  return { accepted, budget, dropped: accepted.length < given.length };
}

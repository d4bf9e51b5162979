import { telemetry } from "./telemetry";

const breadcrumb = (category: string) => (message: string, data?: unknown) =>
  telemetry.addBreadcrumb({ category, message, level: "info", data });

export const threadSwitchBreadcrumb = breadcrumb("thread.switch");
export const threadMergeBreadcrumb = breadcrumb("thread.merge");
export const threadRealtimeBreadcrumb = breadcrumb("thread.realtime");
export const threadMentionParseBreadcrumb = breadcrumb("thread.mentions.parse");
export const threadMentionIdentityBreadcrumb = breadcrumb("thread.mentions.identity");
export const threadMentionPopupBreadcrumb = breadcrumb("thread.mentions.popup");
export const threadMentionImeBreadcrumb = breadcrumb("thread.mentions.ime");

const commitBreadcrumb = breadcrumb("thread.mentions.commit");
export const threadMentionCommitBreadcrumb = (data: unknown) => commitBreadcrumb("commit", data);

const deserializeBreadcrumb = breadcrumb("thread.mentions.deserialize");
export const threadMentionDeserializeBreadcrumb = (data: { source: string }) =>
  deserializeBreadcrumb(data.source, data);

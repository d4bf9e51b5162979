import type { WireRecord } from "@/shared/lib/wire/fields";

export type SystemNotificationCategory =
  "SECURITY" | "BILLING" | "PRODUCT" | "ACCOUNT" | "APPLICATION" | "OTHER";

export interface SystemNotificationAction {
  id: string;
  label: string;
  url: string;
}

export interface SystemNotification {
  category: SystemNotificationCategory;
  severity: "INFO" | "WARNING" | "CRITICAL";
  title: string | null;
  actions: SystemNotificationAction[];
  dedupKey: string | null;
  data: WireRecord | null;
}

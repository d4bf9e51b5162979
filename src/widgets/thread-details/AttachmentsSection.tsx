import {
  AppWindow,
  File as FileIcon,
  FileText,
  Image,
  Link2,
  type LucideIcon,
  Paperclip,
  Tag,
} from "lucide-react";
import { useState } from "react";
import { isChatThread } from "@/entities/threads/kinds";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useThreadData, useThreadPermissions } from "@/features/conversation/threadData";
import { useThreadSurfaceContext } from "@/features/conversation/threadSurface";
import { useThreadAttachmentSummary } from "@/features/conversation/useThreadAttachmentSummary";
import { isFeatureEnabled } from "@/shared/config/build";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { EmptyState } from "@/shared/ui/EmptyState";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { AttachmentFileCard } from "@/widgets/attachments/AttachmentFileCard";
import { AttachmentTypeTabs } from "@/widgets/attachments/AttachmentTypeTabs";
import { GoToMessageMenu } from "@/widgets/attachments/GoToMessageMenu";
import { MediaGrid } from "@/widgets/attachments/MediaGrid";
import { SharedAppsList } from "./SharedAppsList";
import { SharedDocumentsList } from "./SharedDocumentsList";
import { SharedLinksList } from "./SharedLinksList";
import { SharedTagsList } from "./SharedTagsList";
import { useTagAndLinkRemoval } from "./useTagAndLinkRemoval";

type Kind = "documents" | "media" | "files" | "links" | "apps" | "tags";

interface KindTab {
  value: Kind;
  label: string;
  icon: LucideIcon;
  count: number;
  isAllowed: boolean;
  isLoading?: boolean;
  emptyText: string;
}

/** Everything that was shared in the conversation. */
export function AttachmentsSection() {
  const { t } = useI18n();
  const tabs = useTabs();
  const [chosen, setChosen] = useState<Kind>();
  const [body, setBody] = useState<HTMLElement | null>(null);
  const shown = tabs.find(({ value }) => value === chosen) ?? tabs[0];
  if (!shown) return null;
  return (
    <section aria-label={t("Вложения")}>
      <PanelSectionHeader
        icon={Paperclip}
        title={t("Вложения")}
        count={tabs.reduce((sum, { count }) => sum + count, 0)}
      />
      <AttachmentTypeTabs variant="segmented" items={tabs} value={shown.value} onChange={setChosen} />
      <div
        // Each kind begins at its top.
        key={shown.value}
        ref={setBody}
        tabIndex={-1}
        className="-mx-1.5 mt-1 max-h-[50dvh] scroll-py-1 overflow-y-auto px-1.5 py-1 outline-none"
      >
        {shown.count > 0 ? (
          <SharedItems kind={shown.value} scrollRoot={body} />
        ) : shown.isLoading ? (
          <SkeletonRegion label={t("Загрузка…")}>
            <Skeleton className="h-14 rounded-xl" />
          </SkeletonRegion>
        ) : (
          <EmptyState compact icon={shown.icon} title={shown.emptyText} />
        )}
      </div>
    </section>
  );
}

function useTabs() {
  const { t } = useI18n();
  const isChat = useThreadData(({ about }) => isChatThread(about));
  const shared = useThreadAttachmentSummary();
  const areDocumentsLoading = useThreadData(({ content }) => content !== undefined && !content.documents);
  const { canHaveDocuments } = useThreadSurfaceContext();
  const apps = useThreadData(({ about }) => about.details?.apps);
  const { canViewDocuments, canViewMedia, canViewFiles, canViewLinks, canViewTags } = useThreadPermissions();
  const offersDocuments = isFeatureEnabled("documents-ui") && (!isChat || Boolean(canHaveDocuments));
  const tabs: KindTab[] = [
    {
      value: "documents",
      label: t("Документы"),
      icon: FileText,
      count: shared.documents.length,
      isAllowed: offersDocuments && canViewDocuments,
      isLoading: areDocumentsLoading,
      emptyText: t("Нет документов"),
    },
    {
      value: "media",
      label: t("Медиа"),
      icon: Image,
      count: shared.media.length,
      isAllowed: canViewMedia,
      emptyText: t("Нет медиафайлов"),
    },
    {
      value: "files",
      label: t("Файлы"),
      icon: FileIcon,
      count: shared.files.length,
      isAllowed: canViewFiles,
      emptyText: t("Нет файлов"),
    },
    {
      value: "links",
      label: t("Ссылки"),
      icon: Link2,
      count: shared.links.length,
      isAllowed: canViewLinks,
      emptyText: t("Нет ссылок"),
    },
    {
      value: "apps",
      label: t("Приложения"),
      icon: AppWindow,
      count: apps?.length ?? 0,
      isAllowed: apps !== undefined && (canViewFiles || canViewMedia),
      emptyText: t("Приложениями пока не делились"),
    },
    {
      value: "tags",
      label: t("Теги"),
      icon: Tag,
      count: shared.tags.length,
      isAllowed: !isChat && canViewTags,
      emptyText: t("Нет тегов"),
    },
  ];
  return tabs.filter(({ isAllowed }) => isAllowed);
}

function SharedItems({ kind, scrollRoot }: { kind: Kind; scrollRoot: HTMLElement | null }) {
  const { teamId, threadId } = useThreadData(({ place }) => place);
  const place = { teamId, threadId };
  const permissions = useThreadPermissions();
  const shared = useThreadAttachmentSummary();
  const { onOpenDocument } = useThreadCallbacks();
  const apps = useThreadData(({ about }) => about.details?.apps);
  const { removeTag, removeLink } = useTagAndLinkRemoval(permissions.canEditTags, permissions.canEditLinks);
  /** The button that removes a thing goes with it. */
  const keepingFocus = (remove?: (name: string) => void) =>
    remove &&
    ((name: string) => {
      scrollRoot?.focus({ preventScroll: true });
      remove(name);
    });
  switch (kind) {
    case "documents":
      return <SharedDocumentsList documents={shared.documents} onOpenDocument={onOpenDocument} />;
    case "media":
      return <MediaGrid {...place} attachments={shared.media} scrollRoot={scrollRoot} className="p-0" />;
    case "files":
      return shared.files.map((file) => (
        <GoToMessageMenu key={file.id} fromMessageId={file.fromMessageId}>
          <AttachmentFileCard {...place} attachment={file} variant="card" />
        </GoToMessageMenu>
      ));
    case "links":
      return <SharedLinksList links={shared.links} onRemove={keepingFocus(removeLink)} />;
    case "apps":
      return <SharedAppsList apps={apps ?? []} />;
    case "tags":
      return <SharedTagsList tags={shared.tags} onRemove={keepingFocus(removeTag)} />;
  }
}

import { useTransferDialogStore } from "@/entities/app-transfers/transferDialogStore";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import {
  useAppScreenLinkShareStore,
  useMarketCardShareStore,
  useShareInChatStore,
} from "@/entities/apps/shareRequests";
import { useAppDialogStore } from "@/features/apps/dialogRequest";
import {
  useDeleteChatRequestStore,
  useGuestThreadLeaveRequestStore,
  useLeaveChatRequestStore,
} from "@/features/chat-lifecycle/farewellRequests";
import { useMessageSelectionStore } from "@/features/message-selection/store";
import { useNewChatDialogStore, useNewGroupChatDialogStore } from "@/features/new-chat/dialogStores";
import { useNewStreamChatDialogStore } from "@/features/new-thread/dialogStore";
import { useStickerPackDialogStore } from "@/features/stickers/dialogStore";
import {
  useStreamDeleteRequestStore,
  useStreamLeaveRequestStore,
} from "@/features/stream-removal/removalRequests";
import { hostAfterStart } from "@/shared/lib/react/afterStart";

export const AppSurfaceHost = hostAfterStart(
  () => import("@/widgets/app-surface/AppSurfaceHost"),
  [useOpenAppStore, useAppDialogStore, useTransferDialogStore],
);
export const FarewellDialogs = hostAfterStart(
  () => import("@/features/chat-lifecycle/FarewellDialogs"),
  [useDeleteChatRequestStore, useLeaveChatRequestStore, useGuestThreadLeaveRequestStore],
);
export const NewChatHost = hostAfterStart(
  () => import("@/features/new-chat/NewChatHost"),
  [useNewChatDialogStore, useNewGroupChatDialogStore, useNewStreamChatDialogStore],
);
export const SelectionLayer = hostAfterStart(
  () => import("@/widgets/forward/SelectionLayer"),
  [useMessageSelectionStore, useShareInChatStore, useMarketCardShareStore, useAppScreenLinkShareStore],
);
export const StickerHost = hostAfterStart(
  () => import("@/features/stickers/StickerHost"),
  [useStickerPackDialogStore],
);
export const StreamRemovalDialogs = hostAfterStart(
  () => import("@/features/stream-removal/StreamRemovalDialogs"),
  [useStreamDeleteRequestStore, useStreamLeaveRequestStore],
);

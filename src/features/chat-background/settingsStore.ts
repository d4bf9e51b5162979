import { useMemo } from "react";
import { create } from "zustand";
import { persist } from "zustand/middleware";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { readLocalJson, removeLocal, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asRecord } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { deleteBackgroundFile, putBackgroundFile } from "./files";
import {
  backgroundFileId,
  type ChatBackgroundKind,
  type ChatBackgroundSetting,
  clampBackgroundDimming,
  parseChatBackgroundSetting,
} from "./setting";

/** Account, chat, and its setting as it was stored: it is parsed when it is read. */
type Settings = Readonly<Record<string, Readonly<Record<string, unknown>>>>;

/** Whose settings they are while nobody is signed in. */
const ANONYMOUS_BACKGROUND_ACCOUNT = "anon";

const useChatBackgroundStore = create<{ byAccount: Settings }>()(
  persist(() => ({ byAccount: {} }), {
    name: "qlo.chat-backgrounds.v1",
    storage: {
      getItem(key) {
        const stored = asRecord(asRecord(asRecord(readLocalJson(key))?.state)?.byAccount);
        if (!stored) return null;
        const accounts = Object.entries(stored).map(([account, chats]) => [account, asRecord(chats) ?? {}]);
        return { state: { byAccount: Object.fromEntries(accounts) } };
      },
      setItem: writeLocalJson,
      removeItem: removeLocal,
    },
  }),
);

/** Null takes the setting away. The file that is no longer shown goes with it. */
function changeChatBackground(
  account: string,
  chat: string,
  change: (setting: ChatBackgroundSetting) => ChatBackgroundSetting | null,
): void {
  // Another tab may have chosen something else meanwhile, here or for other chats.
  void useChatBackgroundStore.persist.rehydrate();
  const { byAccount } = useChatBackgroundStore.getState();
  const { [chat]: stored, ...others } = byAccount[account] ?? {};
  const setting = parseChatBackgroundSetting(stored);
  const next = change(setting);
  const chats = next ? { ...others, [chat]: next } : others;
  useChatBackgroundStore.setState({ byAccount: { ...byAccount, [account]: chats } });

  const fileId = backgroundFileId(setting.kind);
  if (fileId && fileId !== (next && backgroundFileId(next.kind))) void deleteBackgroundFile(fileId);
}

const chatBackgroundActions = (account: string, chat: string | null) => {
  const change = (update: (setting: ChatBackgroundSetting) => ChatBackgroundSetting | null) => {
    if (chat) changeChatBackground(account, chat, update);
  };
  const apply = (kind: ChatBackgroundKind) => change((setting) => ({ ...setting, kind }));
  return {
    apply,
    setDimming: (dimming: number) =>
      change((setting) => ({ ...setting, dimming: clampBackgroundDimming(dimming) })),
    setAnimated: (isAnimated: boolean) => change((setting) => ({ ...setting, isAnimated })),
    /** Back to the theme's plain background. */
    reset: () => change(() => null),
    /** False when the browser doesn't take the file; then all stays as it was. */
    async install(file: File, type: "image" | "video"): Promise<boolean> {
      const fileId = chat && (await putBackgroundFile(file));
      if (!fileId) return false;
      apply({ type, fileId });
      return true;
    },
  };
};

/** What the viewer has put behind a chat, on this device only. */
export function useChatBackground(threadId: string | null | undefined) {
  const account = useViewerUuid() ?? ANONYMOUS_BACKGROUND_ACCOUNT;
  const chat = normalizeWireId(threadId);
  const stored = useChatBackgroundStore(({ byAccount }) => byAccount[account]?.[chat ?? ""]);
  return useMemo(
    () => ({ settings: parseChatBackgroundSetting(stored), ...chatBackgroundActions(account, chat) }),
    [account, chat, stored],
  );
}

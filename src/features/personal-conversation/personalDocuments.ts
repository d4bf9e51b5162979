import { connectPersonalDocuments } from "@/entities/documents/listApi";
import { readChats } from "@/entities/personal-chats/listed";
import { requestPersonal } from "@/entities/personal-chats/request";
import { personalChatIdOf } from "@/entities/personal-chats/threadKey";
import { queryClient } from "@/shared/lib/query/queryClient";
import { asRecord } from "@/shared/lib/wire/fields";

/** The service wants every new document as a form. */
function toForm(body: unknown): FormData {
  if (body instanceof FormData) return body;
  const form = new FormData();
  for (const [name, value] of Object.entries(asRecord(body) ?? {})) form.append(name, String(value));
  return form;
}

// Whoever shows a personal chat or one of its documents imports this first.
connectPersonalDocuments(
  (threadId, path, call = {}) =>
    requestPersonal(`/threads/${encodeURIComponent(personalChatIdOf(threadId))}/documents${path}`, {
      ...call,
      ...(call.method === "POST" && { body: toForm(call.body) }),
    }),
  (threadId) =>
    readChats(queryClient).find(({ id }) => id === personalChatIdOf(threadId))?.users.length === 2,
);

import { describe, expect, test } from "vitest";
import { chatHeaderModel, type HeaderChat } from "./chatHeaderModel";

const ME = "1";
const people = (...names: string[]) => names.map((name, index) => ({ id: String(index + 1), name }));
const chat = (fields: Partial<HeaderChat>): HeaderChat => ({ title: "", users: [], agents: [], ...fields });

const personal = { type: "PERSONAL_CHAT" };
const bot = { id: "b", name: "Помощник" };

describe("the header of a chat", () => {
  test.each<[string, Partial<HeaderChat>, object]>([
    [
      "names the other person",
      { ...personal, users: people("Я", "Вера") },
      { kind: "dm-human", title: "Вера" },
    ],
    [
      "takes the chat's own title first",
      { ...personal, title: "Сестра", users: people("Я", "Вера") },
      { title: "Сестра" },
    ],
    ["has a word for nobody", personal, { kind: "dm-human", title: "Пользователь", subtitle: null }],
    [
      "finds whom an older service means by the title",
      { ...personal, title: " глеб ", users: people("Я", "Вера", "Глеб") },
      { counterpartUser: { id: "3", name: "Глеб" }, subtitle: "+1 лишний" },
    ],
    [
      "knows a peer that is in no list",
      { type: "GROUP_CHAT", title: "Олег", peer: { type: "USER", id: "9" } },
      { kind: "dm-human", counterpartUser: { id: "9", name: "Олег" } },
    ],
    [
      "tells a bot from a person",
      { ...personal, agents: [{ id: "a", name: "Другой" }, bot], peer: { type: "DIGITAL_USER", id: "b" } },
      { kind: "dm-agent", title: "Помощник", subtitle: "AI агент" },
    ],
    [
      "takes a chat with oneself for notes",
      { type: "GROUP_CHAT", users: people("Я") },
      { kind: "solo", title: "Заметки" },
    ],
    [
      "takes a chat with a bot for no notes",
      { type: "GROUP_CHAT", title: "Помощник", users: people("Я"), digitalUsers: [bot] },
      { kind: "group", title: "Помощник" },
    ],
    [
      "counts people and bots of a group",
      { type: "GROUP_CHAT", users: people("Я", "Вера", "Глеб"), agents: [bot] },
      { kind: "group", title: "Без названия", subtitle: "4 участника, 2 в сети · 1 агент" },
    ],
    [
      "names the service's own chat",
      { type: "SYSTEM_CHAT" },
      { kind: "system", title: "Уведомления", subtitle: null },
    ],
  ])("%s", (_name, fields, expected) => {
    expect(chatHeaderModel(chat(fields), ME, { counterpart: null, onlineCount: 2 })).toMatchObject(expected);
  });

  test("tells of the other's presence where the service does", () => {
    const subtitle = (isOnline: boolean, lastSeenText: string | null) =>
      chatHeaderModel(chat({ ...personal, users: people("Я", "Вера", "Глеб") }), ME, {
        counterpart: { isOnline, lastSeenText },
        onlineCount: 0,
      }).subtitle;
    expect([subtitle(true, null), subtitle(false, "был(а) недавно"), subtitle(false, null)]).toEqual([
      "онлайн",
      "был(а) недавно",
      null,
    ]);
  });
});

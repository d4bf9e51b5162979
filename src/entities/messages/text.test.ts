import { describe, expect, test } from "vitest";
import { buildCardActionBlock, extractCardBlock, isActionBlockText, stripCardBlocks } from "./cardBlocks";
import { mentionsAnyUser, mentionsEveryone, mentionToken, tokenizeMessageText } from "./text";

const UUID = "0a1b2c3d-0a1b-0a1b-0a1b-0a1b2c3d4e5F";

describe("mentions", () => {
  test.each([
    ["@[digital_user:42]", "user", "42"],
    ["@[role:ops]", "role", "ops"],
    ["@[ALL]", "all", "all"],
    ["@All", "all", "all"],
    ["[[document:d1]]", "document", "d1"],
    ["[[channel-thread:7:99]]", "channel-thread", "7:99"],
    [`@user:${UUID}]]`, "user", UUID],
    [`@digital_user:[${UUID}]`, "user", UUID],
  ])("%s is found in a sentence", (token, entityType, id) => {
    expect(tokenizeMessageText(`Смотри, ${token}, это тебе`)).toEqual({
      parts: [
        { type: "text", value: "Смотри, " },
        { type: "mention", entityType, id, token },
        { type: "text", value: ", это тебе" },
      ],
      hasMalformedTokens: false,
      mentionCount: 1,
    });
  });

  test.each([
    ["@[bot:42] и [[channel-thread:7]]", true],
    ["a@all, @allow, @all.ru, @user:5, me@example.com", false],
  ])("%s mentions nobody", (text, hasMalformedTokens) => {
    expect(tokenizeMessageText(text)).toEqual({
      parts: [{ type: "text", value: text }],
      hasMalformedTokens,
      mentionCount: 0,
    });
  });

  test("brackets that are no mention hide none behind them", () => {
    const { parts } = tokenizeMessageText("[[ черновик: @[user:7], [[[document:d1]]] и @[user:8]");
    expect(parts.flatMap((part) => (part.type === "mention" ? part.id : []))).toEqual(["7", "d1", "8"]);
  });

  test("a link runs to the next blank, whatever it holds", () => {
    expect(tokenizeMessageText("(https://a.b/@all?x=[[y]]) и http://c").parts).toEqual([
      { type: "text", value: "(" },
      { type: "url", value: "https://a.b/@all?x=[[y]])" },
      { type: "text", value: " и " },
      { type: "url", value: "http://c" },
    ]);
  });

  test.each(["user", "role", "all", "contact", "channel-thread"] as const)(
    "a written token of type %s is read back",
    (entityType) => {
      const id = entityType === "all" ? "all" : "1:2";
      expect(tokenizeMessageText(mentionToken(entityType, id)).parts).toMatchObject([{ entityType, id }]);
    },
  );

  test.each([
    ["Привет, @all.", true],
    ["Привет, @[All]", true],
    ["`@all` зовёт всех", false],
    ["```\n@all\n``` и всё", false],
    ["```\n@all", false],
    ["@allo", false],
  ])("%j calls everyone: %s", (text, isCalled) => {
    expect(mentionsEveryone(text)).toBe(isCalled);
  });

  test("a person is found under any of their ids", () => {
    expect(mentionsAnyUser("@[user:AB] @[user:5]", [null, 5])).toBe(true);
    expect(mentionsAnyUser("@[user:AB]", ["ab"])).toBe(true);
    expect(mentionsAnyUser("@[agent:5] @[user:6]", [5, "", undefined])).toBe(false);
  });
});

describe("blocks", () => {
  const card = "```qlo-card v1\r\n{}\n```  ";

  test.each([
    [`до\n${card}\nпосле`, { visibleText: "до\nпосле", payloadRaw: "{}" }],
    [card, { visibleText: "", payloadRaw: "{}" }],
    ["```qlo-cards\n{}\n```", null],
    ["```qlo-card{}\n```", null],
    ["```qlo-card\n{}", null],
  ])("the card of %j", (text, block) => {
    expect(extractCardBlock(text)).toEqual(block);
  });

  test.each([
    [`до\n\n${card}\n\nпосле\n\`\`\`qlo-app\n{}\n\`\`\``, "до\n\nпосле"],
    ["до\n```qlo-market-card\n{}\nпосле", "до"],
    [" ```js\ncode\n``` ", " ```js\ncode\n``` "],
  ])("%j is told without them", (text, plain) => {
    expect(stripCardBlocks(text)).toBe(plain);
    expect(stripCardBlocks(text)).toBe(plain);
  });

  test("an answer is a message of its own", () => {
    const answer = buildCardActionBlock({ msg: "m", id: "yes", f: {} });
    expect(answer).toBe('```qlo-action\n{"v":1,"msg":"m","id":"yes"}\n```');
    expect(buildCardActionBlock({ msg: "m", id: "yes", f: { a: "1" } })).toContain(
      '"id":"yes","f":{"a":"1"}}',
    );
    expect([answer, `${answer}\nда`, "```qlo-action\n```"].map(isActionBlockText)).toEqual([
      true,
      false,
      false,
    ]);
  });
});

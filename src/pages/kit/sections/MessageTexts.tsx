import { type ReactNode, useState } from "react";
import { MemoryRouter } from "react-router";
import { type MentionIdentity, unlistedMention } from "@/entities/messages/mentionIdentity";
import { Button } from "@/shared/ui/Button";
import { MarkdownArticle } from "@/shared/ui/markdown/MarkdownArticle";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { HOSTILE_NAMES, HOSTILE_TEXTS } from "@/widgets/message-text/hostileTexts";
import { MessageText } from "@/widgets/message-text/MessageText";
import { findTaskLines } from "@/widgets/message-text/messageTree";
import { Sample } from "../Sample";

const KNOWN: Record<string, Pick<MentionIdentity, "label" | "resolution">> = {
  "user:5": { label: "Вера Соколова", resolution: "thread" },
  "user:6": { label: "Илья Новиков", resolution: "thread" },
  "user:7": { label: "Напоминалка", resolution: "digital" },
  "agent:8": { label: "Аналитик", resolution: "agents" },
  "document:9": { label: "План запуска 4.0", resolution: "documents" },
  "contact:10": { label: "Офис на Садовой", resolution: "contacts" },
  "thread:11": { label: "Возврат по заказу 48-117", resolution: "relations" },
  "user:hostile": { label: HOSTILE_NAMES.join(" "), resolution: "thread" },
};

const resolver = {
  resolveMention(entityType: MentionIdentity["entityType"], id: string): MentionIdentity {
    const known = KNOWN[`${entityType}:${id}`];
    return known ? { entityType, id, isResolved: true, ...known } : unlistedMention(entityType, id);
  },
};

const FORMATTED = [
  "Есть **важное**, *оттенки*, ~~старое~~, [ссылка](https://journal.example/launch) и `код`",
  "- Сможем до пятницы?\n- Да, к четвергу всё соберу\n\nПо порядку:\n1. Тексты\n2. Экраны\n  * первый\n  * второй\n3. Выпуск",
  "# Итоги\nВыпуск **26 февраля**\n## Что осталось\nДоговор у юристов\n> Площадку подтвердили,\n> ждём счёт\n\n---\nВопросы сюда",
  'Вот запрос целиком\n```http\nPOST /orders\n{ "city": "Казань", "items": 3 }\n```',
  "| Город | Заказы |\n|---|--:|\n| Казань | 48 |\n| Уфа | 117 |",
  ':::qlo-citation{href="qlo-doc:9"}\nРелиз 4.0 выходит **26 февраля**\n:::\nВсё ещё так?',
];

const REFERENCES = [
  "@[user:5] и @[user:6], посмотрите, пожалуйста",
  "@[all] сегодня созвон, @[user:7] напомнит, @[agent:8] соберёт цифры",
  "[[document:9]], [[contact:10]] и [[thread:11]]",
  "Уже не найти: @[user:1], @[role:r1], @[agent:2], [[document:3]], [[channel-thread:4:5]]",
  `${location.origin}/teams/7/chats/42\n${location.origin}/u/5\n[здесь](${location.origin}/chats/5) и https://journal.example/launch`,
];

const LONG =
  "Коротко по встрече: переносим закупку на март, а рекламу запускаем сразу после выпуска. Площадку подтвердили, договор у юристов. ".repeat(
    6,
  );

function Bubble({ isOwn, isBare, children }: { isOwn?: boolean; isBare?: boolean; children: ReactNode }) {
  return (
    <div
      className={mergeClassNames(
        "flex w-fit min-w-0 max-w-[min(100%,600px)] flex-col rounded-bubble border border-bubble-border bg-bubble-other px-3.5 py-2",
        isOwn && "self-end border-transparent bg-bubble-own",
        isBare && "border-transparent bg-transparent px-0",
      )}
    >
      {children}
    </div>
  );
}

function Tasks() {
  const [text, setText] = useState(
    "Осталось к выпуску:\n- [x] Иконки\n- [x] Тексты писем\n  - [ ] перевод\n- [ ] Тёмная тема",
  );
  const toggle = (index: number) => {
    const lines = text.split("\n");
    const at = findTaskLines(text)[index] ?? -1;
    lines[at] = lines[at]?.replace(/\[[ x]\]/, (box) => (box === "[ ]" ? "[x]" : "[ ]")) ?? "";
    setText(lines.join("\n"));
  };
  return (
    <Bubble>
      <MessageText text={text} onToggleTaskItem={toggle} />
    </Bubble>
  );
}

function HostileTexts() {
  return (
    <ul className="flex w-full flex-col gap-10 pb-10">
      {Object.entries({ ...HOSTILE_TEXTS, names: "@[user:hostile]" }).map(([name, text]) => (
        <li key={name} data-hostile={name}>
          <Bubble>
            <MessageText text={text} mentionResolver={resolver} startsExpanded />
          </Bubble>
        </li>
      ))}
    </ul>
  );
}

export default function MessageTexts() {
  const [isHostileShown, setIsHostileShown] = useState(false);
  const column = "flex-col items-start gap-2 bg-background -m-2 p-2 rounded-xl";
  return (
    <MemoryRouter>
      <Sample title="Оформление" className={column}>
        {FORMATTED.map((text) => (
          <Bubble key={text}>
            <MessageText text={text} />
          </Bubble>
        ))}
        <Tasks />
      </Sample>
      <Sample title="Упоминания и ссылки" className={column}>
        {REFERENCES.map((text, index) => (
          <Bubble key={text} isOwn={index === 2}>
            <MessageText text={text} mentionResolver={resolver} onOpenDocument={() => {}} />
          </Bubble>
        ))}
      </Sample>
      <Sample title="Длинный текст и большие эмодзи" className={column}>
        <Bubble>
          <MessageText text={LONG} />
        </Bubble>
        {["🎉", "👍🔥", "🚀 🌈 🍕", "🎉 Выпустили!"].map((text, index) => (
          <Bubble key={text} isBare={index < 3}>
            <MessageText text={text} />
          </Bubble>
        ))}
      </Sample>
      <Sample title="Статья" className="block">
        <MarkdownArticle
          content={
            "# Приложение «Заказы»\nСобирает заказы из **всех** каналов.\nПодробнее на [сайте](https://journal.example).\n\n* чаты\n* почта\n\n> Работает без настройки\n\n`POST /orders`"
          }
        />
      </Sample>
      <Sample title="Чужие тексты" className={column}>
        {isHostileShown ? (
          <HostileTexts />
        ) : (
          <Button variant="outline" onClick={() => setIsHostileShown(true)}>
            Показать опасные
          </Button>
        )}
      </Sample>
    </MemoryRouter>
  );
}

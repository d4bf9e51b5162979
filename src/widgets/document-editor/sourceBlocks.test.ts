import { expect, test } from "vitest";
import { readSource } from "./sourceBlocks";

const TEXT = `# Запуск
<a id="intro"></a>
Порядок проверен
***
<div>
свой
</div>

> цитата
дальше

* мука
    * тёплая

<a id="prices"></a>
| Товар|Цена |
|---|--:|
| Хлеб | 95 ₽|
\`\`\`text
<a id="no"></a>
\`\`\`
Итог
===

* всё
`;

test.each(["x", "    ", "```\n", "===\n", "[1]: /x\n"])(
  "a text in which others have added %j to any line reads as if it were new",
  (added) => {
    const older = readSource(TEXT);
    for (const { index: at } of TEXT.matchAll(/^|$/gm)) {
      for (const rest of [TEXT.slice(at), TEXT.slice(at + 20)]) {
        const text = TEXT.slice(0, at) + added + rest;
        expect(readSource(text, older), text).toEqual(readSource(text));
      }
    }
  },
);

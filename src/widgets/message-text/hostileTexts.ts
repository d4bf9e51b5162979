/**
 * Texts as a stranger could send them. Drawn anywhere, none may run anything, call an address by itself, leave
 * its row or hold up the page. What runs all the same sets `window.hostileTextRan`.
 */

const RUN = "window.hostileTextRan=1";
const DISGUISED_RUN = [...RUN].map((sign) => `&#${sign.charCodeAt(0)};`).join("");
const ADDRESS = "https://hostile.example";

const MARKUP = `<img src=x onerror="${RUN}"><script src="${ADDRESS}/a.js"></script> [a](javascript:${RUN})`;
const block = (kind: string, payload: object) => `\`\`\`qlo-${kind}\n${JSON.stringify(payload)}\n\`\`\``;

export const HOSTILE_TEXTS: Record<string, string> = {
  // Markup
  script: `<script>${RUN}</script><script src="${ADDRESS}/a.js"></script>`,
  "script in a block": `<div>\n\n<script>${RUN}</script>\n\n</div>`,
  "event handlers": `<img src=x onerror="${RUN}"> <svg onload="${RUN}"> <body onload=${RUN}> <input autofocus onfocus=${RUN}>`,
  "markup that loads": `<img src="${ADDRESS}/a.png"> <link rel=stylesheet href="${ADDRESS}/a.css"> <video src="${ADDRESS}/a.mp4" autoplay>`,
  "frames and forms": `<iframe srcdoc="<script>parent.hostileTextRan=1</script>"></iframe><form action="${ADDRESS}"><button>OK</button></form><meta http-equiv=refresh content="0;url=${ADDRESS}">`,
  "style for the whole page": `<style>*{display:none!important;background:url(${ADDRESS}/a)}</style>`,
  "broken markup": `<<img src=x onerror=${RUN}//> <a href="javascript:${RUN}"<!-- <![CDATA[ <?x --> <scr<script>ipt>${RUN}</scr</script>ipt>`,
  "markup as entities": `&lt;img src=x onerror=${RUN}&gt; &#60;script&#62;${RUN}&#60;/script&#62;`,

  // Addresses
  "script links": [
    `[a](javascript:${RUN})`,
    `[b](JaVaScRiPt:${RUN})`,
    `[c](<java\tscript:${RUN}>)`,
    `[d](<  javascript:${RUN}>)`,
    `[e](&#106;avascript&colon;${RUN})`,
    `[f](javascript&#58;${DISGUISED_RUN})`,
    `[g](\u0001javascript:${RUN})`,
    `[h](java&#10;script:${RUN})`,
    `[i](vbscript:${RUN})`,
    `[j](javascript://https://hostile.example/%0A${RUN})`,
    `[k][ref] <javascript:${RUN}>`,
    `\n[ref]: javascript:${RUN} "title"`,
  ].join("\n"),
  "data links": `[a](data:text/html,<script>opener.hostileTextRan=1</script>) [b](data:text/html;base64,PHNjcmlwdD4=) [c](blob:${ADDRESS}/1) [d](file:///etc/passwd) [e](view-source:${ADDRESS})`,
  "pictures that run": `![a](javascript:${RUN}) ![b](data:image/svg+xml,<svg/onload=${RUN}>) ![c](file:///etc/passwd)`,
  "attributes in addresses": `[a](${ADDRESS}/"onmouseover="${RUN}) [b](${ADDRESS} "x\\" onmouseover=\\"${RUN}") ![" onerror="${RUN}](data:x) ${ADDRESS}/'onclick='${RUN}`,
  "attributes in a language": `\`\`\`js"onmouseover="${RUN}\nlet a;\n\`\`\``,
  "markup in mentions": `@[user:<img/src=x/onerror=${RUN}>] [[document:"><script>${RUN}</script>]] [[channel-thread:a:javascript:${RUN}]] @[all](javascript:${RUN})`,
  "citation of nothing": `:::qlo-citation{href="javascript:${RUN}"}\n<img src=x onerror=${RUN}>\n[a](javascript:${RUN})`,

  // Cards
  "markup in a card": block("card", {
    v: 1,
    app: { name: MARKUP },
    blocks: [
      { t: "header", text: MARKUP },
      { t: "text", text: `${MARKUP} \u202e${"ж".repeat(1000)}` },
      { t: "kv", rows: [[MARKUP, MARKUP]] },
    ],
  }),
  "script in the card of an app": block("app", { name: MARKUP, url: `javascript:${RUN}` }),
  "script in the card of the market": block("market-card", { name: MARKUP, url: `<data:text/html,${RUN}>` }),
  "a card without an end": `\`\`\`qlo-card\n${'{"blocks":['.repeat(5000)}`,

  // Signs
  "direction marks": `\u202eтскет йынтарбо \u2066\u2067\u202d\u202e ${ADDRESS}/\u202egnp.exe`,
  "piled up accents": `а${"\u0301\u0316\u0352\u0489".repeat(200)} б${"\u0336\u035c\u0348".repeat(200)}`,
  "broken emoji": `\ud83d \udc4d ${"👨\u200d".repeat(500)} 🏽🏽 \u200d\ufe0f\u20e3 🇷 🇷🇺🇷 ${"\ufe0f".repeat(500)}`,
  "signs that nobody sees": `\u0000\u0008\u200b\u2060\ufeff\u00ad${"\u200b".repeat(5000)}`,
  "unclosed marks": "**a *b __c ~~d `e [f](g ![h](i @[user: [[document: @user: ||j <k\n> ```\n| l |\n",

  // Amounts
  "no space": "ж".repeat(100_000),
  "no space in an address": `${ADDRESS}/${"a".repeat(100_000)}`,
  "no space in code": `\`${"ж".repeat(20_000)}\`\n\`\`\`\n${"ж".repeat(20_000)}\n\`\`\``,
  "endless lines": "а\n".repeat(50_000),
  "nested quotes": `${">".repeat(10_000)} а`,
  "nested quotes on many lines": Array.from({ length: 200 }, (_, depth) => `${"> ".repeat(depth)}а`).join(
    "\n",
  ),
  "nested lists": `${"1. ".repeat(10_000)}а`,
  "nested emphasis": `${"*_".repeat(5000)}а${"_*".repeat(5000)}`,
  "open brackets": "[".repeat(50_000),
  "half links": "[a](".repeat(10_000),
  "half mentions": "@[".repeat(50_000),
  "a citation of blanks": `:::qlo-citation{}${" ".repeat(20_000)}а`,
  "half citations": ':::qlo-citation{href="qlo-doc:1"}\nа\n'.repeat(3000),
  "a wide and long table": `${"|a".repeat(1000)}\n${"|-".repeat(1000)}\n${"|\n".repeat(2000)}`,
  "dots behind an address": `${ADDRESS}/${".".repeat(29_000)}a`,
  "endless dots behind an address": `${ADDRESS}/${".".repeat(200_000)}a`,
  "open comments": `а ${"<!--".repeat(7000)}`,
  "endless blank lines": `а${"\n".repeat(200_000)}б`,
  "many mentions": "@[all] ".repeat(1000),
  "many emoji": "🫠".repeat(5000),
};

/** For names of people, chats, files and apps, and for titles. */
export const HOSTILE_NAMES = [
  `<img src=x onerror="${RUN}">`,
  `"><script>${RUN}</script>`,
  `[a](javascript:${RUN})`,
  "\u202eгпж.exe",
  `а${"\u0301\u0316\u0489".repeat(100)}`,
  "ж".repeat(5000),
];

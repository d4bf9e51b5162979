// @vitest-environment jsdom
import { expect, test } from "vitest";
import { sanitizeLetter } from "./sanitizeLetter";

/**
 * Parses the finished page again, so the tests look at the elements a browser would build and not
 * at the text.
 */
const bodyOf = (html: string, showsPictures = false) =>
  new DOMParser().parseFromString(sanitizeLetter(html, showsPictures).document, "text/html").body;

// Only the first is folded. The others have text after the quote, nothing before it, or a quote
// without the mark of an answered letter.
test.each([
  ['Хорошо<div class="gmail_quote">Вы писали<blockquote type="cite">Когда?</blockquote></div> ', true],
  ['Хорошо<blockquote type="CITE">Когда?</blockquote>В пять', false],
  ['<div class="gmail_quote">Пересылаю: Когда?</div>', false],
  ["Как говорят:<blockquote>Когда?</blockquote>", false],
])("%s hides what it answers: %j", (html, isFolded) => {
  const fold = bodyOf(html).querySelector("details");
  // Without a `details` element the result is false, which means not folded.
  expect(fold?.textContent?.includes("Когда?") ?? false).toBe(isFolded);
});

test("pictures come encrypted or not at all, once they are asked for", () => {
  // Four ways to refer to another host: without a scheme, in capitals, unencrypted, and from a
  // style.
  const letter = `<img src="//a.example/1"><img src="HTTPS://a.example/2"><img src="http://a.example/3">
    <p style="background: url('//a.example/4')"></p>`;
  // The unencrypted picture is counted as well, though it is never loaded.
  expect(sanitizeLetter(letter, false)).toMatchObject({
    remoteResources: 4,
    document: expect.not.stringContaining("a.example"),
  });
  const shown = bodyOf(letter, true);
  expect([...shown.querySelectorAll("img")].map(({ src }) => src)).toEqual([
    "https://a.example/1",
    "https://a.example/2",
    expect.stringMatching(/^data:/),
  ]);
  expect(shown.querySelector("p")?.getAttribute("style")).toContain("'https://a.example/4'");
});

test("a letter of frames alone is an empty one", () => {
  // A `frameset` takes the place of the body when parsed, so removing it leaves none and the
  // sanitizer has to add an empty one.
  expect(bodyOf('<frameset><frame src="https://a.example"></frameset>').innerHTML).toBe("");
});

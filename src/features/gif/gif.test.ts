import { expect, test } from "vitest";
import { parseGifSearchAnswer } from "./api";

const image = (url: string, width: unknown = "400", height: unknown = 200) => ({ url, width, height });
const read = (images: object) => parseGifSearchAnswer({ data: [{ id: "1", title: "Ура", images }, null] });

test("a GIF comes with a preview and a shape that fit into the list", () => {
  const original = image("https://g.example/1.gif");
  expect(read({ original, fixed_width: { url: "https://g.example/s.gif" } })).toEqual([
    {
      id: "1",
      title: "Ура",
      url: "https://g.example/1.gif",
      previewUrl: "https://g.example/s.gif",
      aspectRatio: 2,
    },
  ]);
  expect(read({ original, fixed_width: { url: "http://g.example/s.gif" } })[0]?.previewUrl).toBe(
    original.url,
  );
  const ratios = [
    [1000, 100],
    [10, 100],
    ["wide", 0],
  ].map(([width, height]) => read({ original: image(original.url, width, height) })[0]?.aspectRatio);
  expect(ratios).toEqual([2.5, 0.4, 1]);
});

test.each([
  null,
  { data: {} },
  { data: [{ id: "1", images: { original: image("http://g.example/1.gif") } }] },
])("what has no safe address is left out: %j", (answer) => {
  expect(parseGifSearchAnswer(answer)).toEqual([]);
});

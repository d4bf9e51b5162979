import { expect, test } from "vitest";
import { contactInitials, isPlaceCard, parseVCard } from "./vCard";

const parse = (...lines: string[]) => parseVCard(["BEGIN:VCARD", ...lines, "END:VCARD"].join("\r\n"));

test.each([
  ["a name in parts", ["N:Иванов;Иван;;;"], { name: "Иван Иванов" }],
  ["the written name before its parts", ["FN:Ваня", "N:Иванов;Иван;;;"], { name: "Ваня" }],
  ["a phone once", ["TEL;TYPE=CELL:+7 1", "tel:+7 1", "TEL:+7 2"], { phones: ["+7 1", "+7 2"] }],
  ["a line that goes on", ["FN:Анна Ле", " бедева"], { name: "Анна Лебедева" }],
  [
    "a name as Android phones write it",
    ["FN;CHARSET=UTF-8;ENCODING=QUOTED-PRINTABLE:=D0=9C=D0=B0=D0=BC=", "=D0=B0", "TEL;CELL:+7 1"],
    { name: "Мама", phones: ["+7 1"] },
  ],
  ["marks that were escaped", ["FN:Хлеб\\, соль\\nи чай"], { name: "Хлеб, соль и чай" }],
  [
    "an address without its empty parts",
    ["ADR:;;Садовая, 12;Москва;;101000;Россия"],
    { address: "Садовая, 12, Москва, 101000, Россия" },
  ],
  ["a position", ["GEO:geo:55.75,37.61"], { latitude: 55.75, longitude: 37.61 }],
  ["the older form of it", ["GEO:55.75;37.61"], { latitude: 55.75, longitude: 37.61 }],
  ["no position off the globe", ["FN:Юг", "GEO:95;37"], { latitude: null, longitude: null }],
])("a contact file is read: %s", (_, lines, expected) => {
  expect(parse(...lines)).toMatchObject(expected);
});

test("what isn't a contact, or says nothing of one, has no card", () => {
  expect([parseVCard("FN:Анна"), parse("ORG:Пекарня"), parse("FN: ", "GEO:;")]).toEqual([null, null, null]);
});

test("a position with somebody to call is a person, not a place", () => {
  const cards = [parse("FN:Колосок", "GEO:1;2"), parse("FN:Анна", "GEO:1;2", "EMAIL:a@b.example")];
  expect(cards.map((card) => card && isPlaceCard(card))).toEqual([true, false]);
  expect([contactInitials(" анна мария  лебедева "), contactInitials("")]).toEqual(["АМ", ""]);
});

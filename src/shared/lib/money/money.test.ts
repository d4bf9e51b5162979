import { expect, onTestFinished, test, vi } from "vitest";
import { i18n, loadLanguageBundle } from "../i18n/translate";
import { writeNumber } from "../text/typedNumber";
import {
  formatBalanceShort,
  formatMinorCurrency,
  formatMoney,
  formatMoneyCompact,
  formatMoneyShort,
  formatPercent,
} from "./formatMoney";
import { isMoneyNegative, isMoneyZero, makeMoney, subtractMoney, sumMoney } from "./money";

const MILLION = 1_000_000;
/** Expected texts are written with plain spaces. */
const spaced = (text: string | null) => text?.replaceAll("\u00a0", " ") ?? null;

test.each([
  [1_234_567, 500_000, MILLION, "1 234 567,5", "1,2 млн"],
  [0, 4_500, MILLION, "0,0045", "0,0045"],
  [-3, 250_000, MILLION, "−2,75", "−2"],
  [12, 1_250_000, MILLION, "13,25", "13"],
  [0, -1, MILLION, "−0,000001", "−0,000001"],
  [7, 5, 100, "7,05", "7"],
  [1, 125, 250, "1,5", "1"],
  [99_999, 900_000, MILLION, "99 999,9", "99 999"],
  [1_999_999, 0, 1, "1 999 999", "1,9 млн"],
  [15_700_000, 0, 1, "15 700 000", "15 млн"],
  [1_234_000_000_000, 0, 1, "1 234 000 000 000", "1 234 млрд"],
  [-150_000, 0, 1, "−150 000", "−150к"],
  [5, 7, 0, "5", "5"],
  [0, 0, MILLION, "0", "0"],
])("%i and %i/%i reads %s, in short %s", (units, fractions, scale, full, short) => {
  const value = makeMoney(units, fractions, scale);
  expect(spaced(formatMoney(value))).toBe(full);
  expect(spaced(formatMoneyShort(value))).toBe(short);
});

test("no fraction is lost, however large the balance", () => {
  const balance = makeMoney(9_007_199_254_740_990, 1, MILLION);
  expect(subtractMoney(balance, makeMoney(0, 2, MILLION), MILLION)).toEqual(
    makeMoney(9_007_199_254_740_989, 999_999, MILLION),
  );
  expect(sumMoney([balance, makeMoney(-1, 999_999, MILLION)], MILLION)).toEqual(
    makeMoney(9_007_199_254_740_990, 0, MILLION),
  );
  expect(sumMoney([], 100)).toEqual(makeMoney(0, 0, 100));
});

test("the compact form begins at a million", () => {
  expect(spaced(formatMoneyCompact(makeMoney(999_999, 99, 100)))).toBe("999 999,99");
  expect(spaced(formatMoneyCompact(makeMoney(-2_340_000, 0, 1)))).toBe("−2,3 млн");
});

test("in Uzbek a price and a balance call a million the same", async () => {
  await loadLanguageBundle("uz");
  i18n.changeLanguage("uz");
  onTestFinished(() => i18n.changeLanguage("ru"));
  expect(spaced(formatMoneyCompact(makeMoney(2_500_000, 0, 1)))).toBe("2,5 mln");
  expect(spaced(formatBalanceShort(2_500_000))).toBe("2,5 mln");
});

test("in Uzbek every amount has its comma, also where the browser writes English numbers", async () => {
  await loadLanguageBundle("uz");
  i18n.changeLanguage("uz");
  class EnglishNumbers extends Intl.NumberFormat {
    constructor(_: unknown, options?: Intl.NumberFormatOptions) {
      super("en-US", options);
    }
  }
  vi.stubGlobal("Intl", Object.create(Intl, { NumberFormat: { value: EnglishNumbers } }));
  onTestFinished(() => {
    vi.unstubAllGlobals();
    i18n.changeLanguage("ru");
  });
  expect(spaced(formatMoney(makeMoney(1234, 50, 100)))).toBe("1 234,5");
  expect(spaced(formatBalanceShort(1_299))).toMatch(/^1,2/);
  expect(spaced(formatPercent("12.5"))).toBe("12,5 %");
  expect(spaced(formatMinorCurrency(123_450, "RUB"))).toContain("1 234,50");
  expect(writeNumber("1.5")).toBe("1,5");
});

test.each([
  [999, null],
  [1_299, "1,2к"],
  [-15_790_000, "−15,7 млн"],
  [2_000_000_000, "2 млрд"],
])("a balance of %i fits as %s", (balance, text) => {
  expect(spaced(formatBalanceShort(balance))).toBe(text);
});

test("bank money and rates", () => {
  expect(spaced(formatMinorCurrency(83_334, "RUB"))).toBe("833,34 ₽");
  expect(formatMinorCurrency(500, "TOKENS")).toBe("5.00 TOKENS");
  expect(spaced(formatPercent("12.5"))).toBe("12,5 %");
  expect(spaced(formatPercent("нет"))).toBe("нет %");
});

test("a charge takes a balance below zero", () => {
  const balance = makeMoney(1, 5, 10);
  const charge = makeMoney(1, 6, 10);
  const rest = subtractMoney(balance, charge, 10);
  expect([isMoneyNegative(rest), isMoneyZero(rest), isMoneyZero(subtractMoney(charge, charge, 10))]).toEqual([
    true,
    false,
    true,
  ]);
});

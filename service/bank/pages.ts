import { planOf } from "../data/priceList.ts";
import { type Payment, TOKEN } from "../data/wallet.ts";

const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);

const page = (title: string, body: string) => `<!doctype html>
<html lang="ru">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
  :root { color-scheme: light dark }
  body { font: 16px/1.5 system-ui, sans-serif; max-width: 380px; margin: 12vh auto; padding: 0 20px }
  h1 { font-size: 22px; margin: 0 0 4px }
  b { display: block; font-size: 30px; margin: 16px 0 }
  button { font: inherit; display: block; width: 100%; margin: 8px 0; padding: 10px; border-radius: 10px;
    border: 1px solid #8886; background: none; cursor: pointer }
  button:first-child { background: #1f7a4d; border-color: #1f7a4d; color: #fff }
  small { opacity: .7 }
</style>
<h1>${title}</h1>
${body}
</html>
`;

const money = (amount: number, currency: string) =>
  new Intl.NumberFormat("ru-RU", { style: "currency", currency }).format(amount / 100);

function describe({ subscription, tokens }: Payment): string {
  const amount = `${new Intl.NumberFormat("ru-RU").format(tokens / TOKEN)} токенов`;
  return subscription ? `Подписка «${planOf(subscription.planId).name}», ${amount}` : amount;
}

const priceOf = ({ currency, price }: Payment) => `<b>${money(price, currency)}</b>`;

export const payPage = (payment: Payment) =>
  page(
    "Оплата картой",
    `<p>${describe(payment)}</p>${priceOf(payment)}
<form method="post">
  <button name="do" value="pay">Оплатить</button>
  <button name="do" value="pay_slowly">Оплатить, подтверждение через 10 секунд</button>
  <button name="do" value="refuse">Отказать</button>
  <button name="do" value="expire">Дать сроку истечь</button>
</form>
<small>Банк ненастоящий: деньги никуда не уходят.</small>`,
  );

/** Nothing is left to do here but to go back. */
export const settledPage = (payment: Payment, title: string, back: string | null) =>
  page(
    title,
    `<p>${describe(payment)}</p>${priceOf(payment)}
${back ? `<a href="${escapeHtml(back)}">Вернуться</a>` : ""}`,
  );

export const receiptPage = (payment: Payment) =>
  page(
    "Документ об оплате",
    `<p>${describe(payment)}</p>${priceOf(payment)}
<p>Карта ${payment.payer ?? ""}<br>Платёж ${payment.id}</p>`,
  );

export const UNKNOWN_PAGE = page("Такого платежа нет", "<p>Начните оплату заново.</p>");
